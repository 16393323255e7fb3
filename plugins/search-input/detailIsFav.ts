import { broadcast, store, userFavs } from '@kovraCore';
import { readable } from 'svelte/store';

/** The favourite at the place of the point forecast. */
export const detailIsFav = readable<userFavs.FavouriteRecord | null>(null, (set) => {
  let lookups = 0;
  async function update() {
    const lookup = ++lookups;
    const place = store.get('detailLocation');
    const found = place && (await userFavs.findOne({ lat: place.lat, lon: place.lon }).catch(() => null));
    if (lookup === lookups) set(found ?? null);
  }
  void update();
  const favouritesListener = broadcast.on('favChanged', update);
  const placeListener = store.on('detailLocation', update);
  return () => {
    broadcast.off(favouritesListener);
    store.off(placeListener);
  };
});
