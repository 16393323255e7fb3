import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import type { ForecastColumns } from '../create-weather-rendering-data/index';
import { nearestTimestampIndex, tableXToTimestamp, timestampToTableX } from './tablePositions';

const { tsHour } = utils;

test.each([
  { hours: 4, utcOffset: 1, x: 57 },
  { hours: 3, utcOffset: 0, x: 34 },
  { hours: -5, utcOffset: 0, x: 0 },
  { hours: 9, utcOffset: 0, x: 102 },
])('$hours h into a table at UTC+$utcOffset lies at $x px', ({ hours, utcOffset, x }) => {
  const data = { ts: [0, 3 * tsHour, 6 * tsHour], hour: [] } as unknown as ForecastColumns;
  expect(timestampToTableX({ data, pxWidth: 102, dataLength: 3, utcOffset }, hours * tsHour)).toBe(x);
});

test.each([
  { x: 30, utcOffset: 2, hours: 1 },
  { x: 40, utcOffset: 2, hours: 2 },
  { x: 30, utcOffset: 0, hours: 3 },
  { x: 90, utcOffset: 0, hours: 9 },
])('$x px in a table at UTC+$utcOffset stand for $hours h', ({ x, utcOffset, hours }) => {
  const data = { ts: [0, 3 * tsHour, 6 * tsHour], hour: [] } as unknown as ForecastColumns;
  expect(tableXToTimestamp({ data, pxWidth: 90, dataLength: 3, utcOffset }, x)).toBe(hours * tsHour);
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
