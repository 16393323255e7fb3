import { utils, type TextKey } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf } from '../../shared/state/answer-shapes/index';
import type { PollutantKey } from '../../shared/places/value-box/index';

export type Values = (number | null)[];

const textKeys = ['category', 'weathercode', 'pollutant'] as const;

export type NumericKey =
  | 'temp'
  | 'dewPoint'
  | 'wind'
  | 'gust'
  | 'windDir'
  | 'precip'
  | 'precipTime'
  | 'pressure'
  | 'rh'
  | 'visibility'
  | 'solar_radiation'
  | 'uv'
  | 'aqi'
  | PollutantKey
  | `${PollutantKey}_aqi`;

/** Parallel columns by rising time, in K, m/s, mm, Pa and m. What a station does not measure has no column. */
export type ObsData = { ts: number[] } & Partial<Record<NumericKey, Values>> &
  Partial<Record<(typeof textKeys)[number], (string | null)[]>>;

export interface ForecastData {
  ts: number[];
  temperature?: Values;
  wind?: Values;
  windDir?: Values;
  precipAmount?: Values;
}

const number = v.pipe(v.number(), v.finite());

/**
 * Puts the reports in the order of their times, of which each has one report: a later one corrects it. Every column gets
 * a value for each of them, or null for whatever is none.
 */
const columns = <Data extends { ts: number[] }>() =>
  v.pipe(
    v.looseObject({ ts: v.array(v.unknown()) }),
    v.transform(({ ts, ...rest }) => {
      const rows = new Map<number, number>();
      ts.forEach((time, row) => {
        if (Number.isFinite(time)) rows.set(time as number, row);
      });
      const reports = [...rows].sort(([one], [other]) => one - other);
      const data: Record<string, unknown[]> = { ts: reports.map(([time]) => time) };
      for (const [key, column] of Object.entries(rest)) {
        if (!Array.isArray(column)) continue;
        const isText = (textKeys as readonly string[]).includes(key);
        const fits = isText ? (value: unknown) => typeof value === 'string' : utils.isValidNumber;
        data[key] = reports.map(([, row]) => (fits(column[row]) ? column[row] : null));
      }
      return data as unknown as Data;
    }),
  );

export const forecastShape = columns<ForecastData>();

const text = lenient(v.string());
const id = v.pipe(v.union([v.string(), v.number()]), v.transform(String));

const header = v.object({
  id,
  type: v.string(),
  lat: number,
  lon: number,
  name: text,
  cc: text,
  duplicityId: lenient(id),
  duplicityType: text,
  stationType: text,
  declination: lenient(number),
  source: text,
  dataSource: text,
  content: lenient(v.object({ url: text, image: text })),
  observation: lenient(v.object({ avgFreqMin: number, avgDelayMin: number })),
});

const daySummary = v.object({
  date: v.string(),
  weekday: v.picklist(['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN'] satisfies TextKey[]),
  day: number,
  timestamp: number,
  end: number,
  tempMax: lenient(number),
});

const segments = listOf(v.object({ start: number, end: number }));

/** What is asked of a second station at the same place. */
export const duplicateShape = v.object({
  data: columns<ObsData>(),
  summary: v.pipe(v.record(v.string(), daySummary), v.minEntries(1)),
});

export const pollShape = v.object({ ...duplicateShape.entries, segments: lenient(segments) });

export const observationShape = v.object({
  ...duplicateShape.entries,
  header,
  segments,
  // Near the poles there are days without sunrise and sunset.
  celestial: v.object({
    TZname: lenient(v.string()),
    TZoffset: number,
    sunriseTs: lenient(number),
    sunsetTs: lenient(number),
  }),
  calData: v.object({ ts: v.array(number), hour: v.array(number) }),
});

export type ObservationResponse = v.InferOutput<typeof observationShape> & {
  /** A poll has been stitched on. */
  isUpdate?: boolean;
  /** Temperature and dew point are those of the second station at the place. */
  tempFromDuplicity?: boolean;
};
export type DuplicateResponse = v.InferOutput<typeof duplicateShape>;
export type PollResponse = v.InferOutput<typeof pollShape>;
export type StationHeader = ObservationResponse['header'];
export type DaySummary = v.InferOutput<typeof daySummary>;
/** A time of continuous reports. */
export type Segment = ObservationResponse['segments'][number];
