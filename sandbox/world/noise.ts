import { shareTable } from './worldMemory';

const size = 128;
const mask = size - 1;
const cellsPerSide = 16;

/** An evenly spread number from 0 to 1 that depends on its arguments only. */
export function hashNumber(a: number, b = 0, c = 0): number {
  let hash = Math.imul(a | 0, 0x9e3779b1) ^ Math.imul(b | 0, 0x85ebca77) ^ Math.imul(c | 0, 0xc2b2ae3d);
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  return ((hash ^ (hash >>> 15)) >>> 0) / 4294967296;
}

const fade = (t: number) => t * t * t * (t * (t * 6 - 15) + 10);

/** Gradient noise filled once into a cube that repeats every 16 units, so that a look-up costs next to nothing. */
function fillCube(): Float32Array {
  const cells = cellsPerSide;
  const last = cells - 1;
  const gradients = new Float32Array(cells ** 3 * 3);
  for (let i = 0; i < cells ** 3; i++) {
    const height = hashNumber(i, 1) * 2 - 1;
    const angle = hashNumber(i, 2) * 2 * Math.PI;
    const radius = Math.sqrt(1 - height * height);
    gradients[i * 3] = Math.cos(angle) * radius;
    gradients[i * 3 + 1] = Math.sin(angle) * radius;
    gradients[i * 3 + 2] = height;
  }
  const perCell = size / cells;
  const cube = new Float32Array(size ** 3);
  // Along a row through a cell each corner gives a straight line: its start and its slope.
  const starts = new Float64Array(8);
  const slopes = new Float64Array(8);
  for (let z = 0; z < size; z++) {
    const cz = (z / perCell) | 0;
    const dz = (z % perCell) / perCell;
    const fz = fade(dz);
    for (let y = 0; y < size; y++) {
      const cy = (y / perCell) | 0;
      const dy = (y % perCell) / perCell;
      const fy = fade(dy);
      let to = (z * size + y) * size;
      for (let cx = 0; cx < cells; cx++) {
        for (let corner = 0; corner < 8; corner++) {
          const right = corner & 1;
          const down = (corner >> 1) & 1;
          const far = corner >> 2;
          const at =
            ((((cz + far) & last) * cells + ((cy + down) & last)) * cells + ((cx + right) & last)) * 3;
          const slope = gradients[at]!;
          slopes[corner] = slope;
          starts[corner] = gradients[at + 1]! * (dy - down) + gradients[at + 2]! * (dz - far) - slope * right;
        }
        for (let step = 0; step < perCell; step++) {
          const dx = step / perCell;
          const fx = fade(dx);
          const a = starts[0]! + slopes[0]! * dx;
          const b = starts[2]! + slopes[2]! * dx;
          const c = starts[4]! + slopes[4]! * dx;
          const d = starts[6]! + slopes[6]! * dx;
          const near = a + (starts[1]! + slopes[1]! * dx - a) * fx;
          const nearDown = b + (starts[3]! + slopes[3]! * dx - b) * fx;
          const distant = c + (starts[5]! + slopes[5]! * dx - c) * fx;
          const distantDown = d + (starts[7]! + slopes[7]! * dx - d) * fx;
          const front = near + (nearDown - near) * fy;
          cube[to++] = (front + (distant + (distantDown - distant) * fy - front) * fz) * 1.6;
        }
      }
    }
  }
  return cube;
}

const cube = new Float32Array(shareTable('noise', fillCube));
const scale = size / cellsPerSide;
// Keeps coordinates positive, where cutting off the fraction rounds down.
const bias = size * 8192;

/**
 * Adds smooth noise, mostly from -1 to 1 and with features about one unit wide, to `out` for a row of points. The
 * coordinates of a point stand side by side in `points`, `stride` numbers from one point to the next; they are
 * multiplied by `grain`, and `shift` is added to the last one. One loop does it all: single calls cost several times more.
 *
 * `jump` tells where a point keeps how far its coordinates leap between the points of the grid that they come from.
 * Noise fades where that is more than a few of its features: there it could only flicker.
 */
export function addNoise(
  points: Float64Array,
  first: number,
  stride: number,
  grain: number,
  shift: number,
  strength: number,
  out: Float64Array,
  jump = -1,
) {
  const unit = grain * scale;
  const shifted = shift * scale + bias;
  for (let i = 0, at = first; at < points.length; i++, at += stride) {
    const px = points[at]! * unit + bias;
    const py = points[at + 1]! * unit + bias;
    const pz = points[at + 2]! * unit + shifted;
    const ix = px | 0;
    const iy = py | 0;
    const iz = pz | 0;
    const fx = px - ix;
    const fy = py - iy;
    const fz = pz - iz;
    const x0 = ix & mask;
    const x1 = (ix + 1) & mask;
    const y0 = (iy & mask) << 7;
    const y1 = ((iy + 1) & mask) << 7;
    const z0 = (iz & mask) << 14;
    const z1 = ((iz + 1) & mask) << 14;
    const a = cube[z0 + y0 + x0]!;
    const b = cube[z0 + y1 + x0]!;
    const c = cube[z1 + y0 + x0]!;
    const d = cube[z1 + y1 + x0]!;
    const e = a + (cube[z0 + y0 + x1]! - a) * fx;
    const f = b + (cube[z0 + y1 + x1]! - b) * fx;
    const g = c + (cube[z1 + y0 + x1]! - c) * fx;
    const h = d + (cube[z1 + y1 + x1]! - d) * fx;
    const near = e + (f - e) * fy;
    const leap = jump < 0 ? 0 : points[at - first + jump]! * grain * 0.4;
    const square = leap * leap;
    out[i]! += (strength * (near + (g + (h - g) * fy - near) * fz)) / (1 + square * square);
  }
}
