/*
 * Checks which tiles a view needs, and how they are kept while they load. The view tests compare
 * the frustum with what the camera's control finds on the screen. The tree tests use loaders whose
 * values are plain keys or counters, so that each release can be read from a list.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import { GlobeControl } from '../control/GlobeControl';
import { GlobeCamera } from '../engine/GlobeCamera';
import { dirToPlace, placeToDir, radiansPerDegree } from '../engine/GlobeUtils';
import { findDataTiles } from './DataTileRenderer';
import { getCoveredBounds, getTileKey, type TileCoords } from './tileCoords';
import { TileTree } from './TileTree';
import { TileVisibility, ViewFrustum } from './ViewFrustum';

function lookAt(lat: number, lon: number, scale: number) {
  const control = new GlobeControl();
  control.onCanvasChanged(1200, 800, 1);
  control.jumpTo({ rotation: lon * radiansPerDegree, tilt: lat * radiansPerDegree, scale });
  const camera = new GlobeCamera();
  camera.update(control, 1200, 800);
  return { control, frustum: new ViewFrustum(camera.matMVP) };
}

test.each([
  [0, 0, 2],
  [60, 179, 4],
  [85, 20, 3],
  [-80, -100, 9],
])('at %d, %d and scale %d the tiles in view are those that the screen shows', (lat, lon, scale) => {
  const { control, frustum } = lookAt(lat, lon, scale);
  const seen = new Set<string>();
  for (let x = 0; x <= 1200; x += 4) {
    for (let y = 0; y <= 800; y += 4) {
      const place = dirToPlace(control.screenCoordsToGlobe([x, y])!);
      // Mercator ends near 85° of latitude, so points closer to a pole have a row outside 0 to 15
      // and belong to no tile.
      const row = Math.floor(utils.latDegToYUnit(place.lat) * 16);
      if (row >= 0 && row < 16) seen.add(`4/${Math.floor(utils.lonDegToXUnit(place.lon) * 16)}/${row}`);
    }
  }
  const found = frustum.findTiles(() => 4).map(getTileKey);
  expect(found).toEqual(expect.arrayContaining([...seen]));
  // The check above lets extra tiles pass, so this one bounds them. The slack is for tiles that
  // barely reach into the view and slip between samples 4 pixels apart.
  expect(found.length).toBeLessThanOrEqual(seen.size * 1.3);
});

test('a polar tile is seen by its bulging edge, with all corners above the view', () => {
  const { control, frustum } = lookAt(57.5, 45, 4);
  // These are the corners of tile 2/2/0. The view is centred on longitude 45, where the tile's
  // southern edge dips lowest on the screen, between its corners.
  const corners = [66.52, 85].flatMap((lat) => [0, 90].map((lon) => placeToDir({ lat, lon })));
  expect(Math.max(...corners.map((corner) => control.globeCoordsToScreen(corner)[1]))).toBeLessThan(0);
  expect(frustum.isTileInside({ z: 2, x: 2, y: 0 })).toBe(TileVisibility.partly);
  expect(frustum.isTileInside({ z: 2, x: 0, y: 2 })).toBe(TileVisibility.outside);
});

// For columns 0, 1, 2, 6 and 7 the widest gap lies before 6, so the bounds run from 6 / 8 across
// 180° to 3 / 8. With no gap at all they begin at 0.
test.each([
  [[0, 1, 2, 6, 7], 0.75, 0.375],
  [[2, 3, 4], 0.25, 0.625],
  [[6, 7], 0.75, 1],
  [[0, 1, 2, 3, 4, 5, 6, 7], 0, 1],
])('the columns %j of 8 reach from %d to %d', (columns, west, east) => {
  expect(getCoveredBounds(columns.map((x) => ({ z: 3, x, y: 2 })))).toEqual([west, 0.25, east, 0.375]);
});

test('around a pole the weather is only as fine as fits into one texture', () => {
  const { frustum } = lookAt(85, 0, 4);
  // Each halving of the size costs one zoom level, until no tile is given at all.
  expect([8192, 4096, 2048, 1024].map((size) => findDataTiles(frustum, 5, size)[0]?.z)).toEqual([
    5,
    4,
    3,
    undefined,
  ]);
});

test('a coarser tile stands in for one that is late, and for one that there is not', async () => {
  const asked: string[] = [];
  const released: string[] = [];
  let settle!: (value: undefined) => void;
  const load = async (tile: TileCoords) => {
    const key = getTileKey(tile);
    asked.push(key);
    // This one answer is held back until the test settles it; the other tiles come at once.
    return key === '4/5/4' ? new Promise<undefined>((resolve) => (settle = resolve)) : key;
  };
  const tree = new TileTree({ load, release: (key) => released.push(key), onChange() {}, standInLevels: 1 });
  tree.setView([4, 5].map((x) => ({ z: 4, x, y: 4 })));
  const draw = async () => {
    tree.loadDueTiles();
    await Promise.resolve();
    return [tree.isSettled, tree.getTilesToRender().length];
  };
  // The second draw finds the slot still loading and must not ask again. Both areas are drawn
  // already, one of them from 3/2/2.
  expect([await draw(), await draw()]).toEqual([
    [false, 2],
    [false, 2],
  ]);
  settle(undefined);
  await draw();
  // The answer passes through the async loader first, so the draw before this one still saw the
  // tile as awaited.
  expect(await draw()).toEqual([true, 2]);
  expect(asked, 'nothing is asked for twice').toEqual(['3/2/2', '4/4/4', '4/5/4']);
  // Tile 4/5/4 is half as wide as 3/2/2 and starts at 5 * 0.5 - 2 = 0.5 across and 4 * 0.5 - 2 = 0
  // down.
  expect(tree.getTilesToRender().map(({ value, part }) => [value, part])).toEqual([
    ['4/4/4', [0, 0, 1, 1]],
    ['3/2/2', [0.5, 0, 1, 0.5]],
  ]);

  tree.setView([{ z: 3, x: 0, y: 0 }]);
  tree.loadDueTiles();
  // Clearing while 2/0/0 and 3/0/0 are under way aborts them; their values still arrive and must
  // be released then.
  tree.clear();
  await Promise.resolve();
  expect(released.sort()).toEqual(['2/0/0', '3/0/0', '3/2/2', '4/4/4']);
});

test('what a tile shows stays until a newer one has come', async () => {
  const released: number[] = [];
  let count = 0;
  const load = () => Promise.resolve(++count);
  const tree = new TileTree<number>({ load, release: (value) => released.push(value), onChange() {} });
  const tile = { z: 0, x: 0, y: 0 };
  const draw = async () => {
    tree.loadDueTiles();
    await Promise.resolve();
    return [tree.getValue(tile), tree.isSettled];
  };
  tree.setView([tile]);
  await draw();
  expect(await draw()).toEqual([1, true]);
  tree.renew();
  // Renewing only marks the tile as due: the old value stays readable and is released once its
  // successor is there.
  expect([tree.getValue(tile), tree.isSettled, released]).toEqual([1, false, []]);
  await draw();
  expect([await draw(), released]).toEqual([[2, true], [1]]);
});
