/*
 * Compares what the app's interpolator reads from its tiles with the sandbox world that the values
 * come from, around the point where the 180th meridian crosses the equator. One app serves all
 * cases in turn: each sets overlay, zoom, level and time, waits until the interpolator has the
 * matching parameters and samples the places in the page. The expected values are then computed
 * outside the page for the same model run and hour.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../core/index';
import type { LevelIdent } from '../sandbox/world/levels';
import { weatherAt, type Weather } from '../sandbox/world/weatherAt';
import { openApp, type OpenedApp, waitUntilDrawn } from './openApp';

declare const K: typeof core;

let app: OpenedApp;

beforeAll(async () => {
  app = await openApp('/#?wind,0.0,180.0,5');
  await waitUntilDrawn(app);
});
afterAll(() => app.close());

interface Case {
  overlay: string;
  zoom: number;
  /** What the channels hold, and half a step of each. */
  read: (weather: Weather) => number[];
  steps: number[];
  level?: LevelIdent;
  /** From now. */
  hours?: number;
}

const wind = {
  overlay: 'wind',
  read: ({ windEast, windNorth }: Weather) => [windEast, windNorth],
  steps: [0.4, 0.4],
};
const temperature = {
  overlay: 'temp',
  read: (weather: Weather) => [weather.temperature],
  steps: [0.27],
};
const cases: Case[] = [
  { ...wind, zoom: 3 },
  { ...wind, zoom: 5.4 },
  { ...wind, zoom: 12, level: '300h' },
  { ...temperature, zoom: 4 },
  { ...temperature, zoom: 8.6, level: '850h', hours: 30 },
  { overlay: 'pressure', zoom: 6, read: ({ pressure }) => [pressure], steps: [36] },
  { overlay: 'rh', zoom: 7, read: ({ humidity }) => [100 * humidity], steps: [0.21] },
  { overlay: 'clouds', zoom: 5, read: ({ clouds }) => [100 * clouds], steps: [0.2], hours: 60 },
];

/** Places in cells of the data grid from where the 180th meridian meets the equator: there four tiles meet. */
const places = [
  [0, 0],
  [-1, 0],
  [0, -1],
  [2, 1],
  [-0.5, 0.5],
  [0.25, -0.75],
  [-3.5, -1.25],
] as const;

/** The world's values, blended between the grid points as between those of a tile. */
function blend(column: number, row: number, read: (column: number, row: number) => number[]): number[] {
  // `floor` also rounds negative places down: column -0.5 and row 0.5 give left = -1, top = 0 and
  // u = v = 0.5, so each corner weighs 0.25.
  const [left, top] = [Math.floor(column), Math.floor(row)];
  const [u, v] = [column - left, row - top];
  const corners = [
    { weight: (1 - u) * (1 - v), values: read(left, top) },
    { weight: u * (1 - v), values: read(left + 1, top) },
    { weight: (1 - u) * v, values: read(left, top + 1) },
    { weight: u * v, values: read(left + 1, top + 1) },
  ];
  return corners[0]!.values.map((_, channel) =>
    corners.reduce((sum, { weight, values }) => sum + weight * values[channel]!, 0),
  );
}

/**
 * Reads ten digits, YYYYMMDDHH, as a UTC time in milliseconds.
 */
const readHour = (digits: string) => Date.parse(digits.replace(/(....)(..)(..)(..)/, '$1-$2-$3T$4:00Z'));

test.each(cases)(
  'the picker reads the world on both sides of the 180th meridian: $overlay at zoom $zoom',
  { timeout: 120_000 },
  async ({ overlay, zoom, read, steps, level = 'surface', hours = 0 }) => {
    const { page } = app;
    const change = { overlay, zoom, level, timestamp: Date.now() + hours * 3_600_000 };
    await page.evaluate(({ overlay, zoom, level, timestamp }) => {
      K.map.map.setView([0, 180], zoom);
      void K.store.set('overlay', overlay as 'wind');
      K.store.set('level', level);
      K.store.set('timestamp', timestamp);
    }, change);
    // The interpolator's parameters lag behind the store. Without this wait the samples could
    // still come from the previous case.
    await page.waitForFunction(({ overlay, level, timestamp }) => {
      const params = K.tileInterpolator.tileLayerInterpolator['latestParams'];
      const isShown = params?.overlay === overlay && params.fullPath.includes(`-${level}.`);
      return isShown && params.path === K.store.get('calendar')?.ts2path(timestamp);
    }, change);

    const { params, cellsInWorld, values } = await page.evaluate(async (places) => {
      const { map } = K.map;
      const { tileLayerInterpolator, getDisplayZoom } = K.tileInterpolator;
      const sample = (await K.interpolator.getXYInterpolator())!;
      const params = tileLayerInterpolator['latestParams']!;
      const dataZoom = K.renderUtils.getDataZoom(params, getDisplayZoom(map.engineMap.getZoom()));
      const cellsInWorld = 256 * 2 ** dataZoom;
      const worldSize = 256 * 2 ** map.getZoom();
      const values = [];
      for (const [column, row] of places) {
        // In parts of the world's width, x = 1 is the 180th meridian and y = 0.5 the equator. With
        // 1024 cells column 2 lies at 1.00195, just beyond the edge; column -1 lies before it.
        const [x, y] = [1 + column / cellsInWorld, 0.5 + row / cellsInWorld];
        values.push(await sample(x * worldSize, y * worldSize));
      }
      const { refTime, path, directory } = params;
      return { params: { refTime, path, directory }, cellsInWorld, values };
    }, places);

    const model = { directory: params.directory, refTs: readHour(params.refTime) };
    const ts = readHour(params.path);
    const readWorld = (column: number, row: number) => {
      // Web Mercator in reverse: row 0 is the equator, and positive rows lie south of it.
      const lat = (Math.atan(Math.sinh((-2 * Math.PI * row) / cellsInWorld)) * 180) / Math.PI;
      const lon = (column / cellsInWorld) * 360;
      // Columns count from the 180th meridian, so the longitude is shifted to stay from -180 to
      // below 180: column 0 gives -180, and column -1 of 1024 gives about 179.65.
      return read(weatherAt({ lat, lon: lon < 0 ? lon + 180 : lon - 180, ts, level, model }));
    };
    places.forEach(([column, row], i) => {
      const expected = blend(column, row, readWorld);
      steps.forEach((step, channel) => {
        const difference = Math.abs(values[i]![channel]! - expected[channel]!);
        expect(difference, `${column}, ${row}: ${values[i]![channel]} for ${expected[channel]}`).toBeLessThan(
          step,
        );
      });
    });
  },
);
