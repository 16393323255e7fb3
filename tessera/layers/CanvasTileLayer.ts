import { CanvasLayer, type CanvasLayerOptions } from './CanvasLayer';
import { TileCache, type TileLoader } from '../tiles/TileCache';
import type { Bounds } from '../geometry/Bounds';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { TesseraMap } from '../map/TesseraMap';
import type { FacadeZoom } from '../geometry/zoomUnits';
import type { KeyedTileCoords } from '../tiles/tileCoords';

const moveUpdateMs = 200;
/** Ancestors of any level stand in for a missing tile, and tiles up to two levels finer. */
const parentLevels = 999;
const childLevels = 2;

export interface CanvasTileLayerOptions extends CanvasLayerOptions {
  /** The last level that has tiles, if the layer is drawn beyond it: they are stretched there. */
  maxTileZoom?: FacadeZoom;
}

/** A canvas layer that is put together from tiles. */
export class CanvasTileLayer<Tile = unknown> extends CanvasLayer {
  declare options: CanvasTileLayerOptions;
  _tileCache: TileCache<Tile>;
  private _lastMovementTileUpdateTime = Date.now();
  private _drawing: Promise<void> = Promise.resolve();

  constructor(
    options: Partial<CanvasTileLayerOptions> | null | undefined,
    loadTile: TileLoader<Tile>,
    onTileLoaded?: (coords: KeyedTileCoords, tile: Tile) => void,
  ) {
    super(options);
    this._tileCache = new TileCache<Tile>((coords, signal) => {
      const isThere = coords.z >= this.options.minZoom && coords.z <= this._lastTileZoom;
      return isThere ? loadTile(coords, signal) : null;
    });
    this._tileCache.on('tileloaded', ({ coords, tile }) => {
      onTileLoaded?.(coords as KeyedTileCoords, tile as Tile);
      if (!this.tesseraMap?.draggingMoving) this._redraw();
    });
  }

  /**
   * Draws a tile into the rectangle, in canvas pixels. `zoom` is that of the drawing; the tile's own level `z`
   * differs where it stands in for another.
   */
  _drawTile(
    _context: CanvasRenderingContext2D,
    _tile: Tile,
    _zoom: number,
    _z: number,
    _x: number,
    _y: number,
    _width: number,
    _height: number,
    _signal: AbortSignal,
  ): Promise<void> | void {}

  redraw(): this {
    this._redraw();
    return this;
  }

  override onRemove(map: TesseraMap): this {
    this._tileCache.deleteAllTiles();
    return super.onRemove(map);
  }

  override getEvents(): FacadeListenerMap {
    return { move: this._updateTilesWhileMoving };
  }

  override _draw(zoom: number, signal: AbortSignal): Promise<void> {
    // A drawing that was aborted has to leave the canvas before the next may change its state.
    this._drawing = this._drawing.then(() => (signal.aborted ? undefined : this._drawTiles(zoom, signal)));
    return this._drawing;
  }

  private async _drawTiles(zoom: number, signal: AbortSignal): Promise<void> {
    const map = this._getMap('draw');
    const bounds = this._updateTiles(map, zoom);
    const tileZoom = this._getTileZoom(zoom);
    const context = this._canvas.getContext('2d');
    if (!context) throw new Error('Failed to create 2D canvas context for CanvasLayer.');
    const { width, height } = this._canvas;
    const view = map.getMercatorBounds();
    const scale = width / view.getSize().x;
    // Whole pixels, so that neighbouring tiles share their edges.
    const toCanvas = (x: number, y: number) => [
      Math.round((x - view.min.x) * scale),
      Math.round((y - view.min.y) * scale),
    ];

    context.save();
    context.globalCompositeOperation = 'source-over';
    context.clearRect(0, 0, width, height);
    context.strokeStyle = 'grey';
    context.lineWidth = zoom > 6 ? 1 : 0.5;
    for (const coords of this._tileCache.getOrderedTilePyramid(bounds, tileZoom, parentLevels, childLevels)) {
      if (signal.aborted) break;
      const tile = this._tileCache.getData(coords);
      const size = 2 ** coords.z;
      const [left, top] = toCanvas(coords.x / size, coords.y / size) as [number, number];
      const [right, bottom] = toCanvas((coords.x + 1) / size, (coords.y + 1) / size) as [number, number];
      const [clipLeft, clipTop] = [Math.max(left, 0), Math.max(top, 0)];
      const clipWidth = Math.min(right, width) - clipLeft;
      const clipHeight = Math.min(bottom, height) - clipTop;
      if (tile === null || clipWidth <= 0 || clipHeight <= 0) continue;
      context.save();
      context.beginPath();
      context.rect(clipLeft, clipTop, clipWidth, clipHeight);
      context.clip();
      // A finer tile replaces what a coarser one has drawn here.
      context.clearRect(clipLeft, clipTop, clipWidth, clipHeight);
      try {
        const drawing = this._drawTile(
          ...([context, tile, zoom, coords.z, left, top, right - left, bottom - top, signal] as const),
        );
        if (drawing) await drawing;
      } catch {
        context.clearRect(clipLeft, clipTop, clipWidth, clipHeight);
      }
      context.restore();
    }
    context.restore();
  }

  private get _lastTileZoom(): FacadeZoom {
    return this.options.maxTileZoom ?? this.options.maxZoom;
  }

  /** Between the last level that has tiles and the zoom that hides the layer, that level's tiles are stretched. */
  private _getTileZoom(zoom: number): number {
    return Math.min(zoom, this._lastTileZoom);
  }

  private _updateTiles(map: TesseraMap, zoom: number): Bounds {
    const tileZoom = this._getTileZoom(zoom);
    const bounds = map.getTileBounds(tileZoom);
    this._tileCache.update(bounds, tileZoom);
    return bounds;
  }

  private _updateTilesWhileMoving(): void {
    const now = Date.now();
    if (now - this._lastMovementTileUpdateTime < moveUpdateMs) return;
    this._lastMovementTileUpdateTime = now;
    const map = this._getMap('move');
    this._updateTiles(map, Math.round(map.getZoom()));
  }
}
