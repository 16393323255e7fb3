import { LngLat, LngLatBounds } from 'maplibre-gl';
import { latLng, type LatLngForm } from './LatLng';
import { toLatLngBounds, type LatLngBoundsForm } from './LatLngBounds';

/** The engine refuses latitudes beyond the poles, so they end there. */
export function toEngineCoordinate(place: LatLngForm): LngLat {
  const { lat, lng } = latLng(place);
  return new LngLat(lng, Math.max(-90, Math.min(90, lat)));
}

export function toEngineBounds(bounds: LatLngBoundsForm): LngLatBounds {
  const box = toLatLngBounds(bounds);
  return new LngLatBounds(toEngineCoordinate(box.getSouthWest()), toEngineCoordinate(box.getNorthEast()));
}
