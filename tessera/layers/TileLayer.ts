import { clearTiles, getTileStore } from '../engine';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { NoMapError } from '../base/NoMapError';
import { PointTSR } from '../geometry/PointTSR';
import { stamp } from '../base/stamp';
import { zoomToEngine, type FacadeZoom } from '../geometry/zoomUnits';
import type { RasterTileSource } from 'maplibre-gl';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { TesseraMap } from '../map/TesseraMap';

export interface TileLayerOptions extends LayerOptions {
  /** Page pixels. */
  tileSize: number;
  minZoom: FacadeZoom;
  /** The layer is drawn below the next whole zoom. */
  maxZoom: FacadeZoom;
  opacity: number;
  /** The values of `{s}` in the address: the characters of a text, or a list. */
  subdomains: string | string[];
  /** The levels that the service offers, where they differ from the zooms at which the layer is drawn. */
  minNativeZoom: number | null;
  maxNativeZoom: number | null;
  layerId: string | null;
  /** Further paint properties of the engine's raster layer; they win over `opacity`. */
  paint: Record<string, unknown> | null;
  /** Null puts the layer above every numbered bucket. */
  layerBucketId: number | null;
}

/** Shows a raster tile service, which the engine loads and draws. Fires `load` when the first view is complete. */
export class TileLayer extends FacadeLayer {
  static override defaultOptions: TileLayerOptions = {
    ...FacadeLayer.defaultOptions,
    pane: null,
    tileSize: 256,
    minZoom: 0,
    maxZoom: 18,
    opacity: 1,
    subdomains: 'abc',
    minNativeZoom: null,
    maxNativeZoom: null,
    layerId: null,
    paint: null,
    layerBucketId: null,
  };

  declare options: TileLayerOptions;
  _url: string;
  private _visible = true;
  private _containingMap: TesseraMap | null = null;
  private readonly _sourceId = `_tessera_source_${stamp(this)}`;
  private readonly _layerId: string;

  /** The address holds `{z}`, `{x}`, `{y}` and, where the service has several servers, `{s}`. */
  constructor(url: string, options?: Partial<TileLayerOptions> | null) {
    super({ ...TileLayer.defaultOptions, ...options });
    if (this.options.pane) {
      console.warn("Tessera tile layers do not support the 'pane' option, since they are drawn using WebGL.");
    }
    this._url = url;
    this.options.minZoom = Math.min(this.options.minZoom, this.options.maxZoom);
    this._layerId = this.options.layerId ?? `_tessera_tile_layer_${stamp(this)}`;
  }

  /** The engine layer's id, once that layer exists. */
  get id(): string | undefined {
    return this.layer() && this._layerId;
  }

  get visible(): boolean {
    return this._visible;
  }

  set visible(visible: boolean) {
    this._visible = visible;
    if (this.layer()) {
      this._containingMap?.engineMap.setLayoutProperty(this._layerId, 'visibility', toVisibility(visible));
    }
  }

  override onAdd(map: TesseraMap): this {
    this._containingMap = map;
    map.whenReady(() => {
      if (this._containingMap === map && !this.layer()) this._createEngineLayer(map);
    });
    return this;
  }

  override onRemove(): this {
    const map = this._containingMap;
    if (!map) throw new NoMapError('TileLayer.onRemove');
    if (this.layer()) map.removeEngineOrderedLayer(this._layerId);
    if (this.source()) map.engineMap.removeSource(this._sourceId);
    this._containingMap = null;
    return this;
  }

  override getEvents(): FacadeListenerMap {
    return {};
  }

  setOpacity(opacity: number): this {
    this.options.opacity = opacity;
    if (this.layer()) {
      this._containingMap?.engineMap.setPaintProperty(this._layerId, 'raster-opacity', opacity);
    }
    return this;
  }

  setUrl(url: string): this {
    this._url = url;
    const map = this._containingMap;
    const source = this.source();
    if (map && source) {
      clearTiles(map.engineMap, this._sourceId);
      source.setTiles(this._getUrls());
    }
    return this;
  }

  /** Loads all tiles anew. */
  redraw(): this {
    const map = this._containingMap;
    if (map) {
      this.onRemove();
      this.onAdd(map);
    }
    return this;
  }

  isLoading(): boolean {
    return Boolean(this._containingMap && !this._containingMap.engineMap.loaded());
  }

  getTileSize(): PointTSR {
    return new PointTSR(this.options.tileSize, this.options.tileSize);
  }

  source(): RasterTileSource | undefined {
    return this._containingMap?.engineMap.getSource<RasterTileSource>(this._sourceId);
  }

  sourceCache() {
    return this._containingMap && getTileStore(this._containingMap.engineMap, this._sourceId);
  }

  layer() {
    return this._containingMap?.engineMap.getLayer(this._layerId);
  }

  private _getUrls(): string[] {
    const { subdomains } = this.options;
    if (!subdomains?.length || !this._url.includes('{s}')) return [this._url];
    return [...subdomains].map((subdomain) => this._url.replaceAll('{s}', subdomain));
  }

  private _createEngineLayer(map: TesseraMap): void {
    const { tileSize, minZoom, maxZoom, minNativeZoom, maxNativeZoom, opacity, paint } = this.options;
    map.engineMap.addSource(this._sourceId, {
      type: 'raster',
      tiles: this._getUrls(),
      // The level of a 256-pixel tile is the facade's zoom.
      minzoom: minNativeZoom ?? minZoom,
      maxzoom: maxNativeZoom ?? maxZoom,
      attribution: this.getAttribution() ?? '',
      tileSize: tileSize || 256,
    });
    map.addEngineOrderedLayerToBucket(
      {
        id: this._layerId,
        type: 'raster',
        source: this._sourceId,
        paint: { 'raster-opacity': opacity, ...paint },
        layout: { visibility: toVisibility(this._visible) },
        minzoom: Math.max(0, zoomToEngine(minZoom)),
        maxzoom: zoomToEngine(maxZoom + 0.999),
      },
      this.options.layerBucketId,
    );
    map.engineMap.once('idle', () => {
      if (this._containingMap === map) this.fire('load');
    });
  }
}

function toVisibility(visible: boolean): 'visible' | 'none' {
  return visible ? 'visible' : 'none';
}
