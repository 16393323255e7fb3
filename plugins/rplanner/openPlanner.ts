import { broadcast, EventManager, plugins, pluginsCtrl, rootScope, store, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { routeViews, type RouteView } from '../shared/routes/route-line/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { parseRouteString, type RoutePoint } from '../shared/routes/route-text/index';
import { disableRouteLayer, enableRouteLayer, setWaypoints } from './map/routeLayer';
import { readGpxWaypoints } from './model/gpxImport';
import { points2string } from './model/loadRouteData';
import { restoreLevelState } from './model/mapLevel';
import { displayURL, dropMissingFavourite, leaveRoute, updateRouteFav } from './model/routeFavourite';
import { followTrip } from './model/routeRequests';
import { rpId, rpIsImporting, rpMotionSpeed, rpSpeedEnabled, rpView, rpWaypoints } from './model/routeStores';
import { departAtMapTime, rpTsStart, showTimeOnWay } from './model/tripTime';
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
  /** The user has drawn it in the measuring tool, and nowhere else is it kept. */
  isDrawn?: boolean;
  /** In ms; else the map's time. */
  departure?: number;
  lat?: number;
  lon?: number;
}

export type PlannerOpenParams = RouteParams | RoutePoint[];

/** The context menu brings it back, in the view in which it was left. */
let lastRouteText = '';
let isDrawn = false;
let stopFollowing: (() => void) | undefined;
/** A long file takes its time; what is opened meanwhile takes its place. */
const openings = new NewestRun();

function noteChange(): void {
  displayURL();
  updateRouteFav();
}

function startPlanner(): void {
  broadcast.emit('globeClose');
  broadcast.emit('rqstClose', 'distance');
  leaveRoute();
  rpWaypoints.set({ points: [], totalDistance: 0 });
  enableRouteLayer();

  const events = new EventManager();
  events.addComponentStoreListener(rpView, (view) => {
    if (!isFlyingView(view)) restoreLevelState();
    noteChange();
  });
  events.addComponentStoreListener(rpWaypoints, ({ points }) => {
    if (points.length) lastRouteText = points2string(points);
    noteChange();
  });
  events.addBroadcastListener('back2home', () => (isDrawn = false));
  events.addBroadcastListener('favChanged', dropMissingFavourite);
  events.addStoreListener('user', dropMissingFavourite);
  const stops = [showTimeOnWay(), followTrip(), () => events.removeListeners()];
  stopFollowing = () => stops.forEach((stop) => stop());
}

const hasRoute = () => get(rpWaypoints).points.length > 1;

/** The route as it is now; screens that cover it may move the map's time, which the trip would follow. */
export const describeRoute = () =>
  hasRoute()
    ? {
        coords: lastRouteText,
        view: get(rpView),
        id: get(rpId) ?? undefined,
        isDrawn,
        departure: get(rpTsStart),
      }
    : null;

/** A drawn route that is no favourite is back in the tool that drew it, once the user has closed the planner. */
function returnToTool(): void {
  if (!isDrawn || get(rpId) || !hasRoute() || pluginsCtrl.hasStepTo('rplanner')) return;
  const coords = lastRouteText;
  queueMicrotask(() => {
    if (!plugins.rplanner.isOpenOrOpening) broadcast.emit('rqstOpen', 'distance', { coords, isDrawn: true });
  });
}

export function stopPlanner(): void {
  openings.cancel();
  rpIsImporting.set(false);
  // With a mouse the context menu leads back.
  if (rootScope.isMobileOrTablet) returnToTool();
  stopFollowing?.();
  stopFollowing = undefined;
  leaveRoute();
  disableRouteLayer();
  restoreLevelState();
  broadcast.emit('rqstClose', 'share');
}

/** The empty route belongs to no favourite: what is drawn next is another route. */
export function resetRoute(): void {
  leaveRoute();
  setWaypoints([]);
}

function readView(name = ''): RouteView {
  const view = Object.hasOwn(routeViews, name) ? (name as RouteView) : 'elevation';
  return view === 'elevation' && rootScope.isMobileOrTablet ? 'boat' : view;
}

function readPoints(params: RouteParams): RoutePoint[] {
  if (params.coords) return parseRouteString(params.coords);
  if (params.source !== 'contextmenu' || !utils.isValidLatLonObj(params)) return [];
  return lastRouteText ? parseRouteString(lastRouteText) : [{ lat: params.lat, lon: params.lon }];
}

export async function openPlanner(given?: PlannerOpenParams | null): Promise<void> {
  const signal = openings.start();
  const wasOpen = Boolean(stopFollowing);
  if (!wasOpen) startPlanner();
  const params = Array.isArray(given) ? {} : (given ?? {});
  let points = Array.isArray(given) ? given : readPoints(params);
  rpIsImporting.set(Boolean(params.import));
  if (params.import) {
    points = await readGpxWaypoints(params.content ?? '', signal);
    if (signal.aborted) return;
    rpIsImporting.set(false);
  }
  // A wrong file must not cost the route that is being planned.
  if (params.import && !points.length && wasOpen) return displayURL();

  // First of all, so that nothing of the new route gets into the favourite of the old one.
  leaveRoute();
  const { speed, coords, id, departure } = params;
  isDrawn = Boolean(params.isDrawn);
  if (speed !== undefined && coords) {
    if (!wasOpen) rpView.set('vfr');
    departAtMapTime();
    rpSpeedEnabled.set(true);
    rpMotionSpeed.update((speeds) => ({ ...speeds, vfr: speed, airgram: speed }));
  } else if (!(params.source === 'contextmenu' && lastRouteText)) {
    // The speed of a wind belongs to the route along its way alone.
    if (coords !== lastRouteText) rpMotionSpeed.set(store.get('rplannerMotionSpeed'));
    rpView.set(readView(params.view));
  }
  if (departure !== undefined) rpTsStart.set(departure);
  setWaypoints(points);
  if (!id || !points.length || !store.get('user')) return;
  rpId.set(id);
  displayURL(id);
  void dropMissingFavourite();
}
