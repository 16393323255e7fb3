/*
 * Wraps a WebGL texture together with the size and channels of its storage. `resize` allocates
 * storage to be drawn into and `upload` fills it from an image; until one of them has run, the
 * texture has no storage and a size of 0. Creating, resizing to another format and uploading all
 * leave the texture bound to the active unit.
 */
import { isWebGL2, type GpuContext } from '@tessera';

export type Channels = 1 | 2 | 4;

export interface TextureFormat {
  width: number;
  height: number;
  /** WebGL 1 can draw only into four, and gets those. */
  channels: Channels;
}

export class Texture implements TextureFormat {
  readonly handle: WebGLTexture;
  width = 0;
  height = 0;
  channels: Channels = 4;

  constructor(
    private readonly gl: GpuContext,
    { wrap = gl.CLAMP_TO_EDGE, filter = gl.LINEAR }: { wrap?: number; filter?: number } = {},
  ) {
    this.handle = gl.createTexture();
    this.bind();
    // WebGL 1 repeats only textures whose sides are powers of two.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, wrap);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, wrap);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter);
  }

  get bytes(): number {
    // WebGL 1 storage has four bytes per pixel whatever `channels` says: 256 by 256 with one
    // channel takes 262,144 bytes there and 65,536 in WebGL 2.
    return this.width * this.height * (isWebGL2(this.gl) ? this.channels : 4);
  }

  bind(): void {
    this.gl.bindTexture(this.gl.TEXTURE_2D, this.handle);
  }

  hasFormat({ width, height, channels }: TextureFormat): boolean {
    return this.width === width && this.height === height && this.channels === channels;
  }

  /** Leaves its content unknown. */
  resize(format: TextureFormat): this {
    // Returning early saves the allocation, but leaves the old picture in place.
    if (this.hasFormat(format)) return this;
    const { gl } = this;
    const { width, height, channels } = format;
    const [inner, outer] =
      !isWebGL2(gl) || channels === 4
        ? [gl.RGBA, gl.RGBA]
        : channels === 2
          ? [gl.RG8, gl.RG]
          : [gl.R8, gl.RED];
    this.bind();
    gl.texImage2D(gl.TEXTURE_2D, 0, inner, width, height, 0, outer, gl.UNSIGNED_BYTE, null);
    // Records the channels asked for, even where WebGL 1 has allocated four, so that `hasFormat`
    // matches the same request later.
    return Object.assign(this, { width, height, channels });
  }

  /** The bytes arrive as they are, the first row at t = 0. */
  upload(
    image:
      | ImageBitmap
      | HTMLImageElement
      | { data: Uint8Array | Uint8ClampedArray; width: number; height: number },
  ): this {
    const { gl } = this;
    const { width, height } = image;
    this.bind();
    if ('data' in image) {
      // Always RGBA, so `data` must hold 4 bytes for each pixel.
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, image.data);
    } else {
      // Bitmaps are as they were decoded, but elements would get the colours of the screen.
      gl.pixelStorei(gl.UNPACK_COLORSPACE_CONVERSION_WEBGL, gl.NONE);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image);
      // The setting belongs to the context, so it is put back for other uploads.
      gl.pixelStorei(gl.UNPACK_COLORSPACE_CONVERSION_WEBGL, gl.BROWSER_DEFAULT_WEBGL);
    }
    return Object.assign(this, { width, height, channels: 4 });
  }

  destroy(): void {
    this.gl.deleteTexture(this.handle);
  }
}
