import { map as mapModule } from '@kovraCore';
import { CanvasTileLayer, type KeyedTileCoords, type TesseraMap } from '@tessera';
import {
  capSeverityColors,
  getCapAlertTile,
  isInCapDisplayWindow,
  tileExtent,
  type CapAlertTile,
} from '../shared/hazards/cap-utils/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { CapAlertIconsLayer } from './CapAlertIconsLayer';

const maxZoom = 11;
/** Farther out the areas have no outlines. */
const outlineZoom = 6;

/** The warned areas in the colours of their severities, with the glyphs of their events. */
export class CapAlertsTileLayer extends CanvasTileLayer<CapAlertTile> {
  private readonly icons = new CapAlertIconsLayer((coords) => this._tileCache.getData(coords));
  private updateTime = 0;
  private readonly refreshes = new NewestRun();
  private readonly failedKeys = new Set<string>();

  /** `onFailure` hears whether a tile is missing or out of date. */
  constructor(private readonly onFailure: (hasFailed: boolean) => void) {
    super(
      { minZoom: 2, maxZoom, bucketId: mapModule.layerOrder.MAIN },
      (coords, signal) => this.loadTile(coords, signal),
      (_coords, tile) => this.icons.redraw(tile),
    );
  }

  override onAdd(map: TesseraMap): this {
    this.icons.addTo(map);
    return super.onAdd(map);
  }

  override onRemove(map: TesseraMap): this {
    map.removeLayer(this.icons);
    this.refreshes.cancel();
    this._tileCache.dispose();
    return super.onRemove(map);
  }

  /** Areas and glyphs, as after a change of the display window. */
  override redraw(): this {
    this.icons.redraw();
    return super.redraw();
  }

  /** Asks for every tile again. Each stays on the map until its successor has come. */
  refresh(): void {
    this.updateTime = Date.now();
    const signal = this.refreshes.start();
    this.failedKeys.clear();
    this._tileCache.forEachTile(async (coords, tile) => {
      if (!tile) return this._tileCache.forceDeleteTile(coords);
      const successor = await this.loadTile(coords, signal);
      if (!successor) return;
      tile.features = successor.features;
      this.icons.redraw(tile);
      this._redraw();
    });
    const map = this._getMap('refresh');
    const zoom = Math.min(Math.round(map.getZoom()), maxZoom);
    this._tileCache.update(map.getTileBounds(zoom), zoom, true);
  }

  override _drawTile(
    context: CanvasRenderingContext2D,
    { features }: CapAlertTile,
    zoom: number,
    _z: number,
    left: number,
    top: number,
    width: number,
    height: number,
  ): void {
    for (const { type, geometry, tags } of features) {
      if (type === 1 || !isInCapDisplayWindow(tags)) continue;
      context.beginPath();
      for (const ring of geometry) {
        ring.forEach(([x, y], index) => {
          context[index ? 'lineTo' : 'moveTo'](
            left + (x / tileExtent) * width,
            top + (y / tileExtent) * height,
          );
        });
      }
      context.fillStyle = capSeverityColors(tags.severity).map;
      if (type === 3) context.fill('evenodd');
      if (zoom >= outlineZoom) context.stroke();
    }
  }

  private async loadTile(coords: KeyedTileCoords, signal: AbortSignal): Promise<CapAlertTile | null> {
    const tile = await getCapAlertTile(coords, this.updateTime, signal).catch(() => null);
    if (signal.aborted) return null;
    if (tile) this.failedKeys.delete(coords.key);
    else this.failedKeys.add(coords.key);
    this.onFailure(this.failedKeys.size > 0);
    return tile;
  }
}
