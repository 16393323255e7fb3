/*
 * Tests the index of fires: how tiles of different zooms replace one another, and which fire the
 * pointer reaches. Fires are told apart by their power, which is their position in the tile from 1
 * on.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import { FireIndex, type FireTile } from './FireIndex';

/** Fires as the server gives them, with their power from 1 on. */
const createTile = (...places: [lat: number, lon: number][]): FireTile => ({
  frp: places.map((_, i) => i + 1),
  lat: places.map(([lat]) => lat),
  lon: places.map(([, lon]) => lon),
  fireArea: places.map(() => 1),
  scanDate: places.map(() => '2026-01-01T00:00:00Z'),
  tileX: places.map(([, lon]) => Math.floor(512 * utils.lonDegToXUnit(lon))),
  tileY: places.map(([lat]) => Math.floor(512 * utils.latDegToYUnit(lat))),
});

const getPowers = (index: FireIndex) => index.getAll().map(({ frp }) => frp);

test('a tile replaces what was known of its area, whatever the zoom', () => {
  const index = new FireIndex();
  index.replaceTile({ x: 0, y: 0, z: 0 }, createTile([10, 10], [10, -10], [-10, 10]));
  index.replaceTile({ x: 1, y: 0, z: 1 }, createTile([20, 20]));
  // The tile of zoom 1 covers the north-east quarter, so it drops only the fire at 10, 10. Its own
  // fire has power 1 again and comes last.
  expect(getPowers(index)).toEqual([2, 3, 1]);
  index.replaceTile({ x: 0, y: 0, z: 1 }, null);
  expect(getPowers(index)).toEqual([3, 1]);
  index.replaceTile({ x: 0, y: 0, z: 0 }, { ...createTile(), frp: undefined });
  expect(getPowers(index)).toEqual([]);
});

// Zoom 7.5 lies halfway between reaches of 8000 and 4000 m, hence 6 km: 0.053 degrees are 5.9 km,
// 0.055 are 6.1 km. At zoom 8 only 4 km are left.
test.each([
  // One degree of latitude is 111.2 km; at this zoom a fire is reached from 6 km.
  ['within reach', 0.053, 20, 7.5, 1],
  ['out of reach', 0.055, 20, 7.5, undefined],
  ['out of reach nearer by', 0.053, 20, 8, undefined],
  ['in another copy of the world', 0.01, 380, 8, 1],
  ['on the other side of the 180th meridian', 0, -179.99, 8, 2],
  ['of two at the same distance the later one', 40, 20, 8, 4],
])('the pointer finds a fire %s', (_, lat, lon, zoom, power) => {
  const index = new FireIndex();
  index.replaceTile({ x: 0, y: 0, z: 0 }, createTile([0, 20], [0, 179.99], [40.01, 20], [39.99, 20]));
  expect(index.findNearest({ lat, lon }, zoom)?.frp).toBe(power);
});
