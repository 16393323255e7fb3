/*
 * Chooses the map's first centre and zoom: shared coordinates win over the place that the start
 * setting names, and that over the latest known position.
 */
import { getMyLatestPos } from '../../foundation/host/geolocation';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { store } from '../../foundation/settings/store';

export interface StartPosition extends LatLon {
  zoom?: number;
  source?: string;
}

export const defaultZoom = 5;

function getStoredPosition(): StartPosition | null {
  switch (store.get('startUp')) {
    case 'last':
      return store.get('startUpLastPosition');
    case 'location':
      return store.get('homeLocation');
    case 'ip':
      return store.get('ipLocation');
    case 'gps':
      return store.get('gpsLocation');
    default:
      return null;
  }
}

/** Where the map starts: at the coordinates of the address, else where the user wants it or is. */
export function getStartView(shared: StartPosition | null): { position: StartPosition; zoom: number } {
  const position = shared ?? getStoredPosition() ?? getMyLatestPos();
  // Shared coordinates bypass the user's own zoom: without a zoom of their own they open at 5,
  // even if startUpZoom is 8.
  const wantedZoom = shared ? null : store.get('startUpZoom');
  return { position, zoom: wantedZoom ?? position.zoom ?? defaultZoom };
}
