import { utils } from '@kovraCore';
import type { Segment, Values } from './ObservationResponse';

interface Timed {
  ts: number[];
}

export const lastTimestamp = ({ ts }: Timed): number => ts.at(-1)!;

/** Half-way it is the later one; -1 outside the series. */
export const nearestTimestampIndex = (ts: number[], time: number): number =>
  utils.findNearestIndex(ts, time) ?? -1;

/** The index of the report nearest to a time, or -1 unless it is nearer than `reachMs`. */
export function findReportWithin(ts: number[], time: number, reachMs: number): number {
  const index = nearestTimestampIndex(ts, time);
  return index >= 0 && Math.abs(ts[index]! - time) < reachMs ? index : -1;
}

/** The first index at or after a time; the length where there is none. */
export function findIndexFrom(ts: number[], time: number): number {
  const index = utils.findNearestIndex(ts, time, true) ?? 0;
  return ts[index]! < time ? index + 1 : index;
}

export const averageObsInterval = (data: Timed): number =>
  (lastTimestamp(data) - data.ts[0]!) / data.ts.length;

/** The share of the time since then in which the station reported. */
export const coveredFraction = (segments: Segment[], since: number): number =>
  segments.reduce((sum, { start, end }) => sum + end - start, 0) / (Date.now() - since);

export const intervalsOverlap = (a: Segment, b: Segment): boolean => a.start <= b.end && b.start <= a.end;

export function truncateAfter<Data extends Timed>(data: Data, limit: number): Data {
  const length = data.ts.findIndex((time) => time > limit);
  if (length <= 0) return data;
  const columns = Object.entries(data) as [string, unknown[]][];
  return Object.fromEntries(
    columns.map(([key, column]) => [key, column.slice(0, length)]),
  ) as unknown as Data;
}

/** Calls back with the first and the last index inside each segment that holds any. */
export function forEachSegment(
  segments: Segment[],
  ts: number[],
  callback: (first: number, last: number) => void,
): void {
  for (const { start, end } of segments) {
    const [first, last] = [findIndexFrom(ts, start), findIndexFrom(ts, end + 1) - 1];
    if (first <= last) callback(first, last);
  }
}

export const seriesMax = (values: Values = []): number =>
  values.reduce<number>((most, value) => (value !== null && value > most ? value : most), -Infinity);

export const seriesMin = (values: Values = []): number =>
  values.reduce<number>((least, value) => (value !== null && value < least ? value : least), Infinity);

/** A series without the times at which it has no value. */
export function completeRowsOnly(ts: number[], values: Values): { ts: number[]; values: number[] } {
  return { ts: ts.filter((_, i) => values[i] !== null), values: values.filter((value) => value !== null) };
}

/** NaN for an empty list. */
export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)]! + sorted[Math.ceil(middle)]!) / 2;
}

/**
 * Means over steps of time, each at the middle of its step and null where the step has no value. The reports at the
 * ends of the segments and at `keptTimes` stay as they are, so that a curve still runs through them.
 */
export function resampleSeries(
  ts: number[],
  values: Values,
  stepMs: number,
  segments: Segment[],
  { keptTimes = [] as number[], keepZeros = false } = {},
): { ts: number[]; values: Values } {
  const wanted = new Set([...keptTimes, ...segments.flatMap(({ start, end }) => [start, end])]);
  const kept = ts.flatMap((time, i) => (wanted.has(time) ? i : []));
  const result = { ts: [] as number[], values: [] as Values };
  const emit = (time: number, value: number | null) => {
    if (time === result.ts.at(-1)) return;
    result.ts.push(time);
    result.values.push(value);
  };
  let nextKept = 0;
  const emitKeptUntil = (time: number) => {
    for (; ts[kept[nextKept]!]! <= time; nextKept++) emit(ts[kept[nextKept]!]!, values[kept[nextKept]!]!);
  };

  let index = 0;
  for (let centre = ts[0]! + stepMs / 2; centre < ts.at(-1)!; centre += stepMs) {
    let [sum, count] = [0, 0];
    for (; ts[index]! <= centre + stepMs / 2; index++) {
      const value = values[index]!;
      if (value === null || (value === 0 && !keepZeros)) continue;
      sum += value;
      count++;
    }
    emitKeptUntil(centre);
    emit(centre, count ? sum / count : null);
  }
  emitKeptUntil(Infinity);
  return result;
}
