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
export { TileQuadTree } from './TileQuadTree';
export { VisibilityTree } from './VisibilityTree';
export { TileCoverageState } from './TileCoverageState';
export { visibilityHash } from './visibilityHash';
export { getCoordsKey, parseCoordsKey, wrappedCoords } from './tileCoords';
export { TileCache } from './TileCache';
export { ReferenceCountedCache } from './ReferenceCountedCache';
export * from './engineExports';
export type { FacadeEvent, FacadeListener, FacadePointerEvent } from './FacadeEvented';
export type { LatLngForm } from './LatLng';
export type { LatLngBoundsForm } from './LatLngBounds';
export type { BoundsForm } from './Bounds';
export type { PointForm } from './PointTSR';
export type { MapOptions } from './mapOptions';
export type { EngineZoom, FacadeZoom } from './zoomUnits';
export type { KeyedTileCoords, TileCoords, TileRectangle } from './tileCoords';
export type { CoveringOptions } from './VisibilityTree';
export type { TileAnswer, TileLoader } from './TileCache';
export type { AllocToken } from './ReferenceCountedCache';
