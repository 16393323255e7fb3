import type { Gl } from '../gl/Gl';
import { runGuarded } from '../gl/guard';
import { GlTexture } from '../gl/GlTexture';
import { prepareRainPattern } from './TileLayerUtils';

/** Symbols and hatchings; a picture that did not load is missing. */
export interface PatternTextures {
  texturePType1?: GlTexture;
  texturePType2?: GlTexture;
  textureCCL?: GlTexture;
  textureCloudsRain?: GlTexture;
}

async function loadTexture(gl: Gl, name: string): Promise<GlTexture | undefined> {
  try {
    const texture = await GlTexture.createFromUrl(gl, `/img/textures/${name}.png`);
    runGuarded(gl, () => texture.bind(gl, gl.REPEAT, gl.LINEAR));
    return texture;
  } catch (error) {
    console.error('Error loading TileLayerPreprocessor texture:', error);
    return undefined;
  }
}

export async function loadPatternTextures(gl: Gl): Promise<PatternTextures> {
  const textureCloudsRain = runGuarded(gl, () => prepareRainPattern(gl));
  const [texturePType1, texturePType2, textureCCL] = await Promise.all([
    loadTexture(gl, 'ptype1_v4'),
    loadTexture(gl, 'ptype2_v4'),
    loadTexture(gl, 'ccl32_v4'),
  ]);
  return { texturePType1, texturePType2, textureCCL, textureCloudsRain };
}
