/*
 * Compares getDistance with known lengths to within half a metre. From 179.5 to -179.5 is one
 * degree, not 359.
 */
import { expect, test } from 'vitest';
import { getDistance } from './index';

test.each([
  ['a degree north and east', [50, 14], [51, 15], 131_780.47],
  ['across the date line', [0, 179.5], [0, -179.5], 111_194.93],
  ['opposite points', [-12.3, 40], [12.3, -140], 20_015_086.8],
  ['the same point', [46.9, 7.5], [46.9, 7.5], 0],
] as const)('measures %s', (_, [lat, lon], to, metres) => {
  expect(getDistance({ lat, lon }, { lat: to[0], lon: to[1] })).toBeCloseTo(metres, 0);
});
