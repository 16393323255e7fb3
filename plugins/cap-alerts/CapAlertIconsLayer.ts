import { rootScope } from '@kovraCore';
import { GridLayer, type TileCoords } from '@tessera';
import {
  capEventIcon,
  isInCapDisplayWindow,
  tileExtent,
  type CapAlertTile,
} from '../shared/hazards/cap-utils/index';

const tileSize = 256;
/** Farther out the glyphs would hide the areas. */
const leastZoom = 5;

/** One element for each pixel on which warnings have a point, with each kind of event once. */
export function createGlyphs({ features }: CapAlertTile): HTMLElement[] {
  const groups = new Map<string, { left: number; top: number; letters: Set<string> }>();
  for (const feature of features) {
    if (feature.type !== 1 || feature.tags.type === '-' || !isInCapDisplayWindow(feature.tags)) continue;
    for (const point of feature.geometry) {
      // What lies beyond the edge is the neighbour's.
      if (point.some((value) => value < 0 || value >= tileExtent)) continue;
      const [left, top] = [(point[0] * tileSize) / tileExtent, (point[1] * tileSize) / tileExtent];
      const key = `${Math.floor(left)}/${Math.floor(top)}`;
      const group = groups.get(key) ?? { left, top, letters: new Set() };
      group.letters.add(feature.tags.type);
      groups.set(key, group);
    }
  }
  return [...groups.values()].map(({ left, top, letters }) => {
    const element = document.createElement('span');
    element.className = 'glyph';
    element.style.cssText = `left: ${left}px; top: ${top}px`;
    element.textContent = [...letters].map(capEventIcon).join('');
    return element;
  });
}

/** The glyphs of the warnings, from tiles that another layer loads. */
export class CapAlertIconsLayer extends GridLayer<true> {
  constructor(private readonly getTile: (coords: TileCoords) => CapAlertTile | null) {
    const keepBuffer = rootScope.isMobileOrTablet ? 1 : 2;
    super({ tileSize, minZoom: leastZoom, maxZoom: 11, className: 'cap-layer', keepBuffer });
  }

  override _loadTileData(): true {
    return true;
  }

  override _createTileContents(element: HTMLElement, coords: TileCoords): void {
    const tile = this.getTile(coords);
    const isShown = tile && this.tesseraMap!.getZoom() >= leastZoom;
    element.setAttribute('aria-hidden', 'true');
    element.replaceChildren(...(isShown ? createGlyphs(tile) : []));
  }

  /** Writes the glyphs of one tile anew, in every copy of the world; without a tile those of all. */
  redraw(only?: CapAlertTile): void {
    for (const { element, coordinates } of this._gridTiles.values()) {
      if (!only || this.getTile(coordinates) === only) this._createTileContents(element, coordinates);
    }
  }
}
