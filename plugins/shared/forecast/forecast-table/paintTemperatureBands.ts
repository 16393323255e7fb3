/*
 * Turns a map of band numbers into coloured image strips. Two tables indexed by band are prepared
 * first, one of colours and one of packed pixels. `paintStrips` then calls `fillStrip` for each
 * strip and hands the result to `place`. `fillStrip` takes four pixels at a time and works out
 * borders just where neighbouring words differ.
 */
import type { Rgba } from '@kovraCore';
import { noClass, paintStrips, type PixelClasses } from './pixelClasses';

const clear: Rgba = [0, 0, 0, 0];

/** Colours each pixel by its band: the freezing level as a bright line, the other borders slightly darker. */
export function paintTemperatureBands(
  image: PixelClasses,
  colors: readonly Rgba[],
  /** The first band above freezing. */
  zeroBand: number,
  place: (strip: ImageData, left: number) => void,
): void {
  const { classes: bands, stride, width, height } = image;
  // The same memory read four pixels at a time. This needs the stride to be a multiple of 4, which
  // `createPixelClasses` ensures.
  const words = new Uint32Array(bands.buffer);
  const wordStride = stride / 4;

  // Both views share four bytes, so writing the channels and reading one word gives a pixel in the
  // machine's own byte order. The clamped array also keeps brightened channels at 255.
  const bytes = new Uint8ClampedArray(4);
  const packed = new Uint32Array(bytes.buffer);
  const pack = ([red, green, blue, alpha]: Rgba, add: number, times: number) => {
    bytes.set([red * times + add, green * times + add, blue * times + add, alpha]);
    return packed[0]!;
  };
  const byBand = Array.from({ length: 256 }, (_, band) => colors[band] ?? clear);
  const plain = Uint32Array.from(byBand, (color) => pack(color, 0, 1));

  const paintBorder = (i: number) => {
    const band = bands[i]!;
    const [ul, uc, ur] = [bands[i - stride - 1]!, bands[i - stride]!, bands[i - stride + 1]!];
    const [ll, lc, lr] = [bands[i + stride - 1]!, bands[i + stride]!, bands[i + stride + 1]!];
    const [cl, cr] = [bands[i - 1]!, bands[i + 1]!];
    // Opposite neighbours are compared, straight ones counting double, so the sum runs from 0 to
    // 8. A horizontal border between two uniform bands gives 2 + 1 + 1 = 4, which darkens to 1 -
    // 0.12 = 0.88.
    const edge =
      2 * Number(uc !== lc) +
      2 * Number(cl !== cr) +
      Number(ul !== ll) +
      Number(ur !== lr) +
      Number(ul !== ur) +
      Number(ll !== lr);
    const around = [ul, uc, ur, cl, band, cr, ll, lc, lr];
    if (around.includes(noClass)) return plain[band]!;
    if (around.includes(zeroBand) && around.includes(zeroBand - 1)) {
      return pack(byBand[band]!, Math.min(2 + 48 * edge, 128), 1);
    }
    return edge ? pack(byBand[band]!, 0, Math.max(1 - 0.03 * edge, 0.05)) : plain[band]!;
  };

  // True if the four pixels are of one band and match the words above, below and beside them. Band
  // 7, for example, must read 0x07070707.
  const isPlainWord = (word: number) => {
    const value = words[word]!;
    return (
      value === words[word - wordStride] &&
      value === words[word + wordStride] &&
      value === words[word - 1] &&
      value === words[word + 1] &&
      value === ((value & 255) * 0x01010101) >>> 0
    );
  };

  const fillStrip = (pixels: Uint32Array, left: number, stripWidth: number) => {
    for (let y = 0, pixel = 0; y < height; y++) {
      const isInside = y > 0 && y < height - 1;
      for (let x = left; x < left + stripWidth; x += 4) {
        const start = y * stride + x;
        const end = Math.min(start + 4, y * stride + left + stripWidth);
        if (!isInside || isPlainWord(start / 4)) {
          for (let i = start; i < end; i++) pixels[pixel++] = plain[bands[i]!]!;
          continue;
        }
        for (let i = start; i < end; i++) {
          const column = i - y * stride;
          const isEdge = column === 0 || column === width - 1;
          pixels[pixel++] = isEdge ? plain[bands[i]!]! : paintBorder(i);
        }
      }
    }
  };
  paintStrips(image, fillStrip, place);
}
