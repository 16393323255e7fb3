import { type Color, PrecomputedGradient } from '../../catalogue/Color';
import { decodedTileDataSize, decodeImageBytesCompact } from '../data-tiles/dataTileBytes';
import { GlEnum, type Gl } from '../gl/Gl';
import { GlTexture } from '../gl/GlTexture';
import type { DecodedImage } from '../data-tiles/imageFetch';

export {
  type DataTileHeader,
  decodedTileDataSize,
  decodeHeader,
  decodeImageBytesCompact,
  processHeader,
} from '../data-tiles/dataTileBytes';

/** Engine zooms between which the display zoom of the weather layer follows the map. */
export const tileLayerZoomBounds = { x: 2, y: 11 };

const zoomOffsets: Record<string, number> = { low: 3, normal: 1, high: 1, ultra: 1, extreme: 0 };
export const dataQualityToZoomOffset = (quality: string): number => zoomOffsets[quality] ?? 0;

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
