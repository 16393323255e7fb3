/*
 * Checks the keys that a move yields, first for single moves and then for many in a row.
 */
import { expect, test } from 'vitest';
import { reorderTiles } from './reorderTiles';

// Between 2000 and 3000 the new key is 2500; at either end it lies an hour outside. A tile put
// where it already is gets none.
test.each([
  [2, 0, 'left', [[2, -3_599_000]]],
  [2, 0, 'right', [[2, 1500]]],
  [0, 1, 'right', [[0, 2500]]],
  [0, 2, 'right', [[0, 3_603_000]]],
  [1, 2, 'left', []],
] as const)('tile %i put on the side of tile %i (%s) gets one key', (from, target, side, keys) => {
  expect([...reorderTiles([1000, 2000, 3000], from, target, side)]).toEqual(keys);
});

test('there is always room between two tiles', () => {
  const tiles = ['a', 'b', 'c'].map((name, i) => ({ name, key: 1.8e12 + i }));
  for (let round = 0; round < 60; round++) {
    const [first, second, third] = tiles.map(({ name }) => name);
    const keys = tiles.map(({ key }) => key);
    // Each round halves the gap between the first two keys. Near 1.8e12 a double runs out of
    // fractions after about a dozen halvings, so 60 rounds also reach the renumbering.
    for (const [position, key] of reorderTiles(keys, 2, 0, 'right')) tiles[position]!.key = key;
    tiles.sort((a, b) => a.key - b.key);
    expect(tiles.map(({ name }) => name)).toEqual([first, third, second]);
  }
});
