import { getOwnTime, store } from '@kovraCore';
import { readable } from 'svelte/store';

/** The hour that the user has chosen, whatever time the map's layer shows for itself: that of tools for a place. */
export const ownTime = readable(0, (set) => {
  const update = () => set(getOwnTime());
  update();
  const listeners = [store.on('timestamp', update), store.on('product', update)];
  return () => listeners.forEach((id) => store.off(id));
});
