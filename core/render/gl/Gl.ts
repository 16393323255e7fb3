/**
 * Lets the rendering code take either version of WebGL, tell them apart at run time and use common
 * constants before there is a context.
 */
export type Gl = WebGLRenderingContext | WebGL2RenderingContext;

/**
 * `typeof` comes first because `instanceof` with an undeclared name would throw in browsers
 * without WebGL 2.
 */
export const isWebGL2 = (gl: Gl): gl is WebGL2RenderingContext =>
  typeof WebGL2RenderingContext !== 'undefined' && gl instanceof WebGL2RenderingContext;

/** The enum values that are needed without a context. */
export const GlEnum = {
  TRIANGLES: 0x0004,
  TEXTURE_2D: 0x0de1,
  UNSIGNED_BYTE: 0x1401,
  UNSIGNED_SHORT: 0x1403,
  FLOAT: 0x1406,
  RED: 0x1903,
  ALPHA: 0x1906,
  RGB: 0x1907,
  RGBA: 0x1908,
  LUMINANCE: 0x1909,
  LUMINANCE_ALPHA: 0x190a,
  LINEAR: 0x2601,
  REPEAT: 0x2901,
  RG: 0x8227,
  R8: 0x8229,
  RG8: 0x822b,
  CLAMP_TO_EDGE: 0x812f,
  ARRAY_BUFFER: 0x8892,
  ELEMENT_ARRAY_BUFFER: 0x8893,
  STATIC_DRAW: 0x88e4,
  DYNAMIC_DRAW: 0x88e8,
} as const;

export interface Size {
  x: number;
  y: number;
}
