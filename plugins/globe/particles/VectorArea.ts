import { unitXToLonRad, unitYToLatRad } from '@kovraPageFree';

const tileSize = 256;
const leastData = -100_000;

/** The flow over the whole Earth as vectors along its surface, on the grid of the Mercator map. */
export class VectorArea {
  private readonly size: number;
  private readonly vectors: Float32Array;

  /** `tiles` hold eastward and northward flow, and go row by row over a square; a missing one has no flow. */
  constructor(tiles: readonly (Float32Array | undefined)[]) {
    const tilesAcross = Math.sqrt(tiles.length);
    const size = (this.size = tilesAcross * tileSize);
    const vectors = (this.vectors = new Float32Array(size * size * 3));
    const longitudes = Float64Array.from({ length: size }, (_, column) => unitXToLonRad(column / size));
    const [sines, cosines] = [longitudes.map(Math.sin), longitudes.map(Math.cos)];
    for (let row = 0; row < size; row++) {
      const lat = unitYToLatRad(row / size);
      const [sinLat, cosLat] = [Math.sin(lat), Math.cos(lat)];
      for (let column = 0; column < size; column++) {
        const tile = tiles[(row >> 8) * tilesAcross + (column >> 8)];
        if (!tile) continue;
        const cell = 2 * ((row & 255) * tileSize + (column & 255));
        const u = tile[cell]!;
        const v = tile[cell + 1]!;
        const speed = Math.sqrt(u * u + v * v);
        if (!(u > leastData && speed > 0)) continue;
        // Calm air still shows its way, and a storm does not run off.
        const gain = Math.min(Math.max(speed / 2, 1.5), 10) / speed;
        const at = 3 * (row * size + column);
        vectors[at] = gain * (-u * sines[column]! - v * sinLat * cosines[column]!);
        vectors[at + 1] = gain * (u * cosines[column]! - v * sinLat * sines[column]!);
        vectors[at + 2] = gain * v * cosLat;
      }
    }
  }

  /** Writes the flow at a point of the unit sphere into `flow`. */
  sample(point: Float64Array, flow: Float64Array): void {
    const { size, vectors } = this;
    const y = (0.5 - Math.log((1 + point[2]!) / (1 - point[2]!)) / (4 * Math.PI)) * size;
    const x = (0.5 + Math.atan2(point[1]!, point[0]!) / (2 * Math.PI)) * size;
    const row = Math.min(Math.max(y, 0), size - 1.001);
    const down = row - (row | 0);
    const right = x - (x | 0);
    const west = 3 * ((row | 0) * size + ((x | 0) % size));
    const east = 3 * ((row | 0) * size + (((x | 0) + 1) % size));
    const below = 3 * size;
    for (let axis = 0; axis < 3; axis++) {
      const upper = vectors[west + axis]! * (1 - right) + vectors[east + axis]! * right;
      const lower = vectors[west + below + axis]! * (1 - right) + vectors[east + below + axis]! * right;
      flow[axis] = upper * (1 - down) + lower * down;
    }
  }
}
