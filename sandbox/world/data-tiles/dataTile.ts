import { encodePng } from './encodePng';

/** Grid points along one edge; the last ones repeat the first ones of the next tile. */
export const gridSize = 257;
const headerRows = 8;
const headerBytes = 28;

/** Lowest and highest value of a channel, as its bytes 0 and 255. */
export type ChannelRange = readonly [min: number, max: number];

export interface DataGrid {
  /** Red, green, blue and alpha of each grid point, row after row from the north-west. */
  bytes: Uint8Array;
  /** Whether alpha counts; without it every point is opaque. */
  transparent: boolean;
  ranges: [red: ChannelRange, green: ChannelRange, blue: ChannelRange];
}

/** Turns a value into the byte that stands for it in a channel of this range. */
export const toByte = (value: number, [min, max]: ChannelRange): number => {
  const byte = ((value - min) / (max - min)) * 255 + 0.5;
  return byte > 0 ? (byte < 255 ? byte | 0 : 255) : 0;
};

/**
 * The part of a range that holds a tile's values: one of its halves, quarters and so on, so that bytes step finely.
 * Neighbouring tiles mostly get the same part.
 */
export function fitRange([min, max]: ChannelRange, least: number, most: number): ChannelRange {
  let width = max - min;
  let start = min;
  while (width > (max - min) / 64) {
    // Parts overlap by half, so that values on both sides of a border fit into one.
    const half = width / 2;
    const next = min + Math.floor((least - min) / (half / 2)) * (half / 2);
    if (!(least >= next && most <= next + half)) break;
    width = half;
    start = next;
  }
  return [start, start + width];
}

/** Writes the tile image: the ranges as coarse colours that would survive lossy compression, then the grid. */
export function encodeDataTile({ bytes, transparent, ranges }: DataGrid): Promise<Buffer> {
  const channels = transparent ? 4 : 3;
  const pixels = new Uint8Array(gridSize * (gridSize + headerRows) * channels);
  const header = new Uint8Array(new Float32Array([...ranges.flat(), 0]).buffer);
  for (let y = 0; y < headerRows; y++) {
    for (let x = 0; x < gridSize; x++) {
      const byte = header[x >> 2] ?? 0;
      const pixel = (y * gridSize + x) * channels;
      if (x >> 2 < headerBytes) {
        pixels[pixel] = 64 * (byte >> 6);
        pixels[pixel + 1] = 16 * ((byte >> 2) & 15);
        pixels[pixel + 2] = 64 * (byte & 3);
      }
      if (transparent) pixels[pixel + 3] = 255;
    }
  }
  if (transparent) pixels.set(bytes, headerRows * gridSize * 4);
  else {
    for (let from = 0, to = headerRows * gridSize * 3; from < bytes.length; from += 4, to += 3) {
      pixels[to] = bytes[from]!;
      pixels[to + 1] = bytes[from + 1]!;
      pixels[to + 2] = bytes[from + 2]!;
    }
  }
  return encodePng(pixels, gridSize, gridSize + headerRows, channels);
}
