import { broadcast, EventManager, plugins, pluginsCtrl, rootScope, store, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { getDrawnRoute, keepDrawnRoute, putRouteAway } from '../shared/routes/drawn-route/index';
import { routeViews, type RouteView } from '../shared/routes/route-line/index';
import { removeCopies, removeUserFile } from '../shared/routes/user-files/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { parseRouteString, roundRouteString, type RoutePoint } from '../shared/routes/route-text/index';
import { mostWaypoints, simplifyWaypoints } from '../shared/routes/simplify-waypoints/index';
import { disableRouteLayer, enableRouteLayer, setWaypoints } from './map/routeLayer';
import { isOverLand, readGpxWaypoints } from './model/gpxImport';
import { points2string } from './model/loadRouteData';
import { restoreLevelState } from './model/mapLevel';
import {
  displayURL,
  dropMissingFavourite,
  isSaveAwaited,
  leaveRoute,
  resumeFavourite,
  updateRouteFav,
} from './model/routeFavourite';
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
let isLastOwn = false;
let isDrawn = false;
/** The app also goes home by itself. */
let isSentHome = false;
/** As somebody else has drawn it. It can be had again, and takes the place of the user's own only once it is changed. */
let givenRoute: string | undefined = '';
/** The route that came last from a file, and its text. */
let imported = { route: '', content: '' };
/** Another route is being put in the place of the one before. */
let isChanging = false;
/** The favourite that was asked for. */
let askedId: string | undefined;
let stopFollowing: (() => void) | undefined;
/** A long file takes its time; what is opened meanwhile takes its place. */
const openings = new NewestRun();

function keepRoute(): void {
  if (isChanging) return;
  const coords = points2string(get(rpWaypoints).points);
  if (coords && coords !== givenRoute) givenRoute = undefined;
  const isOwn = givenRoute === undefined;
  if (coords || givenRoute !== '') [lastRouteText, isLastOwn] = [coords, isOwn];
  if (isOwn) keepDrawnRoute(coords ? { coords, view: get(rpView) } : null);
}

function noteChange(): void {
  displayURL();
  updateRouteFav();
  keepRoute();
}

function startPlanner(): void {
  broadcast.emit('globeClose');
  broadcast.emit('rqstClose', 'distance');
  leaveRoute();
  givenRoute = '';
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
  events.addBroadcastListener('favChanged', () => {
    if (get(rpId)) void dropMissingFavourite();
    // Changes of a route that was given must not get into a favourite that happens to be the same.
    else if (givenRoute === undefined || isSaveAwaited()) void resumeFavourite();
    // It may come with a sign-in, or late.
    else if (askedId) void resumeFavourite(askedId);
  });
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

/**
 * Once the user has closed the planner, a drawn route that is no favourite is back in the tool that drew it. With a
 * mouse the context menu leads back.
 */
function leaveToUser(): void {
  if (isSentHome || pluginsCtrl.hasStepTo('rplanner')) return;
  if (!rootScope.isMobileOrTablet || !isDrawn || get(rpId) || !hasRoute()) {
    if (givenRoute === undefined) putRouteAway();
    return;
  }
  const coords = lastRouteText;
  queueMicrotask(() => {
    if (!plugins.rplanner.isOpenOrOpening) broadcast.emit('rqstOpen', 'distance', { coords, isDrawn: true });
  });
}

export function stopPlanner(): void {
  openings.cancel();
  rpIsImporting.set(false);
  leaveToUser();
  stopFollowing?.();
  stopFollowing = undefined;
  leaveRoute();
  disableRouteLayer();
  restoreLevelState();
  broadcast.emit('rqstClose', 'share');
}

/** The empty route belongs to no favourite: what is drawn next is another route. */
export function resetRoute(): void {
  askedId = undefined;
  leaveRoute();
  setWaypoints([]);
}

/** Phones show heights only to those who have chosen that, or come by land. */
function readView(name = '', isChosen = false): RouteView {
  const view = Object.hasOwn(routeViews, name) ? (name as RouteView) : 'elevation';
  return view === 'elevation' && rootScope.isMobileOrTablet && !isChosen ? 'boat' : view;
}

/** Whoever asks for no route goes on with the one that was there last, or with their own. */
function resumeRoute(params: RouteParams): RouteParams {
  if (params.coords || params.import) return params;
  const own = getDrawnRoute();
  // The measuring tool may have changed or removed what the user has drawn.
  const last = isLastOwn ? own?.coords : lastRouteText;
  if (params.source === 'contextmenu' && last) return { ...params, coords: last, view: get(rpView) };
  return own ? { ...params, coords: own.coords, view: params.view ?? own.view } : params;
}

/** As many as a file may have. */
async function readPoints({ coords = '', ...params }: RouteParams): Promise<readonly RoutePoint[]> {
  const points = parseRouteString(coords);
  if (points.length > mostWaypoints) return simplifyWaypoints(points);
  const isFromPoint = !coords && params.source === 'contextmenu' && utils.isValidLatLonObj(params);
  return isFromPoint ? [{ lat: params.lat, lon: params.lon }] : points;
}

export async function openPlanner(given?: PlannerOpenParams | null): Promise<void> {
  const signal = openings.start();
  const wasOpen = Boolean(stopFollowing);
  if (!wasOpen) startPlanner();
  const params = Array.isArray(given) ? {} : resumeRoute(given ?? {});
  rpIsImporting.set(Boolean(params.import));
  const points = Array.isArray(given)
    ? given
    : await (params.import ? readGpxWaypoints(params.content ?? '', signal) : readPoints(params));
  if (signal.aborted) return;
  rpIsImporting.set(false);
  // A wrong file must not cost the route that is being planned.
  if (params.import && !points.length && wasOpen) return displayURL();
  // Its line would lie over the file's.
  if (params.import && points.length) removeUserFile();

  // First of all, so that nothing of the new route gets into the favourite of the old one.
  leaveRoute();
  isChanging = true;
  const { speed, coords, id, departure } = params;
  askedId = id;
  isDrawn = Boolean(params.isDrawn);
  const isOwn =
    isDrawn || (coords ? roundRouteString(coords) === getDrawnRoute()?.coords : !Array.isArray(given));
  if (speed !== undefined && coords) {
    if (!wasOpen) rpView.set('vfr');
    departAtMapTime();
    rpSpeedEnabled.set(true);
    rpMotionSpeed.update((speeds) => ({ ...speeds, vfr: speed, airgram: speed }));
  } else {
    // The speed of a wind belongs to the route along its way alone.
    if (coords !== lastRouteText) rpMotionSpeed.set(store.get('rplannerMotionSpeed'));
    const wasChosen = Boolean(params.view) && (isOwn || departure !== undefined);
    rpView.set(readView(params.view, wasChosen || isOverLand(params.content ?? '')));
  }
  if (departure !== undefined) rpTsStart.set(departure);
  setWaypoints(points);
  isChanging = false;
  const route = points2string(get(rpWaypoints).points);
  givenRoute = isOwn ? undefined : route;
  if (!points.length) return;
  if (params.import) imported = { route, content: params.content ?? '' };
  // The file's own screen shows it again on the way back.
  else if (route === imported.route) removeCopies(imported.content);
  keepRoute();
  if (id || isOwn) void resumeFavourite(id);
}
