import type { FacadeLayer } from '../base/FacadeLayer';
import type { LatLng, LatLngForm } from '../geometry/LatLng';
import type { TesseraMap } from '../map/TesseraMap';

/** What layers and the map need of popups and tooltips, whose classes stand above them. */
export interface Overlay extends FacadeLayer {
  _source: FacadeLayer | null | undefined;
  readonly containerId: string | undefined;
  /** Finds the place to open at; false when the source is on no map. */
  _prepareOpen(latlng?: LatLngForm | null): boolean;
  openOn(map?: TesseraMap | null): this;
  close(): this;
  toggle(layer?: FacadeLayer): this;
  isOpen(): boolean;
  getLatLng(): LatLng | undefined;
  setLatLng(latlng: LatLngForm): this;
  setContent(content: OverlayContent): this;
}

export type OverlayContent = string | HTMLElement | ((source: FacadeLayer) => string | HTMLElement);

export interface OverlayClass {
  new (options?: object | null, source?: FacadeLayer | null): Overlay;
}

export interface RendererClass {
  new (options?: { pane?: string }): FacadeLayer;
}
