import { promisify } from 'node:util';
import { deflate } from 'node:zlib';
import { makeChunk, signature } from '../world/data-tiles/encodePng';

const deflateAsync = promisify(deflate);

export interface Packing {
  /** Of the compression. */
  level?: number;
  /** Uses every second step of alpha only: lines look the same, and take a quarter less. */
  isCoarse?: boolean;
}

const allSteps = Array.from({ length: 16 }, (_, step) => step);
const coarseSteps = allSteps.map((step) => Math.round((Math.round((step * 7) / 15) * 15) / 7));

/**
 * A picture in one colour whose alpha has 16 steps: a fraction of the size and the time of a full one.
 * `pixels` are red, green, blue, alpha bytes, of which only alpha is read.
 */
export async function encodeAlphaPng(
  pixels: Uint8ClampedArray,
  size: number,
  colour: [number, number, number],
  { level = 4, isCoarse = false }: Packing = {},
): Promise<Buffer> {
  const used = isCoarse ? coarseSteps : allSteps;
  const stride = size / 2 + 1;
  const rows = Buffer.alloc(stride * size);
  for (let y = 0, source = 3; y < size; y++) {
    for (let x = 1; x < stride; x++, source += 8) {
      const value = ((pixels[source]! * 15 + 127) / 255) | 0;
      const next = ((pixels[source + 4]! * 15 + 127) / 255) | 0;
      rows[y * stride + x] = (used[value]! << 4) | used[next]!;
    }
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(size, 0);
  head.writeUInt32BE(size, 4);
  head[8] = 4;
  head[9] = 3;
  return Buffer.concat([
    signature,
    makeChunk('IHDR', head),
    makeChunk('PLTE', Buffer.from(allSteps.flatMap(() => colour))),
    makeChunk('tRNS', Buffer.from(allSteps.map((step) => step * 17))),
    makeChunk('IDAT', await deflateAsync(rows, { level })),
    makeChunk('IEND', Buffer.alloc(0)),
  ]);
}
