/*
 * Checks which parts of a tile remain when known tiles beside it, above it or within it are taken
 * away.
 */
import { expect, test } from 'vitest';
import { findGaps } from './findGaps';

/**
 * Its children at zoom 3 have x from -2 to -1 and y from 2 to 3; the negative x tests the
 * rounding.
 */
const tile = { x: -1, y: 1, z: 2 };

test.each([
  ['nothing', [], [tile]],
  ['tiles beside it', [{ x: 0, y: 1, z: 2 }], [tile]],
  ['a coarser tile', [{ x: -1, y: 0, z: 1 }], []],
  ['the tile itself and a finer one', [tile, { x: -1, y: 2, z: 3 }], []],
  [
    'a finer tile in one corner, and a still finer one beside it',
    [
      { x: -2, y: 2, z: 3 },
      { x: -2, y: 4, z: 4 },
    ],
    [
      { x: -1, y: 4, z: 4 },
      { x: -2, y: 5, z: 4 },
      { x: -1, y: 5, z: 4 },
      { x: -2, y: 3, z: 3 },
      { x: -1, y: 3, z: 3 },
    ],
  ],
])('of a tile, %s leaves the gaps that it does not cover', (_, known, gaps) => {
  // The order counts too: gaps come in the order of the child slots.
  expect(findGaps(tile, known)).toEqual(gaps);
});
