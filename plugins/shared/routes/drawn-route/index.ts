import { store, user } from '@kovraCore';

interface DrawnRoute {
  coords: string;
  view?: string;
}

/** What the user has drawn, in whichever tool. Nobody gets what another user of the device has left. */
export function getDrawnRoute(): DrawnRoute | null {
  const drawn = store.get('drawnRoute');
  const isOthers = drawn?.userId && user.isLoggedIn() && drawn.userId !== user.getUserId();
  return isOthers ? null : drawn;
}

/** Keeps it for the next time, also after a new start, until the user removes it. */
export function keepDrawnRoute(route: DrawnRoute | null): void {
  store.set('drawnRoute', route && { ...route, userId: user.getUserId() });
}
