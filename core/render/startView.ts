import type { LatLon } from '../foundation/StoreValues';
import { store } from '../foundation/store';

export interface StartPosition extends LatLon {
  zoom?: number;
  source?: string;
}

const defaultZoom = 5;
const fallbackZoom = 3;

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

/** The newest known position, or the middle of the device's time zone. */
function getLatestPosition(): StartPosition {
  const [latest] = [store.get('ipLocation'), store.get('gpsLocation')]
    .filter((location) => location !== null)
    .sort((a, b) => b.ts - a.ts);
  const lon = -new Date().getTimezoneOffset() / 4;
  return latest ?? { lat: 0, lon, zoom: fallbackZoom, source: 'fallback' };
}

/** Where the map starts: at the coordinates of the address, else where the user wants it or is. */
export function getStartView(shared: StartPosition | null): { position: StartPosition; zoom: number } {
  const position = shared ?? getStoredPosition() ?? getLatestPosition();
  const wantedZoom = shared ? null : store.get('startUpZoom');
  return { position, zoom: wantedZoom ?? position.zoom ?? defaultZoom };
}
