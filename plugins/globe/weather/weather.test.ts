/*
 * Checks that gradient tables agree with the colour scales of real layers, and that tiles are
 * joined correctly into a mosaic of the whole Earth. The first test goes the way from a layer to
 * its gradient definition, its table and one entry in it; the second fills each tile with its own
 * index, so that a value read back tells which tile it came from.
 */
import { colors, layers } from '@kovraCore';
import { expect, test } from 'vitest';
import { createUnitToGrad, NoDataMark } from '../../shared/map/gl-lib/index';
import { getColorGradDef } from './colorGradDefs';
import { createGradientTable } from './createGradientTable';
import { createMosaic, mosaicSize } from './Frame';

/**
 * `renderParams` is spread last, so that its `shaderDefines` take part in the choice of the
 * no-data mark.
 */
const getGradDef = (ident: keyof typeof layers) => {
  const { ident: layer, renderParams, PNGtransparency = false, c } = layers[ident];
  return getColorGradDef({ layer, PNGtransparency, ...renderParams }, c!);
};

test.each([
  ['temp', 293, NoDataMark.blue],
  ['wind', 17, NoDataMark.blue],
  ['sst', 290, NoDataMark.blue],
  ['uvindex', 5, NoDataMark.alpha],
  ['swell', 4, NoDataMark.alpha],
  ['wavePower', colors.wavePower.max / 3, NoDataMark.alpha],
] as const)('%s has the colours of its scale, and grey for no data', (ident, value, flags) => {
  const gradDef = getGradDef(ident);
  const table = createGradientTable(layers[ident].c!, gradDef);
  // The entry nearest to the value, times four bytes of RGBA. The colour found there may differ by
  // almost 8 per channel, as a precision of -1.2 allows.
  const at = 4 * Math.round(createUnitToGrad(gradDef)(value));
  expect(gradDef.flags).toBe(flags);
  expect([...table.subarray(0, 4)]).toEqual([136, 136, 136, 255]);
  expect([...table.subarray(at, at + 4)]).toEqual(
    layers[ident].c!.RGBA(value).map((byte) => expect.closeTo(byte, -1.2)),
  );
});

test('a mosaic keeps its format when its first tile has failed, and has one value at each pole', () => {
  // Index 0 gives `undefined`, which plays the failed tile. The others have two channels of 256 by
  // 256 cells.
  const tiles = Array.from({ length: 16 }, (_, index) =>
    index ? new Uint8Array(256 * 256 * 2).fill(index) : undefined,
  );
  const mosaic = createMosaic(tiles, 2);
  const read = (column: number, row: number) => [
    ...mosaic.subarray(2 * (row * mosaicSize + column)).slice(0, 2),
  ];
  // The cells around the first inner corner belong to tiles 0, 1 and 4, and the failed one reads
  // as 0. Row 1022 is taken for tile 15 because row 1023 is the pole's.
  expect([read(255, 255), read(256, 255), read(255, 256), read(1023, 1022)].flat()).toEqual([
    0, 0, 1, 1, 4, 4, 15, 15,
  ]);
  // The tiles along the top are 0 to 3, with a mean of 1.5, and those along the bottom 12 to 15,
  // with a mean of 13.5. Both ends of a row must hold the same value, here 2 and 14.
  expect([read(0, 0)[0], read(1023, 0)[0], read(0, 1023)[0], read(1023, 1023)[0]]).toEqual([2, 2, 14, 14]);
});
