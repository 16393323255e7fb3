import type { glUtils } from '@kovraCore';
import { Data2d, type Data2dPars, type Pixels } from './Data2d';
import { Texture2D, type TexturePars } from './Texture2D';

/** Makes the textures of one context, and ends those that are left when the context goes. */
export class TextureManager {
  private readonly textures = new Set<Texture2D>();

  /** `onLoaded` hears of every texture whose file has arrived. */
  constructor(
    private readonly glo: glUtils.GlObj,
    private readonly onLoaded: () => void,
  ) {}

  newTexture2D(pars: TexturePars = {}): Texture2D {
    const texture = new Texture2D(this.glo, pars);
    this.textures.add(texture);
    texture.signal.addEventListener('abort', () => this.textures.delete(texture));
    return texture;
  }

  textureFromPixels(pixels: Pixels, pars?: TexturePars): Texture2D {
    const texture = this.newTexture2D(pars);
    texture.setPixels(pixels);
    return texture;
  }

  /** Several addresses are one picture in halving sizes, the largest first; the rest are made from the last one. */
  textureFromUrl(url: string | string[], pars: TexturePars & Data2dPars = {}): Texture2D {
    const texture = this.newTexture2D(pars);
    texture.loaded = this.load(texture, [url].flat(), pars);
    return texture;
  }

  release(): void {
    for (const texture of this.textures) texture.release();
  }

  private async load(texture: Texture2D, urls: string[], pars: Data2dPars): Promise<boolean> {
    const parts: Pixels[] = [];
    for (const [index, url] of urls.entries()) {
      const pregenMips = index > 0 && index === urls.length - 1;
      const { pixels } = await new Data2d(url, { ...pars, pregenMips }).loadFromUrl(texture.signal);
      if (!pixels || pixels.sx !== (parts[0] ? parts[0].sx >> index : pixels.sx)) return false;
      parts.push(pixels);
    }
    texture.setPixels({ ...parts[0]!, levels: parts.flatMap(({ levels }) => levels) });
    if (texture.isReady) this.onLoaded();
    return texture.isReady;
  }
}
