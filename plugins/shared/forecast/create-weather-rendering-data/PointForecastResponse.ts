import type { StoreValues } from '@kovraCore';

/** One entry per moment of the time axis; null where nothing is known. */
export type Column = (number | null)[];

/** Columns of one length by quantity, in the base units of their metrics. */
export interface ForecastColumns {
  /** The time axis: ms since the epoch, increasing. */
  ts: number[];
  /** The place's local hour. */
  hour: Column;
  [quantity: string]: Column;
}

/** Columns that bring a time axis of their own. */
export interface BlockColumns {
  ts: number[];
  [quantity: string]: Column;
}

export type Weekday = 'SUN' | 'MON' | 'TUE' | 'WED' | 'THU' | 'FRI' | 'SAT';

export interface ForecastDay {
  /** Local midnight at which the day starts. */
  timestamp: number;
  /** The day's first column. */
  index: number;
  /** How many columns the day has. */
  segments: number;
  /** Day of the month. */
  day: number;
  /** Key of the translated name; with "2" appended, that of the short one. */
  weekday: Weekday;
  icon?: number;
  tempMax: number;
  tempMin: number;
  /** Confidence in per cent; without it the forecast counts as certain. */
  predictability?: number;
}

export interface ForecastHeader {
  /** The forecast goes on with a second model from this column of the time axis on. */
  merged?: { mergedModelStartIndex: number; mergedModelName: string; mergedModel: string };
  availableLevels?: string[];
  /** Height of the ground at the place, in m. */
  elevation: number;
  /** Height of the ground as the model has it, in m. */
  modelElevation?: number;
  /** When the run was published: a date, or ms since the epoch as a text. */
  update: string;
  /** Reference time of the run, an ISO date-time; none of a model that announces no runs. */
  refTime?: string;
  /** When it came from the server; added by the app. */
  askedAt: number;
  /** Temperature of the sea's surface, in K. */
  sst?: number;
  /** Days that the product offers at the place. */
  daysAvail: number;
}

export interface Celestial {
  TZname: string;
  TZoffset: number;
  TZoffsetMin: number;
  TZoffsetFormatted: string;
  /** Local times such as `06:12`; a place may have none for weeks. */
  sunrise?: string;
  sunset?: string;
  dusk?: string;
  sunriseTs?: number;
  sunsetTs?: number;
  duskTs?: number;
  /** 1 far from the sea, less near and on it. */
  atSea: number;
}

/** What the data node answers to a request for a place's forecast. */
export interface PointForecastResponse {
  header: ForecastHeader;
  celestial: Celestial;
  summary: ForecastDay[];
  data: ForecastColumns;
  /** May end before `data` does. */
  meteogram?: BlockColumns;
  airgram?: BlockColumns;
  sounding?: BlockColumns;
}

/** The short answer that feeds forecast strips. */
export interface PointForecastFragment {
  header?: Partial<ForecastHeader>;
  summary?: ForecastDay[];
  data: BlockColumns;
}

/** How the point forecast shows a place. */
export type DetailDisplay = StoreValues['detailDefaultDisplay'];
