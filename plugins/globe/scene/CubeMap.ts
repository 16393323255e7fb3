import { servers } from '@kovraCore';
import type { Texture2D } from '../../shared/map/gl-lib/index';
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
  textures: Texture2D[];
  private readonly texturesFull: Texture2D[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isReleased = false;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly name: CubeMapName,
  ) {
    this.textures = faces.map((face) => this.loadFace(face, cubeMaps[name].lowLevel));
    void Promise.all(this.textures.map(({ loaded }) => loaded)).then(() => {
      if (this.isReleased) return;
      RenderQuality.cubeLoaded = true;
      this.timer = setTimeout(() => void this.loadFullSet(), hiLoadDelayMs);
    });
  }

  release(): void {
    this.isReleased = true;
    clearTimeout(this.timer);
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

  /** One face after the other, so that the weather does not wait. A face that fails keeps its coarse picture. */
  private async loadFullSet(): Promise<void> {
    const { renderer, texturesFull } = this;
    const { lowLevel, highLevel } = cubeMaps[this.name];
    const finestSeen = Math.round(Math.log2(largestScale * Math.max(...renderer.size)));
    const largestTexture = Math.log2(renderer.glo.maxTextureSize);
    const level = Math.min(highLevel + RenderQuality.psCubeMapQuality, finestSeen, largestTexture);
    if (level <= lowLevel) return;
    for (const face of faces) {
      const texture = this.loadFace(face, level);
      texturesFull.push(texture);
      await texture.loaded;
      if (this.isReleased) return;
    }
    this.textures = texturesFull.map((full, index) => {
      const low = this.textures[index]!;
      (full.isReady ? low : full).release();
      return full.isReady ? full : low;
    });
    renderer.requestFrame();
  }
}
