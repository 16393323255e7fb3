/*
 * Checks the profile code against physical reference values and small hand-made forecasts. The
 * first tests call the interpolation and thermodynamics functions directly. The later ones build a
 * series with `createSeries`, which sends a made-up answer through the real shape and
 * `groupForecast`, and read it with `findProfileAt`.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { findProfileAt, groupForecast, soundingShape } from './forecastProfiles';
import { blendLevels, createPressureToElevation, firstCrossing, interpolateAt } from './interpolation';
import * as air from './thermodynamics';

const north = { level: 1000, gh: 0, wind: 10 };

test.each([
  // Tables of the vapour pressure over water.
  [air.saturationVapourPressure(293.15), 23.39, 0.05],
  [air.dewpointFromVapourPressure(12.28), 283.15, 0.05],
  [air.moistLapseRate(1000, 293.15), 0.0362, 0.0002],
  [293.15 - air.dryAdiabatTemperature(999, 293.15, 1000), 0.0837, 0.0001],
  // On printed diagrams the moist adiabat of 20 °C meets 500 hPa near -8.5 °C.
  [air.traceMoistAdiabat(293.15, 1000, 500).at(-1)![0], 264.65, 0.5],
  // A spread of 10 K puts the clouds some 1,250 m up.
  [air.liftingCondensationLevel(1000, 293.15, 283.15)[1], 861, 3],
  [blendLevels({ level: 1000, gh: 0 }, { level: 900, gh: 900 }, 0.5).level, 948.7, 0.05],
  [blendLevels({ ...north, windDir: 350 }, { ...north, windDir: 10 }, 0.25).windDir!, 355, 0.1],
  [interpolateAt([1000, 850, 700], [0, 15, 45], 1010), -1, 1e-9],
  [interpolateAt([1000, 850, 700], [0, 15, 45], 500), 85, 1e-9],
])('%d is the known %d', (value, known, tolerance) => {
  expect(Math.abs(value - known)).toBeLessThan(tolerance);
});

test('of several crossings the lowest counts', () => {
  // The gap goes from 1 to -3 over the first 100 m, so it is zero after a quarter of them.
  expect(firstCrossing([0, 0, 0, 0], [1, -3, 2, -2], [0, 100, 200, 300])).toEqual([0, 25]);
  expect(firstCrossing([0, 0], [1, 2], [0, 100])).toBeNull();
});

test('saturated air condenses at the ground, and very dry air never by the sun alone', () => {
  // Only the lower point carries a dew point, so the cases differ in the moisture at the ground
  // alone.
  const find = (dewpoint?: number) => {
    const points = [
      { level: 1000, gh: 100, temp: 290, dewpoint },
      { level: 700, gh: 3000, temp: 275 },
    ];
    return air.condensationLevels(points, createPressureToElevation(points));
  };
  expect(find(290)).toMatchObject({ ccl: [expect.closeTo(290), 100], tcon: expect.closeTo(290) });
  expect(find(240)).toMatchObject({ ccl: null, tcon: null, lcl: expect.any(Array) });
  expect(find()).toEqual({ ccl: null, tcon: null, lcl: null });
});

/**
 * At the second time the levels lie 80 m lower and the air is 4 K warmer. `changes` replaces
 * columns by key, and `forecastTimes` may be denser than the sounding's own two steps.
 */
function createSeries(modelElevation: number, changes = {}, forecastTimes = [0, 1000], merged?: object) {
  const ts = [0, 1000];
  const levels = {
    surface: [0, 0, 284],
    '1000h': [100, 20, 288],
    '850h': [1500, 1420, 280],
    '700h': [3000, 2920, 270],
    '500h': [5600, 5520, 250],
  };
  const columns = Object.entries(levels).flatMap(([level, [gh, laterGh, temp]]) => [
    [`gh-${level}`, [gh, laterGh]],
    [`temp-${level}`, [temp, temp! + 4]],
    [`rh-${level}`, [50, 50]],
  ]);
  const sounding = { ts, ...Object.fromEntries(columns), ...changes };
  return groupForecast(
    v.parse(soundingShape, {
      header: { elevation: 0, modelElevation, merged },
      data: { ts: forecastTimes },
      sounding,
    }),
  );
}

test('on a mountain the profile starts at the ground, and is blended between the hours', () => {
  const series = createSeries(800);
  const [first, middle, last] = [-5, 500, 1000].map((ts) => findProfileAt(series, ts)!);
  expect(first!.data[0]).toMatchObject({ isSurface: true, gh: 800, level: expect.closeTo(921.95) });
  expect(first!.data[0]!.dewpoint).toBeCloseTo(274, 0);
  // Halfway the air is 2 K warmer than at first; the 1000 hPa level lies under the ground and is
  // missing.
  expect(middle!.data.map(({ temp }) => temp)).toEqual([286, 282, 272, 252]);
  expect(middle!.data[0]!.level).toBeCloseTo(Math.sqrt(first!.data[0]!.level * last!.data[0]!.level), 6);
  expect(middle!.allData[0]!.level).toBe(1000);
  // The 1000 hPa level reaches 292 K, but below the ground it does not count.
  expect(series.maxTemp).toBe(288);
  expect([1001, -3_600_000].map((ts) => findProfileAt(series, ts))).toEqual([null, null]);
});

test('a sounding with fewer steps than the forecast is blended over the hours between them', () => {
  const series = createSeries(800, {}, [0, 250, 500, 750, 1000, 1250]);
  // At 600 the share is 0.6, and 284 K plus 0.6 of 4 K gives 286.4 K.
  expect([250, 600].map((ts) => findProfileAt(series, ts)?.data[0]!.temp)).toEqual([
    285,
    expect.closeTo(286.4),
  ]);
  expect(findProfileAt(series, 1100)).toBeNull();
});

test('what another model adds to a short forecast does not pass for its air', () => {
  const series = createSeries(800, {}, [0, 1000], { mergedModelStartIndex: 1 });
  // Only the time 0 is kept, so 1 already lies past the end.
  expect([0, 1].map((ts) => findProfileAt(series, ts) !== null)).toEqual([true, false]);
});

test('at sea the ground lies at the lowest level, and is not mistaken for it', () => {
  // The lowest level sinks from 100 m to 20 m and takes the ground with it, to 60 m halfway; its
  // own temperature would be 290 K.
  const [ground] = findProfileAt(createSeries(0), 500)!.data;
  expect(ground).toMatchObject({ isSurface: true, gh: 60, level: expect.closeTo(1000), temp: 286 });
});

test('a missing value costs its level at most', () => {
  const holes = { 'gh-700h': [null, null], 'temp-850h': ['x', null], 'gh-surface': [null, null] };
  const { data, lcl } = findProfileAt(createSeries(800, holes), 0)!;
  // The 700 hPa level gets its height from its neighbours at 850 and 500 hPa; the 850 hPa one
  // lacks a temperature and drops out, though its height still serves.
  expect(data.map(({ gh }) => Math.round(gh))).toEqual([800, 3000, 5600]);
  expect(lcl![1]).toBeLessThan(900);
});
