import { broadcast, EventManager, plugins } from '@kovraCore';

const events = new EventManager();

/** Not the bars that are always there. */
const listScreens = () =>
  Object.values(plugins).filter(({ ident, pane }) =>
    pane ? pane !== 'small-bottom' : ident === 'multimodel',
  );

/** The route is on the screen again, or no longer wanted. */
export const forgetReturn = (): void => events.removeListeners();

/**
 * While the planner closes: opens it again with its route once the screen that takes its place is closed, and those
 * that the user went on to from there. Nothing happens where the user has closed the planner.
 */
export function returnAfterOthers(route: { coords: string; view: string; id?: string }): void {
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
    if (plugins.rplanner.isOpenOrOpening || !isCovered()) return;
    events.addBroadcastListener('back2home', forgetReturn);
    events.addBroadcastListener('pluginClosed', () => queueMicrotask(returnWhenFree));
  });
}
