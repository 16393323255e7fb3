/*
 * Makes one-pixel pictures and keeps them, with a texture for each, in the shared `glUtils`
 * object. A canvas pixel is painted, encoded as PNG and also uploaded as a texture. The
 * framebuffer is built on `placeholderTexture`, so that field has to be filled before
 * `createPlaceholderFbo` has any effect.
 */
import { type Gl } from './Gl';

/** Small pictures that stand in for textures which are not there yet; filled by the functions below. */
export const glUtils = {
  placeholderImageDataEmpty: null as Uint8Array | null,
  placeholderTextureEmpty: null as WebGLTexture | null,
  placeholderImageDataGrey128: null as Uint8Array | null,
  placeholderTextureGrey128: null as WebGLTexture | null,
  placeholderTexture: null as WebGLTexture | null,
  placeholderFbo: null as WebGLFramebuffer | null,
};

/** The picture as a texture, or one red pixel that shows a missing picture. */
export function createPlaceHolderTexture(gl: Gl, image?: TexImageSource | null): WebGLTexture {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  if (image) {
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image);
  } else {
    const red = new Uint8Array([255, 0, 0, 255]);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, red);
  }
  // The default minifying filter expects mipmaps; as none are uploaded, the texture would be
  // incomplete and sample as black without this line.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.REPEAT);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.REPEAT);
  // Leaves the active texture unit with no 2D texture rather than with the one bound before the
  // call.
  gl.bindTexture(gl.TEXTURE_2D, null);
  return texture;
}

/**
 * The returned bytes are those of an encoded PNG file, not four raw colour values. A missing 2D
 * context and a failed encoding both end in the same error.
 */
async function createPixel(gl: Gl, color: string | null, name: string): Promise<[Uint8Array, WebGLTexture]> {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 1;
  const context = canvas.getContext('2d');
  const blob = context && (await paint(canvas, context, color));
  if (!blob) throw new Error(`Failed to create ${name} placeholder canvas`);
  return [new Uint8Array(await blob.arrayBuffer()), createPlaceHolderTexture(gl, canvas)];
}

/**
 * Without a colour nothing is drawn, and a new canvas is transparent.
 */
function paint(canvas: HTMLCanvasElement, context: CanvasRenderingContext2D, color: string | null) {
  if (color) {
    context.fillStyle = color;
    context.fillRect(0, 0, 1, 1);
  }
  return new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
}

/**
 * Fields are null until their pixel is done. The pairs are made one after the other, so a failure
 * at grey leaves the empty pair in place.
 */
export async function createPlaceholderImageData(gl: Gl): Promise<void> {
  const [emptyData, emptyTexture] = await createPixel(gl, null, 'empty');
  glUtils.placeholderImageDataEmpty = emptyData;
  glUtils.placeholderTextureEmpty = emptyTexture;
  const [greyData, greyTexture] = await createPixel(gl, 'rgb(128, 128, 128)', '128 grey');
  glUtils.placeholderImageDataGrey128 = greyData;
  glUtils.placeholderTextureGrey128 = greyTexture;
}

export function createPlaceholderFbo(gl: Gl): void {
  if (!glUtils.placeholderTexture) return;
  const framebuffer = gl.createFramebuffer();
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, glUtils.placeholderTexture, 0);
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  glUtils.placeholderFbo = framebuffer;
}
