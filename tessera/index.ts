export {
  clearEngineStencil,
  createEngineTileMesh,
  getGpuContext,
  getTileGranularity,
  getTileProjection,
  runOnGpu,
} from './engine';
export type { EngineMap, EngineTileMesh, GpuContext, TileProjection } from './engine';
export { LatLng, latLng } from './LatLng';
export { LatLngBounds } from './LatLngBounds';
export { Bounds } from './Bounds';
export { PointTSR } from './PointTSR';
export { Earth } from './CRS';
export { stamp, falseFn } from './stamp';
export { template } from './text';
export { DomEvent } from './DomEvent';
export { DomUtil } from './DomUtil';
export { FacadeLayer as Layer } from './FacadeLayer';
export { TesseraMap } from './TesseraMap';
export {
  addProtocol,
  removeProtocol,
  MercatorCoordinate,
  LngLat,
  LngLatBounds as EngineBounds,
  Point,
  createTileMesh,
} from 'maplibre-gl';
export type { FacadeEvent, FacadeListener, FacadePointerEvent } from './FacadeEvented';
export type { LatLngForm } from './LatLng';
export type { LatLngBoundsForm } from './LatLngBounds';
export type { BoundsForm } from './Bounds';
export type { PointForm } from './PointTSR';
export type { MapOptions } from './mapOptions';
export type { EngineZoom, FacadeZoom } from './zoomUnits';
