/*
 * Measures the distance from a given place to the pointer on the map. Opening draws a line and a
 * marker and registers the listeners; a click, a context menu or the closable asks for closing by
 * broadcast. One clean-up function, kept at module level, takes everything down again.
 */
import { broadcast, closables, format, map, utils, type LatLon } from '@kovraCore';
import { LatLng, Marker, type FacadePointerEvent } from '@tessera';
import { createWaypointIcon, RouteLine } from '../shared/routes/route-line/index';

export { default as __css } from './page.css?inline';

/**
 * Set only while a line is drawn.
 */
let cleanUp: (() => void) | undefined;

const inUnit = (metres: number, unitM: number) => format.thousands((metres / unitM).toFixed(1));

const getText = (metres: number) => `${inUnit(metres, 1000)} km (${inUnit(metres, 1852)} NM)`;

const close = () => broadcast.emit('rqstClose', 'distance-desktop');

/**
 * The right click only ends the measuring: neither the browser's menu nor listeners further down
 * get the event.
 */
function closeInPlaceOfMenu(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
  close();
}

/** Draws a line from the place to the pointer, until a click or Escape. */
export function onopen(params?: LatLon): void {
  // Opening again first removes the former line, even if the new place turns out invalid.
  ondestroy();
  if (!utils.isValidLatLonObj(params)) return;
  broadcast.emit('globeClose');
  const start = new LatLng(params.lat, params.lon);
  const line = new RouteLine({ opacity: 0.8, labels: { getText, shortestPx: 32, offsetPx: -14 } }).addTo(
    map.map,
  );
  const marker = new Marker(start, { icon: createWaypointIcon(), interactive: false, keyboard: false }).addTo(
    map.map,
  );
  const followPointer = ({ latlng }: FacadePointerEvent) => line.setWaypoints([start, latlng]);
  map.map.on('mousemove', followPointer).on('click', close);
  // Capturing on the document comes before the handlers of the elements below; removal must pass
  // the same flag.
  document.addEventListener('contextmenu', closeInPlaceOfMenu, true);
  const endClosable = closables.addClosable({ node: map.map.getContainer(), close });

  cleanUp = () => {
    map.map.off('mousemove', followPointer).off('click', close);
    document.removeEventListener('contextmenu', closeInPlaceOfMenu, true);
    endClosable();
    line.remove();
    marker.remove();
  };
}

export function ondestroy(): void {
  cleanUp?.();
  // Forgotten after use, so a second call does nothing.
  cleanUp = undefined;
}
