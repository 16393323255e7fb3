/*
 * Checks the app's weather values against the sample world, computed independently here, where the
 * 180th meridian meets the equator. One app serves all cases: its picker is opened once, and every
 * case sets overlay, zoom, level and time anew, since the page keeps its state in between. A case
 * samples the app's interpolator at several places and compares the channels with world values
 * blended between grid points. After that it checks that the number in the picker lies within
 * bounds converted to the displayed unit.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../../core/index';
import type { LevelIdent } from '../../sandbox/world/levels';
import { type PlaceAndTime, wavesAt, weatherAt } from '../../sandbox/world/weatherAt';
import { openApp, type OpenedApp, waitUntilDrawn } from '../support/openApp';

/**
 * Only a type here: the value lives in the page, so it can be used just inside callbacks that run
 * there. Those cannot see variables of the test, which must be passed as arguments.
 */
declare const K: typeof core;

let app: OpenedApp;

beforeAll(async () => {
  app = await openApp('/#?wind,0.0,180.0,5');
  await waitUntilDrawn(app);
  await app.page.evaluate(async () => {
    // The greeting would hide the value for a moment.
    await K.promo.hitCounter('pickerMobileHeart', false);
    K.store.set('pickerMobileTimeout', 'always');
    K.broadcast.emit('rqstOpen', 'picker-mobile', { lat: 0, lon: 180 });
  });
});
afterAll(() => app.close());

interface Case {
  overlay: string;
  zoom: number;
  /** What the channels hold. */
  read: (place: PlaceAndTime) => number[];
  /** Half a step of each channel: a tile holds 256 values. */
  errors: (values: number[]) => number[];
  /** The number that the picker shows, in the unit of the data. */
  show?: (values: number[]) => number;
  /** What the text may leave off that number. */
  cut?: number;
  level?: LevelIdent;
  /** From now. */
  hours?: number;
}

const speed = ([east, north]: number[]) => Math.hypot(east!, north!);
const wind = {
  overlay: 'wind',
  read(place: PlaceAndTime) {
    const { windEast, windNorth } = weatherAt(place);
    return [windEast, windNorth];
  },
  errors: () => [0.4, 0.4],
  show: speed,
};
const temperature = {
  overlay: 'temp',
  read: (place: PlaceAndTime) => [weatherAt(place).temperature],
  errors: () => [0.27],
};
const readRain = (place: PlaceAndTime) => 3 * weatherAt(place).rain;
/** In how many hours it rains most on the equator at 180°: some days there are dry. */
function findRain(): number {
  const measure = (hours: number) => readRain({ lat: 0, lon: 180, ts: Date.now() + hours * 3_600_000 });
  // Looks at 40 steps of three hours, 0 to 117 hours from now. The first maximum wins, so a peak
  // at index 7 gives 21 hours, and an entirely dry span gives 0.
  const amounts = Array.from({ length: 40 }, (_, step) => measure(3 * step));
  return 3 * amounts.indexOf(Math.max(...amounts));
}

