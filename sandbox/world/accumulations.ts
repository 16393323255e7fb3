import { forEachTilePoint, type Air } from './air';
import { coarseSize, writeCurveWeights } from './airGrid';
import { readGround } from './ground';
import { createMoisture, readMoisture } from './moisture';
import { getMoment } from './moment';
import { patternNames } from './patterns';
import { hourMs } from './systems';
import { readGust } from './winds';

// The weather of every three hours is worked out once on a grid of blocks, so that sums over days come fast.
const slotHours = 3;
const blockPoints = 16;
const blocksAcross = coarseSize / blockPoints;
const blockZoom = Math.log2(blocksAcross);
const edge = blockPoints + 1;
const moisture = createMoisture();

/** Rain and melted snow in mm an hour, then gusts in m/s, for each point of a block. */
type Block = Float32Array;
const fieldsPerPoint = 3;
const slots = new Map<number, (Block | undefined)[]>();

function getBlock(slot: number, x: number, y: number): Block {
  let blocks = slots.get(slot);
  if (!blocks) {
    if (slots.size > 250) slots.clear();
    slots.set(slot, (blocks = []));
  }
  const known = blocks[y * blocksAcross + x];
  if (known) return known;
  const block = new Float32Array(edge * edge * fieldsPerPoint);
  const moment = getMoment((slot + 0.5) * slotHours * hourMs);
  const visit = (air: Air, index: number) => {
    const ground = readGround(air.lat, air.lon);
    readMoisture(air, ground, moment, moisture);
    block[index * fieldsPerPoint] = moisture.rain * (1 - moisture.snow);
    block[index * fieldsPerPoint + 1] = moisture.rain * moisture.snow;
    block[index * fieldsPerPoint + 2] = readGust(air, ground, moisture);
  };
  forEachTilePoint(moment, { z: blockZoom, x, y }, edge, patternNames, visit, coarseSize);
  return (blocks[y * blocksAcross + x] = block);
}

export interface Accumulation {
  /** mm */
  rain: Float32Array;
  /** mm of water; fresh snow is about ten times as deep. */
  snow: Float32Array;
  /** The strongest gusts in m/s. */
  gust: Float32Array;
}

/** What comes down on the points of a tile within some hours from `ts` on. */
export function accumulate(
  ts: number,
  hours: number,
  tile: { z: number; x: number; y: number },
  points: number,
): Accumulation {
  const start = ts / hourMs / slotHours;
  const end = start + hours / slotHours;
  // Every other slot will do for sums over several days.
  const stride = hours > 72 ? 2 : 1;

  const scale = coarseSize / 2 ** tile.z;
  const left = Math.floor(tile.x * scale) - 1;
  const top = Math.floor(tile.y * scale) - 1;
  const columns = Math.ceil(scale) + 4;
  const sums = new Float32Array(columns * columns * fieldsPerPoint);
  for (let slot = Math.floor(start); slot < end; slot += stride) {
    const share = Math.min(slot + stride, end) - Math.max(slot, start);
    for (let i = 0; i < columns * columns; i++) {
      const column = (((left + (i % columns)) % coarseSize) + coarseSize) % coarseSize;
      const row = Math.min(Math.max(top + Math.floor(i / columns), 0), coarseSize - 1);
      const block = getBlock(slot, Math.floor(column / blockPoints), Math.floor(row / blockPoints));
      const at = ((row % blockPoints) * edge + (column % blockPoints)) * fieldsPerPoint;
      const to = i * fieldsPerPoint;
      sums[to]! += block[at]! * share * slotHours;
      sums[to + 1]! += block[at + 1]! * share * slotHours;
      sums[to + 2] = Math.max(sums[to + 2]!, block[at + 2]!);
    }
  }

  const count = points * points;
  const result = [new Float32Array(count), new Float32Array(count), new Float32Array(count)] as const;
  const across = new Float64Array(8);
  const down = new Float64Array(8);
  for (let row = 0; row < points; row++) {
    const y = tile.y * scale + (row * scale) / (points - 1);
    writeCurveWeights(y - Math.floor(y), down, 0);
    for (let column = 0; column < points; column++) {
      const x = tile.x * scale + (column * scale) / (points - 1);
      writeCurveWeights(x - Math.floor(x), across, 0);
      const first = (Math.floor(y) - 1 - top) * columns + Math.floor(x) - 1 - left;
      for (let field = 0; field < fieldsPerPoint; field++) {
        let value = 0;
        for (let i = 0; i < 16; i++) {
          value +=
            down[i >> 2]! *
            across[i & 3]! *
            sums[(first + (i >> 2) * columns + (i & 3)) * fieldsPerPoint + field]!;
        }
        result[field]![row * points + column] = Math.max(value, 0);
      }
    }
  }
  return { rain: result[0], snow: result[1], gust: result[2] };
}
