import { getOwnHour, getOwnTime, store } from '@kovraCore';
import { readable } from 'svelte/store';

const follow = (read: () => number) =>
  readable(0, (set) => {
    const update = () => set(read());
    update();
    const listeners = [store.on('timestamp', update), store.on('product', update)];
    return () => listeners.forEach((id) => store.off(id));
  });

/** The time that the user has chosen, whatever time the map's layer shows for itself: that of tools for a place. */
export const ownTime = follow(getOwnTime);

/** The hour of the forecast that stands for it: a tool shows and names the same hour's weather as the map. */
export const ownHour = follow(getOwnHour);
