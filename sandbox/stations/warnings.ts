/*
 * Derives weather warnings for a place by sampling the world every three hours over 48 hours and
 * holding the samples against the limits of each danger. A danger yields at most one warning,
 * which spans its first to its last sample at or over the lowest limit and is graded by the worst
 * one. Times are given both as timestamps and as local day and hour.
 */
import { weatherAt, type Weather } from '../world/weatherAt';
import { findOffsetMinutes, findTimeZone, formatOffset, weekdays } from '../world/timeZones';
import { hourMs, minuteMs } from './observe';

type Severity = 'M' | 'S' | 'E';

interface Danger {
  /** The letter that the app shows a sign for. */
  type: string;
  event: string;
  read: (weather: Weather) => number;
  /** From these values on the warning is moderate, severe and extreme. */
  limits: [number, number, number];
}

const dangers: Danger[] = [
  { type: 'W', event: 'Strong wind', read: ({ gust }) => gust, limits: [19, 26, 33] },
  { type: 'R', event: 'Heavy rain', read: ({ rain, snowfall }) => rain - snowfall, limits: [5, 10, 18] },
  { type: 'S', event: 'Heavy snowfall', read: ({ snowfall }) => snowfall, limits: [1.5, 3, 6] },
  { type: 'T', event: 'Thunderstorms', read: ({ lightning }) => lightning, limits: [0.5, 2, 6] },
  { type: 'H', event: 'High temperature', read: ({ temperature }) => temperature, limits: [307, 311, 315] },
  {
    type: 'L',
    event: 'Low temperature',
    // Cold and fog are worse the lower the value, so value and limits are negated and one `>=`
    // serves throughout: -256 means 256 K or colder, about -17 °C.
    read: ({ temperature }) => -temperature,
    limits: [-256, -248, -240],
  },
  { type: 'G', event: 'Fog', read: ({ visibility }) => -visibility, limits: [-200, -80, -20] },
];
const severities: Severity[] = ['M', 'S', 'E'];
const stepMs = 3 * hourMs;
const aheadSteps = 16;

/** Warnings of the coming two days, made from the weather itself. */
export function findWarnings(lat: number, lon: number, now: number) {
  // The window starts at the last full three hours, 12:00 for 12:40 UTC, so calls within the same
  // step sample the same times.
  const first = Math.floor(now / stepMs) * stepMs;
  const weathers = Array.from({ length: aheadSteps }, (_, i) =>
    weatherAt({ lat, lon, ts: first + i * stepMs }),
  );
  const zone = findTimeZone(lat, lon);
  const describeTime = (ts: number) => {
    const local = new Date(ts + findOffsetMinutes(zone, ts) * minuteMs);
    return {
      weekday: weekdays[local.getUTCDay()],
      day: local.getUTCDate(),
      hour: String(local.getUTCHours()).padStart(2, '0'),
    };
  };
  const data = dangers.flatMap(({ type, event, read, limits }) => {
    const values = weathers.map(read);
    const start = values.findIndex((value) => value >= limits[0]);
    if (start < 0) return [];
    // Calmer steps in between do not split a warning: gusts of 20, 10 and 27 give a single one of
    // nine hours. The added 1 lets it last to the end of its last step.
    const end = values.findLastIndex((value) => value >= limits[0]) + 1;
    const worst = Math.max(...values);
    // The worst value reaches at least the first limit here, so the index is never -1; a gust of
    // 27 gives 1, severe. `severities` must keep the order of `limits`.
    const severity = severities[limits.findLastIndex((limit) => worst >= limit)]!;
    const [startTs, endTs] = [first + start * stepMs, first + end * stepMs];
    const text = {
      headline: event,
      description: `${event} is expected in the sample world. This warning is made up.`,
      instruction: '',
      event,
      senderName: 'Sample weather service',
    };
    return {
      id: `${type}${startTs / hourMs}-${Math.round(lat)}-${Math.round(lon)}`,
      ident: `${severity}${type}`,
      type,
      severity,
      start: startTs,
      end: endTs,
      startLocal: describeTime(startTs),
      endLocal: describeTime(endTs),
      updated: first,
      event,
      senderName: text.senderName,
      areaDesc: '',
      certainty: 'Likely',
      languages: ['en'],
      info: { en: text },
    };
  });
  const offset = findOffsetMinutes(zone, now);
  return { data, celestial: { TZname: zone, TZoffsetFormatted: formatOffset(offset) } };
}
