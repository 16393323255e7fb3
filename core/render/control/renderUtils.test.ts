/*
 * Pins down, with worked numbers, the helpers that turn a map position into a data tile and its
 * bytes into values. The cases follow a tile's path: choice of the data zoom, decoding of the
 * header and the pixels, building of addresses, then the debug summary and the levels on offer.
 * They call the real functions with small hand-made inputs, but the level cases read the real
 * catalogue.
 */
import { expect, test } from 'vitest';
import { getAvailableLevels } from './levelUtils';
import { getTileUrl, prepareTileDefs } from '../base-map/BaseMapLayer';
import { getDataZoom } from './renderUtils';
import { decodeHeader, decodeImageBytesCompact, processHeader } from '../weather/TileLayerUtils';
import { applyUrlTemplate, getSummaryDebugTileInfo } from '../weather/tileHelpers';

// An upgrade moves one quality up, so normal at zoom 7 goes from 3 to 4, and maxTileZoom caps that
// at 3 again. Extreme has nothing above it and stays. An explicit dataTilesZoom wins even over the
// cap.
test.each([
  ['low', 10, {}, 2],
  ['low', 11, {}, 3],
  ['normal', 7, {}, 3],
  ['normal', 7, { upgradeDataQuality: true }, 4],
  ['normal', 7, { upgradeDataQuality: true, maxTileZoom: 3 }, 3],
  ['extreme', 9, { upgradeDataQuality: true }, 6],
  ['low', 3, { dataTilesZoom: 7, maxTileZoom: 3 }, 7],
] as const)('%s data at map zoom %i with %o come from zoom %i', (dataQuality, mapZoom, more, expected) => {
  expect(getDataZoom({ dataQuality, ...more }, mapZoom)).toBe(expected);
});

test('without parameters the data zoom is the map zoom', () => expect(getDataZoom(null, 8)).toBe(8));

test('the header of a data tile survives the noise of compression', () => {
  const numbers = new Float32Array([-12.5, 1, 0, 255, 0.1, 7, 0]);
  const bytes = new Uint8Array(numbers.buffer);
  const pixels = new Uint8Array(257 * 265 * 4);
  // Noise of at most 3 either way stays below half of the smallest step, 16 in green, so rounding
  // still finds each value.
  const addNoise = (value: number, i: number) => Math.max(0, Math.min(255, value + ((i * 5) % 7) - 3));
  bytes.forEach((byte, i) => {
    // Each byte takes one pixel in row 4, every fourth from column 2; the 28 bytes end at column
    // 110.
    const at = (4 * 257 + 2 + 4 * i) * 4;
    pixels[at] = addNoise(byte & 0b11000000, i);
    pixels[at + 1] = addNoise((byte & 0b00111100) << 2, i);
    pixels[at + 2] = addNoise((byte & 0b11) << 6, i);
  });
  expect(decodeHeader(pixels, 257)).toEqual(numbers);
  expect(processHeader(numbers)).toMatchObject({
    decoderRmin: -12.5,
    decoderRstep: 13.5 / 255,
    decoderGstep: 1,
  });
  // Red 255 counts as 4 × 64 and so adds nothing.
  pixels.set([255, 80, 0], (4 * 257 + 2) * 4);
  // Green 80 is 5 steps of 16, and 5 << 2 gives 20.
  expect(new Uint8Array(decodeHeader(pixels, 257).buffer)[0]).toBe(20);
});

test('rows that a cut-off tile lacks are zero', () => {
  const grid = decodeImageBytesCompact(new Uint8Array(257 * 4 * 10).fill(9));
  expect(grid).toHaveLength(257 * 257 * 4);
  // Ten rows come in and the first eight are not picture, which leaves two rows of nines.
  expect([grid[0], grid[2 * 257 * 4 - 1], grid[2 * 257 * 4]]).toEqual([9, 9, 0]);
});

test('addresses of tiles', () => {
  expect(applyUrlTemplate('<z>/<x>/<y> {z}/{z}-{x}-{y}', { x: 3, y: 1, z: 4 })).toBe('4/3/1 4/4-3-1');
  const definitions = prepareTileDefs({
    11: { url: 'dark/{z}', patchUrl: 'country/{z}', patch: [44, 24, 50, 28, 6] },
    6: { url: 'own/{z}' },
    16: { url: 'chosen/{z}' },
  });
  const getUrl = (x: number, y: number, z: number) => getTileUrl(definitions[z]!, { x, y, z });
  // At zoom 8, x 180 and y 100 fall in tile 45, 25 of zoom 6, inside the patch; x 200 gives 50,
  // the excluded end. Zoom 8 takes the entry of key 11, and zoom 12 that of 16.
  expect([getUrl(45, 25, 6), getUrl(180, 100, 8), getUrl(200, 100, 8), getUrl(0, 0, 12)]).toEqual([
    'own/6',
    'country/8',
    'dark/8',
    'chosen/12',
  ]);
});

test('the summary of tiles shows a letter for each', () => {
  const coords = { x: 0, y: 0, z: 1 };
  const debug = new Map([
    ['0_0_1', { state: 'dataTileInvalid' as const, message: 'DataTile: gone', coords }],
  ]);
  const summary = getSummaryDebugTileInfo({ min: { x: 0, y: 0 }, max: { x: 1, y: 0 } }, 1, debug);
  // The second tile has no entry in the map and shows as a dash.
  expect(summary).toContain('\nI-\n');
  expect(summary).toContain('0_0_1: dataTileInvalid: DataTile: gone');
});

test('levels are those that layers and product share', () => {
  const temperature = getAvailableLevels('temp', 'ecmwf');
  expect(temperature).toContain('850h');
  expect(temperature).not.toContain('100m');
  expect(getAvailableLevels('wind', 'ecmwf')).toContain('100m');
  // Icing and turbulence together, from the lowest to the highest.
  const dangers = getAvailableLevels('flightDangers', 'ecmwf');
  // The exact count depends on the catalogue, so a level added there for these layers and this
  // product changes it.
  expect([dangers.length, dangers[0], dangers.at(-1)]).toEqual([13, '950h', '150h']);
});
