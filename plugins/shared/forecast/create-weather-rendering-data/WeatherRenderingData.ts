import type {
  Celestial,
  DetailDisplay,
  ForecastColumns,
  ForecastDay,
  ForecastHeader,
} from './PointForecastResponse';

/** What the columns were asked for. */
export type ForecastDataType = 'forecast' | 'meteogram' | 'airgram' | 'waves' | 'airq';

export interface RenderingOptions {
  display: DetailDisplay;
  /** Hours between two columns that the user wants. */
  step: 1 | 3;
  /** Days to show, 7 without it. */
  days?: number;
  /** Width of a column in px. */
  tdWidth: number;
  /** From this day on two columns become one. */
  compressAfterDays?: number;
  /** Ends the forecast where its second model would take over. */
  cutoffAtMergedModelStart?: boolean;
}

export interface RenderedDay extends ForecastDay {
  /** Rain and snow of the day in the base unit; 0 when hardly anything falls. */
  rainAccu: number;
  snowAccu: number;
}

/** A forecast cut and resampled to what a table and its charts show. */
export interface WeatherRenderingData {
  data: ForecastColumns;
  dataType: ForecastDataType;
  /** Time of the first column. */
  start: number;
  /** Number of columns. */
  dataLength: number;
  /** Time that the columns cover, in ms. */
  tsWidth: number;
  pxWidth: number;
  tdWidth: number;
  /** Hours from UTC to the place's clock. */
  utcOffset: number;
  utcOffsetMinutes: number;
  summary: RenderedDay[];
  /** The same days by the hour, three columns to one of the table, for the charts above 3-hour columns. */
  highResolution1hData?: WeatherRenderingData;
  /** After this time there are no clouds and no dew point. */
  lastReliableDataTs?: number;
  options: RenderingOptions;
  header: ForecastHeader;
  celestial: Celestial;
}
