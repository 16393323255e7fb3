export {
  clearEngineStencil,
  createEngineTileMesh,
  getGpuContext,
  getTileGranularity,
  getTileProjection,
  isWebGL2,
  runOnGpu,
} from './engine';
export type { EngineMap, EngineTileMesh, GpuContext, TileProjection } from './engine';
export { LatLng, latLng } from './geometry/LatLng';
export { LatLngBounds } from './geometry/LatLngBounds';
export { Bounds } from './geometry/Bounds';
export { PointTSR } from './geometry/PointTSR';
export { Earth } from './geometry/CRS';
export { stamp, falseFn } from './base/stamp';
export { template } from './base/text';
export { DomEvent } from './dom/DomEvent';
export { DomUtil } from './dom/DomUtil';
export { FacadeLayer as Layer } from './base/FacadeLayer';
export { TesseraMap } from './map/TesseraMap';
export { TileQuadTree } from './tiles/TileQuadTree';
export { VisibilityTree } from './tiles/VisibilityTree';
export { TileCoverageState } from './tiles/TileCoverageState';
export { visibilityHash } from './tiles/visibilityHash';
export {
  getChildCoords,
  getCoordsKey,
  parseCoordsKey,
  tilesOverlap,
  wrappedCoords,
} from './tiles/tileCoords';
export { TileCache } from './tiles/TileCache';
export { ReferenceCountedCache } from './tiles/ReferenceCountedCache';
export { TileLayer } from './layers/TileLayer';
export { GridLayer } from './layers/GridLayer';
export { CanvasLayer } from './layers/CanvasLayer';
export { CanvasTileLayer } from './layers/CanvasTileLayer';
export * from './engineExports';
export { SVGRenderer } from './vectors/SVGRenderer';
export { CanvasRenderer } from './vectors/CanvasRenderer';
export { Path } from './vectors/Path';
export { Polyline } from './vectors/Polyline';
export { Polygon } from './vectors/Polygon';
export { CircleMarker } from './vectors/CircleMarker';
export { Circle } from './vectors/Circle';
export { LineUtil } from './vectors/LineUtil';
export { isLatLngArrayFlat, isLatLngArraySinglyNested } from './vectors/latLngLists';
export { Icon } from './markers/Icon';
export { DivIcon } from './markers/DivIcon';
export { Marker } from './markers/Marker';
export { Draggable } from './markers/Draggable';
export { LayerGroup } from './overlays/LayerGroup';
export { FeatureGroup } from './overlays/FeatureGroup';
export { DivOverlay } from './overlays/DivOverlay';
export { Popup } from './overlays/Popup';
export { Tooltip } from './overlays/Tooltip';
export { ImageOverlay } from './overlays/ImageOverlay';
export { RotatedImageOverlay } from './overlays/RotatedImageOverlay';
export { GeoJSON } from './files/GeoJSON';
export { parseLongGeoJSON } from './files/readGeoJSON';
export { KML } from './files/KML';
export { GPX } from './files/GPX';
export { mapCondensed, parseLongXML, parseXML } from './files/readXML';
export { LatLngGraticule } from './files/LatLngGraticule';
export * from './factories';
export type { FacadeEvent, FacadeListener, FacadePointerEvent } from './base/FacadeEvented';
export type { LatLngForm } from './geometry/LatLng';
export type { LatLngBoundsForm } from './geometry/LatLngBounds';
export type { BoundsForm } from './geometry/Bounds';
export type { PointForm } from './geometry/PointTSR';
export type { LatLngs, LatLngsForm } from './vectors/latLngLists';
export type { PathOptions } from './vectors/Path';
export type { PolylineOptions } from './vectors/Polyline';
export type { CircleMarkerOptions } from './vectors/CircleMarker';
export type { MarkerOptions } from './markers/Marker';
export type { IconOptions } from './markers/Icon';
export type { DivIconOptions } from './markers/DivIcon';
export type { PopupOptions } from './overlays/Popup';
export type { TooltipOptions } from './overlays/Tooltip';
export type { MapOptions } from './map/mapOptions';
export type { EngineZoom, FacadeZoom } from './geometry/zoomUnits';
export type { KeyedTileCoords, TileCoords, TileRectangle } from './tiles/tileCoords';
export type { CoveringOptions } from './tiles/VisibilityTree';
export type { TileAnswer, TileLoader } from './tiles/TileCache';
export type { AllocToken } from './tiles/ReferenceCountedCache';
export type { TileLayerOptions } from './layers/TileLayer';
export type { GridLayerOptions } from './layers/GridLayer';
export type { CanvasLayerOptions } from './layers/CanvasLayer';
