/*
 * Provides the repeating textures for symbols and hatchings drawn over weather tiles. The rain
 * pattern is computed at once, while the pictures are fetched, decoded and uploaded independently,
 * each filling its place in one shared object and then reporting the change.
 */
import { outlastTrouble } from '../../foundation/network/outlastTrouble';
import { closeImage } from '../data-tiles/TextureTileSource';
import { rawDataToCanvasImageSource } from '../data-tiles/imageFetch';
import { decodeFailed, fetchBlob } from '../data-tiles/loadDataTile';
import type { Gl } from '../gl/Gl';
import { runGuarded } from '../gl/guard';
import { GlTexture } from '../gl/GlTexture';
import { prepareRainPattern } from './TileLayerUtils';

/** Symbols and hatchings; one whose picture has not come yet is missing. */
export interface PatternTextures {
  texturePType1?: GlTexture;
  texturePType2?: GlTexture;
  textureCCL?: GlTexture;
  textureCloudsRain: GlTexture;
}

/** Asks until the picture is there. Null when nobody wants it any more, or the app has none. */
export async function loadPattern(gl: Gl, name: string, signal?: AbortSignal): Promise<GlTexture | null> {
  const loaded = await outlastTrouble(async () => {
    const fetched = await fetchBlob(`/img/textures/${name}.png`, signal);
    if (!fetched.valid) return fetched;
    const image = await rawDataToCanvasImageSource(fetched.blob).catch(() => null);
    // A picture that can't be decoded counts as a passing failure, so it may be fetched again.
    return image
      ? { valid: true as const, image }
      : { valid: false as const, message: decodeFailed, isFinal: false };
  }, signal);
  if (!loaded.valid) {
    // Being aborted is expected and stays silent.
    if (!signal?.aborted) console.error(`The pattern ${name} could not be loaded: ${loaded.message}`);
    return null;
  }
  const { image } = loaded;
  // Checked after the last wait, as the signal or the context may have changed meanwhile.
  const isWanted = !signal?.aborted && !gl.isContextLost();
  const texture = isWanted
    ? runGuarded(gl, () => {
        const pattern = new GlTexture(gl);
        pattern.updateContent(gl, image, gl.REPEAT, gl.LINEAR);
        return pattern;
      })
    : null;
  // Only after the upload, which reads the image; an unwanted one is released too.
  closeImage(image);
  return texture;
}

/** Each pattern is added when it comes: none waits for another one. */
export function loadPatternTextures(gl: Gl, onChange: () => void): PatternTextures {
  const textures: PatternTextures = { textureCloudsRain: runGuarded(gl, () => prepareRainPattern(gl)) };
  const add = async (key: Exclude<keyof PatternTextures, 'textureCloudsRain'>, name: string) => {
    // A failed picture leaves its key undefined, and onChange still runs.
    textures[key] = (await loadPattern(gl, name)) ?? undefined;
    onChange();
  };
  void add('texturePType1', 'ptype1_v4');
  void add('texturePType2', 'ptype2_v4');
  void add('textureCCL', 'ccl32_v4');
  return textures;
}
