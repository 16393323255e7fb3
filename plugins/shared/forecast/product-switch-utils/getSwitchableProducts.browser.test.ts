/*
 * Checks the choice, order and count of the products offered beside the current one.
 */
import type { ProductIdent } from '@kovraCore';
import { expect, test } from 'vitest';
import { getSwitchableProducts } from './index';

const available: ProductIdent[] = ['gfsWaves', 'icon', 'gfs', 'ecmwfWaves', 'ecmwf', 'cams'];

// In the second case ecmwf and gfs survive the cut to two, then iconEu goes first and pushes gfs
// out; length still counts three.
test.each<[ProductIdent, ProductIdent[] | null, number, ProductIdent[], number]>([
  ['gfsWaves', null, 3, ['ecmwfWaves', 'gfsWaves'], 2],
  ['iconEu', ['ecmwf', 'gfs', 'icon'], 2, ['iconEu', 'ecmwf'], 3],
  ['iconEu', ['ecmwf', 'gfs'], 3, ['iconEu', 'ecmwf'], 2],
  ['iconEu', [], 3, [], 0],
])('beside %s, restricted to %j, at most %i', (current, restriction, count, products, length) => {
  expect(getSwitchableProducts(current, available, restriction, restriction !== null, count)).toEqual({
    products,
    length,
  });
});
