import { expect, test } from 'vitest';
import { weatherAt } from '../world/weatherAt';
import { findAlertTimes } from './findAlertTimes';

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

test('a condition is judged by the weather of the sample world', () => {
  const limit = weatherAt({ ...place, ts: Date.UTC(2026, 5, 11, 12) }).temperature;
  const range = { from: limit - 0.01, to: 400 };
  const times = findAlertTimes({ ...place, conditions: [{ ...warm, rangeKelvin: range }, time] }, now);
  expect(times).toContain(Date.UTC(2026, 5, 11, 12));
  for (const ts of times) expect(weatherAt({ ...place, ts }).temperature).toBeGreaterThanOrEqual(range.from);
  expect(findAlertTimes({ ...place, suspended: true, conditions: [warm, time] }, now)).toEqual([]);
});
