import { forEachTilePoint, type Air } from '../world/atmosphere/air';
import { createGround, readGrounds, unpackGround, type Ground, type PackedGrounds } from '../world/ground';
import { toLatitude } from '../world/mercator';
import { createMoisture, readMoisture, type Moisture } from '../world/atmosphere/moisture';
import { getMoment } from '../world/moment';
import { patternNames } from '../world/atmosphere/patterns';

export interface Tile {
  z: number;
  x: number;
  y: number;
}

/** Pixels along a side of the pictures of radars and satellites. */
export const tilePx = 256;

/** Latitudes of the rows and longitudes of the columns of a grid whose outer points lie on the edges of a tile. */
export function getTileAxes({ z, x, y }: Tile, points: number) {
  const shares = Float64Array.from({ length: points }, (_, i) => i / (points - 1));
  return {
    lats: shares.map((share) => toLatitude((y + share) / 2 ** z)),
    lons: shares.map((share) => ((x + share) / 2 ** z) * 360 - 180),
  };
}

/** All points of such a grid, row after row. */
export function getTilePlaces(tile: Tile, points: number) {
  const { lats, lons } = getTileAxes(tile, points);
  return {
    lats: Float64Array.from({ length: points ** 2 }, (_, i) => lats[Math.floor(i / points)]!),
    lons: Float64Array.from({ length: points ** 2 }, (_, i) => lons[i % points]!),
  };
}

/** Values at the points of a grid over a tile, `stride` of them side by side for each. */
export interface TileGrid {
  values: Float32Array | Float64Array;
  points: number;
  stride: number;
}

/** Writes the values under the middles of a row of pixels, side by side as in the grid. */
export function readPixelRow({ values, points, stride }: TileGrid, row: number, out: Float64Array): void {
  const pixelsPerCell = tilePx / (points - 1);
  const y = (row + 0.5) / pixelsPerCell;
  const down = y - Math.floor(y);
  const below = points * stride;
  for (let cell = 0, at = Math.floor(y) * below; cell < points - 1; cell++) {
    for (let field = 0; field < stride; field++, at++) {
      const west = values[at]! + (values[at + below]! - values[at]!) * down;
      const east = values[at + stride]! + (values[at + stride + below]! - values[at + stride]!) * down;
      const rise = (east - west) / pixelsPerCell;
      let to = cell * pixelsPerCell * stride + field;
      for (let i = 0; i < pixelsPerCell; i++, to += stride) out[to] = west + rise * (i + 0.5);
    }
  }
}

const grounds = new Map<string, PackedGrounds>();
const keptGrounds = 32;

function getGrounds(tile: Tile, points: number): PackedGrounds {
  const key = `${tile.z}/${tile.x}/${tile.y}`;
  let known = grounds.get(key);
  if (!known) {
    const { lats, lons } = getTileAxes(tile, points);
    known = readGrounds(lats, lons);
    grounds.set(key, known);
    if (grounds.size > keptGrounds) grounds.delete(grounds.keys().next().value!);
  }
  return known;
}

/** Asks `read` for `stride` values of the weather at each point of a grid that is fine enough for the tile's zoom. */
export function readWeatherGrid(
  ts: number,
  tile: Tile,
  stride: number,
  read: (out: Float32Array, at: number, moisture: Moisture, air: Air, ground: Ground) => void,
): TileGrid {
  const points = tile.z < 4 ? 129 : 65;
  const values = new Float32Array(points ** 2 * stride);
  const moment = getMoment(ts);
  const packed = getGrounds(tile, points);
  const ground = createGround();
  const moisture = createMoisture();
  forEachTilePoint(moment, tile, points, [0, points], patternNames, (air, index) => {
    unpackGround(packed, index, ground);
    readMoisture(air, ground, moment, moisture);
    read(values, index * stride, moisture, air, ground);
  });
  return { values, points, stride };
}
