import { expect, test } from 'vitest';
import { buildPointForecast } from '../world/products/pointForecast';
import { weatherAt } from '../world/weatherAt';
import { findAlertTimes } from './findAlertTimes';
import { hourMs } from './observe';

const now = Date.UTC(2026, 5, 10, 9, 40);
const place = { lat: 46.948, lon: 7.447 };
const everyDay = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
const time = { type: 'time', days: everyDay, minDurationHours: 3, rangeDays: { from: 1, to: 4 } };
const warm = { type: 'temperature', rangeKelvin: { from: 200, to: 330 } };

test('an alert names the times at which its conditions hold, within its hours and days', () => {
  const always = findAlertTimes(
    { ...place, conditions: [warm, { ...time, hours: [{ from: 9, to: 15 }] }] },
    now,
  );
  // Local time is two hours ahead of UTC: steps at 11 and 14 o'clock on four days.
  expect(always).toHaveLength(8);
  expect(new Date(always[0]!).toISOString()).toBe('2026-06-10T09:00:00.000Z');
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
    expect(expected.length).toBeGreaterThan(3);
    expect(findAlertTimes({ ...place, model, conditions }, now)).toEqual(expected);
    expect(findAlertTimes({ ...place, suspended: true, conditions }, now)).toEqual([]);
  },
);

test.each([
  ['London', 51.5, -0.12, 0, 3],
  ['Oslo', 59.9, 10.75, 1, 3],
  ['Darwin', -12.46, 130.84, 9.5, 3],
  ['Colombo', 6.93, 79.85, 5.5, 12],
])('dry mornings in %s are dry up to the end of the hours asked for', (_, lat, lon, offset, hours) => {
  const midnight = Date.UTC(2027, 0, 2) - offset * hourMs;
  const rainfall = { type: 'rainfall', hours, rangeMillimeters: { from: 0, to: 0.2 } };
  const slots = [6, 9].map((from) => ({ from, to: from + 3 }));
  const times = findAlertTimes(
    { lat, lon, model: 'ecmwf', conditions: [rainfall, { ...time, hours: slots }] },
    midnight,
  );
  const model = { directory: 'forecast/ecmwf-hres', refTs: midnight };
  const ends = [0, 1, 2, 3].flatMap((day) => slots.map(({ to }) => midnight + (24 * day + to) * hourMs));
  const dry = ends.filter((end) => {
    const rain = Array.from({ length: hours }, (_, i) =>
      weatherAt({ lat, lon, ts: end - (i + 0.5) * hourMs, model }),
    );
    return rain.reduce((sum, { rain }) => sum + rain, 0) <= 0.2;
  });
  expect(times.map((ts) => ends.find((end) => end > ts))).toEqual(dry);
});

test.each([
  [[null]],
  [{ a: 1 }],
  [[warm, { ...time, rangeDays: { from: 1, to: 20_000 } }]],
  [[warm, { ...time, rangeDays: { from: 1 } }]],
])('the conditions %j are refused', (conditions) => {
  expect(() => findAlertTimes({ ...place, conditions }, now)).toThrow('Expected');
});
