import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import { findNearestDuration, fitDuration } from './durations';
import { placeBoxes } from './placeBoxes';

test.each([
  [17, 12],
  [18, 12],
  [19, 24],
  [150, 192],
  [500, 192],
])('%i hours become %i on a phone', (hours, duration) => expect(findNearestDuration(hours)).toBe(duration));

test.each([
  [30, 48, 24],
  [30, 24, 24],
  [200, 192, 192],
  [5, 48, 48],
])('%i hours before the end %i hours become %i', (hoursLeft, hours, fitting) => {
  expect(fitDuration(0, hours, hoursLeft * utils.tsHour)).toBe(fitting);
});

test.each([
  ['in the middle', 400, 600],
  ['at the left end', 0, 30],
  ['at the right end', 960, 1000],
  ['over all', 0, 1000],
])('the boxes stay on the bar and off each other %s', (_, fromLeft, toLeft) => {
  const boxes = placeBoxes({ fromLeft, toLeft, fromWidth: 100, toWidth: 140, barWidth: 1000 });
  const from = fromLeft + boxes.from;
  const to = toLeft + boxes.to;
  expect(from).toBeGreaterThanOrEqual(-16);
  expect(to - (from + 100)).toBeGreaterThanOrEqual(4);
  expect(to + 140).toBeLessThanOrEqual(1016);
});
