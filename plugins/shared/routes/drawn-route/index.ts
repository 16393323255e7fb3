import { store, user } from '@kovraCore';
import { roundRouteString } from '../route-text/index';

interface DrawnRoute {
  /** With four decimals. */
  coords: string;
  view?: string;
  /** Has come from the search, which would find it again: another one may take its place. */
  isFound?: boolean;
  /** The user has closed the tool that shows it. */
  isPutAway?: boolean;
}

/** What the user has drawn, in whichever tool. Nobody gets what another user of the device has left. */
export function getDrawnRoute(): DrawnRoute | null {
  const drawn = store.get('drawnRoute');
  return user.isOthers(drawn?.userId) ? null : drawn;
}

/** Keeps it for the next time, also after a new start, until the user removes it. */
export function keepDrawnRoute(route: DrawnRoute | null): void {
  const last = getDrawnRoute();
  const isStillFound = last?.isFound && last.coords === route?.coords;
  store.set('drawnRoute', route && { ...route, isFound: isStillFound, userId: user.getUserId() });
}

/** For a tool that the user closes while it shows what they have drawn: it gives way to another place. */
export function putRouteAway(): void {
  const own = getDrawnRoute();
  if (own) keepDrawnRoute({ ...own, isPutAway: true });
}

/** The same for a route that the user has searched for. It takes the place of none that they have drawn. */
export function keepFoundRoute(coords: string): void {
  const own = getDrawnRoute();
  if (own && !own.isFound) return;
  store.set('drawnRoute', { coords: roundRouteString(coords), isFound: true, userId: user.getUserId() });
}
