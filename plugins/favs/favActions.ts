/*
 * Defines what an action on a favourite consists of and carries out two of them: opening a new
 * alert at its place and offering it to a dashboard.
 */
import { broadcast, type userFavs } from '@kovraCore';
import { writable } from 'svelte/store';
import { offerFavourite } from '../shared/dashboards/offer-favourite/index';
import { subjectOf } from '../shared/favourites/favourite-kinds/index';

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

export function createAlertAt({ lat, lon, title }: Favourite): void {
  broadcast.emit('rqstOpen', 'alerts-edit', { action: 'new', lat, lon, locationName: title });
}

export function copyToDashboard(fav: Favourite): void {
  const { type: favType, cc, title } = fav;
  const place = { lat: Number(fav.lat), lon: Number(fav.lon) };
  // The order counts: subjectOf may override the type, place and country code, but not the title.
  offerFavourite({ favType, ...place, cc, ...subjectOf(fav), title });
}
