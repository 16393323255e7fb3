import type { SKRSContext2D } from '@napi-rs/canvas';
import { cellExtent, cellLevels, getCell, type Cell, type CellLayer } from './mapCells';

/** What takes the lines: a canvas, or something that bends them on their way there. */
export type Pen = Pick<SKRSContext2D, 'moveTo' | 'lineTo' | 'closePath'>;

export interface TileView {
  z: number;
  x: number;
  y: number;
  /** Pixels across the tile. */
  size: number;
}

export interface PlacedCell {
  cell: Cell;
  /** Pixels of the tile for one step of the cell. */
  scale: number;
  left: number;
  top: number;
}

export interface PlacedCells {
  cells: PlacedCell[];
  size: number;
}

/** Lines of neighbouring cells reach into a tile by up to so many pixels. */
const margin = 6;

/** The cells that a tile shows, with those whose lines reach into it. */
export function findCells({ z, x, y, size }: TileView): PlacedCells {
  const level = cellLevels.findIndex(({ upToZoom }) => z <= upToZoom);
  const { cellZoom } = cellLevels[level]!;
  const cellsPerTile = 2 ** (cellZoom - z);
  const pixelsPerCell = size / cellsPerTile;
  const reach = margin / pixelsPerCell;
  const count = 1 << cellZoom;
  const placed: PlacedCell[] = [];
  for (let row = Math.floor(y * cellsPerTile - reach); row < (y + 1) * cellsPerTile + reach; row++) {
    if (row < 0 || row >= count) continue;
    for (
      let column = Math.floor(x * cellsPerTile - reach);
      column < (x + 1) * cellsPerTile + reach;
      column++
    ) {
      const cell = getCell(level, ((column % count) + count) % count, row);
      if (!cell) continue;
      placed.push({
        cell,
        scale: pixelsPerCell / cellExtent,
        left: (column - x * cellsPerTile) * pixelsPerCell,
        top: (row - y * cellsPerTile) * pixelsPerCell,
      });
    }
  }
  return { cells: placed, size };
}

/** Adds the lines of a layer to the current path; where a shore was cut at a cell's edge it is left open. */
export function traceLines(
  context: Pen,
  { cells, size }: PlacedCells,
  layer: CellLayer,
  mostRank = Infinity,
) {
  const isRing = layer === 'shores' || layer === 'lakes';
  const isEdge = (value: number) => value <= 0 || value >= cellExtent;
  const [low, high] = [-margin, size + margin];
  for (const { cell, scale, left, top } of cells) {
    for (const { points, rank } of cell[layer]) {
      if (rank > mostRank) continue;
      const last = points.length - 2;
      let px = isRing ? points[last]! : points[0]!;
      let py = isRing ? points[last + 1]! : points[1]!;
      let [fromX, fromY] = [left + px * scale, top + py * scale];
      let isOpen = true;
      for (let i = isRing ? 0 : 2; i <= last; i += 2) {
        const x = points[i]!;
        const y = points[i + 1]!;
        const toX = left + x * scale;
        const toY = top + y * scale;
        const isCut = isRing && ((x === px && isEdge(x)) || (y === py && isEdge(y)));
        // Most of a cell's points lie outside a deep tile; calls into the canvas cost far more than these tests.
        const isOutside =
          (fromX < low && toX < low) ||
          (fromX > high && toX > high) ||
          (fromY < low && toY < low) ||
          (fromY > high && toY > high);
        if (isCut || isOutside) isOpen = true;
        else {
          if (isOpen) context.moveTo(fromX, fromY);
          context.lineTo(toX, toY);
          isOpen = false;
        }
        px = x;
        py = y;
        fromX = toX;
        fromY = toY;
      }
    }
  }
}

/** Adds the land of the cells to the current path, to be filled by the even-odd rule. */
export function traceLand(context: Pen, { cells, size }: PlacedCells, mostRank = Infinity) {
  traceRings(context, { cells, size }, 'shores', mostRank);
  traceRings(context, { cells, size }, 'lakes', mostRank);
}

/** Adds the closed rings of a layer; runs of points beyond one side of the tile are drawn as their ends. */
export function traceRings(
  context: Pen,
  { cells, size }: PlacedCells,
  layer: 'shores' | 'lakes',
  mostRank = Infinity,
) {
  for (const { cell, scale, left, top } of cells) {
    for (const { points, rank } of cell[layer]) {
      if (rank > mostRank) continue;
      let side = -1;
      let isSkipping = false;
      let [lastX, lastY] = [0, 0];
      for (let i = 0; i < points.length; i += 2) {
        const x = left + points[i]! * scale;
        const y = top + points[i + 1]! * scale;
        const nextSide = x < 0 ? 1 : x > size ? 2 : y < 0 ? 3 : y > size ? 4 : 0;
        if (i === 0) context.moveTo(x, y);
        else if (nextSide && nextSide === side) isSkipping = true;
        else {
          if (isSkipping) context.lineTo(lastX, lastY);
          context.lineTo(x, y);
          isSkipping = false;
        }
        side = nextSide;
        lastX = x;
        lastY = y;
      }
      if (isSkipping) context.lineTo(lastX, lastY);
      context.closePath();
    }
  }
}
