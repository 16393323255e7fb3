/*
 * Lets a pass draw into a texture instead of the canvas: `paint` sizes and clears the texture,
 * runs the callback, then hands drawing back to the canvas.
 */
import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeRenderer } from './GlobeRenderer';

/** A texture to draw into. */
export class Framebuffer {
  readonly texture: Texture2D;
  private readonly framebuffer: WebGLFramebuffer | null;

  constructor(private readonly renderer: GlobeRenderer) {
    this.texture = renderer.texMan.newTexture2D({ filter: 'NN' });
    this.framebuffer = renderer.gl.createFramebuffer();
  }

  /** What `draw` draws goes into the texture, which has this size and is all zero before. */
  paint(width: number, height: number, draw: () => void): void {
    const { renderer, texture } = this;
    const { gl, glo } = renderer;
    // Storage is allocated anew only when the size changes; otherwise the clear below wipes the
    // last picture.
    if (texture.width !== width || texture.height !== height) {
      texture.setPixels({ levels: [null], sx: width, sy: height, channels: 4 });
    }
    glo.bindFramebuffer(this.framebuffer, texture.glTexture);
    gl.viewport(0, 0, width, height);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    // Even if `draw` throws, the canvas is bound again, or later passes would land in this
    // texture.
    try {
      draw();
    } finally {
      renderer.bindCanvas();
    }
  }

  release(): void {
    this.renderer.gl.deleteFramebuffer(this.framebuffer);
    this.texture.release();
  }
}
