/*
 * Builds one binary file of shores, lakes, rivers and borders, cut into square cells at several
 * levels of detail. All sources first fill one list of ranked features; each level then drops the
 * minor ones, simplifies the rest, cuts them into cells and packs the cells block by block. An
 * index at the front tells where each block lies and how long it is. It is filled in while the
 * blocks are made, so the file can be written only at the very end.
 */
import { writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { deflateRawSync } from 'node:zlib';
import {
  cellExtent,
  cellLayers,
  cellLevels,
  indexEntryBytes,
  type CellLayer,
} from '../../sandbox/maps/mapCells.ts';
import { readBorders } from './borders.ts';
import { clipLine, clipRing, measureArea, simplifyLine, type Line } from './geometry.ts';
import { openTable, readRivers, readShores } from './shorelines.ts';

// Usage: npx tsx tools/maps/makeMapData.ts FOLDER
// The folder holds binned_GSHHS_f.nc and binned_river_f.nc of Debian's package gmt-gshhg-full.
const folder = process.argv[2];
if (!folder) throw new Error('makeMapData: expected the folder of the shoreline files');

interface Feature {
  layer: CellLayer;
  rank: number;
  line: Line;
}

const isRing = (layer: CellLayer) => layer === 'shores' || layer === 'lakes';

/** How far a simplified line may stray, and which features are too small or unimportant to show, by level. */
const details = [
  { tolerance: 1.5e-4, mostRank: { shores: 2, lakes: 0, rivers: -1, states: -1 } },
  { tolerance: 4e-5, mostRank: { shores: 4, lakes: 2, rivers: 1, states: 3 } },
  { tolerance: 9e-6, mostRank: { shores: 6, lakes: 5, rivers: 2, states: 7 } },
  { tolerance: 2.2e-6, mostRank: { shores: 9, lakes: 8, rivers: 5, states: 11 } },
];

/** The zoom from which a ring is as large as one point of the screen. */
const rankRing = (ring: Line) => Math.max(0, Math.floor(-Math.log2(Math.sqrt(measureArea(ring)) * 256)));

const features: Feature[] = [];
for (const { ring, level } of readShores(await openTable(resolve(folder, 'binned_GSHHS_f.nc')))) {
  // The rank is a zoom: a square ring 1/1024 of the world wide measures a quarter of a point at
  // zoom 0 and gets rank 2.
  features.push({ layer: level === 1 || level === 5 ? 'shores' : 'lakes', rank: rankRing(ring), line: ring });
}
for (const { line, rank } of readRivers(await openTable(resolve(folder, 'binned_river_f.nc')))) {
  features.push({ layer: 'rivers', rank, line });
}
// The keys of the result serve as layer names, so they have to be among `cellLayers`; otherwise
// `collectCells` would find no list to add to.
for (const [layer, borders] of Object.entries(await readBorders())) {
  for (const { line, rank } of borders) features.push({ layer: layer as CellLayer, rank, line });
}

/** Hands every piece of a feature to the cells it lies in, strip by strip. */
function cut(feature: Feature, cellZoom: number, take: (x: number, y: number, line: Line) => void) {
  const count = 1 << cellZoom;
  // A clipped ring stays one ring, perhaps an empty one, while a line may fall into several
  // pieces.
  const clip = (line: Line, axis: 0 | 1, from: number, to: number) =>
    isRing(feature.layer) ? [clipRing(line, axis, from, to)] : clipLine(line, axis, from, to);
  const findSpan = (line: Line, axis: 0 | 1): [number, number] => {
    let [least, most] = [Infinity, -Infinity];
    for (let i = axis; i < line.length; i += 2) {
      least = Math.min(least, line[i]!);
      most = Math.max(most, line[i]!);
    }
    return [Math.floor(least * count), Math.floor(most * count)];
  };
  const [west, east] = findSpan(feature.line, 0);
  for (let x = west; x <= east; x++) {
    // Cutting into columns first means that each strip is then tried only against the rows it
    // reaches itself.
    for (const strip of clip(feature.line, 0, x / count, (x + 1) / count)) {
      if (strip.length < 4) continue;
      const [north, south] = findSpan(strip, 1);
      // Rows beyond the map's top and bottom are left out, whereas columns beyond its sides wrap
      // round below.
      for (let y = Math.max(north, 0); y <= Math.min(south, count - 1); y++) {
        for (const piece of clip(strip, 1, y / count, (y + 1) / count)) {
          if (piece.length < 4) continue;
          // Positions count from the cell's own north-west corner, with `cellExtent` steps to a
          // side. They use the column before it is wrapped, or a piece past the date line would
          // land far outside its cell.
          const steps = piece.map((value, i) => Math.round((value * count - (i % 2 ? y : x)) * cellExtent));
          // With 8 columns, -1 becomes 7 and 8 becomes 0.
          take(((x % count) + count) % count, y, steps);
        }
      }
    }
  }
}

/**
 * Rounding to steps often puts neighbouring points on the same spot; such runs shrink to one
 * point.
 */
function dropRepeats(steps: Line): Line {
  const result: Line = [];
  for (let i = 0; i < steps.length; i += 2) {
    if (steps[i] !== result.at(-2) || steps[i + 1] !== result.at(-1)) result.push(steps[i]!, steps[i + 1]!);
  }
  return result;
}

type Cells = Map<number, Record<CellLayer, { rank: number; steps: Line }[]>>;

function collectCells(level: number): Cells {
  const { cellZoom } = cellLevels[level]!;
  const { tolerance, mostRank } = details[level]!;
  const cells: Cells = new Map();
  for (const feature of features) {
    // Layers without a limit, such as the borders of countries, pass at each level. The limit of
    // -1 keeps all states off the coarsest one, since their ranks start at 3.
    if (feature.rank > ((mostRank as Partial<Record<CellLayer, number>>)[feature.layer] ?? Infinity))
      continue;
    // Simplified before the cut, so that the pieces on both sides of a cell's edge come from the
    // same line and meet there.
    const line = simplifyLine(feature.line, tolerance);
    cut({ ...feature, line }, cellZoom, (x, y, piece) => {
      const steps = dropRepeats(piece);
      // A ring needs three points and a line two; what has shrunk below that has nothing left to
      // draw.
      if (steps.length < (isRing(feature.layer) ? 6 : 4)) return;
      const key = (y << cellZoom) + x;
      let cell = cells.get(key);
      if (!cell) {
        cell = Object.fromEntries(cellLayers.map((layer) => [layer, []])) as unknown as typeof cell;
        cells.set(key, cell!);
      }
      cell![feature.layer].push({ rank: feature.rank, steps });
    });
  }
  return cells;
}

function encodeCells(cells: Cells): Buffer {
  const output: number[] = [];
  // Seven bits a byte, lowest first, with the top bit set while more follow: 300 becomes 172, 2.
  const writeNumber = (value: number) => {
    while (value > 127) {
      output.push((value & 127) | 128);
      value >>>= 7;
    }
    output.push(value);
  };
  // Folds the sign into the lowest bit, so that small steps either way stay short: 0, -1, 1, -2, 2
  // become 0, 1, 2, 3, 4.
  const writeStep = (value: number) => writeNumber(value < 0 ? -value * 2 - 1 : value * 2);
  for (const [key, cell] of cells) {
    writeNumber(key);
    for (const layer of cellLayers) {
      // Written for an empty layer too, because a reader tells the layers apart only by their
      // order.
      writeNumber(cell[layer].length);
      for (const { rank, steps } of cell[layer]) {
        writeNumber(rank);
        writeNumber(steps.length / 2);
        // Each value is stored as the difference from the one before on the same axis, the first
        // point as it is: 10, 20, 13, 18 becomes 10, 20, 3, -2.
        steps.forEach((value, i) => writeStep(value - (steps[i - 2] ?? 0)));
      }
    }
  }
  return deflateRawSync(Buffer.from(output), { level: 9 });
}

/**
 * Every possible block has an entry, at all levels. Those without cells keep their zeros, and so a
 * length of 0.
 */
const index = Buffer.alloc(
  cellLevels.reduce((sum, { blockZoom }) => sum + 4 ** blockZoom, 0) * indexEntryBytes,
);
const parts: Buffer[] = [index];
let offset = index.length;
let entry = 0;
cellLevels.forEach(({ cellZoom, blockZoom }, level) => {
  const blocks = new Map<number, Cells>();
  for (const [key, cell] of collectCells(level)) {
    const shift = cellZoom - blockZoom;
    const [x, y] = [key % (1 << cellZoom), key >> cellZoom];
    // Dropping the low bits finds the block: with `cellZoom` 5 and `blockZoom` 3, column 13 lies
    // in block column 3.
    const block = ((y >> shift) << blockZoom) + (x >> shift);
    if (!blocks.has(block)) blocks.set(block, new Map());
    blocks.get(block)!.set(key, cell);
  }
  const startedAt = offset;
  for (const [block, cells] of blocks) {
    const packed = encodeCells(cells);
    // Offsets count from the start of the file, index included. `entry` is the number of entries
    // that earlier levels take up.
    index.writeUInt32LE(offset, (entry + block) * indexEntryBytes);
    index.writeUInt32LE(packed.length, (entry + block) * indexEntryBytes + 4);
    parts.push(packed);
    offset += packed.length;
  }
  entry += 4 ** blockZoom;
  console.log(`level ${level}: ${((offset - startedAt) / 1e6).toFixed(2)} MB`);
});
writeFileSync(new URL('../../sandbox/maps/world.cells', import.meta.url), Buffer.concat(parts));
