/*
 * Checks where a time lands in a forecast table, in px, and which entry of a list lies nearest to
 * a value, a tie going to the later entry and an empty list giving 0.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import type { ForecastColumns } from '../create-weather-rendering-data/index';
import { nearestTimestampIndex, timestampToTableX } from './tablePositions';

const { tsHour } = utils;

test.each([
  { hours: 4, utcOffset: 1, x: 57 },
  { hours: 3, utcOffset: 0, x: 34 },
  { hours: -5, utcOffset: 0, x: 0 },
  { hours: 9, utcOffset: 0, x: 102 },
])('$hours h into a table at UTC+$utcOffset lies at $x px', ({ hours, utcOffset, x }) => {
  // Three columns share 102 px, so each is 34 px wide.
  const data = { ts: [0, 3 * tsHour, 6 * tsHour], hour: [] } as unknown as ForecastColumns;
  expect(timestampToTableX({ data, pxWidth: 102, dataLength: 3, utcOffset }, hours * tsHour)).toBe(x);
});

test.each([
  [[], 5, 0],
  [[0, 10], 4, 0],
  [[0, 10], 5, 1],
  [[0, 10], 12, 1],
  [[3, 10], 1, 0],
])('nearest in %j to %d is entry %d', (list, value, index) => {
  expect(nearestTimestampIndex(list, value)).toBe(index);
});
