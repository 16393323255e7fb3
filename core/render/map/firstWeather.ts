import { store } from '../../foundation/settings/store';
import { wait } from '../../foundation/utils';

let drawn: Promise<void> | undefined;

/** Resolves after the frame that shows the first weather of this run, or after `longestMs` without one. */
export function waitForFirstWeather(longestMs?: number): Promise<void> {
  drawn ??= new Promise((resolve) => {
    const listener = store.on('tileLayerLoaderPresent', (isLoading) => {
      if (isLoading) return;
      store.off(listener);
      requestAnimationFrame(() => setTimeout(resolve));
    });
  });
  return longestMs === undefined ? drawn : Promise.race([drawn, wait(longestMs)]);
}
