import type { FacadeLayer } from '../base/FacadeLayer';
import type { LatLngForm } from '../geometry/LatLng';
import type { LatLngBoundsForm } from '../geometry/LatLngBounds';
import type { FacadeZoom } from '../geometry/zoomUnits';

export interface MapOptions {
  layers: FacadeLayer | FacadeLayer[];
  /** Step of the zooms that `getBoundsZoom` gives; 0 for any zoom. */
  zoomSnap: number;
  zoomDelta: number;
  closePopupOnClick: boolean;
  /** Arrow keys pan and + and − zoom while the map has the focus. */
  keyboard: boolean;
  attributionControl: boolean;
  zoomControl: boolean;
  doubleClickZoom: boolean;
  scrollWheelZoom: boolean | { around: 'center' };
  dragging: boolean;
  touchZoom: boolean | { around: 'center' };
  center: LatLngForm | null;
  zoom: FacadeZoom | null;
  minZoom: FacadeZoom | null;
  maxZoom: FacadeZoom | null;
  /** Draws every path of the map that names no renderer itself. */
  renderer: FacadeLayer | null;
  preferCanvas: boolean;
  /** Keeps the contents of the panes visible while the map zooms. */
  displayDuringZoom: boolean;
  maxBounds: LatLngBoundsForm | null;
  /** The most device pixels for one page pixel that 2-D canvases use. */
  maxCanvasRatio: number | null;
  fadeDuration: number | null;
}

export const defaultMapOptions: MapOptions = {
  layers: [],
  zoomSnap: 1,
  zoomDelta: 1,
  closePopupOnClick: true,
  keyboard: true,
  attributionControl: true,
  zoomControl: true,
  doubleClickZoom: true,
  scrollWheelZoom: true,
  dragging: true,
  touchZoom: true,
  center: [0, 0],
  zoom: 0,
  minZoom: null,
  maxZoom: null,
  renderer: null,
  preferCanvas: false,
  displayDuringZoom: false,
  maxBounds: null,
  maxCanvasRatio: null,
  fadeDuration: null,
};
