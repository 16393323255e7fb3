import { promisify } from 'node:util';
import { constants, crc32, deflate } from 'node:zlib';

const deflateAsync = promisify(deflate);
export const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);

export function makeChunk(type: string, data: Uint8Array): Buffer {
  const chunk = Buffer.allocUnsafe(12 + data.length);
  chunk.writeUInt32BE(data.length, 0);
  chunk.write(type, 4, 'latin1');
  chunk.set(data, 8);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, 8 + data.length)), 8 + data.length);
  return chunk;
}

/**
 * Writes an image whose channel bytes must arrive exactly as they are; a canvas would multiply them by alpha.
 * `channels` is 1 (grey), 3 (opaque) or 4, `pixels` holds the rows without gaps.
 */
export async function encodePng(
  pixels: Uint8Array,
  width: number,
  height: number,
  channels: 1 | 3 | 4,
): Promise<Buffer> {
  const stride = width * channels;
  const rows = Buffer.allocUnsafe((stride + 1) * height);
  for (let y = 0; y < height; y++) {
    const target = y * (stride + 1);
    const source = y * stride;
    // Each row holds its difference to the row above (filter 2), which packs smooth fields well.
    rows[target] = y ? 2 : 0;
    if (y)
      for (let i = 0; i < stride; i++)
        rows[target + 1 + i] = pixels[source + i]! - pixels[source - stride + i]!;
    else for (let i = 0; i < stride; i++) rows[target + 1 + i] = pixels[i]!;
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head[8] = 8;
  head[9] = { 1: 0, 3: 2, 4: 6 }[channels];
  const data = await deflateAsync(rows, { level: 3, strategy: constants.Z_FILTERED });
  return Buffer.concat([
    signature,
    makeChunk('IHDR', head),
    makeChunk('IDAT', data),
    makeChunk('IEND', Buffer.alloc(0)),
  ]);
}
