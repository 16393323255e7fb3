import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';

/** Rows from the north pole, columns from 180° west. */
export const reliefSize = { width: 5400, height: 2700 };

/** What a value's neighbours to the left, above and between let expect of it. */
function predict(left: number, above: number, corner: number): number {
  const byLeft = Math.abs(above - corner);
  const byAbove = Math.abs(left - corner);
  const byCorner = Math.abs(left + above - 2 * corner);
  return byLeft <= byAbove && byLeft <= byCorner ? left : byAbove <= byCorner ? above : corner;
}

/** Each value's difference to what its neighbours let expect packs far better than the values. */
export function toResidual(values: Uint8Array): Uint8Array {
  const { width } = reliefSize;
  return values.map((value, i) => {
    const [left, above] = [i % width ? values[i - 1]! : 0, values[i - width] ?? 0];
    return value - predict(left, above, i % width ? (values[i - width - 1] ?? 0) : 0);
  });
}

function fromResidual(residual: Uint8Array): Uint8Array {
  const { width, height } = reliefSize;
  const values = new Uint8Array(residual.length);
  let above = new Uint8Array(width);
  for (let row = 0; row < height; row++) {
    const line = values.subarray(row * width, (row + 1) * width);
    let [left, corner] = [0, 0];
    for (let column = 0; column < width; column++) {
      const over = above[column]!;
      left = (residual[row * width + column]! + predict(left, over, corner)) & 255;
      line[column] = left;
      corner = over;
    }
    above = line;
  }
  return values;
}

let relief: Uint8Array | undefined;

const getRelief = (): Uint8Array =>
  (relief ??= fromResidual(brotliDecompressSync(readFileSync(new URL('./relief.br', import.meta.url)))));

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
