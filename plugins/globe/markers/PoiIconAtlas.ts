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
