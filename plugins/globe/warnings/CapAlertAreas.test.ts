/*
 * Checks that getDay counts calendar days, not spans of 24 hours, when the clocks change.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getDay } from './CapAlertAreas';

afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

test.each([
  ['the clocks go back', '2026-10-25T12:00+01:00', '2026-10-25T23:30+01:00', 'today'],
  ['the clocks go back', '2026-10-25T12:00+01:00', '2026-10-26T23:30+01:00', 'tomm'],
  ['the clocks go forward', '2026-03-29T12:00+02:00', '2026-03-30T00:30+02:00', 'tomm'],
  ['the clocks go forward', '2026-03-29T12:00+02:00', '2026-03-31T00:00+02:00', 'later'],
])('on the day on which %s, at %s, a warning until %s is for "%s"', (_, now, end, day) => {
  vi.stubEnv('TZ', 'Europe/Prague');
  vi.useFakeTimers({ now: Date.parse(now), toFake: ['Date'] });
  expect(getDay(Date.parse(end))).toBe(day);
});
