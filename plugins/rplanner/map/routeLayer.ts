/*
 * Lets the user edit the route on the map, and hands each finished change to the rest of the
 * planner through `rpWaypoints`. Adding, inserting, deleting and reversing build a new list, from
 * which `rebuildWaypoints` makes all markers anew and publishes the route. A drag instead changes
 * its waypoint in place, redraws the line at once and publishes only at rest or on release. The
 * module holds one route at a time, so `enableRouteLayer` and `disableRouteLayer` have to be
 * called in turn.
 */
import { broadcast, EventManager, map, metrics, rootScope, singleclick, trans, utils } from '@kovraCore';
import { LatLng, Marker, type FacadePointerEvent } from '@tessera';
import { get } from 'svelte/store';
import { clickOutside } from '../../shared/gestures/click-outside/index';
import { whenTurned } from '../../shared/panes/when-turned/index';
import {
  createWaypointIcon,
  measureRoute,
  RouteLine,
  thinOutNumbers,
} from '../../shared/routes/route-line/index';
import type { RoutePoint } from '../../shared/routes/route-text/index';
import { fitMap } from '../../shared/ui/fit-map/index';
import { glyphs } from '../../shared/ui/glyph/index';
import { rpHoverPosition, rpView, rpWaypoints } from '../model/routeStores';
import { extraHeight, isFlyingView } from '../model/views';
import { pointAtFraction } from './pointAtFraction';

interface Waypoint {
  position: LatLng;
  name?: string;
}

/** A dragged waypoint that rests so long gets its forecast before it is let go. */
const restMs = 500;
const timesPx = 70;
/** Where a press of an arrow key takes a waypoint, in pixels. */
const keySteps: Partial<Record<string, [x: number, y: number]>> = {
  ArrowLeft: [-10, 0],
  ArrowRight: [10, 0],
  ArrowUp: [0, -10],
  ArrowDown: [0, 10],
};

const line = new RouteLine({
  interactive: true,
  pane: 'markerPane',
  labels: { getText: (metres) => metrics.distance.convertValue(metres), shortestPx: 100, offsetPx: 14 },
}).on('click', insertWaypoint);

const events = new EventManager();
let waypoints: Waypoint[] = [];
/**
 * Runs parallel to `waypoints`: the same index means the same point.
 */
let markers: Marker[] = [];
/** The one that the user is dragging. */
let dragged: Marker | undefined;
let hoverMarker: Marker | undefined;
/**
 * Set only while a drag has moved something that is not yet published.
 */
let restTimer: ReturnType<typeof setTimeout> | undefined;
let stopFollowingTurns: (() => void) | undefined;

function drawLine(): void {
  line.setWaypoints(waypoints.map(({ position }) => position));
}

function publishRoute(): void {
  // Whatever was waiting is part of this route, so the timer has nothing left to do; `dragend`
  // sees that by the undefined.
  clearTimeout(restTimer);
  restTimer = undefined;
  rpWaypoints.set(measureRoute(waypoints));
}

function createDeleteButton(): HTMLElement {
  const button = document.createElement('span');
  button.className = 'waypoint-delete';
  button.title = trans.t.DELETE;
  button.dataset.icon = glyphs.close;
  return button;
}

function createMarker(waypoint: Waypoint, index: number): Marker {
  const button = createDeleteButton();
  // The number is fixed here, which holds because each change of the order or count creates all
  // markers anew.
  const icon = createWaypointIcon(waypoint.name || index + 1, button);
  const marker = new Marker(waypoint.position, {
    icon,
    draggable: true,
    autoPanOnFocus: false,
  });
  marker.on('dragstart', () => (dragged = marker));
  marker.on('drag', () => {
    // The waypoint object stays the same, so `waypoints` sees the new place and `deleteWaypoint`
    // still finds it.
    waypoint.position = marker.getLatLng();
    drawLine();
    clearTimeout(restTimer);
    restTimer = setTimeout(publishRoute, restMs);
  });
  marker.on('dragend', () => {
    dragged = undefined;
    numberWaypoints();
    // Let go after 300 ms of rest, the route is published now; after 600 ms the timer has already
    // done it.
    if (restTimer) publishRoute();
  });
  marker.on('click', ({ originalEvent }: FacadePointerEvent) => {
    // The button lies within the marker, so a press on it arrives here as well.
    if (originalEvent.target === button) return deleteWaypoint(waypoint);
    // Fingers can't hover: it stays until the next press elsewhere.
    button.classList.add('display-on-click');
    const presses = clickOutside(marker.getElement()!, () => {
      button.classList.remove('display-on-click');
      presses.destroy();
    });
  });
  marker.addTo(map.map);
  marker.getElement()?.addEventListener('keydown', (event) => {
    const step = keySteps[event.key];
    if (step) {
      // The map stays where it is.
      event.stopPropagation();
      const { x, y } = map.map.latLngToContainerPoint(waypoint.position);
      // Goes the way of a real drag, whose handler reads the marker's new place. No `dragend`
      // follows: the timer publishes, once for several quick presses.
      marker.setLatLng(map.map.containerPointToLatLng([x + step[0], y + step[1]])).fire('drag');
    } else if (event.key === 'Delete' || event.key === 'Backspace') {
      deleteWaypoint(waypoint);
      // `markers` is already the new list, so the same index is the following waypoint; after the
      // last one its predecessor gets the focus, and with none left the map.
      const next = (markers[index] ?? markers.at(-1))?.getElement() ?? map.map.engineMap.getCanvas();
      next.focus({ preventScroll: true });
    }
  });
  return marker;
}

const numberWaypoints = () => thinOutNumbers(markers);

