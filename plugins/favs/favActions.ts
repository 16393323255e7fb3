import { broadcast, type userFavs } from '@kovraCore';
import { writable } from 'svelte/store';
import { offerFavourite } from '../shared/dashboards/offer-favourite/index';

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
  const { cc, title } = fav;
  const place = { lat: Number(fav.lat), lon: Number(fav.lon) };
  offerFavourite({ favType: subject ? fav.type : 'fav', ...place, cc, ...subject, title });
}
