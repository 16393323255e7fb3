import { broadcast, EventManager, plugins } from '@kovraCore';

const events = new EventManager();

/** Not the bars that are always there. */
const listScreens = () =>
  Object.values(plugins).filter(({ ident, pane }) =>
    pane ? pane !== 'small-bottom' : ident === 'multimodel',
  );

/** The route is on the screen again, or no longer wanted. */
export const forgetReturn = (): void => events.removeListeners();

interface LeftRoute {
  coords: string;
  view: string;
  /** Of the favourite that it is. */
  id?: string;
  isDrawn: boolean;
  /** Other screens move the map's time, which the trip would follow. */
  departure: number;
}

/**
 * While the planner closes: opens it again with its route once the screen that takes its place is closed, and those
 * that the user went on to from there. Where the user has closed the planner, a drawn route that is no favourite is back
 * in the tool that drew it.
 */
export function returnAfterOthers(route: LeftRoute): void {
  const besidePlanner = listScreens().filter(({ isOpen }) => isOpen);
  const isCovered = () =>
    listScreens().some((screen) => screen.isOpenOrOpening && !besidePlanner.includes(screen));

  function returnWhenFree() {
    if (isCovered()) return;
    forgetReturn();
    broadcast.emit('rqstOpen', 'rplanner', route);
  }

  // A screen opens right after it has closed the one in its place.
  queueMicrotask(() => {
    if (plugins.rplanner.isOpenOrOpening) return;
    if (!isCovered()) {
      const { coords, id, isDrawn } = route;
      if (isDrawn && !id) broadcast.emit('rqstOpen', 'distance', { coords, isDrawn });
      return;
    }
    events.addBroadcastListener('back2home', forgetReturn);
    events.addBroadcastListener('pluginClosed', () => queueMicrotask(returnWhenFree));
  });
}