/**
 * Does not publish, so that `disableRouteLayer` can clear the map without emptying the stores.
 */
function drawWaypoints(list: Waypoint[]): void {
  for (const marker of markers) marker.remove();
  waypoints = list;
  markers = list.map(createMarker);
  drawLine();
  numberWaypoints();
}

function rebuildWaypoints(list: Waypoint[]): void {
  drawWaypoints(list);
  publishRoute();
}

function addWaypoint({ lat, lon }: RoutePoint): void {
  const position = new LatLng(lat, lon);
  // A second click on the same place would make a leg of no length.
  if (waypoints.at(-1)?.position.equals(position)) return;
  rebuildWaypoints([...waypoints, { position }]);
  // With the second point the planner grows, maybe over it.
  void utils.painted().then(() => map.ensurePointVisibleY(lat, lon, getCoveredPx()));
}

function insertWaypoint({ latlng, layerPoint }: FacadePointerEvent): void {
  // For leg 0 the index is 1: the new point goes between the first two.
  const index = line.findLeg(layerPoint) + 1;
  rebuildWaypoints([
    ...waypoints.slice(0, index),
    { position: new LatLng(latlng.lat, latlng.lng) },
    ...waypoints.slice(index),
  ]);
}

function deleteWaypoint(waypoint: Waypoint): void {
  // Compares the objects, not the places, so another waypoint at the same place stays.
  rebuildWaypoints(waypoints.filter((other) => other !== waypoint));
  if (!waypoints.length) broadcast.emit('rqstClose', 'rplanner');
}

export function reverseWaypoints(): void {
  // `reverse` works in place, hence the copy. Names go along with their places, while the numbers
  // start anew.
  rebuildWaypoints([...waypoints].reverse());
}

/** With the times above it. On a lying phone the planner stands beside the map. */
function getCoveredPx(): number {
  const { offsetWidth = 0, offsetHeight = 0 } = document.getElementById('plugin-rplanner') ?? {};
  // Narrower than the map means beside it; a planner that is not in the document has width 0 and
  // covers nothing either.
  return offsetWidth < map.map.getSize().x ? 0 : offsetHeight + timesPx;
}

/** The planner covers the bottom, with its time bar and, for flights, a notice; on a lying phone the right side. */
function getMargins() {
  const width = document.getElementById('plugin-rplanner')?.offsetWidth ?? 0;
  if (rootScope.isMobile && width < map.map.getSize().x) {
    return { top: 30, bottom: 50, side: 30, right: width + 30 };
  }
  const notice = isFlyingView(get(rpView)) ? 70 : 0;
  return rootScope.isMobileOrTablet
    ? { top: 80, bottom: 420 + extraHeight + notice, side: 30 }
    : { top: 100, bottom: 430 + notice, side: 190 };
}

/** Leaves the map where it is. */
export function replaceWaypoints(points: readonly RoutePoint[]): void {
  rebuildWaypoints(points.map(({ lat, lon, name }) => ({ position: new LatLng(lat, lon), name })));
}

/** For the same route as it is elsewhere by now: what the user is dragging stays in their hand. */
export function moveWaypoints(points: readonly RoutePoint[]): void {
  // With another count the indices no longer tell which point is which.
  if (points.length !== waypoints.length) return replaceWaypoints(points);
  for (const [index, { lat, lon }] of points.entries()) {
    const marker = markers[index]!;
    if (marker === dragged) continue;
    waypoints[index]!.position = new LatLng(lat, lon);
    marker.setLatLng(waypoints[index]!.position);
  }
  drawLine();
  numberWaypoints();
  // Includes the dragged point where it is now, so nothing is lost when this clears its timer.
  publishRoute();
}

export const lookAtRoute = (): void => utils.onceWindowMoves(showRoute);

function showRoute(): void {
  const first = waypoints[0]?.position;
  if (line.getBounds().isValid()) fitMap(line.getBounds(), getMargins());
  else if (first && !map.map.getBounds().contains(first)) map.map.panTo(first);
}

/**
 * Runs for a new route as well, since the same fraction then lies elsewhere. One marker is moved
 * along, and removed when there is no point.
 */
function placeHoverMarker(): void {
  const fraction = get(rpHoverPosition);
  const point = fraction === null ? undefined : pointAtFraction(get(rpWaypoints), fraction);
  if (point) {
    const options = { icon: map.markers.pulsatingIcon, interactive: false, keyboard: false };
    (hoverMarker ??= new Marker(point, options).addTo(map.map)).setLatLng(point);
  } else {
    hoverMarker?.remove();
    hoverMarker = undefined;
  }
}

export function enableRouteLayer(): void {
  line.addTo(map.map);
  map.map.on('zoomend', numberWaypoints);
  events.addEventedListener(singleclick.singleclick, 'rplanner', addWaypoint);
  events.addBroadcastListener('metricChanged', () => line.redraw());
  events.addComponentStoreListener(rpHoverPosition, placeHoverMarker);
  events.addComponentStoreListener(rpWaypoints, placeHoverMarker);
  if (rootScope.isMobileOrTablet) stopFollowingTurns = whenTurned('rplanner', showRoute);
}

/** Takes the route off the map; the stores keep it, for the screen that is still moving out. */
export function disableRouteLayer(): void {
  // A timer that still ran would later publish the list emptied below, and the stores would lose
  // the route.
  clearTimeout(restTimer);
  // Has to come before the listeners go, as `placeHoverMarker` is what removes the marker.
  rpHoverPosition.set(null);
  events.removeListeners();
  stopFollowingTurns?.();
  map.map.off('zoomend', numberWaypoints);
  drawWaypoints([]);
  line.removeFrom(map.map);
}
