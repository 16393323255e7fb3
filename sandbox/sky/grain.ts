import { carryPlaces } from '../world/atmosphere/airmass';
import { addNoise } from '../world/noise';
import { hourMs } from '../world/atmosphere/systems';
import { addRoughNoise } from './roughNoise';
import { getTilePlaces, readPixelRow, tilePx, type Tile } from './tileGrid';

/*
 * Radars and satellites see cells that are too small for forecasts. This grain of the weather drifts with the wind:
 * the air keeps what it had at the last two births of cells, and the younger cells grow while the older ones fade.
 */
export const birthMs = 2 * hourMs;
const radians = Math.PI / 180;
const earthRadiusKm = 6371;
/** Two unit vectors: where the air of a place was at either birth. */
const stride = 6;
/** Cells of so many pixels would show the corners of rough noise. */
const smoothFromPx = 30;

/** Sizes in km, each with its strength. */
export type Octaves = readonly (readonly [sizeKm: number, strength: number])[];

/** Cells of rain. */
export const cellOctaves: Octaves = [
  [90, 0.85],
  [42, 0.85],
  [17, 0.85],
  [7.3, 0.48],
  [3.1, 0.28],
];

function findOrigins(ts: number, places: { lats: Float64Array; lons: Float64Array }): Float64Array {
  const [lats, lons] = [places.lats.slice(), places.lons.slice()];
  const origins = new Float64Array(lats.length * stride);
  const bornAt = Math.floor(ts / birthMs) * birthMs;
  for (const [birth, [from, to]] of [[ts, bornAt] as const, [bornAt, bornAt - birthMs] as const].entries()) {
    carryPlaces(from, to, lats, lons);
    for (let i = 0, at = birth * 3; i < lats.length; i++, at += stride) {
      const cosLat = Math.cos(lats[i]! * radians);
      origins[at] = cosLat * Math.cos(lons[i]! * radians);
      origins[at + 1] = cosLat * Math.sin(lons[i]! * radians);
      origins[at + 2] = Math.sin(lats[i]! * radians);
    }
  }
  return origins;
}

/** Octaves below `roughKm` need not be smooth. */
function fillGrain(ts: number, origins: Float64Array, octaves: Octaves, out: Float64Array, roughKm = 0) {
  const order = Math.floor(ts / birthMs);
  const turn = ((ts / birthMs - order) * Math.PI) / 2;
  out.fill(0);
  for (const [sizeKm, strength] of octaves) {
    const grain = earthRadiusKm / sizeKm;
    const add = sizeKm < roughKm ? addRoughNoise : addNoise;
    add(origins, 0, stride, grain, (order % 997) * 3.7, strength * Math.sin(turn), out);
    add(origins, 3, stride, grain, ((order - 1) % 997) * 3.7, strength * Math.cos(turn), out);
  }
  return out;
}

/** The grain at some places, mostly from -1 to 1. */
export const readGrain = (ts: number, lats: Float64Array, lons: Float64Array, octaves: Octaves) =>
  fillGrain(ts, findOrigins(ts, { lats, lons }), octaves, new Float64Array(lats.length));

/** In middle latitudes. */
const getPixelKm = (zoom: number) => 30_000 / 2 ** zoom / tilePx;

/** Leaves out what is too fine for the pixels of a zoom, where it could only flicker. */
export function fitOctaves(octaves: Octaves, zoom: number): Octaves {
  const pixelKm = getPixelKm(zoom);
  return octaves
    .map(([sizeKm, strength]) => [sizeKm, strength * Math.min(sizeKm / pixelKm / 2.4 - 0.3, 1)] as const)
    .filter(([, strength]) => strength > 0.1);
}

/** The variance of a grain. */
export const getVariance = (octaves: Octaves): number =>
  octaves.reduce((sum, [, strength]) => sum + 0.09 * strength ** 2, 0);

/** Makes a reader of the grain under a tile's rows of pixels. */
export function createGrainReader(ts: number, tile: Tile) {
  const points = 33;
  const grid = { values: findOrigins(ts, getTilePlaces(tile, points)), points, stride };
  const origins = new Float64Array(tilePx * stride);
  let lastRow = -1;
  return (row: number, octaves: Octaves, out: Float64Array) => {
    if (row !== lastRow) readPixelRow(grid, row, origins);
    lastRow = row;
    fillGrain(ts, origins, octaves, out, smoothFromPx * getPixelKm(tile.z));
  };
}
