export type DecodedImage = ImageBitmap | HTMLImageElement;

type Canvas2D = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/**
 * Decodes a picture without touching its bytes: no conversion of colours and no premultiplied alpha, since data
 * tiles carry numbers in them.
 */
export function rawDataToCanvasImageSource(blob: Blob): Promise<DecodedImage> {
  return createImageBitmap(blob, { colorSpaceConversion: 'none', premultiplyAlpha: 'none' });
}

let offscreen: OffscreenCanvasRenderingContext2D | undefined;

const hasOffscreenCanvas = () =>
  typeof OffscreenCanvas !== 'undefined' && typeof createImageBitmap === 'function';

/** Whether `getImageData` works outside of the page, too. */
export const canWorkersReadPictures = (): boolean => typeof Worker !== 'undefined' && hasOffscreenCanvas();

async function readVideoFrame(
  image: DecodedImage,
  x: number,
  y: number,
  width: number,
  height: number,
): Promise<Uint8Array> {
  if (typeof VideoFrame === 'undefined') throw new Error('VideoFrame not supported');
  const frame = new VideoFrame(image, { timestamp: 0 });
  try {
    const { format } = frame;
    if (!format || !/^(BGR|RGB)/.test(format)) throw new Error(`Unrecognized format ${format}`);
    const left = Math.max(0, x);
    const top = Math.max(0, y);
    const bytes = new Uint8Array(width * height * 4);
    await frame.copyTo(bytes, {
      rect: {
        x: left,
        y: top,
        width: Math.min(x + width, frame.codedWidth) - left,
        height: Math.min(y + height, frame.codedHeight) - top,
      },
      layout: [{ offset: ((top - y) * width + left - x) * 4, stride: width * 4 }],
    });
    if (format.startsWith('BGR')) swapRedAndBlue(bytes);
    return bytes;
  } finally {
    frame.close();
  }
}

function swapRedAndBlue(bytes: Uint8Array): void {
  for (let i = 0; i < bytes.length; i += 4) {
    const blue = bytes[i]!;
    bytes[i] = bytes[i + 2]!;
    bytes[i + 2] = blue;
  }
}

function readCanvas(image: DecodedImage, x: number, y: number, width: number, height: number): Uint8Array {
  let context: Canvas2D | null | undefined;
  if (hasOffscreenCanvas()) {
    offscreen ??= new OffscreenCanvas(image.width, image.height).getContext('2d', {
      willReadFrequently: true,
    })!;
    context = offscreen;
    if (!context) throw new Error('Failed to create offscreen canvas context.');
    // Setting the size also clears what the last image left.
    context.canvas.width = image.width;
    context.canvas.height = image.height;
  } else {
    const canvas = document.createElement('canvas');
    canvas.width = image.width;
    canvas.height = image.height;
    context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('failed to create canvas 2d context');
  }
  context.drawImage(image, 0, 0);
  return new Uint8Array(context.getImageData(x, y, width, height).data.buffer);
}

/**
 * The RGBA bytes of a rectangle as the file holds them. A canvas takes long to start, loses the colours of
 * transparent pixels and gets noise from some browsers, so it only stands in where video frames are missing.
 */
export async function getImageData(
  image: DecodedImage,
  x = 0,
  y = 0,
  width = image.width,
  height = image.height,
): Promise<Uint8Array> {
  try {
    return await readVideoFrame(image, x, y, width, height);
  } catch {
    return readCanvas(image, x, y, width, height);
  }
}
