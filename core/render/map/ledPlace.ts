import type { LatLon } from '../../foundation/settings/StoreValues';
import { map } from './mapInstance';

export interface MapView extends LatLon {
  zoom: number;
}

interface LedPlace extends LatLon {
  /** Of the map that has arrived there; nothing while it is on its way. */
  view?: MapView;
}

let led: LedPlace | undefined;
let isCovered = (): boolean => false;

export function readView(): MapView {
  const { lat, lng: lon } = map.getCenter();
  return { lat, lon, zoom: map.getZoom() };
}

/** Whether the map still is where it was, to the pixel. */
export function isAtView({ lat, lon, zoom }: MapView): boolean {
  const now = readView();
  const shift = map.project([lat, lon], zoom).distanceTo(map.project([now.lat, now.lon], zoom));
  return shift < 1 && Math.abs(now.zoom - zoom) < 0.001;
}

/**
 * Comes once a screen leads the map to a place, or its user has moved the screen's own point there. Without a screen it
 * counts for nothing: then the map simply is where it was asked to be.
 */
export function noteLedPlace({ lat, lon }: LatLon): void {
  if (!isCovered()) return;
  const place: LedPlace = (led = { lat, lon });
  const arrive = () => (place.view = readView());
  if (map.engineMap.isMoving()) map.engineMap.once('moveend', arrive);
  else arrive();
}

/** The place to which a screen has led the map, unless that has been moved since. */
export function findLedPlace(): LatLon | undefined {
  return led && (!led.view || isAtView(led.view)) ? { lat: led.lat, lon: led.lon } : undefined;
}

export const forgetLedPlace = (): void => void (led = undefined);

/** For a page that has been loaded again, whose map is as it was left. */
export function restoreLedPlace(place: LatLon | undefined, view: MapView): void {
  led = place && { ...place, view };
}

/** `isMapCovered` tells whether a screen that covers a part of the map is open. */
export function init(isMapCovered: () => boolean): void {
  isCovered = isMapCovered;
}
