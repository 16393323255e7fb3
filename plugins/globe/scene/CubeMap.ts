import { servers, utils } from '@kovraCore';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import { followLoads } from '../engine/followLoads';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { RenderQuality } from '../engine/RenderQuality';
import { cubeFaces } from './GlobeModel';

/** A face of level n is 2ⁿ pixels wide. */
const cubeMaps = {
  darkmap: { folder: 'darkmap', lowLevel: 10, highLevel: 12, suffix: 'jpg', type: 'R' },
  grayland: { folder: 'grayland', lowLevel: 9, highLevel: 11, suffix: 'png', type: 'R' },
  sat: { folder: 'sat', lowLevel: 10, highLevel: 12, suffix: 'jpg', type: 'img' },
  vavudi: { folder: 'outdoor', lowLevel: 10, highLevel: 12, suffix: 'jpg', type: 'img' },
} as const;
export type CubeMapName = keyof typeof cubeMaps;

const hiLoadDelayMs = 1000;
/** The largest globe that cube maps are drawn on, as a share of the canvas. */
const largestScale = 1.75;
const faces = Object.keys(cubeFaces);

/** A map of the Earth on six faces: coarse ones at once, fine ones a little later. */
export class CubeMap {
  /** In the order of `cubeFaces`. */
  readonly textures: Texture2D[];
  private readonly texturesFull: Texture2D[] = [];
  private readonly life = new AbortController();

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly name: CubeMapName,
  ) {
    this.textures = faces.map((face) => this.loadFace(face, cubeMaps[name].lowLevel));
    void this.loadFullSet();
  }

  release(): void {
    this.life.abort();
    for (const texture of [...this.textures, ...this.texturesFull]) texture.release();
  }

  /** From this level down to the low one. */
  private loadFace(face: string, finestLevel: number): Texture2D {
    const { folder, lowLevel, suffix, type } = cubeMaps[this.name];
    const urls = Array.from({ length: finestLevel - lowLevel + 1 }, (_, index) => {
      const level = String(finestLevel - index).padStart(2, '0');
      return `${servers.webSite}/img/cube/v1/${folder}/p${level}_${face}.${suffix}`;
    });
    return this.renderer.texMan.textureFromUrl(urls, { type, filter: 'LLN' });
  }

  /** Until all of them are there, or the rest is late. */
  private waitFor(textures: Texture2D[]): Promise<void> {
    const loads = textures.map(({ loaded }) => loaded);
    return new Promise((resolve) => followLoads(loads, this.life.signal, resolve));
  }

  /** One face after the other, so that the weather does not wait. A face that is late keeps its coarse picture until then. */
  private async loadFullSet(): Promise<void> {
    const { renderer, textures, texturesFull, life } = this;
    await this.waitFor(textures);
    RenderQuality.cubeLoaded = true;
    await utils.wait(hiLoadDelayMs);
    if (life.signal.aborted) return;
    const { lowLevel, highLevel } = cubeMaps[this.name];
    const finestSeen = Math.round(Math.log2(largestScale * Math.max(...renderer.size)));
    const largestTexture = Math.log2(renderer.glo.maxTextureSize);
    const level = Math.min(highLevel + RenderQuality.psCubeMapQuality, finestSeen, largestTexture);
    if (level <= lowLevel) return;
    for (const face of faces) {
      const texture = this.loadFace(face, level);
      texturesFull.push(texture);
      await this.waitFor([texture]);
    }
    for (const [index, full] of texturesFull.entries()) {
      void full.loaded.then((isReady) => {
        if (!isReady) return;
        textures[index]!.release();
        textures[index] = full;
        renderer.requestFrame();
      });
    }
  }
}
