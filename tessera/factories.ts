/*
 * Gives the classes function forms, so that callers write marker(position) instead of new
 * Marker(position). One generic helper makes them all, and a call does nothing beyond constructing
 * a fresh object. The star export in exports.ts passes these names on, so renaming a constant here
 * changes the public interface.
 */
import { GeoJSON } from './files/GeoJSON';
import { KML } from './files/KML';
import { GridLayer } from './layers/GridLayer';
import { LatLngBounds } from './geometry/LatLngBounds';
import { DivIcon } from './markers/DivIcon';
import { Icon } from './markers/Icon';
import { Marker } from './markers/Marker';
import { FeatureGroup } from './overlays/FeatureGroup';
import { ImageOverlay } from './overlays/ImageOverlay';
import { LayerGroup } from './overlays/LayerGroup';
import { Popup } from './overlays/Popup';
import { Tooltip } from './overlays/Tooltip';
import { TileLayer } from './layers/TileLayer';
import { CanvasRenderer } from './vectors/CanvasRenderer';
import { Circle } from './vectors/Circle';
import { CircleMarker } from './vectors/CircleMarker';
import { Polygon } from './vectors/Polygon';
import { Polyline } from './vectors/Polyline';
import { SVGRenderer } from './vectors/SVGRenderer';
import { ZoomControl } from './map/ZoomControl';

/**
 * The parameter list is inferred as a tuple from the constructor, so the function accepts the same
 * arguments and follows a changed constructor without edits here.
 */
function createFactory<Arguments extends unknown[], T>(Class: new (...args: Arguments) => T) {
  return (...args: Arguments): T => new Class(...args);
}

/**
 * These calls run while the module loads and read the class at once, so an import cycle that
 * reaches this point before a class is defined would fail.
 */
export const latLngBounds = createFactory(LatLngBounds);
export const tileLayer = createFactory(TileLayer);
export const gridLayer = createFactory(GridLayer);
export const zoom = createFactory(ZoomControl);
export const svg = createFactory(SVGRenderer);
export const canvas = createFactory(CanvasRenderer);
export const icon = createFactory(Icon);
export const divIcon = createFactory(DivIcon);
export const marker = createFactory(Marker);
export const layerGroup = createFactory(LayerGroup);
export const featureGroup = createFactory(FeatureGroup);
export const popup = createFactory(Popup);
export const tooltip = createFactory(Tooltip);
export const polyline = createFactory(Polyline);
export const polygon = createFactory(Polygon);
export const geoJSON = createFactory(GeoJSON);
export const kml = createFactory(KML);
export const circleMarker = createFactory(CircleMarker);
export const circle = createFactory(Circle);
export const imageOverlay = createFactory(ImageOverlay);
