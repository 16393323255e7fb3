/*
 * Checks tiles of accumulated rain, snow and gusts in three ways: against hourly point forecasts,
 * against tiles of shorter ranges, and across the 180th meridian. `accumulate` reads a whole tile
 * and turns the values of falls back into mm, so that the tests can add and compare them.
 */
import { expect, test } from 'vitest';
import { hourMs } from '../atmosphere/systems';
import { gridSize } from '../data-tiles/dataTile';
import { createTileFields, readTileRows } from '../data-tiles/drawDataTile';
import { toMercatorY } from '../mercator';
import { getModel } from '../models';
import { runWeather, sumPrecipitation } from './forecastColumns';

const ts = Date.UTC(2026, 0, 20, 8);

function accumulate(
  file: string,
  accumulatedHours: number,
  tile: { z: number; x: number; y: number },
  start = ts,
  directory = 'forecast/ecmwf-hres',
) {
  const fields = createTileFields();
  const request = {
    directory,
    refTs: ts,
    ts: start,
    file,
    level: 'surface',
    accumulatedHours,
    marks: 'blue',
  } as const;
  readTileRows({ ...request, ...tile }, fields, [0, gridSize]);
  const [values] = fields.values;
  // Undoes the logarithm that falls are stored in; a dry point holds log2(0.001) and comes back as
  // 0. Gusts are stored as they are.
  return file === 'gust' ? values : values.map((power) => 2 ** power - 0.001);
}

test.each([
  ['rainaccumulationlog', 0.1],
  ['snowaccumulationlog', 0.2],
  ['gust', 0.05],
])('%s shows what the hours of point forecasts come to, also on mountains', (file, tolerance) => {
  const [z, hours, directory] = [5, 24, 'forecast/gfs'];
  const run = { model: getModel(directory)!, refTs: ts };
  let [total, error] = [0, 0];
  for (const [lat, lon] of [
    [43.6, 1.44],
    [52.37, 4.9],
    [60.4, 5.3],
    [46.02, 7.75],
    [47.39, 13.69],
    [61.5, 8.3],
  ] as const) {
    const [x, y] = [(lon / 360 + 0.5) * 2 ** z, toMercatorY(lat) * 2 ** z];
    const tile = { z, x: Math.floor(x), y: Math.floor(y) };
    // The nearest point of the tile, counted row by row. For longitude 1.44, `x` is 16.128: tile
    // 16, column 0.128 * 256, rounded to 33.
    const at = Math.round((y % 1) * 256) * gridSize + Math.round((x % 1) * 256);
    let expected = 0;
    for (let end = ts + hourMs; end <= ts + hours * hourMs; end += hourMs) {
      const { rain, snow } = sumPrecipitation(run, lat, lon, end, 1);
      // Gusts keep the strongest hour, while falls add up. Snow is part of `rain`, so it is taken
      // off for the rain file.
      if (file === 'gust') expected = Math.max(expected, runWeather(run, lat, lon, end).gust);
      else expected += file === 'snowaccumulationlog' ? snow : rain - snow;
    }
    total += expected;
    error += Math.abs(accumulate(file, hours, tile, ts, directory)[at]! - expected);
  }
  // Dry places would make the comparison below meaningless.
  expect(total).toBeGreaterThan(5);
  // Measured over all places together, so a single one may be further off.
  expect(error / total).toBeLessThan(tolerance);
});

test('sums of times that follow one another add up', () => {
  const tile = { z: 3, x: 4, y: 2 };
  // 5 and 7 hours sample the same middles of hours as 12 do, so the sums should agree but for
  // rounding.
  const [first, second, both] = [
    accumulate('rainaccumulationlog', 5, tile),
    accumulate('rainaccumulationlog', 7, tile, ts + 5 * hourMs),
    accumulate('rainaccumulationlog', 12, tile),
  ];
  expect(Math.max(...both)).toBeGreaterThan(5);
  // Other points are blended from these.
  for (let row = 0; row < gridSize; row += 8) {
    // Blending happens between logarithms, so in-between points need not add up.
    for (let i = row * gridSize; i < (row + 1) * gridSize; i += 8)
      expect(first[i]! + second[i]!).toBeCloseTo(both[i]!, 2);
  }
});

test.each([
  ['rainaccumulationlog', 12],
  ['gust', 240],
])('%s of %i hours has no seam at the 180th meridian', (file, hours) => {
  // At zoom 2 the tiles 3 and 0 are the last and the first of a row, so the final column of one
  // lies on the same meridian as the first column of the other.
  const west = accumulate(file, hours, { z: 2, x: 3, y: 1 });
  const east = accumulate(file, hours, { z: 2, x: 0, y: 1 });
  for (let start = 0; start < west.length; start += gridSize)
    expect(west[start + gridSize - 1]).toBeCloseTo(east[start]!, 1);
});
