import { utils } from '@kovraCore';

/** Hours that phones offer. */
export const accumulationDurations = [12, 24, 48, 96, 192];

/** The shorter one half-way between two. */
export const findNearestDuration = (hours: number): number =>
  accumulationDurations.reduce((best, duration) =>
    Math.abs(duration - hours) < Math.abs(best - hours) ? duration : best,
  );

/**
 * The hours to accumulate when those asked for run past the end, or are none that phones offer: the longest duration
 * that fits, if any does.
 */
export function fitDuration(ts: number, hours: number, end: number): number {
  const fits = (duration: number) => duration <= hours && ts + duration * utils.tsHour <= end;
  return accumulationDurations.findLast(fits) ?? hours;
}
