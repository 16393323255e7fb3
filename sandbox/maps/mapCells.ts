import { readFileSync } from 'node:fs';
import { inflateRawSync } from 'node:zlib';

/** Kinds of line in a cell, in the order in which they are stored. */
export const cellLayers = ['shores', 'lakes', 'rivers', 'countries', 'indian', 'states'] as const;
export type CellLayer = (typeof cellLayers)[number];

/** Steps across a cell. */
export const cellExtent = 4096;

/**
 * The world is stored in levels of growing detail, each cut into square cells of one tile zoom.
 * The cells below one tile of the block zoom are packed together.
 */
export const cellLevels = [
  { upToZoom: 2, cellZoom: 0, blockZoom: 0 },
  { upToZoom: 4, cellZoom: 3, blockZoom: 1 },
  { upToZoom: 7, cellZoom: 5, blockZoom: 2 },
  { upToZoom: 30, cellZoom: 8, blockZoom: 5 },
] as const;

export interface CellPart {
  /** Shores and lakes: the zoom from which they are a point wide. Rivers and borders of states: the greater, the less important. */
  rank: number;
  /** x, y, x, y … in steps of the cell. */
  points: Int16Array;
}

export type Cell = Record<CellLayer, CellPart[]>;

export const indexEntryBytes = 8;

let bytes: Buffer | undefined;
const blockStarts: number[] = [];

function openFile(): Buffer {
  if (!bytes) {
    bytes = readFileSync(new URL('./world.cells', import.meta.url));
    let start = 0;
    for (const { blockZoom } of cellLevels) {
      blockStarts.push(start);
      start += 4 ** blockZoom * indexEntryBytes;
    }
  }
  return bytes;
}

function readBlock(level: number, x: number, y: number): Map<number, Cell> {
  const file = openFile();
  const entry = blockStarts[level]! + ((y << cellLevels[level]!.blockZoom) + x) * indexEntryBytes;
  const length = file.readUInt32LE(entry + 4);
  const cells = new Map<number, Cell>();
  if (!length) return cells;
  const offset = file.readUInt32LE(entry);
  const data = inflateRawSync(file.subarray(offset, offset + length));
  let position = 0;
  const readNumber = () => {
    let value = 0;
    for (let shift = 0; ; shift += 7) {
      const byte = data[position++]!;
      value |= (byte & 127) << shift;
      if (byte < 128) return value;
    }
  };
  const readStep = () => {
    const value = readNumber();
    return (value >>> 1) ^ -(value & 1);
  };
  while (position < data.length) {
    const key = readNumber();
    const cell = {} as Cell;
    for (const layer of cellLayers) {
      cell[layer] = Array.from({ length: readNumber() }, () => {
        const rank = readNumber();
        const points = new Int16Array(readNumber() * 2);
        let [px, py] = [0, 0];
        for (let i = 0; i < points.length; i += 2) {
          points[i] = px += readStep();
          points[i + 1] = py += readStep();
        }
        return { rank, points };
      });
    }
    cells.set(key, cell);
  }
  return cells;
}

const mostBlocks = 60;
const blocks = new Map<string, Map<number, Cell>>();

/** The cell of a level at a column and row of its zoom; nothing where there is only sea. */
export function getCell(level: number, x: number, y: number): Cell | undefined {
  const { cellZoom, blockZoom } = cellLevels[level]!;
  const shift = cellZoom - blockZoom;
  const name = `${level}/${x >> shift}/${y >> shift}`;
  let block = blocks.get(name);
  if (block) blocks.delete(name);
  else block = readBlock(level, x >> shift, y >> shift);
  blocks.set(name, block);
  if (blocks.size > mostBlocks) blocks.delete(blocks.keys().next().value!);
  return block.get((y << cellZoom) + x);
}
