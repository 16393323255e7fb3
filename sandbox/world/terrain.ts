import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { addNoise } from './noise';

export const heightsSize = { width: 2048, height: 1024 };
export const landSize = { width: 3600, height: 1800 };
const metresPerStep = 25;

/** A map of the whole Earth, rows from the north pole, columns from 180° west, sampled between its cells. */
export interface WorldRaster {
  width: number;
  height: number;
  values: Uint8Array | Float32Array;
}

/** Bilinear value at a place; `lon` from -180 to 180. */
export function sampleRaster({ width, height, values }: WorldRaster, lat: number, lon: number): number {
  const x = ((lon + 180) / 360) * width - 0.5;
  const y = Math.min(Math.max(((90 - lat) / 180) * height - 0.5, 0), height - 1.001);
  const column = Math.floor(x);
  const row = y | 0;
  const right = x - column;
  const down = y - row;
  const west = column < 0 ? column + width : column >= width ? column - width : column;
  const east = west + 1 === width ? 0 : west + 1;
  const top = row * width;
  const bottom = top + width;
  return (
    (values[top + west]! * (1 - right) + values[top + east]! * right) * (1 - down) +
    (values[bottom + west]! * (1 - right) + values[bottom + east]! * right) * down
  );
}

/** Joins `shrink` by `shrink` cells into one. */
function shrinkRaster(source: WorldRaster, shrink: number, gain: number): WorldRaster {
  const width = source.width / shrink;
  const height = source.height / shrink;
  const values = new Float32Array(width * height);
  const scale = gain / shrink ** 2;
  for (let y = 0; y < source.height; y++) {
    const row = Math.floor(y / shrink) * width;
    for (let x = 0, column = 0; column < width; column++) {
      let sum = 0;
      for (let i = 0; i < shrink; i++) sum += source.values[y * source.width + x++]!;
      values[row + column]! += sum * scale;
    }
  }
  return { width, height, values };
}

/** Spreads each cell over `reach` cells around, some times over; turns a coastline into how far inland a place lies. */
function blurRaster({ width, height, values }: WorldRaster, reach: number, passes: number): WorldRaster {
  for (let pass = 0; pass < passes; pass++) {
    const across = new Float32Array(width * height);
    for (let y = 0; y < height; y++) {
      const lat = 90 - ((y + 0.5) / height) * 180;
      const span = Math.min(Math.round(reach / Math.max(Math.cos((lat * Math.PI) / 180), 0.1)), width / 4);
      let sum = 0;
      for (let x = -span; x <= span; x++) sum += values[y * width + ((x + width) % width)]!;
      for (let x = 0; x < width; x++) {
        across[y * width + x] = sum / (2 * span + 1);
        sum +=
          values[y * width + ((x + span + 1) % width)]! - values[y * width + ((x - span + width) % width)]!;
      }
    }
    const down = new Float32Array(width * height);
    for (let y = 0; y < height; y++) {
      for (let step = -reach; step <= reach; step++) {
        const from = Math.min(Math.max(y + step, 0), height - 1) * width;
        for (let x = 0; x < width; x++) down[y * width + x]! += across[from + x]! / (2 * reach + 1);
      }
    }
    values = down;
  }
  return { width, height, values };
}

export interface Terrain {
  /** Steps of 25 m above the sea. */
  heights: WorldRaster;
  /** 0 sea to 255 land. */
  land: WorldRaster;
  /** 0 to 1: the share of land within some 60 km. */
  coast: WorldRaster;
  /** 0 to 1: the share of land within some 800 km. */
  continent: WorldRaster;
}

let terrain: Terrain | undefined;

export function getTerrain(): Terrain {
  if (!terrain) {
    const bytes = brotliDecompressSync(readFileSync(new URL('./terrain.br', import.meta.url)));
    const split = heightsSize.width * heightsSize.height;
    const land: WorldRaster = { ...landSize, values: new Uint8Array(bytes.subarray(split)) };
    const shares = shrinkRaster(land, 5, 1 / 255);
    terrain = {
      heights: { ...heightsSize, values: new Uint8Array(bytes.subarray(0, split)) },
      land,
      coast: blurRaster(shares, 1, 2),
      continent: blurRaster(shrinkRaster(shares, 4, 1), 2, 3),
    };
  }
  return terrain;
}

export interface Relief {
  /** Metres above the sea. */
  elevation: number;
  /** Rise of the land as a whole towards east and north, m per km. */
  slopeEast: number;
  slopeNorth: number;
  /** -1 in valleys, 1 on ridges, near 0 on plains. */
  ridge: number;
}

const place = new Float64Array(3);
const folds = new Float64Array(1);

/** The map of heights knows mountain ranges; their ridges and valleys are made up. */
export function readRelief(lat: number, lon: number): Relief {
  const { heights, land } = getTerrain();
  const apart = 0.3;
  const kmPerDegreeEast = 111.2 * Math.max(Math.cos((lat * Math.PI) / 180), 0.1);
  const east = lon + apart > 180 ? lon + apart - 360 : lon + apart;
  const west = lon - apart < -180 ? lon - apart + 360 : lon - apart;
  const rise = metresPerStep / (2 * apart);
  const slopeEast =
    ((sampleRaster(heights, lat, east) - sampleRaster(heights, lat, west)) * rise) / kmPerDegreeEast;
  const slopeNorth =
    ((sampleRaster(heights, lat + apart, lon) - sampleRaster(heights, lat - apart, lon)) * rise) / 111.2;
  const base = sampleRaster(heights, lat, lon) * metresPerStep;
  if (base < 20) return { elevation: base, slopeEast, slopeNorth, ridge: 0 };

  const cosLat = Math.cos((lat * Math.PI) / 180);
  place[0] = cosLat * Math.cos((lon * Math.PI) / 180);
  place[1] = cosLat * Math.sin((lon * Math.PI) / 180);
  place[2] = Math.sin((lat * Math.PI) / 180);
  folds[0] = 0;
  addNoise(place, 0, 3, 210, 0, 1, folds);
  addNoise(place, 0, 3, 520, 3, 0.45, folds);
  const fold = 1 - 3.4 * Math.abs(folds[0]);
  const steepness = Math.hypot(slopeEast, slopeNorth);
  const rough = Math.min(steepness * 22 + base * 0.09, 850) * Math.min(sampleRaster(land, lat, lon) / 200, 1);
  return {
    elevation: Math.max(base + rough * fold, base * 0.3),
    slopeEast,
    slopeNorth,
    ridge: fold * Math.min(rough / 500, 1),
  };
}

/** Height of the ground in metres; 0 at sea. */
export const elevationAt = (lat: number, lon: number): number => readRelief(lat, lon).elevation;

/** 1 on land, 0 at sea, between them within some 10 km of a coast. */
export const landShareAt = (lat: number, lon: number): number =>
  sampleRaster(getTerrain().land, lat, lon) / 255;
