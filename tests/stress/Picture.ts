import { createCanvas, loadImage } from '@napi-rs/canvas';
import { isLike } from './MapJudge';
import type { Color } from './readMap';

/** A point of a picture with what lies around it. */
export interface Patch {
  color: Color;
  /** The least and the greatest of each channel close by. */
  range: [least: Color, greatest: Color];
  /** The least of each channel in a part of the map that holds some of each sign. */
  darkest: Color;
}

const gapPixels = 6;
const rangePixels = 4;
const signPixels = 9;

export class Picture {
  private knownPatches: Patch[] | undefined;

  private constructor(
    readonly png: Buffer,
    readonly width: number,
    private readonly height: number,
    private readonly data: Uint8ClampedArray,
  ) {}

  /** Of a data URL. */
  static async decode(url: string): Promise<Picture> {
    const png = Buffer.from(url.split(',')[1]!, 'base64');
    const image = await loadImage(png);
    const { width, height } = image;
    const context = createCanvas(width, height).getContext('2d');
    // What a page has below its map.
    context.fillStyle = '#888';
    context.fillRect(0, 0, width, height);
    context.drawImage(image, 0, 0);
    return new Picture(png, width, height, context.getImageData(0, 0, width, height).data);
  }

  /** On a grid of points. */
  get patches(): readonly Patch[] {
    return (this.knownPatches ??= this.readPatches());
  }

  /** The pixels that differ from those of another picture, as their indices. */
  findOthers(ground: Picture): number[] {
    const pixels = Array.from({ length: this.width * this.height }, (_, at) => at);
    return pixels.filter((at) => !isLike(this.getColor(at), ground.getColor(at)));
  }

  private getColor(at: number): Color {
    const { data } = this;
    return [data[4 * at]!, data[4 * at + 1]!, data[4 * at + 2]!];
  }

  private readPatches(): Patch[] {
    const { width, height } = this;
    const patches: Patch[] = [];
    for (let y = signPixels; y < height - signPixels; y += gapPixels) {
      for (let x = signPixels; x < width - signPixels; x += gapPixels) {
        const [darkest] = this.findRange(x, y, signPixels);
        const color = this.getColor(y * width + x);
        patches.push({ color, range: this.findRange(x, y, rangePixels), darkest });
      }
    }
    return patches;
  }

  private findRange(x: number, y: number, reach: number): Patch['range'] {
    const [least, greatest]: Patch['range'] = [
      [255, 255, 255],
      [0, 0, 0],
    ];
    for (let row = y - reach; row <= y + reach; row++) {
      for (let at = row * this.width + x - reach; at <= row * this.width + x + reach; at++) {
        for (const [channel, value] of this.getColor(at).entries()) {
          least[channel] = Math.min(least[channel]!, value);
          greatest[channel] = Math.max(greatest[channel]!, value);
        }
      }
    }
    return [least, greatest];
  }
}
