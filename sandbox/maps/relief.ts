import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';

/** Rows from the north pole, columns from 180° west. */
export const reliefSize = { width: 5400, height: 2700 };

function predict(values: Uint8Array, i: number): number {
  const { width } = reliefSize;
  const left = i % width ? values[i - 1]! : 0;
  const above = i >= width ? values[i - width]! : 0;
  const corner = i % width && i >= width ? values[i - width - 1]! : 0;
  const guess = left + above - corner;
  const [byLeft, byAbove, byCorner] = [
    Math.abs(guess - left),
    Math.abs(guess - above),
    Math.abs(guess - corner),
  ];
  return byLeft <= byAbove && byLeft <= byCorner ? left : byAbove <= byCorner ? above : corner;
}

/** Each value's difference to what its neighbours let expect, which packs far better than the values. */
export const toResidual = (values: Uint8Array) => values.map((value, i) => value - predict(values, i));

let relief: Uint8Array | undefined;

function getRelief(): Uint8Array {
  if (!relief) {
    relief = new Uint8Array(brotliDecompressSync(readFileSync(new URL('./relief.br', import.meta.url))));
    for (let i = 0; i < relief.length; i++) relief[i] = (relief[i]! + predict(relief, i)) & 255;
  }
  return relief;
}

/** The stored values rise quickly near the sea and slowly on mountains; heights in metres at some of them. */
const scale = [
  [96, 0],
  [107, 30],
  [120, 100],
  [135, 230],
  [152, 520],
  [166, 800],
  [178, 1200],
  [189, 1700],
  [198, 2300],
  [208, 3150],
  [217, 3900],
  [231, 5000],
  [242, 7000],
  [255, 8800],
] as const;

const heights = Float32Array.from({ length: 256 * 8 }, (_, i) => {
  const value = i / 8;
  const above = Math.max(
    scale.findIndex(([stored]) => value < stored),
    1,
  );
  const [[from, low], [to, high]] = [scale[above - 1]!, scale[above]!];
  return value <= from ? low : low + ((value - from) / (to - from)) * (high - low);
});

/**
 * Height of the ground in metres, smooth between the stored points. x and y are shares of the world's width in
 * the projection of the map tiles.
 */
export function readHeight(x: number, y: number): number {
  const { width, height } = reliefSize;
  const values = getRelief();
  const lat = Math.atan(Math.sinh(Math.PI * (1 - 2 * y)));
  const column = (x - Math.floor(x)) * width - 0.5;
  const row = Math.min(Math.max((0.5 - lat / Math.PI) * height - 0.5, 1), height - 3);
  const [left, top] = [Math.floor(column), Math.floor(row)];
  const [tx, ty] = [column - left, row - top];
  let sum = 0;
  for (let j = -1; j <= 2; j++) {
    const weightY = spline(j - ty);
    const start = (top + j) * width;
    for (let i = -1; i <= 2; i++) {
      sum += weightY * spline(i - tx) * values[start + ((left + i + width) % width)]!;
    }
  }
  const position = Math.min(sum * 8, heights.length - 1.001);
  const index = Math.floor(position);
  return heights[index]! + (position - index) * (heights[index + 1]! - heights[index]!);
}

/** Weight of a point at a distance of up to two steps (cubic B-spline). */
function spline(distance: number): number {
  const t = Math.abs(distance);
  return t < 1 ? 2 / 3 - t * t + (t * t * t) / 2 : (2 - t) ** 3 / 6;
}
