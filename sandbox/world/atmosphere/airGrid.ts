import { airFieldCount, planAirPath, traceAir, type AirPath } from './airmass';
import { flowFieldCount, getSky, readFlow, type Sky } from './flow';
import { toLatitude } from '../mercator';

const radians = Math.PI / 180;

/** The rows and columns of a grid with their sines and cosines; rows run on beyond the edges of the map. */
interface Axes {
  lat: Float64Array;
  sinLat: Float64Array;
  cosLat: Float64Array;
  lon: Float64Array;
  sinLon: Float64Array;
  cosLon: Float64Array;
}

/**
 * The flow and the paths of the air are worked out at the points of a grid and joined by smooth curves. Tiles and
 * single places read the same points, so they agree; tiles of the lowest zooms have coarser grids.
 */
export interface AirGrid {
  sky: Sky;
  path: AirPath;
  /** Points around the world; the grid is square on a Mercator map. */
  size: number;
  axes: Axes;
}

/** The fields of a node, then how far the two origins of its air lie from those of its neighbours. */
export const nodeFieldCount = flowFieldCount + airFieldCount + 2;
export const originsAt = flowFieldCount + 1;
const leapsAt = flowFieldCount + airFieldCount;
/** Rows beyond the edges of the map, which the curves need. */
const margin = 8;

/** Points around the world for single places, and for the tiles of a zoom. */
export const finestSize = 1024;
export const findGridSize = (zoom: number): number => (zoom < 2 ? 256 : zoom === 2 ? 512 : finestSize);

const axesBySize = new Map<number, Axes>();

function getAxes(size: number): Axes {
  let axes = axesBySize.get(size);
  if (!axes) {
    const lat = Float64Array.from({ length: size + 2 * margin }, (_, i) => toLatitude((i - margin) / size));
    const lon = Float64Array.from({ length: size }, (_, i) => (i / size) * 360 - 180);
    axes = {
      lat,
      sinLat: lat.map((value) => Math.sin(value * radians)),
      cosLat: lat.map((value) => Math.cos(value * radians)),
      lon,
      sinLon: lon.map((value) => Math.sin(value * radians)),
      cosLon: lon.map((value) => Math.cos(value * radians)),
    };
    axesBySize.set(size, axes);
  }
  return axes;
}

const grids = new Map<string, AirGrid>();

export function getAirGrid(ts: number, size: number): AirGrid {
  const key = `${ts}/${size}`;
  let grid = grids.get(key);
  if (!grid) {
    if (grids.size > 600) grids.clear();
    grid = { sky: getSky(ts), path: planAirPath(ts), size, axes: getAxes(size) };
    grids.set(key, grid);
  }
  return grid;
}

/** A part of a grid, row after row. */
export interface AirRegion {
  nodes: Float32Array;
  firstRow: number;
  firstColumn: number;
  rows: number;
  columns: number;
}

function measureLeaps({ nodes, rows, columns }: AirRegion) {
  const below = columns * nodeFieldCount;
  for (let row = 0; row < rows - 1; row++) {
    let at = row * below;
    for (let column = 0; column < columns - 1; column++, at += nodeFieldCount) {
      for (let release = 0; release < 2; release++) {
        const x = at + originsAt + release * 3;
        const fromX = nodes[x]!;
        const fromY = nodes[x + 1]!;
        const fromZ = nodes[x + 2]!;
        const east = x + nodeFieldCount;
        const eastX = nodes[east]! - fromX;
        const eastY = nodes[east + 1]! - fromY;
        const eastZ = nodes[east + 2]! - fromZ;
        const south = x + below;
        const southX = nodes[south]! - fromX;
        const southY = nodes[south + 1]! - fromY;
        const southZ = nodes[south + 2]! - fromZ;
        const eastwards = eastX * eastX + eastY * eastY + eastZ * eastZ;
        const southwards = southX * southX + southY * southY + southZ * southZ;
        nodes[at + leapsAt + release] = Math.sqrt(eastwards > southwards ? eastwards : southwards);
      }
    }
  }
}

/** Works out all nodes of a region; those of the last row and column lack their leaps. */
export function fillRegion(
  { sky, path, size, axes }: AirGrid,
  firstRow: number,
  firstColumn: number,
  rows: number,
  columns: number,
): AirRegion {
  const region = {
    nodes: new Float32Array(rows * columns * nodeFieldCount),
    firstRow,
    firstColumn,
    rows,
    columns,
  };
  const { nodes } = region;
  const longitudes = Float64Array.from(
    { length: columns },
    (_, i) => axes.lon[(firstColumn + i + size) % size]!,
  );
  const rowLength = columns * nodeFieldCount;
  for (let row = firstRow; row < firstRow + rows; row++) {
    const y = Math.min(Math.max(row + margin, 0), axes.lat.length - 1);
    const lat = axes.lat[y]!;
    const sinLat = axes.sinLat[y]!;
    const cosLat = axes.cosLat[y]!;
    const start = (row - firstRow) * rowLength;
    for (let i = 0, at = start; i < columns; i++, at += nodeFieldCount) {
      const x = (firstColumn + i + size) % size;
      readFlow(sky, lat, sinLat, cosLat, axes.lon[x]!, axes.sinLon[x]!, axes.cosLon[x]!, nodes, at);
    }
    traceAir(path, lat, sinLat, longitudes, nodes, start + flowFieldCount, nodeFieldCount);
  }
  measureLeaps(region);
  return region;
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
