/** How the bytes of each channel of a data tile turn into values: minimum + byte × step. */
export interface DataTileHeader {
  decoderRmin: number;
  decoderRstep: number;
  decoderGmin: number;
  decoderGstep: number;
  decoderBmin: number;
  decoderBstep: number;
}

/** Points along one side of a data tile; the last ones repeat the first ones of the next tile. */
export const decodedTileDataSize = 257;

const headerRow = 4;
const headerBytes = 28;
const firstDataRow = 8;

/**
 * The seven numbers of the header. Each byte is spread over the colours of one pixel in steps so wide that lossy
 * compression can't change it.
 */
export function decodeHeader(pixels: ArrayLike<number>, width: number): Float32Array {
  const bytes = new Uint8Array(headerBytes);
  for (let i = 0; i < headerBytes; i++) {
    const at = (headerRow * width + 2 + 4 * i) * 4;
    const high = Math.round(pixels[at]! / 64) * 64;
    const middle = Math.round(pixels[at + 1]! / 16) * 4;
    bytes[i] = high + middle + Math.round(pixels[at + 2]! / 64);
  }
  return new Float32Array(bytes.buffer);
}

export function processHeader(numbers: ArrayLike<number>): DataTileHeader {
  const [minR, maxR, minG, maxG, minB, maxB] = Array.from(numbers) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  return {
    decoderRmin: minR,
    decoderRstep: (maxR - minR) / 255,
    decoderGmin: minG,
    decoderGstep: (maxG - minG) / 255,
    decoderBmin: minB,
    decoderBstep: (maxB - minB) / 255,
  };
}

/** The data grid of a tile without the header rows; rows that a cut-off image lacks are zero. */
export function decodeImageBytesCompact(pixels: Uint8Array | Uint8ClampedArray): Uint8Array<ArrayBuffer> {
  const rowBytes = decodedTileDataSize * 4;
  const grid = new Uint8Array(decodedTileDataSize * rowBytes);
  grid.set(pixels.subarray(firstDataRow * rowBytes, (firstDataRow + decodedTileDataSize) * rowBytes));
  return grid;
}
