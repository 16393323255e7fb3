import { store, user, utils } from '@kovraCore';
import { roundRouteString } from '../route-text/index';
import { addRoute, isKept, type RouteRecord } from './routeRecord';

export { chooseMeasured, choosePlanned, isKept, isMade, type RouteRecord } from './routeRecord';

export const createRoute = (from: RouteRecord['from'], coords = ''): RouteRecord => ({
  key: utils.generateUuidV4(),
  coords,
  from,
});

/** Takes over what another tab, or a former build, has kept since. */
function readAll(): RouteRecord[] {
  store.takeSaved('ownRoutes');
  store.takeSaved('drawnRoute');
  const routes = store.get('ownRoutes');
  const former = store.get('drawnRoute');
  if (!former) return routes;
  const { isFound, ...fields } = former;
  const route = {
    ...createRoute(isFound ? 'search' : 'drawn'),
    isMeasured: !fields.view,
    isPutAway: isFound,
    userId: user.getUserId(),
    ...fields,
  };
  store.set('ownRoutes', addRoute(routes, route));
  store.set('drawnRoute', null);
  return store.get('ownRoutes');
}

/** What the user has drawn or opened and not removed, in whichever tool. Nobody gets what another user has left. */
export const listRoutes = (): RouteRecord[] =>
  // Former builds have kept files without a route.
  readAll().filter(({ coords, userId }) => coords && !user.isOthers(userId));

/** The one with the same places. */
export function findRoute(coords: string): RouteRecord | undefined {
  const rounded = roundRouteString(coords);
  return rounded ? listRoutes().find((route) => roundRouteString(route.coords) === rounded) : undefined;
}

/** The newest record of a route that is kept. */
export const getRoute = (key: string): RouteRecord | undefined =>
  listRoutes().find((route) => route.key === key);

/** Whose it is, if anybody's. A tool may show it from before it was kept. */
const findOwner = ({ key, userId }: RouteRecord): number | undefined =>
  readAll().find((route) => route.key === key)?.userId || userId;

/** Asked by tools that show a route while somebody else may sign in. */
export const isOthersRoute = (route: RouteRecord): boolean => user.isOthers(findOwner(route));

/** Whether the device has something else by now than this tab shows: another tab's change, or another user's route. */
export function isOvertaken(route: RouteRecord): boolean {
  if (isOthersRoute(route)) return true;
  const kept = getRoute(route.key);
  return kept !== undefined && roundRouteString(kept.coords) !== roundRouteString(route.coords);
}

/** The route that the user is about to change. What has overtaken it stays, beside the change. */
export const beginChange = (route: RouteRecord): RouteRecord =>
  isOvertaken(route)
    ? { ...route, key: utils.generateUuidV4(), userId: user.getUserId() || route.userId }
    : route;

/** Keeps a route as it is now, also for the next start, until the user removes it. */
export function keepRoute(route: RouteRecord): void {
  if (!route.coords || !isKept(route)) return;
  const userId = findOwner(route) || user.getUserId();
  store.set('ownRoutes', addRoute(readAll(), { ...route, userId }));
}

/** Changes nothing but these fields of a route, and that only where it is still kept. */
export function noteAboutRoute(key: string, fields: Partial<RouteRecord>): void {
  if (!getRoute(key)) return;
  store.set(
    'ownRoutes',
    readAll().map((route) => (route.key === key ? { ...route, ...fields } : route)),
  );
}

/** Removes it as this tab shows it. */
export function removeRoute(route: RouteRecord): void {
  if (!getRoute(route.key) || isOvertaken(route)) return;
  store.set(
    'ownRoutes',
    readAll().filter(({ key }) => key !== route.key),
  );
}

/** For a route that the user has searched for. */
export function keepFoundRoute(coords: string): void {
  if (findRoute(coords)) return;
  keepRoute({ ...createRoute('search', roundRouteString(coords)), isMeasured: true, isPutAway: true });
}
