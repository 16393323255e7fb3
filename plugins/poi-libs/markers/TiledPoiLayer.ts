import {
  cityLabels,
  errors,
  EventManager,
  http,
  lifetimes,
  picker,
  rootScope,
  utils,
  type PoiIdent,
  type TextKey,
} from '@kovraCore';
import { GridLayer, template, type TesseraMap, type TileCoords, wrappedCoords } from '@tessera';
import * as v from 'valibot';
import { PatientLoader } from '../base/PatientLoader';
import { hideNamesUnder } from './hideNamesUnder';
import { measureNames } from './measureNames';
import { placeMarkers } from './placeMarkers';

/** Columns of equal length, one row for each point. */
export interface PoiTile {
  /** Missing in a tile without points. */
  id?: (string | number)[];
  /** Place in the tile, in 1/256 of its side from the top left corner. */
  tileX: number[];
  tileY: number[];
}

export interface MarkerSource<Tile> {
  readonly ident: PoiIdent;
  readonly tileUrl: string;
  /** Those that a tile with points must have, beside their ids and places. */
  readonly columns: readonly (keyof Tile)[];
  /** For a type that reads inside its columns. */
  readonly shape?: v.GenericSchema<Tile | null>;
  /** Whether its markers make way for the names of the map; else they hide what they cover. */
  readonly avoidsNames: boolean;
  /** For how long what its markers tell may stand for the present, in ms. */
  readonly lastsMs: number;
  isDisplayed(tile: Tile, row: number): boolean;
  /** Of markers that would cover one another the one with the highest priority stays. */
  getPriority(tile: Tile, row: number): number;
  /** Gives a marker its look. */
  updateElement(marker: HTMLElement, tile: Tile, row: number): void;
}

/** The box around a point that belongs to it, in pixels; `left` and `top` of it lie before the point. */
export interface HitBox {
  width: number;
  height: number;
  left: number;
  top: number;
}

interface PlacedMarker {
  element: HTMLElement;
  row: number;
  left: number;
  top: number;
  /** Pixels on the screen that it stands lower than its point, to leave a name readable. */
  shift: number;
  priority: number;
  isShown: boolean;
}

const tileSize = 256;

/** The markers of a type, tile by tile. */
export class TiledPoiLayer<Tile extends PoiTile = PoiTile> extends GridLayer<Tile> {
  /** By the elements of the tiles. */
  private readonly markers = new Map<HTMLElement, PlacedMarker[]>();
  /** When each tile was asked for. */
  private readonly ages = new WeakMap<Tile, number>();
  private readonly events = new EventManager();
  private readonly loader: PatientLoader;
  private arrangement = 0;

  constructor(protected readonly source: MarkerSource<Tile>) {
    super({
      minZoom: 4,
      pane: 'markerPane',
      className: `kovra-pois pois-${source.ident}`,
      keepBuffer: rootScope.isMobileOrTablet ? 1 : 2,
      tileSize: GridLayer.getTileSizeForZoomOffset(0.5),
    });
    this.loader = new PatientLoader(rootScope.pois[source.ident].title as TextKey);
    this.on('tileunload', (event) => {
      this.markers.delete((event as unknown as { tile: HTMLElement }).tile);
    });
  }

  override onAdd(map: TesseraMap): this {
    this.options.maxZoom = map.getMaxZoom() + 1;
    this.events.addEngineListener(cityLabels.cityLabels, 'labelsArranged', () => this.arrange());
    return super.onAdd(map);
  }

  override onRemove(map?: TesseraMap): this {
    this.events.removeListeners();
    cancelAnimationFrame(this.arrangement);
    hideNamesUnder([]);
    return super.onRemove(map);
  }

  /** When the oldest tile on the map was asked for. */
  get oldestAt(): number {
    return Math.min(...[...this._gridTiles.values()].map(({ coordinates }) => this.getAge(coordinates)));
  }

  /** Asks for what has grown old. It stays on the map meanwhile, pale once it is older than its reports last. */
  renew(): void {
    this._tileCache.renew((tile) => Date.now() - this.ages.get(tile)! >= lifetimes.observation);
    for (const { element, coordinates } of this._gridTiles.values()) {
      const isPale = Date.now() - this.getAge(coordinates) >= this.source.lastsMs;
      element.classList.toggle('outdated', isPale);
    }
  }

