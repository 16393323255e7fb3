import { type Color, PrecomputedGradient } from '../catalogue/Color';
import { GlEnum, type Gl } from './gl/Gl';
import { GlTexture } from './gl/GlTexture';
import type { DecodedImage } from './imageFetch';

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

/** Engine zooms between which the display zoom of the weather layer follows the map. */
export const tileLayerZoomBounds = { x: 2, y: 11 };

const headerRow = 4;
const headerBytes = 28;
const firstDataRow = 8;

const zoomOffsets: Record<string, number> = { low: 3, normal: 1, high: 1, ultra: 1, extreme: 0 };
export const dataQualityToZoomOffset = (quality: string): number => zoomOffsets[quality] ?? 0;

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

function createContext2D(width: number, height: number, settings?: CanvasRenderingContext2DSettings) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d', settings);
  if (!context) throw new Error('Could not get 2D context');
  return context;
}

export function decodeImage(pixels: Uint8Array | Uint8ClampedArray): Promise<ImageBitmap> {
  const size = decodedTileDataSize;
  const context = createContext2D(size, size);
  context.putImageData(new ImageData(new Uint8ClampedArray(decodeImageBytesCompact(pixels)), size), 0, 0);
  return createImageBitmap(context.canvas);
}

export function imageBitmapToUint8Array(image: DecodedImage): Uint8Array {
  const { width, height } = image;
  const context = createContext2D(width, height, { desynchronized: true, willReadFrequently: true });
  context.drawImage(image, 0, 0);
  return new Uint8Array(context.getImageData(0, 0, width, height).data.buffer);
}

export interface GradientObject {
  texture: WebGLTexture;
  /** value × mul + add is the horizontal texture coordinate. */
  mul: number;
  add: number;
}

const maxGradientSteps = 2048;

interface GradientTexels {
  texels: Uint8Array;
  width: number;
}

/** By the gradient itself: the pictures of other times need the same ones, and a changed scale has another. */
const texelsOfGradients = new WeakMap<object, GradientTexels>();

function getGradientTexels(scale: Color, steps: number): GradientTexels {
  const gradient = scale.getColorGradient();
  const known = texelsOfGradients.get(gradient);
  if (known) return known;
  const width = 2 ** Math.ceil(Math.log2(steps));
  const { precomputedColors } = new PrecomputedGradient(gradient, steps, scale.min, scale.max, false);
  const texels = new Uint8Array(width * 4);
  texels.set(precomputedColors);
  if (width > steps) {
    const filler = precomputedColors.subarray(Math.max(0, steps - 2) * 4).subarray(0, 4);
    for (let i = Math.max(steps - 1, 1); i < width; i++) texels.set(filler, i * 4);
  }
  texelsOfGradients.set(gradient, { texels, width });
  return { texels, width };
}

/** A colour scale as a texture of one row; null when it can't be made. */
export function createGradientObject(gl: Gl, scale: Color): GradientObject | null {
  try {
    const { min, max } = scale;
    const steps = Math.min(scale.steps, maxGradientSteps);
    const { texels, width } = getGradientTexels(scale, steps);
    const texture = new GlTexture(gl);
    texture.updateContent(gl, [texels, { x: width, y: 1 }], GlEnum.CLAMP_TO_EDGE, GlEnum.LINEAR);
    const mul = steps / ((max - min) * width);
    return { texture: texture.texture, mul, add: -mul * min };
  } catch {
    return null;
  }
}

/** The thresholds by which the clouds overlay dithers its rain: one to three pixels in four are painted. */
export function prepareRainPattern(gl: Gl): GlTexture {
  const texture = new GlTexture(gl);
  const texels = new Uint8Array([128, 192, 58, 0].flatMap((value) => [value, value, value, value]));
  texture.updateContent(gl, [texels, { x: 2, y: 2 }], GlEnum.REPEAT, gl.NEAREST);
  return texture;
}
