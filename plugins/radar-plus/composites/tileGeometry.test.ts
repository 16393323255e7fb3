/*
 * Checks zoom choice, tile bounds and cell listing against numbers that can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { getVisibleTileBounds, listCells, resolveTileZoom } from './tileGeometry';

// Tiles of 256 pixels add 1 to the zoom, so 4.6 becomes 5.6 and rounds to 6.
test.each([
  [{ minZoom: 3, maxZoom: 7 }, 4.6, 256, 6],
  [{ minZoom: 3, maxZoom: 7 }, 10, 256, 7],
  [{ minZoom: 3, maxZoom: 7 }, 1, 256, 3],
  [{ zooms: [2, 4] }, 1, 512, 2],
  [{ zooms: [2, 4] }, 3.9, 512, 2],
  [{ zooms: [2, 4] }, 4, 512, 4],
])('%o at zoom %d with tiles of %d pixels takes zoom %d', (zooms, zoomEngine, tileSize, expected) => {
  expect(resolveTileZoom(zooms, zoomEngine, tileSize)).toBe(expected);
});

test('the tiles of a view have a margin, end at the poles and go on beyond the date line', () => {
  const view = { left: 10.3 / 64, right: 13.6 / 64, top: 20.2 / 64, bottom: 22.5 / 64 };
  expect(getVisibleTileBounds(view, 6, 0.25)).toEqual({ z: 6, left: 10, right: 13, top: 19, bottom: 22 });
  // At zoom 3 the columns run from -1 to 0, and -1 wraps to x = 7; both row ends clamp to 0.
  const corner = getVisibleTileBounds({ left: -0.1, right: 0.1, top: -0.2, bottom: 0.1 }, 3);
  expect(listCells(corner).map(({ key, column }) => [key, column])).toEqual([
    ['3/7/0', 0],
    ['3/0/0', 1],
  ]);
});
