import type { ReadonlyVec3 } from 'gl-matrix';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeMesh } from './GlobeMesh';
import type { GlobeRenderer } from './GlobeRenderer';
import { drawSprites, type Rect, SpriteBuilder } from './sprites';

type Size = readonly [width: number, height: number];

/** Lengths are in layout pixels. */
export interface Picture {
  /** Gives its size; what this sets on the context is gone when `draw` begins. */
  measure: (context: CanvasRenderingContext2D) => Size;
  draw: (context: CanvasRenderingContext2D, width: number, height: number) => void;
}

/** Where the middle of a picture stands: so many layout pixels from a point of the globe, y downwards. */
export interface Spot {
  point: ReadonlyVec3;
  offset: readonly [x: number, y: number];
}

/** Device pixels after which a row of pictures ends. */
const longestRow = 1500;

/** Pictures that are drawn once, in one texture, and then stand flat on the screen, shown in one call. */
export class PictureSheet {
  /** In layout pixels. */
  readonly sizes: Size[];
  /** In device pixels. */
  private readonly places: Rect[] = [];
  private readonly texture: Texture2D;
  /** Device pixels for a layout pixel when the pictures were drawn. */
  private readonly pxRatio: number;
  private mesh: GlobeMesh | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    pictures: readonly Picture[],
  ) {
    const { pxRatio } = renderer.control;
    this.pxRatio = pxRatio;
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    let [x, y, sx, sy] = [0, 0, 1, 1];
    for (const { measure } of pictures) {
      const [width, height] = measure(context).map((length) => Math.ceil(length * pxRatio)) as [
        number,
        number,
      ];
      if (x > longestRow) [x, y] = [0, sy];
      this.places.push([x, y, width, height]);
      // One that is shrunk must take no colour from those beside it.
      x += width + 1;
      [sx, sy] = [Math.max(sx, x), Math.max(sy, y + height + 1)];
    }
    this.sizes = this.places.map(([, , width, height]) => [width / pxRatio, height / pxRatio]);

    Object.assign(canvas, { width: sx, height: sy });
    for (const [index, { draw }] of pictures.entries()) {
      const [left, top] = this.places[index]!;
      context.save();
      context.setTransform(pxRatio, 0, 0, pxRatio, left, top);
      context.beginPath();
      draw(context, ...this.sizes[index]!);
      context.restore();
    }
    this.texture = renderer.texMan.textureFromPixels({ levels: [canvas], sx, sy, channels: 4 });
  }

  /** A picture without a spot is not shown. */
  place(spots: readonly (Spot | undefined)[]): void {
    const { pxRatio } = this;
    const builder = new SpriteBuilder();
    for (const [index, source] of this.places.entries()) {
      const spot = spots[index];
      if (!spot) continue;
      const { point, offset } = spot;
      const [, , width, height] = source;
      const [left, bottom] = [offset[0] * pxRatio - width / 2, -offset[1] * pxRatio - height / 2];
      // From whole device pixels on, so at its own size it is sharp.
      const box = [Math.round(left), Math.round(bottom), width, height] as const;
      builder.addSprite({ point, box, source, color: [255, 255, 255, 255] });
    }
    this.mesh?.release();
    this.mesh = this.renderer.createMesh(builder.finish());
  }

  render(scale: number, alpha: number): void {
    const { renderer, mesh, texture } = this;
    const pixelScale = (scale * renderer.control.pxRatio) / this.pxRatio;
    const look = { texture, variant: 'TEXTS', scale: pixelScale, alpha, rimFade: [0.25, 0.42] } as const;
    if (mesh) drawSprites(renderer, mesh, look);
  }

  release(): void {
    this.mesh?.release();
    this.texture.release();
  }
}
