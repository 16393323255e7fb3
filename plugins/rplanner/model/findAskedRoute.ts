import { rootScope, user, utils } from '@kovraCore';
import { get } from 'svelte/store';
import {
  choosePlanned,
  createRoute,
  findRoute,
  getRoute,
  isKept,
  listRoutes,
  type RouteRecord,
} from '../../shared/routes/own-routes/index';
import { routeViews, type RouteView } from '../../shared/routes/route-line/index';
import { parseRouteString, type RoutePoint } from '../../shared/routes/route-text/index';
import { mostWaypoints, simplifyWaypoints } from '../../shared/routes/simplify-waypoints/index';
import { isOverLand, readGpxWaypoints } from './gpxImport';
import { rpPlanned, writeShown, type PlannedRoute } from './plannedRoute';
import { rpView } from './routeStores';

export interface RouteParams {
  coords?: string;
  /** In place of `coords`, maybe with names. */
  points?: readonly RoutePoint[];
  view?: string;
  /** Of the favourite that the route is. */
  id?: string;
  /** Metres a second: the route is the way of the wind. */
  speed?: number;
  /** With the text of a GPX file as `content`. */
  import?: boolean;
  content?: string;
  source?: string;
  /** By the measuring tool, which gets it back. */
  isLent?: boolean;
  /** In ms, or null for the present. Without it the trip begins at the map's time. */
  departure?: number | null;
  /** When that was chosen. */
  leftAt?: number;
  /** The planner comes back, with what it had. */
  planned?: PlannedRoute;
  lat?: number;
  lon?: number;
}

/** Whoever names none asks for the planner alone. */
export const isRouteAsked = (params: RouteParams): boolean =>
  Boolean(params.coords || params.points || params.import);

interface AskedRoute {
  planned: PlannedRoute;
  points: readonly RoutePoint[];
}

/** Phones show heights only to those who have chosen that, or come by land. */
function readView(name = '', isChosen = false): RouteView {
  const view = Object.hasOwn(routeViews, name) ? (name as RouteView) : 'elevation';
  return view === 'elevation' && rootScope.isMobileOrTablet && !isChosen ? 'boat' : view;
}

/** The route as it is by now. Nothing where the user has removed it since, or it is another user's. */
function renew(planned: PlannedRoute): PlannedRoute | undefined {
  const { record } = planned;
  if (!record.coords || user.isOthers(record.userId)) return undefined;
  const kept = getRoute(record.key);
  if (!kept && isKept(record) && !record.favouriteId) return undefined;
  return { ...planned, record: kept ?? record };
}

/**
 * For whoever asks for no route: at a place on the map the one that the planner had last, or that nobody has put away; else
 * the user's latest.
 */
function resume({ source, view }: RouteParams, last: PlannedRoute | undefined): PlannedRoute | undefined {
  const isAtPlace = source === 'contextmenu';
  if (isAtPlace && last) return renew(last);
  const record = choosePlanned(listRoutes());
  if (!record || (isAtPlace && record.isPutAway)) return undefined;
  const name = view ?? record.view;
  return { record: { ...record, view: readView(name, Boolean(name)) }, isNextTrip: true };
}

/** All of what the user has saved or made; else as many as a file may have. */
async function readPoints({ coords = '', id }: RouteParams): Promise<readonly RoutePoint[]> {
  const points = parseRouteString(coords);
  const isWhole = points.length <= mostWaypoints || id || findRoute(coords);
  return isWhole ? points : simplifyWaypoints(points);
}

/** A route that the user has on the device goes on as that one. */
function createPlanned(
  points: readonly RoutePoint[],
  from: RouteRecord['from'],
  { id, view }: RouteParams = {},
): PlannedRoute {
  const coords = writeShown(points);
  const record = findRoute(coords) ?? createRoute(from);
  return {
    record: {
      ...record,
      coords,
      view: readView(view, Boolean(view) && isKept(record)),
      // Any other favourite has to be found first, and may have other places by now.
      favouriteId: id === record.favouriteId ? id : undefined,
    },
    askedId: id ?? record.favouriteId,
    isNextTrip: !id,
  };
}

async function readFile({ content = '' }: RouteParams, signal: AbortSignal): Promise<AskedRoute> {
  const points = await readGpxWaypoints(content, signal);
  const planned = createPlanned(points, points.length ? 'file' : 'drawn');
  const view = readView('', isOverLand(content));
  const file = points.length ? { fileLength: content.length, isPutAway: false } : {};
  return { points, planned: { ...planned, record: { ...planned.record, ...file, view } } };
}

async function readLink(params: RouteParams): Promise<AskedRoute> {
  const { points = await readPoints(params), id, speed } = params;
  const planned = createPlanned(points, id ? 'favourite' : 'link', params);
  if (speed === undefined) return { points, planned };
  const view = get(rpPlanned) ? get(rpView) : 'vfr';
  return { points, planned: { ...planned, windSpeed: speed, record: { ...planned.record, view } } };
}

/** What the planner is to show. `last` is what it had before. */
export async function findAskedRoute(
  params: RouteParams,
  last: PlannedRoute | undefined,
  signal: AbortSignal,
): Promise<AskedRoute> {
  if (params.import) return readFile(params, signal);
  const planned = params.planned ?? (isRouteAsked(params) ? undefined : resume(params, last));
  if (planned) return { planned, points: parseRouteString(planned.record.coords) };
  if (isRouteAsked(params)) return readLink(params);
  const { lat, lon, source } = params;
  const place = { lat, lon };
  const points = source === 'contextmenu' && utils.isValidLatLonObj(place) ? [place] : [];
  return { points, planned: createPlanned(points, 'drawn', params) };
}
