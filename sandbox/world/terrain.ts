import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { addNoise } from './noise';
import { shareTable } from './worldMemory';

export const heightsSize = { width: 2048, height: 1024 };
export const landSize = { width: 3600, height: 1800 };
export const coastSize = { width: 720, height: 360 };
export const continentSize = { width: 180, height: 90 };
const metresPerStep = 25;

/** A map of the whole Earth, rows from the north pole, columns from 180° west, sampled between its cells. */
export interface WorldRaster {
  width: number;
  height: number;
  values: Uint8Array | Float32Array;
}

/** Bilinear value at a place; `lon` from -180 to 180. */
export function sampleRaster({ width, height, values }: WorldRaster, lat: number, lon: number): number {
  const x = ((lon + 180) / 360) * width - 0.5 + width;
  const y = Math.min(Math.max(((90 - lat) / 180) * height - 0.5, 0), height - 1.001);
  const row = y | 0;
  const right = x - (x | 0);
  const down = y - row;
  const west = (x | 0) % width;
  const east = west + 1 === width ? 0 : west + 1;
  const top = row * width;
  const bottom = top + width;
  return (
    (values[top + west]! * (1 - right) + values[top + east]! * right) * (1 - down) +
    (values[bottom + west]! * (1 - right) + values[bottom + east]! * right) * down
  );
}

/** Writes the values of a row of places, moved by `shift` degrees towards the east. */
export function sampleRasterRow(
  { width, height, values }: WorldRaster,
  lat: number,
  longitudes: Float64Array,
  shift: number,
  out: Float64Array,
) {
  const y = Math.min(Math.max(((90 - lat) / 180) * height - 0.5, 0), height - 1.001);
  const down = y - (y | 0);
  const top = (y | 0) * width;
  const bottom = top + width;
  const scale = width / 360;
  const start = (180 + shift) * scale - 0.5 + width;
  for (let i = 0; i < longitudes.length; i++) {
    const x = longitudes[i]! * scale + start;
    const column = x | 0;
    const right = x - column;
    const west = column % width;
    const east = west + 1 === width ? 0 : west + 1;
    const north = values[top + west]! * (1 - right) + values[top + east]! * right;
    const south = values[bottom + west]! * (1 - right) + values[bottom + east]! * right;
    out[i] = north + (south - north) * down;
  }
}

/** Maps of the Earth, each from 0 to 255; `tools/makeTerrain.ts` draws them. */
export interface Terrain {
  /** Steps of 25 m above the sea. */
  heights: WorldRaster;
  /** Sea to land. */
  land: WorldRaster;
  /** The share of land within some 60 km. */
  coast: WorldRaster;
  /** The share of land within some 800 km. */
  continent: WorldRaster;
}

let terrain: Terrain | undefined;

export function getTerrain(): Terrain {
  if (!terrain) {
    const bytes = shareTable('terrain', () =>
      brotliDecompressSync(readFileSync(new URL('./terrain.br', import.meta.url))),
    );
    let start = 0;
    const take = (size: { width: number; height: number }): WorldRaster => {
      const end = start + size.width * size.height;
      const values = new Uint8Array(bytes, start, end - start);
      start = end;
      return { ...size, values };
    };
    terrain = {
      heights: take(heightsSize),
      land: take(landSize),
      coast: take(coastSize),
      continent: take(continentSize),
    };
  }
  return terrain;
}

/** The shape of the ground at a row of places. */
export interface ReliefRow {
  /** Metres above the sea. */
  elevation: Float64Array;
  /** Rise of the land as a whole towards east and north, m per km. */
  slopeEast: Float64Array;
  slopeNorth: Float64Array;
  /** -1 in valleys, 1 on ridges, near 0 on plains. */
  ridge: Float64Array;
}

export const createReliefRow = (points: number): ReliefRow => ({
  elevation: new Float64Array(points),
  slopeEast: new Float64Array(points),
  slopeNorth: new Float64Array(points),
  ridge: new Float64Array(points),
});

/** The map of heights knows the mountain ranges; their ridges and valleys are made up. */
export function readReliefRow(lat: number, longitudes: Float64Array, out: ReliefRow) {
  const { heights, land } = getTerrain();
  const points = longitudes.length;
  const { elevation, slopeEast, slopeNorth, ridge } = out;
  const cosLat = Math.cos((lat * Math.PI) / 180);
  const sinLat = Math.sin((lat * Math.PI) / 180);
  const apart = 0.3;
  const rise = metresPerStep / (2 * apart * 111.2);
  const other = new Float64Array(points);
  sampleRasterRow(heights, lat, longitudes, apart, slopeEast);
  sampleRasterRow(heights, lat, longitudes, -apart, other);
  for (let i = 0; i < points; i++)
    slopeEast[i] = ((slopeEast[i]! - other[i]!) * rise) / Math.max(cosLat, 0.1);
  sampleRasterRow(heights, lat + apart, longitudes, 0, slopeNorth);
  sampleRasterRow(heights, lat - apart, longitudes, 0, other);
  for (let i = 0; i < points; i++) slopeNorth[i] = (slopeNorth[i]! - other[i]!) * rise;

  const places = new Float64Array(points * 3);
  for (let i = 0; i < points; i++) {
    const lambda = (longitudes[i]! * Math.PI) / 180;
    places[i * 3] = cosLat * Math.cos(lambda);
    places[i * 3 + 1] = cosLat * Math.sin(lambda);
    places[i * 3 + 2] = sinLat;
  }
  ridge.fill(0);
  addNoise(places, 0, 3, 210, 0, 1, ridge);
  addNoise(places, 0, 3, 520, 3, 0.45, ridge);
  sampleRasterRow(heights, lat, longitudes, 0, elevation);
  sampleRasterRow(land, lat, longitudes, 0, other);
  for (let i = 0; i < points; i++) {
    const base = elevation[i]! * metresPerStep;
    const fold = 1 - 3.4 * Math.abs(ridge[i]!);
    const steepness = Math.sqrt(slopeEast[i]! * slopeEast[i]! + slopeNorth[i]! * slopeNorth[i]!);
    const inland = Math.min(other[i]! / 200, 1) * Math.min(base / 40, 1);
    const rough = Math.min(steepness * 22 + base * 0.09, 850) * inland;
    elevation[i] = Math.max(base + rough * fold, base * 0.3);
    ridge[i] = fold * Math.min(rough / 500, 1);
  }
}

const oneRelief = createReliefRow(1);

/** Height of the ground in metres; 0 at sea. */
export function elevationAt(lat: number, lon: number): number {
  readReliefRow(lat, Float64Array.of(lon), oneRelief);
  return oneRelief.elevation[0]!;
}

/** 1 on land, 0 at sea, between them within some 10 km of a coast. */
export const landShareAt = (lat: number, lon: number): number =>
  sampleRaster(getTerrain().land, lat, lon) / 255;
