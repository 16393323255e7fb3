/*
 * Tests whole tiles as a map client would see them, by drawing, decoding and reading single
 * points. `readTile` fills in a default request, unpacks the value ranges from the header rows and
 * returns a function that turns pixels back into physical values. The tests compare these with
 * `weatherAt`, with neighbouring tiles and with the marks for missing points. The last ones cover
 * work split by rows and requests that get no tile.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { createTileFields, drawDataTile, readTileRows, type TileRequest } from './drawDataTile';
import type { LevelIdent } from '../levels';
import { weatherAt } from '../weatherAt';

const ts = Date.UTC(2026, 2, 14, 9);
const ecmwf = 'forecast/ecmwf-hres';
/** Central Europe; close views have the fewest points of the air's grid. */
const home = { z: 5, x: 17, y: 10 };

interface Pixel {
  red: number;
  green: number;
  blueByte: number;
  alphaByte: number;
}

async function readTile(request: Partial<TileRequest>): Promise<(column: number, row: number) => Pixel> {
  const tile = await drawDataTile({
    directory: ecmwf,
    refTs: ts,
    ts,
    file: 'wind',
    level: 'surface',
    accumulatedHours: 0,
    marks: 'blue',
    ...home,
    ...request,
  });
  const context = createCanvas(257, 265).getContext('2d');
  context.drawImage(await loadImage(tile!), 0, 0);
  const { data } = context.getImageData(0, 0, 257, 265);
  // Each header byte fills a block 4 pixels wide and 8 rows high. The sample is taken at row 4 and
  // 2 pixels into the block, away from its borders.
  const header = new Uint8Array(28).map((_, i) => {
    const [red, green, blue] = data.subarray((4 * 257 + 2 + 4 * i) * 4);
    return 64 * Math.round(red! / 64) + 4 * Math.round(green! / 16) + Math.round(blue! / 64);
  });
  const [redMin = 0, redMax = 0, greenMin = 0, greenMax = 0] = new Float32Array(header.buffer);
  return (column, row) => {
    // The grid starts below the 8 header rows. Columns and rows run from 0 to 256.
    const [red, green, blue, alpha] = data.subarray(((row + 8) * 257 + column) * 4);
    return {
      red: redMin + (red! / 255) * (redMax - redMin),
      green: greenMin + (green! / 255) * (greenMax - greenMin),
      blueByte: blue!,
      alphaByte: alpha!,
    };
  };
}

/**
 * Turns tile coordinates of the Web Mercator map into degrees; fractions give places inside a
 * tile. At zoom 5, x 16 and y 16 give 0° and 0°.
 */
const locate = (z: number, x: number, y: number) => ({
  lat: (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / 2 ** z))) * 180) / Math.PI,
  lon: (x / 2 ** z) * 360 - 180,
});

// Each step is roughly what one byte covers over the file's full range: 204 / 255 = 0.8 for wind,
// 135 / 255 = 0.53 for temperature and 18,000 / 255 = 71 for pressure. A wider range in the recipe
// would call for a larger step here.
test.each<[file: string, level: LevelIdent, field: 'windEast' | 'temperature' | 'pressure', step: number]>([
  ['wind', 'surface', 'windEast', 0.8],
  ['wind', '300h', 'windEast', 0.8],
  ['temp', '850h', 'temperature', 0.6],
  ['pressure', 'surface', 'pressure', 80],
])('a tile of %s at %s shows what the world has at the same places', async (file, level, field, step) => {
  const read = await readTile({ file, level });
  for (const [column, row] of [
    [0, 0],
    [77, 140],
    [200, 31],
    [255, 255],
  ] as const) {
    const { lat, lon } = locate(home.z, home.x + column / 256, home.y + row / 256);
    expect(Math.abs(read(column, row).red - weatherAt({ lat, lon, ts, level })[field])).toBeLessThan(step);
  }
});

test('tiles meet without a seam, also across the 180th meridian', async () => {
  for (const file of ['temp', 'rainlogptype2']) {
    const west = await readTile({ file, z: 6, x: 63, y: 24 });
    const east = await readTile({ file, z: 6, x: 0, y: 24 });
    // Zoom 6 has 64 columns, so x 63 and x 0 touch at the 180th meridian. Column 256 of the
    // western tile lies on the same places as column 0 of the eastern one. The ranges of the two
    // may differ, hence a tolerance of 0.5 instead of equal bytes.
    for (let row = 0; row < 257; row += 16) expect(west(256, row).red).toBeCloseTo(east(0, row).red, 0);
  }
});

test('points outside a regional model are marked as the format of the file wants it', async () => {
  const regional = { directory: 'forecast/icon-d2' };
  const [jpg, png] = [
    await readTile(regional),
    await readTile({ ...regional, file: 'rainlogptype2', marks: 'alpha' }),
  ];
  // The model's area ends near 20° E.
  const [inside, outside] = [
    [62, 218],
    [233, 150],
  ] as const;
  expect(jpg(...inside).blueByte).toBe(0);
  // The two marks run in opposite directions: a missing point has a full blue byte in one format
  // and an alpha of 0 in the other.
  expect(jpg(...outside).blueByte).toBe(255);
  expect(png(...inside).alphaByte).toBe(255);
  expect(png(...outside).alphaByte).toBe(0);
});

test('waves reach over the coast, but not far into the country', async () => {
  const read = await readTile({ file: 'waves', z: 5, x: 15, y: 10 });
  const isEmptyAt = (lat: number, lon: number) => {
    const north = Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI;
    const [x, y] = [(lon / 360 + 0.5) * 32 - 15, (1 - north) * 16 - 10];
    return read(Math.round(x * 256), Math.round(y * 256)).blueByte === 255;
  };
  const [derby, coast, sea] = [isEmptyAt(52.92, -1.48), isEmptyAt(53.1, 0.2), isEmptyAt(53.4, -4.9)];
  expect([derby, coast, sea]).toEqual([true, false, false]);
});

test.each([
  ['rainlogptype2', 0],
  ['rainaccumulationlog', 6],
])('a tile of %s over %i hours is the same if its rows were worked out apart', async (file, hours) => {
  const request: TileRequest = {
    directory: ecmwf,
    refTs: ts,
    ts,
    file,
    level: 'surface',
    accumulatedHours: hours,
    marks: 'alpha',
    ...home,
  };
  const fields = createTileFields();
  // The lower rows come first on purpose of the check: the shared fields must not depend on the
  // order in which parts are filled, as long as the parts together cover all 257 rows.
  readTileRows(request, fields, [101, 257]);
  readTileRows(request, fields, [0, 101]);
  const [whole, joined] = await Promise.all([drawDataTile(request), drawDataTile(request, fields)]);
  // Compares the encoded files byte for byte, which also takes in the header with its ranges.
  expect(joined!.equals(whole!)).toBe(true);
});

test('unknown fields and levels give no tile', () => {
  const request = {
    directory: ecmwf,
    refTs: ts,
    ts,
    accumulatedHours: 0,
    marks: 'blue',
    z: 0,
    x: 0,
    y: 0,
  } as const;
  // The refusal comes back at once as plain `undefined` and not as a promise, so there is nothing
  // to await. `toString` stands for names that every object inherits.
  expect(drawDataTile({ ...request, file: 'toString', level: 'surface' })).toBeUndefined();
  expect(drawDataTile({ ...request, file: 'wind', level: '333h' })).toBeUndefined();
  expect(drawDataTile({ ...request, file: 'cape', level: '500h' })).toBeUndefined();
  expect(drawDataTile({ ...request, file: 'icing_max', level: '300h-850h' })).toBeUndefined();
});
