import dataTile from '../shaders/dataTile.glsl?raw';
import vScreenQuadWebGl2 from '../shaders/screenQuad.webgl2.vert.glsl?raw';
import vTileTextureBlit from '../shaders/screenQuad.vert.glsl?raw';
import fTextureBlit from '../shaders/textureBlit.frag.glsl?raw';
import fTextureDebug from '../shaders/textureDebug.frag.glsl?raw';
import tileLayerPreprocess from '../shaders/tileLayerPreprocess.frag.glsl?raw';
import tileLayerPtypePreprocess from '../shaders/tileLayerPtypePreprocess.frag.glsl?raw';
import fTileTextureBlit from '../shaders/tileTextureBlit.frag.glsl?raw';

/** Puts the shared access to data tiles in its place. */
export const includeDataTile = (source: string) => source.replace('#pragma data_tile', dataTile);

const shared = {
  vTileTextureBlit,
  fTileTextureBlit,
  fTextureDebug,
  fTextureBlit,
  fTileLayerPreprocess: includeDataTile(tileLayerPreprocess),
  fTileLayerPtypePreprocess: includeDataTile(tileLayerPtypePreprocess),
};

/** Shader sources by the generation of the GPU context, as `mapUtils.utils.context` names it. */
export const shaderStorage = {
  WGL1: { vScreenQuad: vTileTextureBlit, ...shared },
  WGL2: { vScreenQuad: vScreenQuadWebGl2, ...shared },
};
