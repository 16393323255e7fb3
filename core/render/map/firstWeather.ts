import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import { wait } from '../../foundation/utils';

/** A line that takes so long for the core brings little else beside the weather. */
const poorCoreMs = 3000;
/** For how long at most such a line is left to what goes before. */
const longestWeatherMs = 4000;
const longestScreensMs = 5000;

/** How long what the map can do without lets the first weather have the network for itself. */
export const weatherHeadStartMs = 4000;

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

const isLinePoor = () => {
  const [core] = performance.getEntriesByName(import.meta.url);
  return core !== undefined && core.duration > poorCoreMs;
};

let weatherTurn: Promise<unknown> | undefined;
let screensTurn: Promise<unknown> | undefined;

/**
 * What every start asks for comes at once where the line is good or the device has kept the core. A poor line brings it
 * one after the other: the weather, the screens beside the map with names and moving wind, the base map.
 */
export const leavePoorLineToWeather = (): Promise<unknown> =>
  (weatherTurn ??= isLinePoor() ? waitForFirstWeather(longestWeatherMs) : Promise.resolve());

export const leavePoorLineToScreens = (): Promise<unknown> =>
  (screensTurn ??= isLinePoor()
    ? Promise.race([
        new Promise((resolve) => broadcast.once('pluginOpened', resolve)),
        wait(longestScreensMs),
      ])
    : Promise.resolve());
