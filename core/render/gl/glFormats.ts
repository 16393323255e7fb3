import { contextKind } from './contextKind';
import { GlEnum, type Gl, type Size } from './Gl';

const bytes = new Map<number, number>([
  [GlEnum.RGBA, 4],
  [GlEnum.FLOAT, 4],
  [GlEnum.RGB, 3],
  [GlEnum.LUMINANCE_ALPHA, 2],
  [GlEnum.UNSIGNED_SHORT, 2],
  [GlEnum.LUMINANCE, 1],
  [GlEnum.ALPHA, 1],
  [GlEnum.UNSIGNED_BYTE, 1],
]);
const bytesWebGl2 = new Map<number, number>([
  [GlEnum.RG8, 2],
  [GlEnum.R8, 1],
]);

/** Bytes of one pixel of a texture format, or of one component of a type. */
export const sizeOf = (formatOrType: number): number =>
  bytes.get(formatOrType) ?? (contextKind.isWebGl2 ? bytesWebGl2.get(formatOrType) : undefined) ?? 4;

export function getTextureFormatByInternalFormat(internalFormat: number): number {
  if (!contextKind.isWebGl2) return internalFormat;
  if (internalFormat === GlEnum.RG8) return GlEnum.RG;
  return internalFormat === GlEnum.R8 ? GlEnum.RED : internalFormat;
}

export const checkTextureDimensions = ({ x, y }: Size): boolean => x > 0 && x < 8196 && y > 0 && y < 8196;

/** Takes the pending error of the context; false when there was one. */
export function checkGlError(gl: Gl, tag: string): boolean {
  const number = gl.getError();
  if (number === gl.NO_ERROR) return true;
  console.error(`[GlError] WebGL error occurred - errno: ${number} (${tag})`);
  return false;
}
