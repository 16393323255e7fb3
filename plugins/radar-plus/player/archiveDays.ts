import { dayMs, hourMs } from '../player/timelineScale';

/*
 * A day of the calendar is written as its midnight in UTC, whatever the zone: so days are counted by adding, and no
 * change of the clocks gets in the way.
 */

/** The day on which an instant lies. */
export function getDayOf(ts: number, isUtc: boolean): number {
  const date = new Date(ts);
  return isUtc
    ? Math.floor(ts / dayMs) * dayMs
    : Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
}

/** Where a day of the archive begins: at its midnight, or at the full hour of UTC before, on which frames lie. */
export function getDayStart(day: number, isUtc: boolean): number {
  const date = new Date(day);
  const midnight = new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()).getTime();
  return isUtc ? day : Math.floor(midnight / hourMs) * hourMs;
}

/** The whole weeks that hold a day's month; `firstWeekday` counts from Sunday with 0. */
export function listGridDays(day: number, firstWeekday: number): number[] {
  const date = new Date(day);
  const first = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth()));
  const length = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1, 0)).getUTCDate();
  const before = (first.getUTCDay() - firstWeekday + 7) % 7;
  const count = Math.ceil((before + length) / 7) * 7;
  return Array.from({ length: count }, (_, index) => first.getTime() + (index - before) * dayMs);
}
