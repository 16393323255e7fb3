/*
 * Works small cases by hand on the tree of loaded tiles, the tree of visible tiles and the hash of
 * a view, some with columns outside the canonical world. Each case builds its own tree, so no
 * state passes between tests.
 */
import { describe, expect, test } from 'vitest';
import { TileCoverageState } from './TileCoverageState';
import { getCoordsKey } from './tileCoords';
import { TileQuadTree } from './TileQuadTree';
import { visibilityHash } from './visibilityHash';
import { VisibilityTree } from './VisibilityTree';

const rectangle = (left: number, top: number, right: number, bottom: number) => ({
  min: { x: left, y: top },
  max: { x: right, y: bottom },
});

describe('loaded tiles', () => {
  // Level z has columns 0 to 2^z − 1, so 8 is too high for level 3, and −1 is refused, not
  // wrapped.
  test.each([
    [0, 0, 31],
    [-1, 0, 3],
    [8, 0, 3],
  ])('there is no tile %i, %i of level %i', (x, y, z) => {
    expect(() => new TileQuadTree().traverseTo(x, y, z, true)).toThrow('not in valid range');
  });

  test('a removed tile takes its empty branch with it', () => {
    const tree = new TileQuadTree<string>();
    expect(tree.delete(5, 5, 4)).toBeNull();
    tree.set(5, 5, 4, 'deep');
    // This tile is an ancestor of the deep one, as 5 >> 2 is 1, so deleting the deep tile must
    // clear the node between them and keep this one.
    tree.set(1, 1, 2, 'shallow');
    tree.delete(5, 5, 4);
    expect(tree.traverseTo(1, 1, 2)?.children).toEqual([null, null, null, null]);
    tree.delete(1, 1, 2);
    expect(tree.root.children).toEqual([null, null, null, null]);
  });

  // Column −28 of level 5 is column 4 of world copy −1. Its ancestor 1_1_3 comes back in that copy
  // as 1 − 8 = −7.
  test.each([
    ['a coarser tile in reach, in the same copy of the world', ['1_1_3'], 2, 0, ['-7_1_3']],
    ['no coarser tile out of reach', ['1_1_3'], 1, 0, []],
    [
      'three finer tiles over a coarser one',
      ['2_2_4', '8_8_6', '9_8_6', '8_9_6'],
      1,
      1,
      ['-14_2_4', '-56_8_6', '-55_8_6', '-56_9_6'],
    ],
  ])('%s', (_, loaded, parentLevels, childLevels, expected) => {
    const tree = new TileQuadTree<boolean>();
    for (const key of loaded) {
      const [x, y, z] = key.split('_').map(Number) as [number, number, number];
      tree.set(x, y, z, true);
    }
    const tiles = tree.gatherOrderedRenderable(rectangle(-28, 4, -28, 4), 5, parentLevels, childLevels);
    expect(tiles.map(getCoordsKey)).toEqual(expected);
  });
});

describe('visible tiles', () => {
  test('copies of the world are folded onto one', () => {
    // Columns −2 to 1 wrap to 2, 3, 0 and 1; in the second view −1 and 3 both wrap to 3.
    const tree = new VisibilityTree(rectangle(-2, 1, 1, 1), 2);
    expect(tree.roots.map(({ x }) => x)).toEqual([-1, 0]);
    expect(tree.desiredTilesCanonical.map(({ key }) => key)).toEqual(['0_1_2', '1_1_2', '2_1_2', '3_1_2']);
    const twice = new VisibilityTree(rectangle(-1, 0, 3, 0), 2);
    expect(twice.desiredTiles).toHaveLength(5);
    expect(twice.desiredTilesCanonical).toHaveLength(4);
  });

  test.each([
    [{ x: 0, y: 0, z: 0 }, 'ParentDesiredPartiallyVisible'],
    [{ x: 1, y: 1, z: 2 }, 'DesiredFullyVisible'],
    [{ x: 3, y: 3, z: 3 }, 'FullyVisible'],
    [{ x: 5, y: 5, z: 3 }, 'FullyVisible'],
    [{ x: 6, y: 5, z: 3 }, 'NotVisible'],
    [{ x: 5, y: 1, z: 2 }, 'NotVisible'],
  ] as const)('%j is %s in a view of the middle four tiles', (coords, state) => {
    const tree = new VisibilityTree(rectangle(1, 1, 2, 2), 2);
    expect(TileCoverageState[tree.getVisibility(coords)]).toBe(state);
  });

  test('views have stable hashes', () => {
    expect(visibilityHash(rectangle(0, 0, 1, 1), 1)).toBe(2091141108);
    // Five zeros make 40 zero bytes, so this is 7 multiplied 40 times by 31 and cut to 32 bits.
    expect(visibilityHash(rectangle(0, 0, 0, 0), 0)).toBe(-664720121);
  });
});
