import './attachClasses';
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
export { TileLayer } from './TileLayer';
export { GridLayer } from './GridLayer';
export { CanvasLayer } from './CanvasLayer';
export { CanvasTileLayer } from './CanvasTileLayer';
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
export { KML } from './files/KML';
export { GPX } from './files/GPX';
export { parseXML } from './files/readXML';
export { LatLngGraticule } from './files/LatLngGraticule';
export * from './factories';
export type { FacadeEvent, FacadeListener, FacadePointerEvent } from './FacadeEvented';
export type { LatLngForm } from './LatLng';
export type { LatLngBoundsForm } from './LatLngBounds';
export type { BoundsForm } from './Bounds';
export type { PointForm } from './PointTSR';
export type { LatLngs, LatLngsForm } from './vectors/latLngLists';
export type { PathOptions } from './vectors/Path';
export type { PolylineOptions } from './vectors/Polyline';
export type { CircleMarkerOptions } from './vectors/CircleMarker';
export type { MarkerOptions } from './markers/Marker';
export type { IconOptions } from './markers/Icon';
export type { DivIconOptions } from './markers/DivIcon';
export type { PopupOptions } from './overlays/Popup';
export type { TooltipOptions } from './overlays/Tooltip';
export type { MapOptions } from './mapOptions';
export type { EngineZoom, FacadeZoom } from './zoomUnits';
export type { KeyedTileCoords, TileCoords, TileRectangle } from './tileCoords';
export type { CoveringOptions } from './VisibilityTree';
export type { TileAnswer, TileLoader } from './TileCache';
export type { AllocToken } from './ReferenceCountedCache';
export type { TileLayerOptions } from './TileLayer';
export type { GridLayerOptions } from './GridLayer';
export type { CanvasLayerOptions } from './CanvasLayer';
