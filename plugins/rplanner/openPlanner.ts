import { broadcast, EventManager, plugins, pluginsCtrl, rootScope, user, utils } from '@kovraCore';
import { get } from 'svelte/store';
import {
  beginChange,
  choosePlanned,
  createRoute,
  findRoute,
  getRoute,
  isKept,
  isOvertaken,
  listRoutes,
  noteAboutRoute,
  removeRoute,
  type RouteRecord,
} from '../shared/routes/own-routes/index';
import { routeViews, type RouteView } from '../shared/routes/route-line/index';
import { parseRouteString, writeRouteString, type RoutePoint } from '../shared/routes/route-text/index';
import { mostWaypoints, simplifyWaypoints } from '../shared/routes/simplify-waypoints/index';
import { coverUserFile } from '../shared/routes/user-files/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { disableRouteLayer, enableRouteLayer, replaceWaypoints, setWaypoints } from './map/routeLayer';
import { isOverLand, readGpxWaypoints } from './model/gpxImport';
import { points2string } from './model/loadRouteData';
import { restoreLevelState } from './model/mapLevel';
import { keepPlanned, rpPlanned, type PlannedRoute } from './model/plannedRoute';
import {
  displayURL,
  dropMissingFavourite,
  findNewerPoints,
  findRouteFav,
  updateRouteFav,
} from './model/routeFavourite';
import { followTrip } from './model/routeRequests';
import { rpId, rpIsImporting, rpView, rpWaypoints, setWindSpeed } from './model/routeStores';
import { departAtMapTime, resumeTrip, rpTsStart, startTrip } from './model/tripTime';
import { isFlyingView } from './model/views';

interface RouteParams {
  coords?: string;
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
  /** In ms; else the map's time. */
  departure?: number;
  lat?: number;
  lon?: number;
}

export type PlannerOpenParams = RouteParams | RoutePoint[];

/** What the planner showed last in this run: the context menu brings it back. */
let last: PlannedRoute | undefined;
/** The app also goes home by itself. */
let isSentHome = false;
let stopFollowing: (() => void) | undefined;
/** A long file takes its time; what is opened meanwhile takes its place. */
const openings = new NewestRun();

function plan(planned: PlannedRoute): void {
  last = planned;
  rpPlanned.set(planned);
  // Its line would lie over that of the route.
  coverUserFile(planned.record.fileLength);
}

/** What follows is another route, which belongs to no favourite. */
function leaveRoute(): void {
  rpPlanned.set(undefined);
  rpId.set(null);
}

/** Takes up what the user has changed, and keeps it where it belongs. */
function noteChange(): void {
  const planned = get(rpPlanned);
  if (!planned) return;
  const { record } = planned;
  const [coords, view] = [points2string(get(rpWaypoints).points), get(rpView)];
  const isMoved = coords !== record.coords;
  if (!isMoved && view === record.view) return;
  if (!coords) {
    removeRoute(record);
    leaveRoute();
    return plan({ record: createRoute('drawn') });
  }
  planned.record = isMoved
    ? { ...beginChange(record), coords, view, isChanged: true, isPutAway: false }
    : { ...record, view };
  displayURL();
  if (isMoved) keepPlanned(planned);
  else noteAboutRoute(record.key, { view });
  if (planned.favouriteId) return updateRouteFav(isMoved);
  rpId.set(null);
  void findRouteFav();
}

/** What the favourites are may have changed on another device, or come late. */
async function followFavourites(): Promise<void> {
  await dropMissingFavourite();
  const coords = await findNewerPoints();
  const planned = get(rpPlanned);
  if (!coords || !planned) return findRouteFav();
  rpPlanned.set(undefined);
  replaceWaypoints(parseRouteString(coords));
  const { record } = planned;
  planned.record = { ...record, coords: points2string(get(rpWaypoints).points) };
  if (!isOvertaken(record)) noteAboutRoute(record.key, { coords: planned.record.coords });
  rpPlanned.set(planned);
  displayURL(planned.favouriteId);
}

function startPlanner(): void {
  broadcast.emit('globeClose');
  broadcast.emit('rqstClose', 'distance');
  isSentHome = false;
  rpWaypoints.set({ points: [], totalDistance: 0 });
  enableRouteLayer();

  const events = new EventManager();
  events.addComponentStoreListener(rpView, (view) => {
    if (!isFlyingView(view)) restoreLevelState();
    noteChange();
  });
  events.addComponentStoreListener(rpWaypoints, noteChange);
  events.addBroadcastListener('back2home', () => (isSentHome = true));
  events.addBroadcastListener('favChanged', followFavourites);
  events.addStoreListener('user', dropMissingFavourite);
  const stops = [startTrip(), followTrip(), () => events.removeListeners()];
  stopFollowing = () => stops.forEach((stop) => stop());
}

/** The route as it is now; screens that cover it may move the map's time, which the trip would follow. */
export function describeRoute() {
  const planned = get(rpPlanned);
  if (!planned || get(rpWaypoints).points.length < 2) return null;
  const { record, favouriteId, askedId, isLent } = planned;
  const { coords, view } = record;
  return { coords, view, id: favouriteId ?? askedId, isLent, departure: get(rpTsStart) };
}

