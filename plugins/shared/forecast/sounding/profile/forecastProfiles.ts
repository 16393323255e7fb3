/*
 * Turns a point forecast's answer, a table with one column per field and level, into lists of air
 * points by time, and reads from these the air at a chosen moment. `groupForecast` sorts the
 * columns by level, lets `placeInHeight` build the points of a time and drops times left without
 * any. `findProfileAt` then blends the two neighbouring times, which must rise, and adds the
 * condensation levels.
 */
import { utils } from '@kovraCore';
import * as v from 'valibot';
import { lenient } from '../../../state/answer-shapes/index';
import { mergeForecastData } from '../../create-weather-rendering-data/index';
import { byHeight, findTemperatureRange, withDewpoint, type DataPoint, type Profile } from './DataPoint';
import { blendProfiles, createPressureToElevation } from './interpolation';
import { condensationLevels } from './thermodynamics';

const times = v.array(v.number());
/**
 * A bad value becomes null and a bad column an empty list, so that one fault does not reject the
 * whole answer.
 */
const column = v.fallback(v.array(v.fallback(v.nullable(v.number()), null)), []);

export const soundingShape = v.object({
  header: v.object({
    elevation: lenient(v.number()),
    modelElevation: lenient(v.number()),
    merged: lenient(v.object({ mergedModelStartIndex: v.number() })),
  }),
  data: v.object({ ts: times }),
  sounding: v.optional(v.objectWithRest({ ts: times }, column)),
});

export type SoundingAnswer = v.InferOutput<typeof soundingShape>;

/** An answer, sorted once into the air of each of its times. */
export interface ForecastSeries extends Pick<Profile, 'minTemp' | 'maxTemp'> {
  elevation?: number;
  modelElevation?: number;
  timestamps: number[];
  pointsByTime: DataPoint[][];
}

export type SoundingProfile = Profile & Omit<ForecastSeries, 'pointsByTime'>;

type LevelColumns = [field: string, values: (number | null)[]][];

const fromGroundUp = (points: DataPoint[]) =>
  points.slice(
    Math.max(
      points.findIndex(({ isSurface }) => isSurface),
      0,
    ),
  );

/**
 * Nulls and steps past a column's end leave the field out, since later code tests for undefined
 * alone.
 */
function readFields(columns: LevelColumns, index: number): Partial<DataPoint> {
  const fields: Record<string, number> = {};
  for (const [field, values] of columns) {
    const value = values[index];
    if (typeof value === 'number') fields[field] = value;
  }
  return fields;
}

/** `levels` run upwards. Those between two known heights get one; the ground lies no lower than the lowest. */
function placeInHeight(
  levels: (Partial<DataPoint> & { level: number })[],
  ground: Partial<DataPoint> | undefined,
  groundHeight: number,
): DataPoint[] {
  const known = levels.filter((point): point is DataPoint => point.gh !== undefined);
  if (known.length < 2) return [];
  const toElevation = createPressureToElevation(known);
  // Levels below the first or above the last known height are cut off rather than extrapolated.
  const points: DataPoint[] = levels
    .slice(levels.indexOf(known[0]!), levels.indexOf(known.at(-1)!) + 1)
    .map((point) => ({ ...point, gh: point.gh ?? toElevation(point.level) }));
  if (ground) {
    const gh = Math.max(known[0]!.gh, groundHeight);
    // With 100 m at 1000 hPa and 1500 m at 850 hPa, ground at 800 m lies halfway in the logarithm:
    // the root of 1000 times 850, about 922 hPa.
    points.push({ ...ground, gh, level: toElevation.invert(gh), isSurface: true });
  }
  // The sort is stable and the ground was pushed last, so at equal height it follows its level,
  // and `fromGroundUp` cuts that level off.
  return points.map(withDewpoint).sort(byHeight);
}

export function groupForecast({ header, data, sounding }: SoundingAnswer): ForecastSeries {
  const columnsByLevel = new Map<string, LevelColumns>();
  for (const [key, values] of Object.entries(mergeForecastData({ ts: data.ts, hour: [] }, sounding))) {
    // `temp-850h` gives `temp` and `850h`; keys without such an ending, like `ts`, are skipped.
    const [, field, level] = /^(.+)-(\d+h|surface)$/.exec(key) ?? [];
    if (field && level) columnsByLevel.set(level, [...(columnsByLevel.get(level) ?? []), [field, values]]);
  }
  const ground = columnsByLevel.get('surface');
  // `surface` parses to NaN, which fails the comparison below and so stays out of the levels.
  const levels = [...columnsByLevel]
    .map(([ident, columns]) => ({ level: parseInt(ident), columns }))
    .filter(({ level }) => level > 0)
    .sort((a, b) => b.level - a.level);

  // What follows a short forecast is another model's, and must not stand under this one's name.
  const ownTimes = data.ts.slice(0, header.merged?.mergedModelStartIndex);
  const profiles = ownTimes.map((ts, index) => ({
    ts,
    points: placeInHeight(
      levels.map(({ level, columns }) => ({ ...readFields(columns, index), level })),
      ground && readFields(ground, index),
      header.modelElevation ?? header.elevation ?? 0,
    ),
  }));
  // A model may give the air above less often than the weather at the ground.
  const known = profiles.filter(({ points }) => points.length);
  const pointsByTime = known.map(({ points }) => points);
  // The range spans the kept times together, so it does not shift with the chosen hour.
  return {
    ...header,
    ...findTemperatureRange(pointsByTime.flatMap(fromGroundUp)),
    timestamps: known.map(({ ts }) => ts),
    pointsByTime,
  };
}

/** Within the hour before the first time it is that one's profile; earlier, and after the last, there is none. */
export function findProfileAt(
  { pointsByTime, ...series }: ForecastSeries,
  ts: number,
): SoundingProfile | null {
  const { timestamps } = series;
  const next = timestamps.findIndex((time) => time >= ts);
  if (next < 0 || ts <= timestamps[0]! - utils.tsHour) return null;
  const last = Math.max(next - 1, 0);
  // Before the first time both neighbours are the same, and the division would be by zero.
  const share = next ? (ts - timestamps[last]!) / (timestamps[next]! - timestamps[last]!) : 0;
  // Blending can change the order: ground fixed at 800 m overtakes a level that sinks from 820 m
  // to 780 m.
  const allData = blendProfiles(pointsByTime[last]!, pointsByTime[next]!, share).sort(byHeight);
  const data = fromGroundUp(allData).filter(({ temp, rh }) => temp !== undefined && rh !== undefined);
  if (data.length < 2) return null;
  const pressureToElevation = createPressureToElevation(allData.filter(({ isSurface }) => !isSurface));
  return { ...series, allData, data, pressureToElevation, ...condensationLevels(data, pressureToElevation) };
}
