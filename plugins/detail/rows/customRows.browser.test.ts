/*
 * Checks the computations behind three custom rows: starts of precipitation kinds, notable air
 * quality and the tide curve. Each gets small columns whose results can be worked out by hand.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import type {
  Column,
  ForecastColumns,
  WeatherRenderingData,
} from '../../shared/forecast/create-weather-rendering-data/index';
import { findAqiMoments } from './findAqiMoments';
import { precipTypeStarts } from './precipTypeStarts';
import { createTideCurve, type TideAnswer } from './tideCurve';

const { tsHour } = utils;

/** Columns of 3 hours, 30 px wide. */
function createRendered(
  columns: Record<string, (number | null)[]>,
  more: Partial<WeatherRenderingData> = {},
) {
  const dataLength = Object.values(columns)[0]!.length;
  // Times start at 0: three columns lie at 0, 3 and 6 hours.
  const ts = Array.from({ length: dataLength }, (_, i) => i * 3 * tsHour);
  const data = { ts, hour: ts.map((time) => (time / tsHour) % 24), ...columns } as ForecastColumns;
  return { data, dataLength, pxWidth: 30 * dataLength, utcOffset: 0, ...more } as WeatherRenderingData;
}

// Where a kind is expected, only the second column meets its limits: convective 0.5 is below 0.8 ×
// 0.7 = 0.56 but above 0.8 × 0.6 = 0.48. In the last case one total is null and the snow of 2
// stays under 0.6 × 5 = 3.
test.each<{ columns: Record<string, Column>; expected?: object }>([
  { columns: { precipAmount: [1, 1], precipType: [0, 2] }, expected: { freezingRain: 3 * tsHour } },
  {
    columns: { precipAmount: [0.7, 0.6], precipConvectiveAmount: [0.5, 0.5] },
    expected: { convective: 3 * tsHour },
  },
  { columns: { precipAmount: [0.3, 0.2], precipSnowAmount: [0.1, 0.2] }, expected: { snow: 3 * tsHour } },
  { columns: { precipAmount: [null, 5], precipSnowAmount: [1, 2] }, expected: undefined },
])('$columns begins with $expected', ({ columns, expected }) => {
  expect(precipTypeStarts(createRendered(columns))).toEqual(expected);
  // With reliability ending at time 0, a start at 3 hours is dropped.
  expect(precipTypeStarts(createRendered(columns, { lastReliableDataTs: 0 }))).toBeUndefined();
});

// A dip needs three columns to either peak. The 30 in the first case is only two from the peak of
// 70 and is left out; the 40 in the second is three from both and stays.
test.each([
  {
    aqiUs: [20, 70, 40, 30, 45, 50, 90, 20],
    moments: [
      [1, 70],
      [6, 90],
    ],
  },
  {
    aqiUs: [20, 70, 60, 55, 40, 52, 60, 90, 20],
    moments: [
      [1, 70],
      [4, 40],
      [7, 90],
    ],
  },
  { aqiUs: [0, 0, 0, 0], moments: [] },
])('the air of $aqiUs is described at $moments', ({ aqiUs, moments }) => {
  const found = findAqiMoments(createRendered({ aqiUs }).data);
  expect(found.map(({ column, value }) => [column, value])).toEqual(moments);
});

function createAnswer(heights: number[]): TideAnswer['data'] {
  // The first time lies an hour before the table, the second on its left edge.
  return { heights, hours: heights.map((_, i) => (i - 1) * tsHour), types: heights.map(() => 'High') };
}

// A range of 2.5 m gives a margin of 27 - 5 = 22 px; one of 6 m would give 15 and is held at 21.
// Level water has no range and stays in the middle, at 30.
test.each([
  { heights: [0, 2.5, 1, 2, 1], lowest: 38, highest: 22 },
  { heights: [-3, 3, 1, 2, 1], lowest: 39, highest: 21 },
  { heights: [1, 1, 1, 1, 1], lowest: 30, highest: 30 },
])('water of $heights m swings between $highest and $lowest px', ({ heights, lowest, highest }) => {
  const curve = createTideCurve(createAnswer(heights), createRendered({ waves: [1, 1, 1] }));
  expect(curve.getY(Math.min(...heights))).toBeCloseTo(lowest);
  expect(curve.getY(Math.max(...heights))).toBeCloseTo(highest);
  expect(curve.path).not.toMatch(/NaN|Infinity/);
  // Times left of the table and the last two have no label.
  expect(curve.moments.map(({ ts }) => ts)).toEqual([tsHour]);
});
