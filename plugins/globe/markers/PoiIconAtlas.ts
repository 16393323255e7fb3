import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { drawSprites, type Rect, type SpriteLook } from '../engine/sprites';

const placeIcons = ['alert', 'station', 'fav', 'airport', 'webcam'];

/** Where the icon of a kind of favourite is in the atlas; routes have none. */
export function getPlaceIcon(type: string): Rect | undefined {
  const index = placeIcons.indexOf(type);
  return index < 0 ? undefined : [32 * index, 0, 32, 32];
}

/** The two ends of a label's plate, and a sliver of its middle. */
export const plateSprites = {
  left: [160, 0, 16, 32],
  middle: [176, 0, 0, 32],
  right: [176, 0, 16, 32],
} as const;
export const centreSprites = { low: [192, 0, 23, 32], high: [224, 0, 27, 32] } as const;

const signs: Record<string, CharSprite | undefined> = {
  '1': { source: [22, 33, 15, 26], advance: 14 },
  '-': { source: [220, 33, 16, 26], advance: 14 },
  '.': { source: [243, 33, 9, 26], advance: 7 },
  ',': { source: [1, 61, 9, 29], advance: 7 },
  '°': { source: [22, 61, 15, 26], advance: 13 },
};

interface CharSprite {
  /** None for a character that the atlas lacks. */
  source?: Rect;
  advance: number;
}

export const getCharSprite = (character: string): CharSprite =>
  signs[character] ??
  (/\d/.test(character) ? { source: [22 * Number(character), 33, 21, 26], advance: 20 } : { advance: 12 });

/** One picture with the icons of places and all that isolines are labelled with. It loads when it is first drawn. */
export class PoiIconAtlas {
  private texture: Texture2D | undefined;

  constructor(private readonly renderer: GlobeRenderer) {}

  draw(mesh: GlobeMesh, look: Omit<SpriteLook, 'texture' | 'rimFade'>): void {
    const { renderer } = this;
    const texture = (this.texture ??= renderer.texMan.textureFromUrl('/img/textures/pois-icons-v1.png', {
      filter: 'LLL',
    }));
    drawSprites(renderer, mesh, { ...look, texture, rimFade: [0.2, 0.45] });
  }

  release(): void {
    this.texture?.release();
  }
}
