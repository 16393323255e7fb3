import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeRenderer } from './GlobeRenderer';

/** A small picture, drawn once in layout pixels, that is shown flat on the screen. */
export class CanvasTexture {
  readonly width: number;
  readonly height: number;
  private readonly texture: Texture2D;

  /** `measure` gives its size; what that sets on the context is gone when `draw` begins. */
  constructor(
    private readonly renderer: GlobeRenderer,
    measure: (context: CanvasRenderingContext2D) => [width: number, height: number],
    draw: (context: CanvasRenderingContext2D, width: number, height: number) => void,
  ) {
    const { gl, control, texMan } = renderer;
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    const [sx, sy] = measure(context).map((length) => Math.ceil(length * control.pxRatio)) as [
      number,
      number,
    ];
    Object.assign(canvas, { width: sx, height: sy });
    this.width = sx / control.pxRatio;
    this.height = sy / control.pxRatio;
    context.scale(control.pxRatio, control.pxRatio);
    draw(context, this.width, this.height);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
    this.texture = texMan.textureFromPixels({ levels: [canvas], sx, sy, channels: 4 });
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
  }

  /** Around that point of the screen. It begins on a whole device pixel, so at its own size it is sharp. */
  render(x: number, y: number, scale: number, alpha: number): void {
    const { renderer, texture } = this;
    const { pxRatio } = renderer.control;
    const [canvasWidth, canvasHeight] = renderer.size;
    const [width, height] = [texture.width * scale, texture.height * scale];
    const [left, top] = [Math.round(x * pxRatio - width / 2), Math.round(y * pxRatio - height / 2)];
    const toClip = (x: number, y: number) => [(2 * x) / canvasWidth - 1, 1 - (2 * y) / canvasHeight];
    renderer.drawRect(
      texture,
      [...toClip(left, top), ...toClip(left + width, top + height)],
      'premultiplied',
      alpha,
    );
  }

  release(): void {
    this.texture.release();
  }
}
