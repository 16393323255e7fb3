import { forEachTilePoint, type Air } from './air';
import { createGround, readGrounds, unpackGround, type PackedGrounds } from './ground';
import { toLatitude } from './mercator';
import { createMoisture, readMoisture } from './moisture';
import { getMoment } from './moment';
import { patternNames } from './patterns';
import { hourMs } from './systems';
import { readGust } from './winds';

// The weather of every three hours is worked out once on a grid of blocks, so that sums over days come fast.
const slotHours = 3;
const blockPoints = 16;
const edge = blockPoints + 1;
const moisture = createMoisture();

/** For each point: precipitation in mm an hour, the same times its temperature at sea level in °C, gusts in m/s. */
type Block = Float32Array;
const fieldsPerPoint = 3;

const slots = new Map<string, Map<number, Block>>();
const blockGrounds = new Map<string, PackedGrounds>();
const ground = createGround();

function getBlockGrounds(gridSize: number, x: number, y: number): PackedGrounds {
  const key = `${gridSize}/${x}/${y}`;
  let grounds = blockGrounds.get(key);
  if (!grounds) {
    const steps = Float64Array.from({ length: edge }, (_, i) => i);
    grounds = readGrounds(
      steps.map((step) => toLatitude((y * blockPoints + step) / gridSize)),
      steps.map((step) => ((x * blockPoints + step) / gridSize) * 360 - 180),
    );
    blockGrounds.set(key, grounds);
  }
  return grounds;
}

function getBlock(slot: number, gridSize: number, x: number, y: number): Block {
  const key = `${slot}/${gridSize}`;
  let blocks = slots.get(key);
  if (!blocks) {
    if (slots.size > 160) slots.clear();
    slots.set(key, (blocks = new Map()));
  }
  const blocksAcross = gridSize / blockPoints;
  const known = blocks.get(y * blocksAcross + x);
  if (known) return known;
  const block = new Float32Array(edge * edge * fieldsPerPoint);
  const moment = getMoment((slot + 0.5) * slotHours * hourMs);
  const grounds = getBlockGrounds(gridSize, x, y);
  const visit = (air: Air, index: number) => {
    unpackGround(grounds, index, ground);
    readMoisture(air, ground, moment, moisture);
    const damp = 0.7 * moisture.temperature + 0.3 * moisture.dewPoint - 273.15;
    block[index * fieldsPerPoint] = moisture.rain;
    block[index * fieldsPerPoint + 1] = moisture.rain * (damp + 0.006 * ground.elevation);
    block[index * fieldsPerPoint + 2] = readGust(air, ground, moisture);
  };
  forEachTilePoint(moment, { z: Math.log2(blocksAcross), x, y }, edge, patternNames, visit, gridSize);
  blocks.set(y * blocksAcross + x, block);
  return block;
}

export interface Accumulation {
  /** All that falls, in mm of water, and its mean temperature at sea level in °C. */
  precipitation: Float32Array;
  temperature: Float32Array;
  /** The strongest gusts in m/s. */
  gust: Float32Array;
}

/** Weights of four neighbours at `t` between the middle two; the sum runs smoothly and never overshoots. */
function writeSoftWeights(t: number, out: Float64Array) {
  const rest = 1 - t;
  out[0] = (rest * rest * rest) / 6;
  out[1] = (3 * t * t * t - 6 * t * t + 4) / 6;
  out[2] = (3 * rest * rest * rest - 6 * rest * rest + 4) / 6;
  out[3] = (t * t * t) / 6;
}

/** What comes down on the points of a tile within some hours from `ts` on. */
export function accumulate(
  ts: number,
  hours: number,
  tile: { z: number; x: number; y: number },
  points: number,
): Accumulation {
  // Sums over more than a day blur the weather anyway.
  const gridSize = hours <= 24 && tile.z > 1 ? 512 : 256;
  const start = ts / hourMs / slotHours;
  const end = start + hours / slotHours;

  const scale = gridSize / 2 ** tile.z;
  const left = Math.floor(tile.x * scale) - 1;
  const top = Math.floor(tile.y * scale) - 1;
  const columns = Math.ceil(scale) + 4;
  const sums = new Float32Array(columns * columns * fieldsPerPoint);
  for (let slot = Math.floor(start); slot < end; slot++) {
    const weight = slotHours * (Math.min(slot + 1, end) - Math.max(slot, start));
    for (let i = 0; i < columns * columns; i++) {
      const column = (((left + (i % columns)) % gridSize) + gridSize) % gridSize;
      const row = Math.min(Math.max(top + Math.floor(i / columns), 0), gridSize - 1);
      const block = getBlock(slot, gridSize, Math.floor(column / blockPoints), Math.floor(row / blockPoints));
      const at = ((row % blockPoints) * edge + (column % blockPoints)) * fieldsPerPoint;
      const to = i * fieldsPerPoint;
      sums[to]! += block[at]! * weight;
      sums[to + 1]! += block[at + 1]! * weight;
      sums[to + 2] = Math.max(sums[to + 2]!, block[at + 2]!);
    }
  }

  const count = points * points;
  const precipitation = new Float32Array(count);
  const temperature = new Float32Array(count);
  const gust = new Float32Array(count);
  const across = new Float64Array(4);
  const down = new Float64Array(4);
  for (let row = 0; row < points; row++) {
    const y = tile.y * scale + (row * scale) / (points - 1);
    writeSoftWeights(y - Math.floor(y), down);
    for (let column = 0; column < points; column++) {
      const x = tile.x * scale + (column * scale) / (points - 1);
      writeSoftWeights(x - Math.floor(x), across);
      const first = (Math.floor(y) - 1 - top) * columns + Math.floor(x) - 1 - left;
      let [sum, warmth, strongest] = [0, 0, 0];
      for (let i = 0; i < 16; i++) {
        const weight = down[i >> 2]! * across[i & 3]!;
        const at = (first + (i >> 2) * columns + (i & 3)) * fieldsPerPoint;
        sum += weight * sums[at]!;
        warmth += weight * sums[at + 1]!;
        strongest += weight * sums[at + 2]!;
      }
      const to = row * points + column;
      precipitation[to] = sum;
      temperature[to] = sum > 0 ? warmth / sum : 0;
      gust[to] = strongest;
    }
  }
  return { precipitation, temperature, gust };
}
