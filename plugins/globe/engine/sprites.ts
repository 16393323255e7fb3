import type { ReadonlyVec3 } from 'gl-matrix';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import { type GlobeMesh, MeshBuilder } from './GlobeMesh';
import type { GlobeRenderer } from './GlobeRenderer';
import { packComponent } from './GlobeUtils';
import fs from './sprite.frag.glsl?raw';
import vs from './sprite.vert.glsl?raw';

export type Rect = readonly [x: number, y: number, width: number, height: number];

/** A piece of a texture that stands at a point of the globe and keeps its size on the screen. */
export interface Sprite {
  point: ReadonlyVec3;
  /** Its lower left corner and size, in pixels from the point; y grows upwards. */
  box: Rect;
  /** Its upper left corner and size in the texture. */
  source: Rect;
  color: readonly number[];
  /** For `TURNED`: the direction on the globe in which it is read. */
  direction?: ReadonlyVec3;
  /** For `TEXTS`: the higher, the larger the globe must be for it to show. */
  rank?: number;
}

export interface SpriteLook {
  texture: Texture2D;
  /**
   * `TEXTS` stand on whole pixels and have the colours of a canvas, `TURNED` ones have the shape of its green channel.
   * Others are covered by red and shaded by green.
   */
  variant?: 'TEXTS' | 'TURNED';
  scale: number;
  alpha: number;
  /** Cosines to the viewer at which they are gone, and whole. */
  rimFade: readonly [number, number];
  rankFade?: number;
}

const shSprites = { name: 'shSprites', vs, fs };

/** Its meshes have no indices, so they hold any number of sprites. */
export class SpriteBuilder extends MeshBuilder {
  constructor() {
    super([
      ['aPos', 'short', 4],
      ['aCorner', 'short', 4],
      ['aColor', 'byte', 4],
      ['aDirection', 'byte', 4],
    ]);
  }

  addSprite({ point, box, source, color, direction = [0, 0, 0], rank = 0 }: Sprite): void {
    const position = Array.from(point, (component) => 16000 * component);
    const reading = Array.from(direction, packComponent);
    this.addQuad((x, y) => [
      ...position,
      rank,
      4 * (box[0] + x * box[2]),
      4 * (box[1] + y * box[3]),
      4 * (source[0] + x * source[2]),
      4 * (source[1] + (1 - y) * source[3]),
      ...color,
      ...reading,
    ]);
  }
}

export function drawSprites(renderer: GlobeRenderer, mesh: GlobeMesh, look: SpriteLook): void {
  const { texture, variant, alpha } = look;
  if (!texture.isReady || alpha < 0.01) return;
  const program = renderer
    .use(shSprites, variant === 'TEXTS' ? 'premultiplied' : 'normal', variant && [variant])
    ?.set({
      sTex: texture,
      uCanvasSize: renderer.size,
      uTextureSize: [texture.width, texture.height],
      uScale: look.scale,
      uAlpha: alpha,
      uRimFade: look.rimFade,
      uRankFade: look.rankFade ?? 0,
    });
  if (program) mesh.render(program);
}