/** Once the user has closed the planner, the measuring tool has back what it had lent, unless that is a favourite. */
function leaveToUser({ record, isLent }: PlannedRoute): void {
  if (isSentHome || pluginsCtrl.hasStepTo('rplanner')) return;
  const { coords } = record;
  if (!isLent || get(rpId) || get(rpWaypoints).points.length < 2)
    return noteAboutRoute(record.key, { isPutAway: true });
  queueMicrotask(() => {
    if (!plugins.rplanner.isOpenOrOpening) broadcast.emit('rqstOpen', 'distance', { coords });
  });
}

export function stopPlanner(): void {
  openings.cancel();
  rpIsImporting.set(false);
  const planned = get(rpPlanned);
  if (planned) leaveToUser(planned);
  stopFollowing?.();
  stopFollowing = undefined;
  leaveRoute();
  coverUserFile();
  disableRouteLayer();
  restoreLevelState();
  broadcast.emit('rqstClose', 'share');
}

export const resetRoute = (): void => setWaypoints([]);

/** Phones show heights only to those who have chosen that, or come by land. */
function readView(name = '', isChosen = false): RouteView {
  const view = Object.hasOwn(routeViews, name) ? (name as RouteView) : 'elevation';
  return view === 'elevation' && rootScope.isMobileOrTablet && !isChosen ? 'boat' : view;
}

/** The one that was there last, unless the user has removed it since, or it is another user's. */
function findLast(): RouteRecord | undefined {
  if (!last?.record.coords || user.isOthers(last.record.userId)) return undefined;
  const { record, favouriteId } = last;
  return getRoute(record.key) ?? (favouriteId || !isKept(record) ? record : undefined);
}

/** Whoever asks for no route goes on with the one that was there last, or with their own. */
function resumeRoute(params: RouteParams): RouteParams {
  if (params.coords || params.import) return params;
  const route = (params.source === 'contextmenu' ? findLast() : undefined) ?? choosePlanned(listRoutes());
  return route ? { ...params, coords: route.coords, view: params.view ?? route.view } : params;
}

/** As many as a file may have. */
async function readPoints({ coords = '', ...params }: RouteParams): Promise<readonly RoutePoint[]> {
  const points = parseRouteString(coords);
  if (points.length > mostWaypoints) return simplifyWaypoints(points);
  const isFromPoint = !coords && params.source === 'contextmenu' && utils.isValidLatLonObj(params);
  return isFromPoint ? [{ lat: params.lat, lon: params.lon }] : points;
}

/** A route that the user has on the device goes on as that one. */
function findRecord(points: readonly RoutePoint[], params: RouteParams, isList: boolean): RouteRecord {
  const coords = writeRouteString(
    points.map(({ lat, lon }) => ({ lat, lng: lon })),
    4,
  );
  const known = findRoute(coords);
  if (params.import && points.length)
    return { ...(known ?? createRoute('file')), fileLength: params.content?.length, isPutAway: false };
  if (known) return known;
  if (params.id) return createRoute('favourite');
  return createRoute(params.coords || isList ? 'link' : 'drawn');
}

export async function openPlanner(given?: PlannerOpenParams | null): Promise<void> {
  const signal = openings.start();
  const wasOpen = Boolean(stopFollowing);
  if (!wasOpen) startPlanner();
  const isList = Array.isArray(given);
  const params = isList ? {} : resumeRoute(given ?? {});
  rpIsImporting.set(Boolean(params.import));
  const points = isList
    ? given
    : await (params.import ? readGpxWaypoints(params.content ?? '', signal) : readPoints(params));
  if (signal.aborted) return;
  rpIsImporting.set(false);
  // A wrong file must not cost the route that is being planned.
  if (params.import && !points.length && wasOpen) return displayURL();

  const { speed, coords, id, departure, isLent } = params;
  const record = findRecord(points, params, isList);
  // First of all, so that nothing of the new route gets into the favourite of the old one.
  leaveRoute();
  if (speed !== undefined && coords) {
    if (!wasOpen) rpView.set('vfr');
    departAtMapTime();
    setWindSpeed(speed);
  } else {
    if (coords !== last?.record.coords) setWindSpeed();
    const wasChosen = Boolean(params.view) && (isKept(record) || departure !== undefined);
    rpView.set(readView(params.view, wasChosen || isOverLand(params.content ?? '')));
  }
  setWaypoints(points);
  if (departure !== undefined) rpTsStart.set(departure);
  else if (!wasOpen && speed === undefined) resumeTrip();
  const planned: PlannedRoute = {
    record: { ...record, coords: points2string(get(rpWaypoints).points), view: get(rpView) },
    askedId: id,
    isLent,
  };
  plan(planned);
  displayURL();
  if (params.import) keepPlanned(planned);
  // Whoever asks for no route is to find it in this view.
  else noteAboutRoute(record.key, { view: get(rpView) });
  void findRouteFav();
}
