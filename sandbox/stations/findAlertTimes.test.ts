/*
 * Checks the times that an alert yields against the point forecast, which should show the same
 * model run. Expected times are worked out from the table itself, so the tests do not depend on
 * particular weather values. The clock is fixed, and the places differ in their offset from UTC,
 * which brings out slips in local hours and days.
 */
import { expect, test } from 'vitest';
import { buildPointForecast } from '../world/products/pointForecast';
import { findAlertTimes } from './findAlertTimes';
import { hourMs } from './observe';

const now = Date.UTC(2026, 5, 10, 9, 40);
const place = { lat: 46.948, lon: 7.447 };
const everyDay = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
/**
 * Days count from 1 for today, so this covers today and the next three. Three hours are one step,
 * so a single fitting step is enough.
 */
const time = { type: 'time', days: everyDay, minDurationHours: 3, rangeDays: { from: 1, to: 4 } };
/**
 * A range so wide that any weather meets it, which leaves the time condition to decide.
 */
const warm = { type: 'temperature', rangeKelvin: { from: 200, to: 330 } };

test('an alert names the times at which its conditions hold, within its hours and days', () => {
  const always = findAlertTimes(
    { ...place, conditions: [warm, { ...time, hours: [{ from: 9, to: 15 }] }] },
    now,
  );
  // Local time is two hours ahead of UTC: steps at 11 and 14 o'clock on four days.
  expect(always).toHaveLength(8);
  // This step began before now, at 09:40, but is still under way and counts.
  expect(new Date(always[0]!).toISOString()).toBe('2026-06-10T09:00:00.000Z');
  // 10 June 2026 is a Wednesday; the four days end on Saturday and hold no Monday.
  const monday = findAlertTimes({ ...place, conditions: [warm, { ...time, days: ['mon'] }] }, now);
  expect(monday).toEqual([]);
});

test.each([null, 'gfs'])(
  'the times are those at which the table of the model %s meets the condition',
  (model) => {
    const request = { ...place, product: model ?? 'default', now, days: 4, stepHours: 3, include: [] };
    const { ts, temperature } = (buildPointForecast(request) as { data: Record<string, number[]> }).data;
    // Half-way between two values as the table rounds them.
    const from = temperature!.toSorted((a, b) => a - b)[20]! + 0.005;
    const conditions = [{ ...warm, rangeKelvin: { from, to: 400 } }, time];
    const expected = ts!.filter((at, i) => at > now - 3 * hourMs && temperature![i]! > from);
    // Guards against a comparison of two empty or nearly empty lists.
    expect(expected.length).toBeGreaterThan(3);
    expect(findAlertTimes({ ...place, model, conditions }, now)).toEqual(expected);
    expect(findAlertTimes({ ...place, suspended: true, conditions }, now)).toEqual([]);
  },
);

test.each([
  ['London', 51.5, -0.12, 1],
  ['Bern', 46.948, 7.447, 2],
  ['Colombo', 6.93, 79.85, 5.5],
])('dry mornings in %s are those whose hours the table shows as dry', (_, lat, lon, offset) => {
  const request = { lat, lon, product: 'ecmwf', now, days: 5, stepHours: 3, include: [] };
  const { ts, precipAmount } = (buildPointForecast(request) as { data: Record<string, number[]> }).data;
  // Rain is told at the end of its three hours and judged by their middle. Hours from 6 to 12
  // therefore mean sums that end from 7:30 up to, but not including, 13:30.
  const isOfMorning = (hour: number) => hour >= 6 + 1.5 && hour < 12 + 1.5;
  const mornings = ts!.flatMap((at, i) =>
    at > now - 3 * hourMs && isOfMorning((at / hourMs + offset) % 24) ? { at, rain: precipAmount![i]! } : [],
  );
  const dry = mornings.filter(({ rain }) => rain <= 0.2);
  // At least one morning must be wet, or the test would pass without the rain being looked at.
  expect(dry.length).toBeLessThan(mornings.length);
  const rainfall = { type: 'rainfall', hours: 3, rangeMillimeters: { from: 0, to: 0.2 } };
  const asked = { ...time, hours: [{ from: 6, to: 12 }], rangeDays: { from: 1, to: 5 } };
  const times = findAlertTimes({ lat, lon, model: 'ecmwf', conditions: [rainfall, asked] }, now);
  expect(times).toEqual(dry.map(({ at }) => at));
});

test.each([
  ['London', 51.5, -0.12, 1],
  ['Bern', 46.948, 7.447, 2],
  ['Athens', 37.98, 23.73, 3],
])(
  'late in the evening in %s, all that an alert can ask for is of the days asked for',
  (_, lat, lon, offset) => {
    // Late hours catch a shift over midnight: a rain sum for the evening may end on the next day.
    const late = { ...time, hours: [{ from: 21, to: 24 }], rangeDays: { from: 2, to: 3 } };
    const anyRain = { type: 'rainfall', hours: 3, rangeMillimeters: { from: 0, to: 1000 } };
    // The second value is how far the time that counts lies before the step: none for temperature,
    // an hour and a half as soon as rain is among the conditions.
    for (const [wanted, middle] of [
      [[warm], 0],
      [[anyRain], 1.5],
      [[warm, anyRain], 1.5],
    ] as const) {
      const times = findAlertTimes({ lat, lon, conditions: [...wanted, late] }, now);
      const days = times.map((ts) => new Date(ts + (offset - middle) * hourMs).getUTCDate());
      // The slot is as long as a step, so each of the two days gives exactly one time.
      expect(days).toEqual([11, 12]);
    }
  },
);

// In turn: a list with null in it, a record in place of a list, a range beyond the longest
// forecast, and a range without its end.
test.each([
  [[null]],
  [{ a: 1 }],
  [[warm, { ...time, rangeDays: { from: 1, to: 20_000 } }]],
  [[warm, { ...time, rangeDays: { from: 1 } }]],
])('the conditions %j are refused', (conditions) => {
  expect(() => findAlertTimes({ ...place, conditions }, now)).toThrow('Expected');
});
