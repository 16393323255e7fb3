import { expect, test } from 'vitest';
import { findCurrentTideIndex, formatTideValue, type TideEntry } from './index';

const entries: TideEntry[] = [
  [100, 'HT', 2],
  [200, 'LT', 0],
  [300, 'HT', 2],
];

test.each([
  [50, -1],
  [100, 0],
  [150, 0],
  [200, 1],
  [299, 1],
  [350, -1],
])('at %d s the tide of entry %d runs', (seconds, index) => {
  expect(findCurrentTideIndex(entries, seconds)).toBe(index);
});

test('heights come in feet and metres, currents in knots', () => {
  expect([formatTideValue(2, true), formatTideValue(1.5, false)]).toEqual(['7ft, 2m', '1.5kt']);
});
