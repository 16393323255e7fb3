import type { StoreValues } from '@kovraCore';

export type RouteRecord = StoreValues['ownRoutes'][number];

const mostRoutes = 60;

/** By the user's hand: it can be had nowhere else. */
export const isMade = ({ from, isChanged }: RouteRecord) => from === 'drawn' || Boolean(isChanged);
const isPlanned = ({ view }: RouteRecord) => view !== undefined;

/** Whether the device has to keep it. All others are there where they came from. */
export const isKept = (route: RouteRecord): boolean =>
  isMade(route) || route.from === 'file' || route.from === 'search';

/** The latest comes first. One from the search gives way to the next, and to all others. */
export function addRoute(routes: readonly RouteRecord[], route: RouteRecord): RouteRecord[] {
  const isFound = (other: RouteRecord) => other.from === 'search' && !isMade(other);
  const others = routes.filter((other) => other.key !== route.key && !(isFound(route) && isFound(other)));
  if (others.length >= mostRoutes) {
    const oldest =
      others.findLast((other) => !isMade(other)) ??
      others.findLast((other) => !isPlanned(other)) ??
      others.at(-1)!;
    others.splice(others.indexOf(oldest), 1);
  }
  return isFound(route) ? [...others, route] : [route, ...others];
}

/** What comes before all others for whoever opens the planner without asking for a route. */
const preferences: readonly ((route: RouteRecord, index: number) => boolean)[] = [
  // Nobody has closed it.
  (route, index) => index === 0 && isPlanned(route) && !route.isPutAway,
  (route) => isPlanned(route) && isMade(route),
  // It can be opened again.
  ({ from }) => from === 'file',
  isMade,
  () => true,
];

export const choosePlanned = (routes: readonly RouteRecord[]): RouteRecord | undefined =>
  preferences.map((isPreferred) => routes.find(isPreferred)).find(Boolean);

/**
 * For whoever begins to measure at a place. A path that they have put away is there only where it lies. So is a route that
 * only the planner has had, as phones have no other way back to it, and after these what was only searched for.
 */
export function chooseMeasured(
  routes: readonly RouteRecord[],
  isInView: (route: RouteRecord) => boolean,
): RouteRecord | undefined {
  // What is left of a route may be a single place.
  const paths = routes.filter(({ coords }) => coords.includes(';'));
  const latest = paths.find(({ isMeasured }) => isMeasured);
  if (latest && !latest.isPutAway) return latest;
  const near = paths.filter(isInView);
  return (
    near.find((route) => route.isMeasured && isMade(route)) ??
    near.find(isMade) ??
    near.find(({ isMeasured }) => isMeasured)
  );
}
