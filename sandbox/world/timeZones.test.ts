/*
 * Checks days on which clocks change, first the instant a local day begins, then the number of
 * hourly steps a forecast gives each day.
 */
import { expect, test } from 'vitest';
import { buildPointForecast } from './products/pointForecast';
import { findMidnight } from './timeZones';

test.each([
  ['Europe/Prague', '2027-03-28T00:30Z', '2027-03-27T23:00Z'],
  ['Europe/Prague', '2027-03-28T12:00Z', '2027-03-27T23:00Z'],
  ['Europe/Prague', '2026-10-25T00:30Z', '2026-10-24T22:00Z'],
  ['Europe/Prague', '2026-10-25T22:30Z', '2026-10-24T22:00Z'],
  ['America/New_York', '2026-11-01T18:00Z', '2026-11-01T04:00Z'],
  // There the day begins at 1 o'clock.
  ['Africa/Cairo', '2027-04-30T12:00Z', '2027-04-29T22:00Z'],
])('where the clocks of %s change, the day of %s begins at %s', (zone, ts, midnight) => {
  // For noon UTC on 28 March the offset is +2, which suggests 22:00Z; at that instant it is still
  // +1, hence 23:00Z.
  expect(findMidnight(zone, Date.parse(ts))).toBe(Date.parse(midnight));
});

// The second row adds up to 96, four times 24, so the 25-hour day leaves 23 for the last.
test.each([
  ['2027-03-26T12:00Z', [24, 24, 23]],
  ['2026-10-23T12:00Z', [24, 24, 25, 23]],
])('a forecast from %s on has days of %j hours', (now, hours) => {
  const place = { product: 'default', lat: 50.08, lon: 14.44 };
  const request = { ...place, now: Date.parse(now), days: hours.length, stepHours: 1, include: ['summary'] };
  const { summary } = buildPointForecast(request) as { summary: { segments: number }[] };
  expect(summary.map(({ segments }) => segments)).toEqual(hours);
});
