/*
 * Owns one framebuffer and remembers which texture is attached, so that asking for the same one
 * again costs no GL call. The attachment goes to whichever framebuffer is bound, hence `bind` has
 * to come first.
 */
import { type Gl } from './Gl';

/** Attaches textures to one framebuffer, so that they can be read. */
export class FramebufferBinder {
  private readonly framebuffer: WebGLFramebuffer;
  private attached: WebGLTexture | null = null;

  constructor(private readonly gl: Gl) {
    const framebuffer = gl.createFramebuffer();
    // WebGL gives null instead of an object when the context is lost.
    if (!framebuffer) throw new Error('Failed to create a framebuffer object.');
    this.framebuffer = framebuffer;
  }

  bind(): void {
    this.gl.bindFramebuffer(this.gl.FRAMEBUFFER, this.framebuffer);
  }

  unbind(): void {
    // Null brings back the default framebuffer, the canvas.
    this.gl.bindFramebuffer(this.gl.FRAMEBUFFER, null);
  }

  /** Between `bind` and `unbind`. */
  ensureTextureBound(texture: WebGLTexture): void {
    if (texture === this.attached) return;
    const { gl } = this;
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
    this.attached = texture;
  }

  dispose(): void {
    this.attached = null;
    this.gl.deleteFramebuffer(this.framebuffer);
  }
}
