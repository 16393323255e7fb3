import { broadcast, rootScope, type LatLon } from '@kovraCore';
import type { FavouriteSubject, FavouriteType } from '../../favourites/favourite-kinds/index';

interface SharedFavourite extends LatLon, FavouriteSubject {
  favType: FavouriteType;
  title: string;
  cc?: string;
}

/** Opens the screen on which the user chooses a dashboard for it. */
export function offerFavourite(favourite: SharedFavourite): void {
  const payload = { ...favourite, type: 'fav', version: rootScope.version, pin2top: 0, pin2homepage: 0 };
  broadcast.emit('rqstOpen', 'dashboards', { mode: 'add_item', payload });
}
