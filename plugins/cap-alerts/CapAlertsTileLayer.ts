import { baseMap, lifetimes, map as mapModule } from '@kovraCore';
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

const { grayMapZoomEnd: maxTileZoom } = baseMap;
/** From here on the base map hides what lies below it, and the areas let it shine through. */
const streetZoom = maxTileZoom + 0.5;
const opacityOnStreets = 0.4;
/** Farther out the areas have no outlines. */
const outlineZoom = 6;
const ident = 'capAlerts';

export interface WarningTilesState {
  /** A tile of the view is missing or out of date. */
  hasFailed: boolean;
  isAsking: boolean;
}

/** The warned areas in the colours of their severities, with the glyphs of their events. */
export class CapAlertsTileLayer extends CanvasTileLayer<CapAlertTile> {
  /** When all tiles were asked for again; 0 before. */
  updateTime = 0;
  private readonly icons = new CapAlertIconsLayer((coords) => this._tileCache.getData(coords));
  private readonly refreshes = new NewestRun();
  private isRefreshing = false;
  /** No tile on the map is older. */
  private freshSince = Date.now();
  /** Loads for which the map shows that it loads. */
  private awaitedCount = 0;
  /** Tiles whose latest load has failed, or not brought all warnings; also those being tried again, and those that the map has left. */
  private readonly failedKeys = new Set<string>();

  constructor(private readonly onState: (state: WarningTilesState) => void) {
    super(
      { minZoom: 2, maxTileZoom, maxZoom: Infinity, bucketId: mapModule.layerOrder.MAIN },
      (coords, signal) => this.showLoading(this.loadTile(coords, signal)),
      (_coords, tile) => this.icons.redraw(tile),
    );
  }

  override onAdd(map: TesseraMap): this {
    this.icons.addTo(map);
    baseMap.layStreetsBelow(ident, mapModule.layerOrder.LANDSEA_MASK_COLORED);
    return super.onAdd(map);
  }

  override onRemove(map: TesseraMap): this {
    map.removeLayer(this.icons);
    this.refreshes.cancel();
    mapModule.setTileLayerLoader(ident, false);
    baseMap.layStreetsBelow(ident, null);
    return super.onRemove(map);
  }

  override getOpacity(): number {
    return this._getMap('render').getZoom() < streetZoom ? 1 : opacityOnStreets;
  }

  /** Areas and glyphs, as after a change of the display window. */
  override redraw(): this {
    this.icons.redraw();
    return super.redraw();
  }

  /** Asks for every tile again. Each stays on the map until its successor has come. */
  async refresh(): Promise<void> {
    const now = Date.now();
    // Another one would only hold up a slow line. One that has slept with the device is given up.
    if (this.isRefreshing && now - this.updateTime < lifetimes.warnings) return;
    this.isRefreshing = true;
    this.updateTime = now;
    const signal = this.refreshes.start();
    const renewals: Promise<boolean>[] = [];
    this._tileCache.forEachTile((coords, tile) => {
      if (tile) renewals.push(this.renewTile(coords, tile, signal));
      else this._tileCache.forceDeleteTile(coords);
    });
    const map = this._getMap('refresh');
    const zoom = Math.min(Math.round(map.getZoom()), maxTileZoom);
    this._tileCache.update(map.getTileBounds(zoom), zoom, true);

    const renewal = Promise.all(renewals);
    this.tell();
    const areRenewed = await (now - this.freshSince < lifetimes.warnings
      ? renewal
      : this.showLoading(renewal));
    if (signal.aborted) return;
    this.isRefreshing = false;
    if (!areRenewed.includes(false)) this.freshSince = now;
    this.tell();
  }

  override async _draw(zoom: number, signal: AbortSignal): Promise<void> {
    await super._draw(zoom, signal);
    // The view may have left what has failed.
    this.tell();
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
    if (tile?.isWhole) this.failedKeys.delete(coords.key);
    else this.failedKeys.add(coords.key);
    return tile;
  }

  private async renewTile(coords: KeyedTileCoords, tile: CapAlertTile, signal: AbortSignal) {
    const successor = await this.loadTile(coords, signal);
    if (!successor) return false;
    tile.features = successor.features;
    this.icons.redraw(tile);
    this._redraw();
    return true;
  }

  private async showLoading<Value>(load: Promise<Value>): Promise<Value> {
    this.awaitedCount++;
    this.tell();
    try {
      return await load;
    } finally {
      this.awaitedCount--;
      this.tell();
    }
  }

  private tell(): void {
    if (!this.tesseraMap) return;
    const isAsking = this.isRefreshing || this.awaitedCount > 0;
    const inView = this._tileCache.visibilityTree?.desiredTilesCanonical ?? [];
    const hasFailed = inView.some(({ key }) => this.failedKeys.has(key));
    mapModule.setTileLayerLoader(ident, this.awaitedCount > 0);
    this.onState({ hasFailed, isAsking });
  }
}
