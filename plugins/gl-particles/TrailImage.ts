/*
 * Keeps the particles' trails from frame to frame in a texture of its own, which is dimmed a
 * little each time instead of being redrawn. `resize` has to come first, since `clear` and `fade`
 * need a picture. In a frame, `fade` dims and shifts the old trails and leaves the picture's
 * framebuffer bound, so that new particles land in it; `copy` then lays the result over another
 * framebuffer. When the map has moved, two pictures swap roles, one read and the other written.
 */
import type { glUtils } from '@kovraCore';
import { isWebGL2 } from '@tessera';
import { drawScreen, type Programs } from './programs';
import { isOutside, isSamePlace, type Placement } from './views';

interface Picture {
  texture: WebGLTexture;
  framebuffer: WebGLFramebuffer;
}

/**
 * Bounds the memory as well as the side: a full picture of 2048 by 2048 takes 4 MiB with one byte
 * a texel, and 16 MiB with four.
 */
const maxSide = 2048;

/** The picture that particles leave their trails in: one shade of grey, which fades. */
export class TrailImage {
  /**
   * The size in texels holds for both pictures, so it changes only after both are destroyed.
   */
  private width = 0;
  private height = 0;
  private current: Picture | null = null;
  /** Takes the picture while the map moves. */
  private spare: Picture | null = null;
  /** What moves of whole pixels still owe. */
  private rest: [number, number] = [0, 0];

  constructor(
    private readonly glObj: glUtils.GlObj,
    private readonly programs: Programs,
  ) {}

  /** A picture of another size starts empty. */
  resize(canvasWidth: number, canvasHeight: number, scale: number): void {
    const gl = this.glObj.get()!;
    const cap = Math.min(gl.getParameter(gl.MAX_TEXTURE_SIZE) as number, maxSide);
    // Each side is capped for itself. A canvas of 3000 by 1500 at scale 1 gives 2048 by 1500, and
    // at least one texel is left of an empty one.
    const width = Math.max(1, Math.min(Math.round(canvasWidth * scale), cap));
    const height = Math.max(1, Math.min(Math.round(canvasHeight * scale), cap));
    if (this.current && width === this.width && height === this.height) return;
    this.destroy();
    this.width = width;
    this.height = height;
    this.current = this.createPicture();
  }

  clear(): void {
    this.bind();
    const gl = this.glObj.get()!;
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
  }

  /** Fades the trails and keeps them on the map; what is drawn next goes on top of them. */
  fade(fade: number, oldView: Placement): void {
    const gl = this.glObj.get()!;
    if (isOutside(oldView)) {
      this.clear();
    } else if (isSamePlace(oldView)) {
      // Nothing has moved, so the picture can be dimmed in place without being read: the blending
      // drops the drawn colour and multiplies what is there by `fade`. With 0.9, a stored 0.5
      // becomes 0.45.
      this.bind();
      gl.enable(gl.BLEND);
      gl.blendColor(fade, fade, fade, fade);
      gl.blendFunc(gl.ZERO, gl.CONSTANT_ALPHA);
      gl.useProgram(this.programs.fade.program);
      drawScreen(this.glObj, this.programs.fade);
    } else {
      this.follow(fade, oldView);
    }
    // The branches above leave blending in different states. The particles drawn next need this
    // one, for colours already multiplied by their opacity.
    gl.enable(gl.BLEND);
    gl.blendEquation(gl.FUNC_ADD);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
  }

  /** Draws the trails over what is in the present framebuffer. */
  copy(color: readonly [number, number, number, number]): void {
    const gl = this.glObj.get()!;
    // The caller binds the target and sets its viewport. It can't be the trail picture itself,
    // which `fade` leaves bound, because a texture can't be read while it is drawn to.
    if (!this.current) return;
    const program = this.programs.copy;
    gl.enable(gl.BLEND);
    gl.blendEquation(gl.FUNC_ADD);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.useProgram(program.program);
    this.glObj.bindTexture2D(this.current.texture, 0, program.sTrails);
    gl.uniform4fv(program.uColor!, color);
    drawScreen(this.glObj, program);
  }

  destroy(): void {
    const gl = this.glObj.get()!;
    for (const picture of [this.current, this.spare]) {
      if (!picture) continue;
      this.glObj.deleteTexture2D(picture.texture);
      gl.deleteFramebuffer(picture.framebuffer);
    }
    this.current = this.spare = null;
  }

  private follow(fade: number, oldView: Placement): void {
    const gl = this.glObj.get()!;
    const program = this.programs.follow;
    // A shader can't read the texture it writes, so the old picture becomes the source and the
    // spare one the target. The spare is made on the first move and has the same size, as `resize`
    // destroys both.
    const source = this.current!;
    this.current = this.spare ?? this.createPicture();
    this.spare = source;
    this.bind();
    // Without blending the whole target is overwritten, so what the spare still held from earlier
    // needs no clearing.
    gl.disable(gl.BLEND);
    gl.useProgram(program.program);
    this.glObj.bindTexture2D(source.texture, 0, program.sTrails);
    gl.uniform4fv(program.uOldView!, this.alignToPixels(oldView));
    gl.uniform1f(program.uFade!, fade);
    drawScreen(this.glObj, program);
  }

  /** A picture that moves by parts of a pixel in every frame would blur. */
  private alignToPixels([x, y, width, height]: Placement): Placement {
    // A change of scale resamples the picture anyway, so the owed parts of a pixel lose their
    // meaning.
    if (width !== 1 || height !== 1) {
      this.rest = [0, 0];
      return [x, y, width, height];
    }
    // With a width of 400 and x at 0.001, a frame wants 0.4 pixels: it moves by 0 and owes 0.4.
    // The next wants 0.8, moves by 1 and owes -0.2, so the error stays within half a pixel.
    const wanted = [x * this.width + this.rest[0], y * this.height + this.rest[1]] as const;
    const whole = [Math.round(wanted[0]), Math.round(wanted[1])] as const;
    this.rest = [wanted[0] - whole[0], wanted[1] - whole[1]];
    return [whole[0] / this.width, whole[1] / this.height, 1, 1];
  }

  private bind(): void {
    const gl = this.glObj.get()!;
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.current!.framebuffer);
    gl.viewport(0, 0, this.width, this.height);
  }

  private createPicture(): Picture {
    const gl = this.glObj.get()!;
    const texture = gl.createTexture()!;
    gl.bindTexture(gl.TEXTURE_2D, texture);
    this.glObj.setBindedTexture2DParams(gl.LINEAR, gl.LINEAR, gl.CLAMP_TO_EDGE);
    // One channel is enough for a shade of grey, but WebGL 1 has no R8 format, so there it takes
    // four.
    const [stored, format] = isWebGL2(gl) ? [gl.R8, gl.RED] : [gl.RGBA, gl.RGBA];
    const size = [this.width, this.height] as const;
    // WebGL fills a texture made from null with zeros, so a new picture holds no trails.
    gl.texImage2D(gl.TEXTURE_2D, 0, stored, ...size, 0, format, gl.UNSIGNED_BYTE, null);
    const framebuffer = gl.createFramebuffer()!;
    this.glObj.bindFramebuffer(framebuffer, texture);
    return { texture, framebuffer };
  }
}
