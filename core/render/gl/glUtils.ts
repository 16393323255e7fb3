export { FramebufferBinder } from './FramebufferBinder';
export { GlBuffer, GlBufferType, GlBufferUsage } from './GlBuffer';
export { GlError, logErrorWebGL } from './GlError';
export { GlExtension } from './GlExtension';
export { checkGlError, checkTextureDimensions, getTextureFormatByInternalFormat, sizeOf } from './glFormats';
export { GlObj, type GlObjTexture, type ProgramRecord } from './GlObj';
export { GlMesh, type InstanceLayout, type VertexLayout } from './GlMesh';
export { createShaderFromSource, createShaderProgram, GlProgram } from './GlProgram';
export { GlRenderer, GlslDataType } from './GlRenderer';
export { GlTexture, type TextureSource } from './GlTexture';
export { GlVertexArray } from './GlVertexArray';
export { MeshFactory } from './MeshFactory';
export { PixelReader } from './PixelReader';
export {
  createPlaceholderFbo,
  createPlaceholderImageData,
  createPlaceHolderTexture,
  glUtils,
} from './placeholders';
export { type Gl } from './Gl';
