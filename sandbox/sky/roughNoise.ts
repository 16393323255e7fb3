import { addNoise } from '../world/noise';

const size = 64;
const mask = size - 1;
const scale = 4;
const bias = size * 8192;
const full = 100;

/** The world's noise at every fourth of a unit, in bytes. */
function fillCube(): Int8Array {
  const bytes = new Int8Array(size ** 3);
  const plane = Float64Array.from({ length: 3 * size ** 2 }, (_, i) => {
    const point = Math.floor(i / 3);
    return [point % size, Math.floor(point / size), 0][i % 3]!;
  });
  const values = new Float64Array(size ** 2);
  for (let z = 0; z < size; z++) {
    addNoise(plane, 0, 3, 1 / scale, z / scale, full, values.fill(0));
    bytes.set(values.map(Math.round), z * size ** 2);
  }
  return bytes;
}

let knownCube: Int8Array | undefined;

/**
 * The same as `addNoise`, for features of a few pixels. Those leap through the world's great table and wait for memory
 * at every step; this one is small enough for the processor's cache, and several times as fast.
 */
export function addRoughNoise(
  points: Float64Array,
  first: number,
  stride: number,
  grain: number,
  shift: number,
  strength: number,
  out: Float64Array,
) {
  const cube = (knownCube ??= fillCube());
  const unit = grain * scale;
  const shifted = shift * scale + bias;
  const share = strength / full;
  for (let i = 0, at = first; at < points.length; i++, at += stride) {
    const px = points[at]! * unit + bias;
    const py = points[at + 1]! * unit + bias;
    const pz = points[at + 2]! * unit + shifted;
    const west = px & mask;
    const east = (west + 1) & mask;
    const fx = px - (px | 0);
    const fy = py - (py | 0);
    const fz = pz - (pz | 0);
    const y0 = (py & mask) * size;
    const y1 = ((py + 1) & mask) * size;
    const z0 = (pz & mask) * size * size;
    const z1 = ((pz + 1) & mask) * size * size;
    const a = cube[z0 + y0 + west]! * (1 - fx) + cube[z0 + y0 + east]! * fx;
    const b = cube[z0 + y1 + west]! * (1 - fx) + cube[z0 + y1 + east]! * fx;
    const c = cube[z1 + y0 + west]! * (1 - fx) + cube[z1 + y0 + east]! * fx;
    const d = cube[z1 + y1 + west]! * (1 - fx) + cube[z1 + y1 + east]! * fx;
    out[i]! += share * ((a + (b - a) * fy) * (1 - fz) + (c + (d - c) * fy) * fz);
  }
}
