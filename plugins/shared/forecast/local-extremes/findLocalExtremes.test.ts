/*
 * Checks which peaks or troughs survive a minimum distance on an hourly axis.
 */
import { expect, test } from 'vitest';
import { findLocalExtremes } from './findLocalExtremes';

// In the first case the peaks 3 and 4 lie 2 h apart, nearer than 3 h, so the higher one stays.
test.each([
  { values: [1, 3, 1, 4, 1], hours: 3, expected: [3] },
  { values: [1, 3, 1, 4, 1], hours: 1, expected: [1, 3] },
  { values: [1, 5, 1, 5, 1], hours: 3, expected: [1] },
  { values: [5, 4, 3, 3, 9], hours: 1, minima: true, expected: [2] },
  { values: [1, 3, null, 4, 1, 2, 1], hours: 1, expected: [5] },
  { values: [9, 1], hours: 1, expected: [] },
])('$values has its extremes $hours h apart at $expected', ({ values, hours, minima, expected }) => {
  expect(findLocalExtremes([0, 1, 2, 3, 4, 5, 6], values, hours, minima)).toEqual(expected);
});