  override async _loadTileData(coords: TileCoords, signal: AbortSignal): Promise<Tile | null> {
    const askedAt = Date.now();
    try {
      const url = template(this.source.tileUrl, coords);
      const columns = ['id', 'tileX', 'tileY', ...this.source.columns] as const;
      const hasColumns = v.custom<Tile | null>((answer) => {
        const tile = answer as Tile | null;
        const ids = tile?.id ?? [];
        return Array.isArray(ids) && (!ids.length || columns.every((name) => Array.isArray(tile![name])));
      });
      const shape = v.pipe(hasColumns, this.source.shape ?? v.any());
      const ask = () => http.get(url, { abortSignal: signal, shape });
      const { data } = await this.loader.load(ask, signal, this._tileCache.getData(coords) !== null);
      // Nothing is an answer too, and takes the place of what was there.
      const tile = data || ({} as Tile);
      this.ages.set(tile, askedAt);
      return tile;
    } catch (error) {
      if (!signal.aborted) errors.logError('TiledPoiLayer', 'Error creating poi-tile', error);
      return null;
    }
  }

  override _createTileContents(element: HTMLElement, coords: TileCoords, tile: Tile): void {
    const { x, y, z } = wrappedCoords(coords);
    const markers: PlacedMarker[] = [];
    tile.id?.forEach((id, row) => {
      if (!this.source.isDisplayed(tile, row)) return;
      const left = tile.tileX[row]!;
      const top = tile.tileY[row]!;
      const marker = document.createElement('div');
      marker.className = 'tessera-gridlayer-feature poi-point';
      marker.dataset.id = String(id);
      marker.dataset.lat = String(utils.unitYToLatDeg((y + top / tileSize) / 2 ** z));
      marker.dataset.lon = String(utils.unitXToLonDeg((x + left / tileSize) / 2 ** z));
      marker.dataset.poi = this.source.ident;
      marker.style.left = `${left}px`;
      marker.style.top = `${top}px`;
      marker.style.transform = `translate(-50%, -50%) scale(${1 / this._contentScale})`;
      this.source.updateElement(marker, tile, row);
      const priority = this.source.getPriority(tile, row);
      markers.push({ element: marker, row, left, top, priority, shift: 0, isShown: true });
    });
    element.append(...markers.map((marker) => marker.element));
    this.markers.set(element, markers);
    this.arrangeSoon();
  }

  /** The first marker whose box holds a place of the map's container. */
  searchTilesForXY(x: number, y: number, { width, height, left, top }: HitBox): HTMLElement | null {
    const level = this.levelTransform;
    if (!level || !this.tesseraMap) return null;
    const layerPoint = this.tesseraMap.containerPointToLayerPoint([x, y]);
    const place = layerPoint.subtract(level.translate).divideBy(level.scale);
    for (const { element, coordinates } of this._gridTiles.values()) {
      const inTile = place.subtract(this.getTilePos(coordinates));
      if (inTile.x <= 0 || inTile.x >= tileSize || inTile.y <= 0 || inTile.y >= tileSize) continue;
      const hit = this.markers.get(element)?.find((marker) => {
        const inBoxX = inTile.x - marker.left + left;
        const inBoxY = inTile.y - marker.top - marker.shift / level.scale + top;
        return marker.isShown && inBoxX > 0 && inBoxX < width && inBoxY > 0 && inBoxY < height;
      });
      if (hit) return hit.element;
    }
    return null;
  }

  /** Gives every shown marker its look anew. */
  updateTiles(): void {
    for (const { element, coordinates } of this._gridTiles.values()) {
      const tile = this._tileCache.getData(coordinates);
      if (!tile) continue;
      for (const marker of this.markers.get(element) ?? []) {
        this.source.updateElement(marker.element, tile, marker.row);
      }
    }
  }

  private getAge(coords: TileCoords): number {
    const tile = this._tileCache.getData(coords);
    return (tile && this.ages.get(tile)) ?? Infinity;
  }

  /** Once for all tiles that come in a frame. */
  private arrangeSoon(): void {
    cancelAnimationFrame(this.arrangement);
    this.arrangement = requestAnimationFrame(() => this.arrange());
  }

  /** Keeps markers off each other and off the names of the map. */
  private arrange(): void {
    cancelAnimationFrame(this.arrangement);
    const scale = this.levelTransform?.scale;
    if (!scale) return;
    const markers = [...this.markers.values()].flat().sort((a, b) => b.priority - a.priority);
    const boxes = markers.map(({ element, shift }) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      return { left, right, top: top - shift, bottom: bottom - shift };
    });
    const { avoidsNames } = this.source;
    const shifts = placeMarkers(boxes, avoidsNames ? measureNames() : []);
    hideNamesUnder(avoidsNames ? [] : boxes.filter((_, i) => shifts[i] !== null));
    markers.forEach((marker, i) => {
      const shift = shifts[i]!;
      const isShown = shift !== null;
      if (marker.isShown !== isShown) marker.element.classList.toggle('covered', !isShown);
      if (marker.shift !== (shift ?? 0)) marker.element.style.marginTop = `${(shift ?? 0) / scale}px`;
      marker.isShown = isShown;
      marker.shift = shift ?? 0;
    });
    picker.emitter.emit('poisChanged');
  }
}
