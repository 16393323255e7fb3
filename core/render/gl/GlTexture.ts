/*
 * Keeps one WebGL texture together with the size, format, wrap and filter it was last given, so
 * that later calls can tell what has to change. Pixels come in through `updateContent`; empty
 * storage comes from `create` or `resize`, which both go through `reallocate`. The context is not
 * stored, so each call must be given the one that made the texture. Uploading leaves the texture
 * bound to `target`. Memory is reported only when `updateProfilingStats` is called, not by the
 * uploads themselves.
 */
import { GlEnum, type Gl, type Size } from './Gl';
import { checkTextureDimensions, getTextureFormatByInternalFormat, sizeOf } from './glFormats';
import { runGuarded } from './guard';
import { changeTextureReadOut, resetTextureReadOut } from './textureReadOut';

export type TextureSource = TexImageSource | [bytes: Uint8Array | null, size: Size];

let lastId = 0;

export class GlTexture {
  readonly textureId = ++lastId;
  readonly texture: WebGLTexture;
  dimensions: Size | null = null;
  /** The used part of a texture that `resize` kept larger than asked. */
  uvDownScale: Size = { x: 1, y: 1 };
  /** Bytes that the read-out counts for this texture. */
  usedMemory = 0;
  wrap: number = GlEnum.CLAMP_TO_EDGE;
  filter: number = GlEnum.LINEAR;

  constructor(
    gl: Gl,
    public format: number = GlEnum.RGBA,
    readonly target: number = GlEnum.TEXTURE_2D,
    existing?: WebGLTexture | null,
  ) {
    // An `existing` texture is adopted and gets the default wrap and filter too. Its size stays
    // unknown, so `dimensions` is null and the first valid `resize` allocates.
    const texture = existing ?? gl.createTexture();
    if (!texture) throw new Error('[GlTexture] Failed to create WebGL texture');
    this.texture = texture;
    // `texParameteri` acts on whatever is bound, so the binding has to come before the two calls
    // below.
    gl.bindTexture(target, texture);
    this.applyWrap(gl);
    this.applyFilter(gl);
  }

  static reset(): void {
    lastId = 0;
    resetTextureReadOut();
  }

  static createFromUrl(gl: Gl, url: string): Promise<GlTexture> {
    const texture = runGuarded(gl, () => {
      const result = new GlTexture(gl);
      result.create(gl, 1, 1);
      return result;
    });
    return new Promise((resolve, reject) => {
      const image = new Image();
      // Has to be set before `src`. Without it WebGL refuses to upload an image from another
      // origin.
      image.crossOrigin = 'anonymous';
      image.onload = () => {
        runGuarded(gl, () => texture.updateContent(gl, image));
        resolve(texture);
      };
      // The caller never gets the texture when loading fails, so it is freed here.
      image.onerror = (event) => {
        texture.destroy(gl);
        reject(event);
      };
      image.src = url;
    });
  }

  /** Allocates an empty texture. */
  create(gl: Gl, width: number, height: number): void {
    this.dimensions = { x: width, y: height };
    this.reallocate(gl);
  }

