export { FramebufferBinder } from './gl/FramebufferBinder';
export { GlBuffer, GlBufferType, GlBufferUsage } from './gl/GlBuffer';
export { GlError, logErrorWebGL } from './gl/GlError';
export { GlExtension } from './gl/GlExtension';
export {
  checkGlError,
  checkTextureDimensions,
  getTextureFormatByInternalFormat,
  sizeOf,
} from './gl/glFormats';
export { GlObj, type GlObjTexture, type ProgramRecord } from './gl/GlObj';
export { GlMesh, type InstanceLayout, type VertexLayout } from './gl/GlMesh';
export { createShaderFromSource, createShaderProgram, GlProgram } from './gl/GlProgram';
export { GlRenderer, GlslDataType } from './gl/GlRenderer';
export { GlTexture, type TextureSource } from './gl/GlTexture';
export { GlVertexArray } from './gl/GlVertexArray';
export { MeshFactory } from './gl/MeshFactory';
export { PixelReader } from './gl/PixelReader';
export {
  createPlaceholderFbo,
  createPlaceholderImageData,
  createPlaceHolderTexture,
  glUtils,
} from './gl/placeholders';
export { type Gl } from './gl/Gl';
