/*
 * Puts ascents into words: date, station and flight time. Dates and times are in UTC, whatever the
 * user's time zone, and the month is written in the user's language.
 */
import { format, store, trans, utils } from '@kovraCore';

export function utcDateAndTime(ts: number, withYear = false): string {
  const year = withYear ? 'numeric' : undefined;
  // Without a fixed calendar some languages would count years differently. An undefined `year`
  // leaves the year out.
  const date = new Date(ts).toLocaleDateString(store.get('usedLang'), {
    calendar: 'gregory',
    day: 'numeric',
    month: 'short',
    year,
    timeZone: 'UTC',
  });
  return `${date} ${format.hourMinuteUTC(ts)}`;
}

export function describeStation({ name, stationId }: { name?: string; stationId?: string }): string {
  // The id is added in brackets if it differs from the name; otherwise whichever of the two exists
  // stands alone.
  return name && stationId && name !== stationId ? `${name} (${stationId})` : stationId || name || '';
}

/** The date is isolated, so that a Hebrew month keeps its day, year and hour around it behind a Latin name. */
export const describeAscent = (info: { name?: string; stationId?: string; timestamp: number }): string =>
  `${describeStation(info)} - \u2068${utcDateAndTime(info.timestamp, true)}\u2069`;

export function formatFlightTime(ms: number): string {
  const { t } = trans;
  // Rounded before it is split, so 59,600 ms counts as a full minute and never reads as 60
  // seconds.
  const total = Math.round(ms / 1000);
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  const rest = utils.template(t.DURATION_SECONDS, { seconds });
  if (total < 60) return rest;
  return `${utils.template(hours ? t.DURATION_H_M : t.DURATION_MIN, { hours, minutes })} ${rest}`;
}
