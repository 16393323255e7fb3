import { broadcast, rootScope, type LatLon } from '@kovraCore';

interface SharedFavourite extends LatLon {
  favType: 'fav' | 'airport' | 'station' | 'webcam' | 'route';
  title: string;
  cc?: string;
  icao?: string;
  stationId?: string;
  webcamId?: number | string;
  route?: string;
}

/** Opens the screen on which the user chooses a dashboard for it. */
export function offerFavourite(favourite: SharedFavourite): void {
  const payload = { ...favourite, type: 'fav', version: rootScope.version, pin2top: 0, pin2homepage: 0 };
  broadcast.emit('rqstOpen', 'dashboards', { mode: 'add_item', payload });
}
