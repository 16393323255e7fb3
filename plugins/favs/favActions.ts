import { broadcast, rootScope, type userFavs } from '@kovraCore';
import { writable } from 'svelte/store';

type Favourite = userFavs.FavouriteRecord;

export interface FavAction {
  icon: string;
  label: string;
  isDestructive?: boolean;
  run: () => void;
}

export interface FavPin extends FavAction {
  isPinned: boolean;
  unpinLabel: string;
}

/** At most one title is edited at a time. */
export const renamingFavId = writable<string | null>(null);

/** The field that tells what a favourite is of, beside its place. */
export function subjectOf(fav: Favourite) {
  switch (fav.type) {
    case 'airport':
      return { icao: fav.icao };
    case 'station':
      return { stationId: fav.stationId };
    case 'webcam':
      return { webcamId: fav.webcamId };
    case 'route':
      return { route: fav.route };
    default:
      return undefined;
  }
}

export function createAlertAt({ lat, lon, title }: Favourite): void {
  broadcast.emit('rqstOpen', 'alerts-edit', { action: 'new', lat, lon, locationName: title });
}

export function copyToDashboard(fav: Favourite): void {
  const subject = subjectOf(fav);
  const payload = {
    type: 'fav',
    lat: Number(fav.lat),
    lon: Number(fav.lon),
    cc: fav.cc,
    version: rootScope.version,
    pin2top: 0,
    pin2homepage: 0,
    favType: subject ? fav.type : 'fav',
    ...subject,
    title: fav.title,
  };
  broadcast.emit('rqstOpen', 'dashboards', { mode: 'add_item', payload });
}
