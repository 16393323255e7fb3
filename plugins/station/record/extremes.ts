import { utils } from '@kovraCore';
import { findLocalExtremes } from '../../shared/forecast/local-extremes/index';
import type { DaySummary, ObsData, Values } from './ObservationResponse';
import { findIndexFrom } from './series';

export interface Extreme {
  ts: number;
  value: number;
  index: number;
}

/** The highest or lowest value from one index up to another; of a run of equal ones the middle. */
export function plateauExtreme(
  from: number,
  to: number,
  ts: number[],
  values: Values,
  minimum = false,
): Extreme | null {
  let run: { value: number; start: number; end: number; isOpen: boolean } | undefined;
  for (let i = from; i < to; i++) {
    const value = values[i];
    if (value == null) continue;
    if (!run || (minimum ? value < run.value : value > run.value))
      run = { value, start: i, end: i, isOpen: true };
    else if (value === run.value && run.isOpen) run.end = i;
    else run.isOpen = false;
  }
  if (!run) return null;
  const index = Math.round((run.start + run.end) / 2);
  return { ts: ts[index]!, value: run.value, index };
}

/** The maximum of each day that is over. With `skipMs`, the beginning of a day does not count. */
export function dailyExtremes(days: DaySummary[], ts: number[], values: Values, skipMs = 0): Extreme[] {
  return days.flatMap(({ timestamp, end }) => {
    const to = findIndexFrom(ts, end);
    return (to < ts.length && plateauExtreme(findIndexFrom(ts, timestamp + skipMs), to, ts, values)) || [];
  });
}

export const listExtremes = (ts: number[], values: Values, minDistance: number, minima = false): Extreme[] =>
  findLocalExtremes(ts, values, minDistance, minima).map((index) => ({
    ts: ts[index]!,
    value: values[index]!,
    index,
  }));

/** Highs, then lows, that are 3 hPa or more off the reference. */
export function pressureHighsAndLows(
  ts: number[],
  pressure: Values,
  minDistance: number,
  reference: number,
): Extreme[] {
  const highs = listExtremes(ts, pressure, minDistance).filter(({ value }) => value >= reference + 300);
  const lows = listExtremes(ts, pressure, minDistance, true).filter(
    (low) =>
      low.value < reference - 300 &&
      low.value >= 700 &&
      highs.every((high) => Math.abs(high.ts - low.ts) > 12 * utils.tsHour),
  );
  return [...highs, ...lows];
}

/** The peaks of the wind, or of its gusts where those are stronger. */
export function windPeakLabels({ ts, wind = [], gust }: ObsData, minDistance: number, threshold: number) {
  const isGust = (i: number) => (gust?.[i] ?? 0) > (wind[i] ?? 0);
  const strongest = wind.map((speed, i) => (isGust(i) ? gust![i]! : speed));
  return listExtremes(ts, strongest, minDistance)
    .filter(({ value }) => value > threshold)
    .map((peak) => ({ ...peak, isGust: isGust(peak.index) }));
}
