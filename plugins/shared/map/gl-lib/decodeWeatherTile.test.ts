/*
 * Checks the path from the raw pixels of a weather tile to gradient entries, pattern classes and
 * vectors. `decodeCell` builds a whole picture with an encoded header and one chosen pixel,
 * decodes it and returns only that cell, so each table row needs just four bytes of input. The
 * gradient positions and the smaller copies are tested directly.
 */
import { expect, test } from 'vitest';
import { type ColorGradDef, createUnitToGrad, NoDataMark } from './ColorGradDef';
import { decodeWeatherTile, quarterCode, type TileDecoding } from './decodeWeatherTile';
import { createMipChain } from './extractChannels';

/**
 * The numbers stand in the order min, max, center, power, mix; the last three default to 0, which
 * spreads the values evenly.
 */
const spread = (flags: ColorGradDef['flags'], [min, max, center = 0, power = 0, mix = 0]: number[]) =>
  ({ flags, min, max, center, power, mix }) as ColorGradDef;
const wind = spread(NoDataMark.blue, [0, 120, 0, 0.7, 0.1]);
const temp = spread(NoDataMark.blue, [183, 331, 273, 0.7, 0.2]);
const rain = spread(NoDataMark.alpha, [0, 50, 0, 0.5, 0]);
/**
 * With entries 0 to 2 kept back, 253 are left for a range of 253, so a value v lands on entry v +
 * 3.
 */
const even = spread(NoDataMark.alpha, [0, 253]);

/** A tile whose channels begin at `lows` and rise by 1 a byte; the cell at column 255 of row 1 is `pixel`. */
function decodeCell(decoding: TileDecoding, pixel: number[], lows = [0, 0, 0]) {
  // Eight header rows above 257 rows of data.
  const pixels = new Uint8Array(257 * 265 * 4);
  // Minimum and maximum of red, green and blue, then a seventh number.
  const header = new Float32Array([...lows.flatMap((low) => [low, low + 255]), 0]);
  // Each header byte is split over the red, green and blue of one pixel as its top two, middle
  // four and low two bits, each moved to the high end. Byte 183 becomes 128, 208, 192. The pixels
  // lie in row 4, from column 2 on, four columns apart.
  for (const [index, byte] of new Uint8Array(header.buffer).entries()) {
    pixels.set([byte & 192, ((byte >> 2) & 15) * 16, (byte & 3) * 64], (4 * 257 + 2 + 4 * index) * 4);
  }
  // Row 9 of the picture is row 1 of the data, so this is cell 256 + 255 = 511, the one read back
  // below.
  pixels.set(pixel, (9 * 257 + 255) * 4);
  const { data, vecData } = decodeWeatherTile(pixels, 257, { ...decoding, withVectors: true });
  const channels = data.length / 256 ** 2;
  return {
    bytes: [...data.subarray(511 * channels, 512 * channels)],
    vector: [...vecData!.subarray(1022, 1024)],
  };
}

// For rain of 1 the position is 3 + 253 * sqrt(1 / 50), about 38.78.
test.each([
  [temp, 183, 3],
  [temp, 273, 150.411],
  [temp, 331, 256],
  [wind, 10, 45.097],
  [rain, 1, 38.78],
  [spread(NoDataMark.none, [0, 50]), 10, 51.2],
])('a value finds its place in the gradient (%#)', (gradDef, value, position) => {
  expect(createUnitToGrad(gradDef)(value)).toBeCloseTo(position, 2);
});

const rainLog = { gradDef: rain, wTransformR: 'rainLog' } as const;
const ptype = { kind: 'ptype', gradDef: spread(NoDataMark.alpha, [0, 10]), wTransformR: 'rainLog' } as const;
const clouds = { kind: 'clouds', gradDef: spread(NoDataMark.blue, [0, 253]) } as const;

// Snow, traced: red 0 gives 2 ** 0 - 0.001 = 0.999, which lies at entry 39; code 5 has class 2, so
// the second byte is 25 * 2 + 12 = 62. Code 13 is clamped to 11, whose class 7 gives 187.
test.each<[string, TileDecoding, number[], number[]]>([
  ['wind of 10 m/s', { kind: 'vector', gradDef: wind }, [6, 8, 128, 255], [45]],
  ['wind without data', { kind: 'vector', gradDef: wind }, [6, 8, 129, 255], [0]],
  ['a value beyond the gradient', { kind: 'vector', gradDef: wind }, [255, 255, 0, 255], [255]],
  ['a value below the gradient', { kind: 'scalar', gradDef: temp }, [1, 0, 0, 255], [3]],
  ['waves', { kind: 'waves', gradDef: even }, [0, 0, 200, 255], [203]],
  ['a plain layer at half alpha', { kind: 'scalar', gradDef: even }, [7, 0, 0, 128], [10]],
  ['rain at half alpha', { kind: 'rain', ...rainLog }, [0, 5, 0, 128], [0, 0]],
  ['snow', { kind: 'rain', ...rainLog }, [0, 5, 0, 255], [39, 62]],
  ['an unknown kind of rain', { kind: 'rain', ...rainLog }, [0, 13, 0, 255], [39, 187]],
  ['the type snow', ptype, [0, 5, 0, 255], [3, 0, 255, 0]],
  ['the type freezing rain', ptype, [0, 3, 0, 255], [79, 0, 0, 0]],
  ['light rain from clouds', clouds, [50, 5, 0, 255], [53, 25]],
  ['the heaviest rain from clouds', clouds, [50, 14, 0, 255], [53, 255]],
  ['thermals', { kind: 'ccl', gradDef: even }, [9, 3, 0, 255], [12, 96]],
])('%s is decoded', (_, decoding, pixel, bytes) => {
  expect(decodeCell(decoding, pixel).bytes).toEqual(bytes);
});

test('vectors are in the units of the header, and marked where there are no data', () => {
  const decoding = { kind: 'vector', gradDef: wind } as const;
  expect(decodeCell(decoding, [6, 8, 0, 255], [-20, -10, 0]).vector).toEqual([-14, -2]);
  // Only the eastward part carries the mark; the northward one is still written.
  expect(decodeCell(decoding, [6, 8, 129, 255]).vector).toEqual([-1_000_000, 8]);
  expect(() => decodeWeatherTile(new Uint8Array(4), 1, decoding)).toThrow('257 pixels wide');
  // Rounding to quarters first lifts 2.9999995 to 3, where cutting off the fraction would give 2.
  expect([2.875, 2.9999995, 1.25, -0.125].map(quarterCode)).toEqual([3, 3, 1, 0]);
});

test('smaller copies are means, channel by channel', () => {
  // The first channel averages 0, 4, 8 and 12 to 6, while the second stays 1.
  const levels = createMipChain(new Uint8Array([0, 1, 4, 1, 8, 1, 12, 1]), 2, 2);
  expect(levels.slice(1)).toEqual([new Uint8Array([6, 1])]);
});
