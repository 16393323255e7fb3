/*
 * Checks the timeline's scale, the window and pace of a pass, the choice of its frames, their lag
 * and the weeks of the calendar, all around a newest frame of 10:35 and a present of 10:38.
 */
import { expect, test } from 'vitest';
import { listGridDays } from './archiveDays';
import {
  filterAnimationTimestamps,
  getAnimationDurationMs,
  getPlaybackWindow,
  timeLagFactor,
} from './playback';
import { hourMs, liveTimelineSegments, minuteMs, TimelineScale } from './timelineScale';

const refTimeTs = Date.UTC(2024, 4, 6, 10, 35);
const now = refTimeTs + 3 * minuteMs;
const calendar = { start: refTimeTs - 24 * hourMs, end: now + hourMs, refTimeTs, isArchive: false };

test.each([
  [-30, 0, 'long'],
  [-12, 1 / 6, 'long'],
  [-1, 0.5, 'medium'],
  [0, 0.75, 'short'],
  [2, 1, 'short'],
])('%d hours from now lie at %d of the timeline, in the range %s', (hours, position, range) => {
  const scale = new TimelineScale(liveTimelineSegments, now);
  expect(scale.get(now + hours * hourMs)).toBeCloseTo(position);
  expect(scale.getRange(now + hours * hourMs)).toBe(range);
  // Times off the timeline come back as its ends: -30 hours as -24, and 2 as 1.
  expect(scale.invert(position)).toBe(now + Math.min(Math.max(hours, -24), 1) * hourMs);
});

test.each([
  ['the last hour', 1, {}, now - hourMs, refTimeTs],
  ['the nowcast', 3, {}, refTimeTs, calendar.end],
  ['the nowcast again', 0, { wasNowcast: true }, refTimeTs, calendar.end],
  ['both', 3, { isCombined: true, range: 'medium' as const }, now - 6 * hourMs, calendar.end],
  ['the last hour of frames that have stopped', 0, { now: now + 2 * hourMs }, refTimeTs - hourMs, refTimeTs],
])('a pass plays %s from %d minutes after the newest frame', (_, minutes, choice, start, end) => {
  const usual = { calendar, now, range: 'short' as const, isCombined: false, wasNowcast: false };
  expect(getPlaybackWindow({ ...usual, ts: refTimeTs + minutes * minuteMs, ...choice })).toMatchObject({
    start,
    end,
  });
});

test('a pass is slower from near by', () => {
  expect([3, 10, 17].map((zoom) => getAnimationDurationMs('medium', zoom))).toEqual([5000, 10_000, 15_000]);
});

test('six hours play every quarter of an hour from just before their start, and end with the newest frame', () => {
  const times = Array.from({ length: 100 }, (_, i) => refTimeTs - (99 - i) * 5 * minuteMs);
  // Quarters are those of the clock: 365 minutes before 10:35 is 04:30, just before the start at
  // 04:35. The newest frame lies off them and is added.
  const ages = filterAnimationTimestamps(times, 'medium', refTimeTs).map((ts) => (refTimeTs - ts) / minuteMs);
  expect([ages.slice(0, 2), ages.slice(-3)]).toEqual([
    [365, 350],
    [20, 5, 0],
  ]);
});

test('a frame lags from half a step on', () => {
  // Half a step is free and the sign does not matter: 0.75 steps give 0.25, and 1.5 reach the
  // limit of 1.
  expect([0.5, -0.75, 1.5].map((steps) => timeLagFactor(steps * 600, 600))).toEqual([0, 0.25, 1]);
});

// February 2024 begins on a Thursday, day 4. Weeks from Friday need six days before it, and 6 + 29
// fill 35 exactly.
test.each([
  [1, '2024-01-29', 35],
  [0, '2024-01-28', 35],
  [4, '2024-02-01', 35],
  [5, '2024-01-26', 35],
])('weeks that begin with day %d show February 2024 from %s', (firstWeekday, first, count) => {
  const days = listGridDays(Date.UTC(2024, 1, 17), firstWeekday);
  expect([days[0], days.length]).toEqual([Date.parse(first), count]);
});
