/*
 * Checks `TileLayerInterpolator` with a real map and GPU textures. `createTile` paints a data tile
 * as a picture, `show` tells the interpolator which data are on, and `sampleCell` asks for a
 * value. The interpolator only waits for tiles, so the tests that expect values load them through
 * `tileLayerSource.get` and free the token at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TesseraMap } from '@tessera';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { getDisplayZoom, TileLayerInterpolator } from './tileInterpolator';
import { tileLayerSource } from './tileLayerSource';

type Texel = [red: number, green: number, blue: number];

const interpolator = new TileLayerInterpolator();
let map: TesseraMap;

beforeAll(async () => {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = 'width: 200px; height: 200px';
  map = new TesseraMap(container, { center: [0, 0], zoom: 4, zoomControl: false });
  await map.waitReady();
  tileLayerSource.init(map);
  interpolator.init(map.engineMap);
});
afterAll(() => {
  // Goes before the map, from which it takes off its listener.
  interpolator.destroy();
  map.remove();
});

/** The address of a data tile whose channels go from the given minima in steps of one. */
async function createTile(getTexel: (column: number, row: number) => Texel, minima = [0, 0, 0]) {
  // Opaque throughout: a canvas may change the colours of pixels whose alpha is below 255. Eight
  // rows of header come before the 257 rows of grid.
  const bytes = new Uint8ClampedArray(257 * 265 * 4).fill(255);
  const numbers = new Float32Array([...minima.flatMap((min) => [min, min + 255]), 0]);
  // Spreads each byte over the colours of one pixel, two, four and two bits from the top: 183
  // becomes 128, 208, 192. The 28 bytes stand in row 4, from column 2 on, in every fourth pixel.
  new Uint8Array(numbers.buffer).forEach((byte, i) =>
    bytes.set([64 * (byte >> 6), 16 * ((byte >> 2) & 15), 64 * (byte & 3)], (4 * 257 + 2 + 4 * i) * 4),
  );
  for (let i = 0; i < 257 * 257; i++) {
    bytes.set(getTexel(i % 257, Math.floor(i / 257)), (8 * 257 + i) * 4);
  }
  const canvas = new OffscreenCanvas(257, 265);
  canvas.getContext('2d')!.putImageData(new ImageData(bytes, 257), 0, 0);
  return URL.createObjectURL(await canvas.convertToBlob());
}

const show = (fullPath: string, params: Partial<FullRenderingParams> = {}) =>
  interpolator.paramsChanged({ fullPath, dataQuality: 'normal', ...params } as FullRenderingParams);

/** At map zoom 4 the data have zoom 2: a place in cells of the tile with this column and row. */
const sampleCell = (column: number, row: number, tile = [0, 0]) =>
  interpolator.sampleAtMercator((tile[0]! + column / 256) / 4, (tile[1]! + row / 256) / 4);

test('the zoom of the weather follows the map between its limits', () => {
  expect([0.4, 2.4, 2.6, 9.9, 12.3].map(getDisplayZoom)).toEqual([3, 3, 4, 11, 11]);
});

test('a value lies between its four grid points, also where pieces of the grid meet', async () => {
  const url = await createTile((column, row) => [column, row, 7], [-10, 100, 0]);
  show(url);
  const token = await tileLayerSource.get(url);
  expect(await sampleCell(0, 0)).toEqual([-10, 100, 7]);
  // The first cell has its right-hand points in column 32, where the next piece begins. The last
  // one ends at column 255, as a byte cannot hold the 256 of the column after.
  for (const [column, row] of [
    [31.5, 32.25],
    [64, 10],
    [254.5, 254.25],
  ] as const) {
    const [red, green] = (await sampleCell(column, row))!;
    expect(red).toBeCloseTo(column - 10, 4);
    expect(green).toBeCloseTo(row + 100, 4);
  }
  tileLayerSource.free(token);
});

test('values are transformed before they are blended, classes are not blended at all', async () => {
  const url = await createTile((column) => (column < 10 ? [0, 5, 0] : [3, 0, 0]));
  show(url, { transformR: (value) => 2 ** value, interpolateNearestG: true });
  const token = await tileLayerSource.get(url);
  // Red is 1 on the left and 8 on the right, so a quarter of the way gives 2.75; blending 0 and 3
  // first would give 2 ** 0.75, about 1.68.
  expect(await sampleCell(9.25, 3)).toEqual([1 + 7 / 4, 5, 0]);
  expect(await sampleCell(9.75, 3)).toEqual([1 + (3 * 7) / 4, 0, 0]);
  tileLayerSource.free(token);
});

test('one grid point without data leaves a cell without value', async () => {
  const url = await createTile((column) => [1, 1, column === 20 ? 200 : 0]);
  show(url, { JPGtransparency: true });
  const token = await tileLayerSource.get(url);
  // The points in column 20 belong to the cells 19 and 20, but not to 21.
  expect([await sampleCell(19.1, 5), await sampleCell(20.9, 5), await sampleCell(21.1, 5)]).toEqual([
    null,
    null,
    [1, 1, 0],
  ]);
  show(url);
  expect(await sampleCell(19.5, 5)).toEqual([1, 1, 100]);
  tileLayerSource.free(token);
});

test('a point waits for the tile that the layer loads, but not when the map moves on', async () => {
  const [url, other] = [await createTile(() => [5, 0, 0]), await createTile(() => [6, 0, 0])];
  show(url);
  const waiting = sampleCell(3, 3);
  const token = await tileLayerSource.get(url);
  expect(await waiting).toEqual([5, 0, 0]);
  tileLayerSource.free(token);

  show(other);
  // The load is on the interpolator's list before `sampleCell` returns, so the `show` that follows
  // can end it.
  const overtakenByData = sampleCell(3, 3);
  show(url);
  expect(await overtakenByData).toBeUndefined();

  show(other);
  const overtakenByZoom = sampleCell(3, 3);
  // Leaves the zoom that `sampleCell` reckons with, so this has to stay last.
  map.setView([0, 0], 8);
  expect(await overtakenByZoom).toBeUndefined();
  expect(await interpolator.sampleAtMercator(0.5, 1.2)).toBeNull();
});
