/*
 * Looks up the favourite at the chosen place when the first subscriber comes, and again whenever
 * favourites or place change. Until an answer arrives the former value stays; no place, no match
 * or a failed lookup gives null.
 */
import { broadcast, store, userFavs } from '@kovraCore';
import { readable } from 'svelte/store';
import { NewestRun } from '../shared/state/latest-load/index';

/** The favourite at the place of the point forecast. */
export const detailIsFav = readable<userFavs.FavouriteRecord | null>(null, (set) => {
  const lookups = new NewestRun();
  async function update() {
    const signal = lookups.start();
    const place = store.get('detailLocation');
    const found = place && (await userFavs.findOne({ lat: place.lat, lon: place.lon }).catch(() => null));
    // A slow answer for a former place must not replace a newer one.
    if (!signal.aborted) set(found ?? null);
  }
  void update();
  const favouritesListener = broadcast.on('favChanged', update);
  const placeListener = store.on('detailLocation', update);
  return () => {
    broadcast.off(favouritesListener);
    store.off(placeListener);
  };
});
