import { Bounds } from '../geometry/Bounds';
import { DomUtil } from '../dom/DomUtil';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { NoMapError } from '../base/NoMapError';
import { PointTSR } from '../geometry/PointTSR';
import { TileCache } from '../tiles/TileCache';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { TesseraMap } from '../map/TesseraMap';
import type { TileCoords } from '../tiles/tileCoords';

export interface GridLayerOptions extends LayerOptions {
  /** Pixels; see `getTileSizeForZoomOffset`. */
  tileSize: number | PointTSR;
  /** Tiles of lower or higher levels are not loaded. */
  minZoom: number;
  maxZoom: number;
  className: string;
  /** Tiles loaded beyond the view on every side. */
  keepBuffer: number;
}

interface GridTile {
  element: HTMLElement;
  coordinates: TileCoords;
  data: unknown;
}

interface LevelTransform {
  translate: PointTSR;
  scale: number;
}

/**
 * Page elements on the tile grid, such as labels. Subclasses give the data and the contents of a tile. While the map
 * zooms, the tiles are gone, unless the map has `displayDuringZoom`.
 *
 * Fires `tileload` and `tileunload` with `tile` (the element) and `coords`.
 */
export class GridLayer<Data = unknown> extends FacadeLayer {
  static override defaultOptions: GridLayerOptions = {
    ...FacadeLayer.defaultOptions,
    tileSize: 256,
    minZoom: 0,
    maxZoom: 18,
    pane: 'tilePane',
    className: '',
    keepBuffer: 2,
  };

  declare options: GridLayerOptions;
  showBorders = false;
  _zooming = false;
  /** By the keys of the tiles, which tell the copy of the world. */
  _gridTiles = new Map<string, GridTile>();
  /** The tile size of whole zooms, a power of two. */
  _physicalTileSize: PointTSR;
  _contentScale = 1;
  _tileCache: TileCache<Data>;
  _container: HTMLElement | null = null;
  _level: { element: HTMLElement; origin: PointTSR; zoom: number; transform: LevelTransform } | null = null;

  /** The size at which a tile holds the content of a level that is coarser by the offset. */
  static getTileSizeForZoomOffset(offset: number): number {
    return 256 * 2 ** offset;
  }

  constructor(options?: Partial<GridLayerOptions> | null) {
    super({ ...GridLayer.defaultOptions, ...options });
    const physicalSize = 2 ** Math.floor(Math.log2(this.getTileSize().x));
    this._physicalTileSize = new PointTSR(physicalSize, physicalSize);
    this._tileCache = new TileCache<Data>((coords, signal) => {
      const { minZoom, maxZoom } = this.options;
      return coords.z < minZoom || coords.z > maxZoom ? null : this._loadTileData(coords, signal);
    });
    this._tileCache.on('tileloaded', () => this._update());
  }

  get container(): HTMLElement | null {
    return this._container;
  }

  get levelTransform(): LevelTransform | undefined {
    return this._level?.transform;
  }

  /** Gives null for a tile that has nothing to show. */
  _loadTileData(_coords: TileCoords, _signal: AbortSignal): Promise<Data | null> | Data | null {
    return null;
  }

  _createTileContents(element: HTMLElement, { x, y, z }: TileCoords, _data: Data): void {
    const { x: width, y: height } = this._physicalTileSize;
    element.textContent = `${z}/${x}/${y}`;
    element.style.cssText = `width: ${width}px; height: ${height}px; border: 1px solid white; color: red`;
    DomUtil.create('div', 'debug-tile-note', element).textContent = '_createTileContents is not implemented';
  }

  _onTileLoaded(coords: TileCoords, element: HTMLElement): void {
    this.fire('tileload', { tile: element, coords });
  }

  /** Loads and makes every tile anew. */
  reload(): this {
    this._removeAllTiles();
    if (this._level) this._update(true);
    return this;
  }

  override onAdd(map: TesseraMap): this {
    this._container ??= DomUtil.create('div', `tessera-layer tessera-grid-layer ${this.options.className}`);
    this.getPane()?.append(this._container);
    this._zooming = map._animatingZoom;
    this._updateLevels();
    this._update(true);
    return this;
  }

  override onRemove(_map?: TesseraMap): this {
    this._removeAllTiles();
    this._level?.element.remove();
    this._level = null;
    this._container?.remove();
    return this;
  }

  override getEvents(): FacadeListenerMap {
    return {
      zoomstart: this._onZoomStart,
      zoom: this._onZoom,
      zoomend: this._onZoomEnd,
      move: this._onMove,
    };
  }

  getTileSize(): PointTSR {
    const { tileSize } = this.options;
    return typeof tileSize === 'number' ? new PointTSR(tileSize, tileSize) : tileSize;
  }

