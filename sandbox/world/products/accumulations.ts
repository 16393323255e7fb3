import { forEachPoint, type Air } from '../atmosphere/air';
import { createGround, readGrounds, unpackGround, type PackedGrounds } from '../ground';
import { toLatitude } from '../mercator';
import { createMoisture, readMoisture } from '../atmosphere/moisture';
import { getMoment } from '../moment';
import { patternNames } from '../atmosphere/patterns';
import { hourMs } from '../atmosphere/systems';
import { readGust } from '../atmosphere/winds';
import { worldMemory, sumSlotCount, type SumGridSize } from '../worldMemory';

// Sums add up the weather in the middle of every three hours, on grids that all workers fill together. Beyond two days
// every other slot counts for its neighbour, too.
const slotHours = 3;
const fineSlots = 16;
const moisture = createMoisture();
const ground = createGround();

/** A part of a grid of sums. Columns run on across the 180th meridian. */
interface Part {
  size: SumGridSize;
  left: number;
  top: number;
  columns: number;
  rows: number;
}

// One number holds a node's precipitation (14 bits, its root), its temperature and its gusts (9 bits each). Gusts are
// never 0, so 0 stands for a node that nobody has worked out; writing one number can't be seen half done.
const rainScale = 1800;
const temperatureScale = 4;
const coldest = -70;
const gustScale = 5;

const packWeather = (rain: number, temperature: number, gust: number) =>
  (Math.min(Math.round(Math.sqrt(rain) * rainScale), 0x3fff) << 18) |
  (Math.min(Math.max(Math.round((temperature - coldest) * temperatureScale), 0), 0x1ff) << 9) |
  Math.min(Math.max(Math.round(gust * gustScale), 1), 0x1ff);

/** The grid of a slot. If weather of another month takes its place in the common memory, it is a new one. */
function getSlot(slot: number, size: SumGridSize): Int32Array {
  const { sumSlots, sums } = worldMemory;
  const place = slot % sumSlotCount;
  const owner = Atomics.compareExchange(sumSlots[size], place, 0, slot);
  if (owner !== 0 && owner !== slot) return new Int32Array(size * size);
  return sums[size].subarray(place * size * size, (place + 1) * size * size);
}

const isComplete = (grid: Int32Array, { size, left, top, columns, rows }: Part) => {
  for (let row = top; row < top + rows; row++) {
    for (let column = left; column < left + columns; column++) {
      if (grid[row * size + (column % size)] === 0) return false;
    }
  }
  return true;
};

function fillSlot(grid: Int32Array, slot: number, part: Part, grounds: PackedGrounds) {
  const { size, left, top, columns } = part;
  const moment = getMoment((slot + 0.5) * slotHours * hourMs);
  forEachPoint(moment, { ...part, nodesPerPoint: 1 }, patternNames, (air: Air, index: number) => {
    unpackGround(grounds, index, ground);
    readMoisture(air, ground, moment, moisture);
    const damp = 0.7 * moisture.temperature + 0.3 * moisture.dewPoint - 273.15 + 0.006 * ground.elevation;
    const row = top + Math.floor(index / columns);
    const column = (left + (index % columns)) % size;
    grid[row * size + column] = packWeather(moisture.rain, damp, readGust(air, ground, moisture));
  });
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

const fieldsPerNode = 3;

/** For each node of a part: precipitation in mm, the same times its temperature, and the strongest gusts. */
function sumUp(part: Part, start: number, end: number): Float32Array {
  const { size, left, top, columns, rows } = part;
  const sums = new Float32Array(columns * rows * fieldsPerNode);
  let grounds: PackedGrounds | undefined;
  let slot = Math.floor(start);
  while (slot < end) {
    const next = slot - start >= fineSlots && slot % 2 === 0 && slot + 2 <= end ? slot + 2 : slot + 1;
    const grid = getSlot(slot, size);
    if (!isComplete(grid, part)) {
      grounds ??= readGrounds(
        Float64Array.from({ length: rows }, (_, i) => toLatitude((top + i) / size)),
        Float64Array.from({ length: columns }, (_, i) => (((left + i) % size) / size) * 360 - 180),
      );
      fillSlot(grid, slot, part, grounds);
    }
    const weight = (slotHours * (Math.min(next, end) - Math.max(slot, start))) / rainScale ** 2;
    let to = 0;
    for (let row = top; row < top + rows; row++) {
      for (let column = left; column < left + columns; column++, to += fieldsPerNode) {
        const packed = grid[row * size + (column % size)]!;
        const root = packed >>> 18;
        const precipitation = root * root * weight;
        const gust = (packed & 0x1ff) / gustScale;
        sums[to]! += precipitation;
        sums[to + 1]! += precipitation * (((packed >>> 9) & 0x1ff) / temperatureScale + coldest);
        if (gust > sums[to + 2]!) sums[to + 2] = gust;
      }
    }
    slot = next;
  }
  return sums;
}

/** What comes down on the points of a tile within some hours from `ts` on. */
export function accumulate(
  ts: number,
  hours: number,
  tile: { z: number; x: number; y: number },
  points: number,
): Accumulation {
  // Sums over more than a day blur the weather anyway.
  const size = hours <= 24 && tile.z > 1 ? 512 : 256;
  const start = ts / hourMs / slotHours;
  const end = start + hours / slotHours;

  const scale = size / 2 ** tile.z;
  const left = Math.floor(tile.x * scale) - 1 + size;
  const top = Math.max(Math.floor(tile.y * scale) - 1, 0);
  const columns = Math.min(Math.ceil(scale) + 4, size);
  const rows = Math.min(Math.ceil(scale) + 4, size - top);
  const sums = sumUp({ size, left, top, columns, rows }, start, end);

  const count = points * points;
  const precipitation = new Float32Array(count);
  const temperature = new Float32Array(count);
  const gust = new Float32Array(count);
  const across = new Float64Array(4);
  const down = new Float64Array(4);
  const nodes = new Int32Array(4);
  for (let row = 0; row < points; row++) {
    const y = tile.y * scale + (row * scale) / (points - 1);
    writeSoftWeights(y - Math.floor(y), down);
    for (let column = 0; column < points; column++) {
      const x = tile.x * scale + (column * scale) / (points - 1);
      writeSoftWeights(x - Math.floor(x), across);
      for (let i = 0; i < 4; i++) nodes[i] = (Math.floor(x) - 1 + i + size - left + size) % size;
      let [sum, warmth, strongest] = [0, 0, 0];
      for (let i = 0; i < 4; i++) {
        const from = Math.min(Math.max(Math.floor(y) - 1 + i - top, 0), rows - 1) * columns;
        for (let j = 0; j < 4; j++) {
          const weight = down[i]! * across[j]!;
          const at = (from + nodes[j]!) * fieldsPerNode;
          sum += weight * sums[at]!;
          warmth += weight * sums[at + 1]!;
          strongest += weight * sums[at + 2]!;
        }
      }
      const to = row * points + column;
      precipitation[to] = sum;
      temperature[to] = sum > 0 ? warmth / sum : 0;
      gust[to] = strongest;
    }
  }
  return { precipitation, temperature, gust };
}
