/** A class for each pixel, row by row. Rows are a whole number of 4-pixel words long. */
export interface PixelClasses {
  classes: Uint8Array;
  stride: number;
  width: number;
  height: number;
}

export function createPixelClasses(width: number, height: number): PixelClasses {
  const stride = 4 * Math.ceil(width / 4);
  return { classes: new Uint8Array(stride * height), stride, width, height };
}

/** The class of pixels that stay clear. */
export const noClass = 255;

const stripPx = 1024;

/**
 * Colours a wide image strip by strip, in one small piece of memory: `fill` gets the pixels of a strip with its left
 * edge and width, `place` puts it where it belongs.
 */
export function paintStrips(
  { width, height }: PixelClasses,
  fill: (pixels: Uint32Array, left: number, stripWidth: number) => void,
  place: (image: ImageData, left: number) => void,
): void {
  for (let left = 0, image: ImageData | undefined; left < width; left += stripPx) {
    const stripWidth = Math.min(stripPx, width - left);
    if (image?.width !== stripWidth) image = new ImageData(stripWidth, height);
    fill(new Uint32Array(image.data.buffer), left, stripWidth);
    place(image, left);
  }
}
