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
  const gradients = new Float32Array(cells ** 3 * 3);
  for (let i = 0; i < cells ** 3; i++) {
    const height = hashNumber(i, 1) * 2 - 1;
    const angle = hashNumber(i, 2) * 2 * Math.PI;
    const radius = Math.sqrt(1 - height * height);
    gradients.set([Math.cos(angle) * radius, Math.sin(angle) * radius, height], i * 3);
  }
  const perCell = size / cells;
  const steps = Float32Array.from({ length: perCell }, (_, i) => i / perCell);
  const fades = steps.map(fade);
  const cube = new Float32Array(size ** 3);
  const dot = (x: number, y: number, z: number, dx: number, dy: number, dz: number) => {
    const i = ((((z & (cells - 1)) * cells + (y & (cells - 1))) * cells + (x & (cells - 1))) * 3) | 0;
    return gradients[i]! * dx + gradients[i + 1]! * dy + gradients[i + 2]! * dz;
  };
  for (let z = 0; z < size; z++) {
    const [cz, dz, fz] = [(z / perCell) | 0, steps[z % perCell]!, fades[z % perCell]!];
    for (let y = 0; y < size; y++) {
      const [cy, dy, fy] = [(y / perCell) | 0, steps[y % perCell]!, fades[y % perCell]!];
      for (let x = 0; x < size; x++) {
        const cx = (x / perCell) | 0;
        const dx = steps[x % perCell]!;
        const fx = fades[x % perCell]!;
        const a = dot(cx, cy, cz, dx, dy, dz);
        const b = dot(cx, cy + 1, cz, dx, dy - 1, dz);
        const c = dot(cx, cy, cz + 1, dx, dy, dz - 1);
        const d = dot(cx, cy + 1, cz + 1, dx, dy - 1, dz - 1);
        const near = a + (dot(cx + 1, cy, cz, dx - 1, dy, dz) - a) * fx;
        const nearDown = b + (dot(cx + 1, cy + 1, cz, dx - 1, dy - 1, dz) - b) * fx;
        const far = c + (dot(cx + 1, cy, cz + 1, dx - 1, dy, dz - 1) - c) * fx;
        const farDown = d + (dot(cx + 1, cy + 1, cz + 1, dx - 1, dy - 1, dz - 1) - d) * fx;
        const front = near + (nearDown - near) * fy;
        cube[(z * size + y) * size + x] = (front + (far + (farDown - far) * fy - front) * fz) * 1.6;
      }
    }
  }
  return cube;
}

const cube = fillCube();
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
