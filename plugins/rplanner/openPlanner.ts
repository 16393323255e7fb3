import { broadcast, EventManager, plugins, pluginsCtrl } from '@kovraCore';
import { get } from 'svelte/store';
import { isOthersRoute, isOvertaken, keepRoute, noteAboutRoute } from '../shared/routes/own-routes/index';
import type { RouteView } from '../shared/routes/route-line/index';
import type { RoutePoint } from '../shared/routes/route-text/index';
import { coverUserFile } from '../shared/routes/user-files/index';
import { NewestRun } from '../shared/state/latest-load/index';
import {
  disableRouteLayer,
  enableRouteLayer,
  lookAtRoute,
  moveWaypoints,
  replaceWaypoints,
} from './map/routeLayer';
import { noteView, notePoints, plan } from './model/changeRoute';
import { findAskedRoute, isRouteAsked, type RouteParams } from './model/findAskedRoute';
import { restoreLevelState } from './model/mapLevel';
import { getChangedId, rpPlanned, writeShown, type PlannedRoute } from './model/plannedRoute';
import { displayURL, followFavourites, tellUpdate } from './model/routeFavourite';
import { followTrip } from './model/routeRequests';
import { rpIsImporting, rpView, rpWaypoints, setWindSpeed } from './model/routeStores';
import {
  departAgain,
  departAtMapTime,
  getDeparture,
  getLeftAt,
  resumeTrip,
  showStart,
  startTrip,
} from './model/tripTime';
import { isFlyingView } from './model/views';

export type PlannerOpenParams = RouteParams | RoutePoint[];

/** What the planner had when it closed last in this run: the context menu brings it back. */
let last: PlannedRoute | undefined;
/** The app also goes home by itself. */
let isSentHome = false;
let stopFollowing: (() => void) | undefined;
/** A long file takes its time; what is opened meanwhile takes its place. */
const openings = new NewestRun();

broadcast.on('back2home', () => {
  isSentHome = true;
  // Nothing leads back to a planner that another screen has covered: what follows is another trip.
  if (last) last = { ...last, isNextTrip: true };
});

/** What the favourites are may have changed on another device, or come late. Those of a former user go. */
async function takeFavourites(): Promise<void> {
  const shown = get(rpPlanned);
  if (shown && isOthersRoute(shown.record)) return void broadcast.emit('rqstClose', 'rplanner');
  const points = await followFavourites();
  const planned = get(rpPlanned);
  if (!points || !planned) return;
  const { record } = planned;
  const coords = writeShown(points);
  if (!isOvertaken(record)) noteAboutRoute(record.key, { coords });
  plan({ ...planned, record: { ...record, coords } });
  moveWaypoints(points);
  void tellUpdate(record.favouriteId);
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
    noteView(view);
  });
  events.addComponentStoreListener(rpWaypoints, notePoints);
  events.addBroadcastListener('favChanged', takeFavourites);
  events.addStoreListener('user', takeFavourites);
  const stops = [startTrip(), followTrip(), () => events.removeListeners()];
  stopFollowing = () => stops.forEach((stop) => stop());
}

/** The route as it is now; screens that cover it may move the map's time, which the trip would follow. */
export function describeRoute() {
  const planned = get(rpPlanned);
  if (!planned || get(rpWaypoints).points.length < 2) return null;
  const { coords, view } = planned.record;
  const { isLent } = planned;
  return {
    coords,
    view,
    id: getChangedId(planned) ?? planned.askedId,
    isLent,
    planned,
    departure: getDeparture(),
    leftAt: getLeftAt(),
  };
}

/** Once the planner has closed, the measuring tool has back what its user had lent, unless that is a favourite. */
function leaveToUser({ record, isLent }: PlannedRoute): void {
  const { coords, favouriteId } = record;
  if (!isLent || favouriteId || isOthersRoute(record) || get(rpWaypoints).points.length < 2)
    return noteAboutRoute(record.key, { isPutAway: true });
  queueMicrotask(() => {
    if (!plugins.rplanner.isOpenOrOpening) broadcast.emit('rqstOpen', 'distance', { coords });
  });
}

export function stopPlanner(): void {
  openings.cancel();
  rpIsImporting.set(false);
  const planned = get(rpPlanned);
  const isCovered = pluginsCtrl.hasStepTo('rplanner');
  if (planned && !isCovered && !isSentHome) leaveToUser(planned);
  if (planned) last = { ...planned, isNextTrip: planned.isNextTrip || !isCovered };
  rpPlanned.set(undefined);
  stopFollowing?.();
  stopFollowing = undefined;
  coverUserFile();
  disableRouteLayer();
  restoreLevelState();
}

export const resetRoute = (): void => replaceWaypoints([]);

export async function openPlanner(given?: PlannerOpenParams | null): Promise<void> {
  const signal = openings.start();
  const isMapLed = plugins.rplanner.claimMap();
  const params: RouteParams = Array.isArray(given) ? { points: given } : (given ?? {});
  const wasOpen = Boolean(stopFollowing);
  if (!wasOpen) startPlanner();
  rpIsImporting.set(Boolean(params.import));
  const former = get(rpPlanned) ?? last;
  if (get(rpPlanned)?.record.coords && !isRouteAsked(params)) {
    displayURL();
    return lookAtRoute();
  }
  const { planned, points } = await findAskedRoute(params, former, signal);
  if (signal.aborted) return;
  rpIsImporting.set(false);
  // A wrong file must not cost the route that is being planned.
  if (params.import && !points.length && get(rpPlanned)) return displayURL();

  const { speed, departure, leftAt = Date.now(), isLent } = params;
  const { record } = planned;
  if (speed !== undefined) departAtMapTime();
  if (speed !== undefined || record.key !== former?.record.key) setWindSpeed(planned.windSpeed);
  plan({ ...planned, isLent });
  rpView.set(record.view as RouteView);
  showStart();
  replaceWaypoints(points);
  if (isMapLed) lookAtRoute();
  if (departure) departAgain(departure, Date.now() - leftAt);
  else if (!wasOpen && speed === undefined) resumeTrip();
  if (params.import) keepRoute(record);
  // Whoever asks for no route is to find it in this view.
  else noteAboutRoute(record.key, { view: record.view });
  void takeFavourites();
}