  updateContent(gl: Gl, source: TextureSource, wrap?: number, filter?: number, premultiply = false): void {
    this.bind(gl, wrap, filter);
    // This flag belongs to the context and outlasts the call, so it is set for each upload, also
    // when it is false.
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, premultiply);
    if (Array.isArray(source)) {
      const [bytes, { x, y }] = source;
      gl.texImage2D(this.target, 0, this.format, x, y, 0, this.format, gl.UNSIGNED_BYTE, bytes);
      this.dimensions = { x, y };
      return;
    }
    gl.texImage2D(this.target, 0, this.format, this.format, gl.UNSIGNED_BYTE, source);
    this.dimensions = getSourceSize(source);
  }

  bind(gl: Gl, wrap?: number, filter?: number): void {
    gl.bindTexture(this.target, this.texture);
    // A wrap or filter given once stays for later binds; leaving the argument out means no change,
    // not the default.
    if (wrap !== undefined && wrap !== this.wrap) {
      this.wrap = wrap;
      this.applyWrap(gl);
    }
    if (filter !== undefined && filter !== this.filter) {
      this.filter = filter;
      this.applyFilter(gl);
    }
  }

  unbind(gl: Gl): void {
    gl.bindTexture(this.target, null);
  }

  /**
   * Makes room for `dimensions`. With `downscale` a larger texture is kept and the answer says which part
   * of it is used.
   */
  resize(gl: Gl, dimensions: Size, downscale = false, format: number = GlEnum.RGBA): Size {
    // A refused size leaves storage, format and `uvDownScale` as they were, and the zero answer
    // tells the caller so.
    if (!checkTextureDimensions(dimensions)) {
      console.error('[GlTexture] Trying to resize texture with invalid dimensions: ', dimensions);
      return { x: 0, y: 0 };
    }
    const { x, y } = dimensions;
    const current = this.dimensions;
    const isSame = current?.x === x && current.y === y;
    // With 512 by 512 allocated, asking for 256 by 128 with `downscale` keeps the storage and
    // gives a scale of 0.5 and 0.25. Without it the texture is allocated anew and the scale is 1
    // and 1. `dimensions` keeps the allocated size, so later calls compare with the real storage.
    const keepsAllocation = current && (isSame || (downscale && x <= current.x && y <= current.y));
    const formatChanges = format !== this.format;
    // Leaving out `format` means RGBA, not the current format.
    this.format = format;
    this.uvDownScale = keepsAllocation ? { x: x / current.x, y: y / current.y } : { x: 1, y: 1 };
    if (!keepsAllocation) this.dimensions = { x, y };
    // A new format needs new storage even at the same size. Either way the old texels are lost.
    if (!keepsAllocation || formatChanges) this.reallocate(gl);
    return this.uvDownScale;
  }

  reallocate(gl: Gl): void {
    // Needs `dimensions` to be set. In WebGL 2 a sized format such as RG8 must be paired with its
    // base format RG, hence the lookup.
    const { x, y } = this.dimensions!;
    const format = getTextureFormatByInternalFormat(this.format);
    gl.bindTexture(this.target, this.texture);
    gl.texImage2D(this.target, 0, this.format, x, y, 0, format, gl.UNSIGNED_BYTE, null);
  }

  updateProfilingStats(deleted: boolean): void {
    if (deleted) {
      changeTextureReadOut(-1, -this.usedMemory);
      this.usedMemory = 0;
      return;
    }
    // Zero `usedMemory` marks a texture not counted yet. A first 256 by 128 RGBA texture adds 1
    // and 131072 bytes; grown to 512 by 512 it adds 0 and the difference of 917504.
    const isNew = this.usedMemory === 0;
    const bytes = this.dimensions ? sizeOf(this.format) * this.dimensions.x * this.dimensions.y : 0;
    changeTextureReadOut(isNew ? 1 : 0, bytes - this.usedMemory);
    this.usedMemory = bytes;
  }

  /**
   * Frees the GPU object only; the read-out changes through `updateProfilingStats(true)`.
   */
  destroy(gl: Gl): void {
    gl.deleteTexture(this.texture);
  }

  private applyWrap(gl: Gl): void {
    gl.texParameteri(this.target, gl.TEXTURE_WRAP_S, this.wrap);
    gl.texParameteri(this.target, gl.TEXTURE_WRAP_T, this.wrap);
  }

  private applyFilter(gl: Gl): void {
    // A minifying filter without mipmaps, such as the default LINEAR, lets the texture be sampled
    // with level 0 alone.
    gl.texParameteri(this.target, gl.TEXTURE_MIN_FILTER, this.filter);
    gl.texParameteri(this.target, gl.TEXTURE_MAG_FILTER, this.filter);
  }
}

function getSourceSize(source: TexImageSource): Size {
  // `width` of an image or video element follows its attribute or layout, so the size of the
  // content itself is taken.
  if (source instanceof HTMLImageElement) return { x: source.naturalWidth, y: source.naturalHeight };
  if (source instanceof HTMLVideoElement) return { x: source.videoWidth, y: source.videoHeight };
  if ('displayWidth' in source) return { x: source.displayWidth, y: source.displayHeight };
  return { x: source.width, y: source.height };
}