  getTilePos({ x, y }: TileCoords): PointTSR {
    if (!this._level) throw new NoMapError('getTilePos');
    return new PointTSR(x, y).scaleBy(this._physicalTileSize).subtract(this._level.origin);
  }

  _update(force = false): void {
    const map = this._getMap();
    const zoom = this._getTileZoom();
    const { min, max } = map.getTileBounds(zoom);
    const keepBuffer = this.options.keepBuffer || 0;
    const lastRow = 2 ** zoom - 1;
    const toLoad = new Bounds(
      [min.x - keepBuffer, Math.max(0, min.y - keepBuffer)],
      [max.x + keepBuffer, Math.min(lastRow, max.y + keepBuffer)],
    );
    this._tileCache.update(toLoad, zoom, force);

    // Only tiles of this very level: an element of another one would have other dimensions.
    const toShow = this._tileCache.getOrderedTilePyramid({ min, max }, zoom, 0, 0);
    const keys = new Set(toShow.map(({ key }) => key));
    for (const [key, tile] of this._gridTiles) {
      if (!keys.has(key)) this._removeTile(key, tile);
    }
    for (const coords of toShow) {
      const data = this._tileCache.getData(coords);
      const shown = this._gridTiles.get(coords.key);
      if (data === null || data === false || shown?.data === data) continue;
      if (shown) this._removeTile(coords.key, shown);
      this._createTile(coords, data);
    }
  }

  /** Places the element of the tiles; they stand in the pixels of a whole zoom, from an origin near the view. */
  private _updateLevels(): void {
    const map = this._getMap();
    const mapZoom = map.getZoom();
    const mapOrigin = map.getPixelOrigin();
    const zoom = this._getTileZoom() + Math.log2(this._physicalTileSize.x / 256);
    const scale = 2 ** (mapZoom - zoom);
    // Tiles that stay are placed from the present origin.
    const keepsTiles = this._level?.zoom === zoom && this._gridTiles.size > 0;
    const origin = keepsTiles && this._level ? this._level.origin : mapOrigin.divideBy(scale).round();
    const translate = origin.multiplyBy(scale).subtract(mapOrigin).round();
    const element =
      this._level?.element ??
      DomUtil.create('div', 'tessera-tile-container tessera-zoom-animated', this._container);
    DomUtil.setTransform(element, translate, scale);
    this._contentScale = scale;
    this._level = { element, origin, zoom, transform: { translate, scale } };
  }

  private _getTileZoom(): number {
    // Halves round up, also when a logarithm misses them by its last digit.
    const zoom = this._getMap().getZoom() + Math.log2(256 / this.getTileSize().x) + 1e-9;
    return Math.max(0, Math.round(zoom));
  }

  private _createTile(coords: TileCoords & { key: string }, data: Data): void {
    const element = DomUtil.create('div');
    try {
      this._createTileContents(element, coords, data);
    } catch (error) {
      // This may run inside a frame of the engine, which would never draw another.
      console.error(`GridLayer: the tile ${coords.key} stays empty`, error);
    }
    DomUtil.addClass(element, 'tessera-tile tessera-tile-loaded grid-layer-tile');
    const { x, y } = this.getTilePos(coords);
    element.style.position = 'absolute';
    element.style.transform = `translate3d(${x}px, ${y}px, 0px)`;
    if (this.showBorders) {
      element.classList.add('debug-tile');
      DomUtil.create('div', 'debug-tile-coords', element).textContent = `${coords.z}/${coords.x}/${coords.y}`;
    }
    this._level?.element.append(element);
    this._gridTiles.set(coords.key, { element, coordinates: coords, data });
    this._onTileLoaded(coords, element);
  }

  private _removeTile(key: string, { element, coordinates }: GridTile): void {
    element.remove();
    this._gridTiles.delete(key);
    this.fire('tileunload', { tile: element, coords: coordinates });
  }

  private _removeAllTiles(): void {
    this._tileCache.deleteAllTiles();
    for (const [key, tile] of this._gridTiles) this._removeTile(key, tile);
  }

  private _onZoomStart(): void {
    this._zooming = true;
    if (this._getMap().displayDuringZoom) return;
    this._showLevel(false);
    this._removeAllTiles();
  }

  private _onZoom(): void {
    if (!this._getMap().displayDuringZoom) return;
    this._updateLevels();
    this._update();
  }

  private _onZoomEnd(): void {
    this._zooming = false;
    if (!this._getMap().displayDuringZoom) this._removeAllTiles();
    this._updateLevels();
    this._showLevel(true);
    this._update(true);
  }

  private _onMove(): void {
    if (!this._zooming) this._update();
  }

  private _showLevel(isShown: boolean): void {
    if (this._level) this._level.element.style.display = isShown ? '' : 'none';
  }

  private _getMap(): TesseraMap {
    const map = this.tesseraMap;
    if (!map) throw new NoMapError('GridLayer');
    return map;
  }
}
