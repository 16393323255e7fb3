import { forEachPoint, type Air, type RowRange } from '../atmosphere/air';
import { findGridSize } from '../atmosphere/airGrid';
import { createMoisture, readMoisture, type Moisture } from '../atmosphere/moisture';
import { patternNames } from '../atmosphere/patterns';
import { hourMs } from '../atmosphere/systems';
import { readGust } from '../atmosphere/winds';
import type { DataFile } from '../data-tiles/dataFiles';
import { gridSize } from '../data-tiles/dataTile';
import { createGround, readGrounds, unpackGround, type Ground } from '../ground';
import { toLatitude } from '../mercator';
import { getHasteMs, type Model } from '../models';
import { getMoment } from '../moment';

/** What the weather of a range of hours comes to. */
export interface Accumulation extends Omit<DataFile, 'read'> {
  /** Takes in the weather of some more hours. */
  add: (sum: number, hours: number, water: Moisture, air: Air, ground: Ground) => number;
  /** Turns a sum into what a tile holds. */
  write: (sum: number) => number;
}

/** Falls add up to mm of water; one of them makes about one cm of snow. */
const sumFalls = (findShare: (snow: number) => number): Accumulation => ({
  red: [Math.log2(0.001), Math.log2(2000)],
  add: (sum, hours, { rain, snow }) => sum + hours * rain * findShare(snow),
  write: (sum) => Math.log2(sum + 0.001),
});

/** By file name. */
export const accumulations = new Map<string, Accumulation>([
  ['rainaccumulationlog', sumFalls((snow) => 1 - snow)],
  ['snowaccumulationlog', sumFalls((snow) => snow)],
  [
    'gust',
    {
      red: [0, 102],
      add: (strongest, _, water, air, ground) => Math.max(strongest, readGust(air, ground, water)),
      write: (strongest) => strongest,
    },
  ],
]);

/** Each hour counts for itself, up to four days; longer ranges take longer steps. */
const mostParts = 96;
const moisture = createMoisture();
const ground = createGround();

/** Writes some rows of a tile: what the hours from `ts` on come to. */
export function accumulateRows(
  { add, write }: Accumulation,
  { model, refTs, ts, hours }: { model: Model; refTs: number; ts: number; hours: number },
  { z, x, y }: { z: number; x: number; y: number },
  [first, end]: RowRange,
  out: Float32Array,
) {
  // To save time, only some points are worked out, from air as coarse as that of the next zoom out.
  const spacing = z < 4 ? 2 : 4;
  const intervals = (gridSize - 1) / spacing;
  const tiles = 2 ** z;
  const size = findGridSize(z - 1);
  const nodesPerPoint = size / tiles / intervals;
  const top = Math.floor(first / spacing);
  const rows = Math.ceil((end - 1) / spacing) + 1 - top;
  const columns = intervals + 1;
  const window = {
    ...{ size, columns, rows, nodesPerPoint },
    left: (x * size) / tiles,
    top: (y * size) / tiles + top * nodesPerPoint,
  };
  const grounds = readGrounds(
    Float64Array.from({ length: rows }, (_, i) => toLatitude((y + (top + i) / intervals) / tiles)),
    Float64Array.from({ length: columns }, (_, i) => ((x + i / intervals) / tiles) * 360 - 180),
  );
  const sums = new Float32Array(rows * columns);
  const parts = Math.min(hours, mostParts);
  for (let part = 0; part < parts; part++) {
    const middle = ts + ((part + 0.5) * hours * hourMs) / parts;
    const moment = getMoment(middle, getHasteMs(model, refTs, middle));
    forEachPoint(moment, window, patternNames, (air, i) => {
      unpackGround(grounds, i, ground);
      readMoisture(air, ground, moment, moisture);
      sums[i] = add(sums[i]!, hours / parts, moisture, air, ground);
    });
  }
  // Where it stays dry, sums that were blended as they are would end in squares.
  const written = sums.map(write);
  for (let row = first; row < end; row++) {
    const above = (Math.floor(row / spacing) - top) * columns;
    const below = (Math.ceil(row / spacing) - top) * columns;
    const down = (row % spacing) / spacing;
    for (let column = 0; column < gridSize; column++) {
      const [west, east] = [Math.floor(column / spacing), Math.ceil(column / spacing)];
      const right = (column % spacing) / spacing;
      const north = written[above + west]! * (1 - right) + written[above + east]! * right;
      const south = written[below + west]! * (1 - right) + written[below + east]! * right;
      out[row * gridSize + column] = north * (1 - down) + south * down;
    }
  }
}