const cases: Case[] = [
  // The sample world has a coarser grid of the air for tiles from far out than for single places.
  { ...wind, zoom: 3, errors: () => [0.7, 0.7] },
  { ...wind, zoom: 5.4 },
  { ...wind, zoom: 12, level: '300h' },
  { ...temperature, zoom: 5 },
  { ...temperature, zoom: 8.6, level: '850h', hours: 30 },
  { overlay: 'pressure', zoom: 6, read: (place) => [weatherAt(place).pressure], errors: () => [36] },
  { overlay: 'rh', zoom: 7, read: (place) => [100 * weatherAt(place).humidity], errors: () => [0.21] },
  {
    overlay: 'clouds',
    zoom: 5,
    read: (place) => [100 * weatherAt(place).clouds],
    errors: () => [0.2],
    cut: 1,
    hours: 60,
  },
  {
    overlay: 'rain',
    zoom: 5,
    read: (place) => [readRain(place)],
    // Logarithmic steps, finer the less it rains.
    errors: ([rain]) => [0.024 * rain! + 0.001],
    hours: findRain(),
  },
  {
    overlay: 'waves',
    zoom: 6,
    // The first two channels hold the direction scaled by the period, so they must be compared in
    // that form; only the third, the height, is shown as text.
    read(place) {
      const { east, north, period, height } = wavesAt(place);
      return [east * period, north * period, height];
    },
    errors: () => [0.1, 0.1, 0.036],
    show: ([, , height]) => height!,
  },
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
  // Rounding down, not towards zero, keeps the fractions between 0 and 1 west and north of the
  // origin too. Column 0.25 and row -0.75 give left 0, top -1, u 0.25 and v 0.25, hence weights
  // 0.5625, 0.1875, 0.1875 and 0.0625, which add up to 1. Whole numbers give one corner the full
  // weight.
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
 * Turns ten digits into a UTC time: 2024010206 becomes 2024-01-02T06:00Z.
 */
const readHour = (digits: string) => Date.parse(digits.replace(/(....)(..)(..)(..)/, '$1-$2-$3T$4:00Z'));

test.each(cases)(
  'the picker reads the world on both sides of the 180th meridian: $overlay at zoom $zoom',
  async ({
    overlay,
    zoom,
    read,
    errors,
    show = ([value]) => value!,
    cut = 0,
    level = 'surface',
    hours = 0,
  }) => {
    const { page } = app;
    const change = { overlay, zoom, level, timestamp: Date.now() + hours * 3_600_000 };
    await page.evaluate(({ overlay, zoom, level, timestamp }) => {
      K.map.map.setView([0, 180], zoom);
      K.picker.pickerDot.setPosition(0, 180);
      void K.store.set('overlay', overlay as 'wind');
      K.store.set('level', level);
      K.store.set('timestamp', timestamp);
    }, change);
    // Setting the store does not mean that the new data are in use. Overlay, level and time folder
    // must all match, as the parameters of the previous case may agree in some of them.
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
        // Positions are fractions of the world's width: x = 1 is its right edge, the 180th
        // meridian, and y = 0.5 the equator. Positive columns therefore run past the edge and
        // negative ones stay before it. At data zoom 3 there are 2048 cells, and at map zoom 5 the
        // world is 8192 pixels wide, so one column is 4 pixels.
        const [x, y] = [1 + column / cellsInWorld, 0.5 + row / cellsInWorld];
        values.push(await sample(x * worldSize, y * worldSize));
      }
      const { refTime, path, directory } = params;
      return { params: { refTime, path, directory }, cellsInWorld, values };
    }, places);

    const model = { directory: params.directory, refTs: readHour(params.refTime) };
    // The expected values must be for the hour of the loaded folder, which can differ from the
    // requested timestamp.
    const ts = readHour(params.path);
    const readWorld = (column: number, row: number) => {
      // Inverse of the Mercator projection; rows grow southwards. With 2048 cells, row 1 lies at
      // about -0.176°.
      const lat = (Math.atan(Math.sinh((-2 * Math.PI * row) / cellsInWorld)) * 180) / Math.PI;
      const lon = (column / cellsInWorld) * 360;
      // Keeps the longitude between -180 and 180: with 2048 cells, column -1 becomes about 179.82
      // and column 2 about -179.65.
      return read({ lat, lon: lon < 0 ? lon + 180 : lon - 180, ts, level, model });
    };
    places.forEach(([column, row], i) => {
      const expected = blend(column, row, readWorld);
      errors(expected).forEach((error, channel) => {
        const difference = Math.abs(values[i]![channel]! - expected[channel]!);
        expect(difference, `${column}, ${row}: ${values[i]![channel]} for ${expected[channel]}`).toBeLessThan(
          error,
        );
      });
    });

    const expected = readWorld(0, 0);
    const error = Math.hypot(...errors(expected));
    // Only the lower bound gets the cut, because leaving off decimals makes a positive number
    // smaller. Clouds of 63.4 with an error of 0.2 and a cut of 1 may show as anything from 62.2
    // to 63.6.
    const bounds = [show(expected) - error - cut, show(expected) + error];
    const [lowest, highest] = await page.evaluate(
      ([overlay, bounds]) => bounds.map((value) => Number(K.overlays[overlay].convertNumber(value))),
      [overlay as 'wind', bounds] as const,
    );
    const shown = page.locator('#plugin-picker-mobile .value:not(.value--dimmed) big').first();
    // The text may follow later than the data, hence the polling. The comma is removed because
    // parseFloat would stop at it and read 1,013 as 1; a text without a number gives NaN, which
    // fails both comparisons and is tried again.
    await expect
      .poll(async () => parseFloat((await shown.textContent())!.replace(',', '')))
      .toSatisfy((number: number) => number >= lowest! && number <= highest!);
  },
);
