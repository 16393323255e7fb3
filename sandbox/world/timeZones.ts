import lookUpZone from '@photostructure/tz-lookup';

const formats = new Map<string, Intl.DateTimeFormat>();

export const findTimeZone = (lat: number, lon: number): string => lookUpZone(lat, lon);

/** Minutes that a zone is ahead of UTC at an instant. */
export function findOffsetMinutes(zone: string, ts: number): number {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
    formats.set(zone, format);
  }
  const text = format.formatToParts(ts).find(({ type }) => type === 'timeZoneName')?.value ?? '';
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(text) ?? [];
  return sign ? (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) : 0;
}

/** An offset such as `+05:30`. */
export function formatOffset(minutes: number): string {
  const two = (value: number) => String(Math.floor(Math.abs(value))).padStart(2, '0');
  return `${minutes < 0 ? '-' : '+'}${two(minutes / 60)}:${two(minutes % 60)}`;
}

const dayMs = 86_400_000;

/** Local midnight before an instant, in ms. */
export function findMidnight(zone: string, ts: number): number {
  const offsetMs = findOffsetMinutes(zone, ts) * 60_000;
  const midnight = Math.floor((ts + offsetMs) / dayMs) * dayMs;
  // The clocks may have changed since.
  return midnight - findOffsetMinutes(zone, midnight - offsetMs) * 60_000;
}

/** Keys of the weekdays' names, from Sunday. */
export const weekdays = ['SUN', 'MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT'];
