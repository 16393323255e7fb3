/*
 * Feeds small hand-made columns to the two arrow builders and checks which arrows come back, their
 * text and their length. The data holds just the fields that the builders read, hence the casts
 * through unknown.
 */
import { metrics } from '@kovraCore';
import { expect, test } from 'vitest';
import type {
  ForecastColumns,
  ModelForecast,
} from '../../shared/forecast/create-weather-rendering-data/index';
import { createWavesArrows, createWindArrows } from './compassArrows';

/**
 * Three times make three columns: 14 is nearest to the second, -5 to the first, 20 is the third.
 */
const ts = [0, 10, 20];

test('the waves of the selected column show, without a swell that is not there', () => {
  const data = {
    ts,
    wind: [5, 6, 7],
    windDir: [0, 90, 180],
    swell1: [1, 2, 3],
    swell1Period: [8, 9.6, 10],
    swell1Dir: [270, 280, 290],
    swell2: [1, null, 0.04],
    swell2Dir: [0, 0, 0],
  } as unknown as ForecastColumns;
  const arrows = createWavesArrows(data, 14);
  expect(arrows.map(({ ident, from }) => [ident, from])).toEqual([
    ['wind', 90],
    ['swell1', 280],
  ]);
  // The period of 9.6 is rounded to whole seconds, so 10s.
  expect(arrows[1]!.text).toBe(`${metrics.waves.convertValue(2)}, 10s`);
  expect(createWavesArrows(data, -5)).toHaveLength(3);
  // In the last column the second swell of 0.04 converts to 0 and is dropped.
  expect(createWavesArrows(data, 20)).toHaveLength(2);
});

/**
 * Without a gust the field is absent, and the builder reckons with 1.1 times the wind.
 */
const forecast = (model: string, wind: number, windGust?: number) =>
  ({
    model,
    fcst: {
      data: {
        ts,
        wind: [wind, wind, wind],
        windDir: [0, 90, 180],
        ...(windGust && { windGust: [windGust, windGust, windGust] }),
      },
    },
  }) as unknown as ModelForecast;

// The strongest wind is 10, so 10 gives 80 px, while 1 gives 8 px and is raised to 20. A gust must
// exceed 1.2 times the wind: 13 passes and 12 does not. The gust of 5 over a wind of 1 is left out
// because its arrow is too short.
test.each([
  {
    what: 'the strongest is longest, gusts show where they stand out',
    winds: [
      [10, 13],
      [10, 12],
      [1, 5],
    ],
    lengths: [80, 80, 20],
    gusts: [true, false, false],
  },
  { what: 'calm air has short arrows', winds: [[0], [0]], lengths: [20, 20], gusts: [false, false] },
])('$what', ({ winds, lengths, gusts }) => {
  const arrows = createWindArrows(
    winds.map(([wind, gust]) => forecast('gfs', wind!, gust)),
    9,
  );
  expect(arrows.map(({ lengthPx }) => lengthPx)).toEqual(lengths);
  expect(arrows.map(({ text }) => text.includes('G:'))).toEqual(gusts);
});

test.each(['wind', 'windDir'])('a model without "%s" has no arrow', (name) => {
  const lacking = forecast('gfs', 5);
  delete lacking.fcst.data[name];
  expect(createWindArrows([forecast('icon', 5), lacking], 0).map(({ ident }) => ident)).toEqual(['icon']);
});
