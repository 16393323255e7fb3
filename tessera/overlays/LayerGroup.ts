import { FacadeLayer } from '../base/FacadeLayer';
import { stamp } from '../base/stamp';
import { describeGroup, type Precision } from '../files/writeGeoJSON';
import type { TesseraMap } from '../map/TesseraMap';
import type { GeoJSON } from 'geojson';

/** Layers that are added to a map and removed from it together. Each of them is on the map itself. */
export class LayerGroup extends FacadeLayer {
  /** By stamp, and so visited in the order in which the layers first came to the facade. */
  _layers: Record<number, FacadeLayer> = {};

  constructor(layers?: readonly FacadeLayer[] | null, options?: object | null) {
    super(options);
    for (const layer of layers ?? []) this.addLayer(layer);
  }

  /** The engine's map while the group is on one. */
  get engineMap(): TesseraMap['engineMap'] | undefined {
    return this.tesseraMap?.engineMap;
  }

  override onAdd(map: TesseraMap): void {
    this.eachLayer((layer) => map.addLayer(layer));
  }

  override onRemove(map: TesseraMap): void {
    this.eachLayer((layer) => map.removeLayer(layer));
  }

  addLayer(layer: FacadeLayer): this {
    this._layers[stamp(layer)] = layer;
    this.tesseraMap?.addLayer(layer);
    return this;
  }

  removeLayer(layerOrId: FacadeLayer | number): this {
    const layer = this.findLayer(layerOrId);
    if (layer) {
      this.tesseraMap?.removeLayer(layer);
      delete this._layers[stamp(layer)];
    }
    return this;
  }

  hasLayer(layerOrId: FacadeLayer | number): boolean {
    return Boolean(this.findLayer(layerOrId));
  }

  clearLayers(): this {
    return this.eachLayer((layer) => this.removeLayer(layer));
  }

  getLayer(id: number): FacadeLayer | undefined {
    return this._layers[id];
  }

  getLayers(): FacadeLayer[] {
    return Object.values(this._layers);
  }

  getLayerId(layer: FacadeLayer): number {
    return stamp(layer);
  }

  eachLayer(callback: (layer: FacadeLayer) => void, context?: unknown): this {
    for (const layer of this.getLayers()) callback.call(context, layer);
    return this;
  }

  /** Calls the method on every member that has it. */
  invoke(method: string, ...args: unknown[]): this {
    return this.eachLayer((layer) => {
      const call = (layer as unknown as Record<string, unknown>)[method];
      if (typeof call === 'function') call.apply(layer, args);
    });
  }

  setZIndex(zIndex: number): this {
    return this.invoke('setZIndex', zIndex);
  }

  override toGeoJSON(precision?: Precision): GeoJSON {
    return describeGroup(this, precision);
  }

  override _addTooltipFocusListeners(owner: FacadeLayer): void {
    this.eachLayer((layer) => layer._addTooltipFocusListeners(owner));
  }

  override _setAriaDescribedByTooltipLayer(owner: FacadeLayer): void {
    this.eachLayer((layer) => layer._setAriaDescribedByTooltipLayer(owner));
  }

  private findLayer(layerOrId: FacadeLayer | number): FacadeLayer | undefined {
    return this._layers[typeof layerOrId === 'number' ? layerOrId : stamp(layerOrId)];
  }
}
