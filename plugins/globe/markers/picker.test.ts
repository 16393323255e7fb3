/*
 * Checks the two halves of the picker apart from each other. The first table samples hand-made
 * tiles at places between two grid points; the second gives finished values to `fetchReadout` and
 * compares the words that come out.
 */
import { type OverlayIdent, overlays } from '@kovraCore';
import { expect, test } from 'vitest';
import { type ColorGradDef, NoDataMark } from '../../shared/map/gl-lib/index';
import { sampleData, type TileSource } from './PickerSampler';
import { fetchReadout } from './PickerReadout';

/** One tile for the world; `points` are those of the equator by their column. */
function createSource(points: Record<number, number[]>): TileSource {
  // With 257 points a side, the last of the 256 cells still has a neighbour to the east and to the
  // south.
  const grid = new Uint8Array(257 * 257 * 4);
  for (const [column, bytes] of Object.entries(points)) grid.set(bytes, (128 * 257 + Number(column)) * 4);
  // Red decodes to 200 + 0.5 * byte, so an untouched point gives 200 and a byte of 100 gives 250.
  const header = {
    decoderRmin: 200,
    decoderRstep: 0.5,
    decoderGmin: 0,
    decoderGstep: 1,
    decoderBmin: 0,
    decoderBstep: 1,
  };
  return { zoom: 0, getPickerData: () => ({ header, grid }), isAwaited: () => false };
}

// At a share of 0.25 red is 0.75 * 200 + 0.25 * 250 = 212.5. A blue byte of 255 marks a point
// without data: its weight is left out of the sum and of the divisor, which leaves 200.
test.each([
  ['the last column blends with the one after it', [100, 5, 0], 0.25, [212.5, 1, 0]],
  ['a class is that of the nearest point', [100, 5, 0], 0.75, [237.5, 5, 0]],
  ['a point without data lends no value', [100, 5, 255], 0.25, [200, 1, 0]],
  ['nearest to such a point there is none', [100, 5, 255], 0.75, null],
])('%s', (_, east, share, values) => {
  const layer = { gradDef: { flags: NoDataMark.blue } as ColorGradDef, pars: { interpolateNearestG: true } };
  // A finer source whose tile is still to come: sampling must pass on to the next source, and tell
  // undefined instead of null when there is none.
  const missing = { zoom: 4, getPickerData: () => undefined, isAwaited: () => true };
  // Puts the place between columns 255 and 256, on the equator, which is row 128 exactly, so the
  // row below has no weight.
  const place = { lat: 0, lon: ((255 + share) / 256) * 360 - 180 };
  expect(sampleData(layer, place, [missing, createSource({ 255: [0, 1, 0], 256: east })])).toEqual(
    values && values.map((value) => expect.closeTo(value, 5)),
  );
  expect(sampleData(layer, place, [missing]), 'a value that may still come').toBeUndefined();
});

// Wind and currents both give the angle they come from, but a current is named by where it goes:
// 270 degrees with the letter E.
test.each<[OverlayIdent, [number, number, number], object]>([
  ['wind', [10, 0, 0], { text: '19 kt', dir: 270, dirText: 'W' }],
  ['hurricanes', [10, 0, 0], { text: '19 kt' }],
  ['currents', [1, 0, 0], { dir: 270, dirText: 'E' }],
  ['waves', [0, -9, 2], { text: '2 m', dirText: 'N', sub: 'Period \u20689 s.\u2069' }],
  ['rain', [4, 5, 0], { text: expect.stringMatching(/cm$/), title: 'Snow (3h)' }],
  ['rain', [4, 2.9999995, 0], { text: '4 mm' }],
  ['rain', [4, 1.25, 0], { text: '4 mm' }],
  ['snowcover', [495, 300, 0], { text: '> 5m', sub: 'Snow density \u2068300 kg/m3\u2069' }],
  ['clouds', [80.7, 2, 0], { text: '80 %', sub: '2 mm' }],
  ['uvindex', [5.3, 0, 0], { text: '5 - Moderate' }],
  ['aqi', [49.6, 0, 0], { text: '50 AQI', sub: 'Good' }],
])('%s tells of %j', (ident, values, readout) => {
  // `toMatchObject` looks only at the fields listed in a row; others may be present.
  expect(fetchReadout(overlays[ident], values)).toMatchObject(readout);
});
