import { airFieldCount, planAirPath, traceAir, type AirPath } from './airmass';
import { flowFieldCount, getSky, readFlow, type Sky } from './flow';
import { toLatitude } from './mercator';

/**
 * The flow and the paths of the air are worked out at the points of a grid and joined by smooth curves. Tiles and
 * single places read the same points, so they agree; tiles of the lowest zooms have coarser grids.
 */
export interface AirGrid {
  sky: Sky;
  path: AirPath;
  /** Points around the world; the grid is square on a Mercator map. */
  size: number;
  blocks: (Float32Array | undefined)[];
  blocksAcross: number;
}

export const nodeFieldCount = flowFieldCount + airFieldCount;
const blockSize = 16;
/** Rows beyond the edges of the map, which the curves need. */
const margin = 8;
const keptGrids = 24;

/** Points around the world for single places, and for the tiles of a zoom. */
export const finestSize = 1024;
export const findGridSize = (zoom: number): number => (zoom < 2 ? 256 : zoom === 2 ? 512 : finestSize);

const grids = new Map<string, AirGrid>();

export function getAirGrid(ts: number, size: number): AirGrid {
  const key = `${ts}/${size}`;
  let grid = grids.get(key);
  if (grid) grids.delete(key);
  else {
    const blocksAcross = size / blockSize;
    grid = { sky: getSky(ts), path: planAirPath(ts), size, blocks: [], blocksAcross };
  }
  grids.set(key, grid);
  if (grids.size > keptGrids) grids.delete(grids.keys().next().value!);
  return grid;
}

function fillNode({ sky, path, size }: AirGrid, row: number, column: number, out: Float32Array, at: number) {
  const lat = toLatitude(row / size);
  const lon = (column / size) * 360 - 180;
  readFlow(sky, lat, lon, out, at);
  traceAir(path, lat, lon, out, at + flowFieldCount);
}

/** Copies the fields of a point into `out`; a point of its own is worked out alone, `wide` fills its surroundings, too. */
export function copyNode(
  grid: AirGrid,
  row: number,
  column: number,
  out: Float32Array,
  at: number,
  wide: boolean,
) {
  const { size, blocks, blocksAcross } = grid;
  const wrapped = ((column % size) + size) % size;
  const shifted = row + margin;
  const index = Math.floor(shifted / blockSize) * blocksAcross + Math.floor(wrapped / blockSize);
  let block = blocks[index];
  if (!block) {
    if (!wide) return fillNode(grid, row, wrapped, out, at);
    block = new Float32Array(blockSize * blockSize * nodeFieldCount);
    const firstRow = row - (shifted % blockSize);
    const firstColumn = wrapped - (wrapped % blockSize);
    for (let i = 0; i < blockSize * blockSize; i++) {
      const nodeRow = firstRow + Math.floor(i / blockSize);
      if (nodeRow < -3 || nodeRow > size + 3) continue;
      fillNode(grid, nodeRow, firstColumn + (i % blockSize), block, i * nodeFieldCount);
    }
    blocks[index] = block;
  }
  const from = ((shifted % blockSize) * blockSize + (wrapped % blockSize)) * nodeFieldCount;
  for (let i = 0; i < nodeFieldCount; i++) out[at + i] = block[from + i]!;
}

/**
 * Weights of four neighbours at `t` between the middle two, then the weights of the slope there. The slope is that of
 * a softer curve: along the sharpest fronts neighbours differ too much for a steady one.
 */
export function writeCurveWeights(t: number, out: Float64Array, at: number) {
  const square = t * t;
  const cube = square * t;
  out[at] = 0.5 * (-cube + 2 * square - t);
  out[at + 1] = 0.5 * (3 * cube - 5 * square + 2);
  out[at + 2] = 0.5 * (-3 * cube + 4 * square + t);
  out[at + 3] = 0.5 * (cube - square);
  out[at + 4] = -0.5 * (1 - 2 * t + square);
  out[at + 5] = 0.5 * (3 * square - 4 * t);
  out[at + 6] = 0.5 * (-3 * square + 2 * t + 1);
  out[at + 7] = 0.5 * square;
}
