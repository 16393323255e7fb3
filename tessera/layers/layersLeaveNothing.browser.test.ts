/*
 * Runs one test for each kind of layer: it adds the layer to a map, uses it, removes it, and does
 * so a second time with the same object. Two measures have to agree that nothing stays: counts of
 * elements, layers and map events, taken before and after, and a record of the page's listeners,
 * kept by replacing the prototype methods of `EventTarget` meanwhile. The counts are compared with
 * a map that has already shown a path, and the record starts empty at that same point.
 */
import { expect, test } from 'vitest';
import {
  canvas,
  circle,
  circleMarker,
  divIcon,
  featureGroup,
  geoJSON,
  GPX,
  imageOverlay,
  KML,
  LatLngGraticule,
  layerGroup,
  marker,
  parseXML,
  polygon,
  polyline,
  popup,
  RotatedImageOverlay,
  svg,
  tooltip,
  type Layer,
  type TesseraMap,
} from '../index';
import { showTestMap } from '../testMap';

type Box = [[number, number], [number, number]];
/**
 * Centred on [50, 15], the view that each round returns to. As a line it is the diagonal; the
 * third corner below makes it a triangle.
 */
const box: Box = [[49, 14], [51, 16]]; // prettier-ignore
const corners = [...box, [51, 14]] as [number, number][];
const icon = divIcon({ html: '<b>x</b>' });
const track =
  '<trk><name>a</name><trkseg><trkpt lat="49" lon="14"/><trkpt lat="51" lon="16"/></trkseg></trk>';
/**
 * Longitude comes first here and in the GeoJSON point, so `15,50` is the place written [50, 15]
 * elsewhere.
 */
const placemark = '<Placemark><name>a</name><Point><coordinates>15,50</coordinates></Point></Placemark>';

/**
 * Functions, so that each test builds its layer only once the listeners are being watched. The
 * keys also name the tests and are looked up in `withoutOverlays`, so a new name has to match
 * there.
 */
const kinds: Record<string, () => Layer> = {
  marker: () => marker([50, 15], { icon, draggable: true, riseOnHover: true, autoPanOnFocus: true }),
  'standard marker': () => marker([50, 15]),
  polyline: () => polyline(box, { interactive: true }),
  polygon: () => polygon(corners, { interactive: true }),
  circle: () => circle([50, 15], 1000, { interactive: true }),
  'circle marker': () => circleMarker([50, 15], { interactive: true }),
  'path of a canvas': () => polygon(corners, { interactive: true, renderer: canvas() }),
  'SVG renderer': () => svg({ continuous: true }),
  'canvas renderer': () => canvas(),
  picture: () => imageOverlay('data:,', box, { interactive: true }),
  'rotated picture': () => new RotatedImageOverlay('data:,', box, { angle: 30 }),
  popup: () => popup({ keepInView: true, closeOnClick: true, interactive: true }).setLatLng([50, 15]),
  tooltip: () => tooltip({ interactive: true }).setLatLng([50, 15]).setContent('x'),
  'layer group': () => layerGroup([marker([50, 15], { icon }), polyline(box)]),
  'feature group': () => featureGroup([marker([50, 15], { icon }), polyline(box)]),
  GeoJSON: () => geoJSON({ type: 'Point', coordinates: [15, 50] }),
  KML: () => new KML(parseXML(`<kml>${placemark}</kml>`)),
  GPX: () => new GPX(parseXML(`<gpx>${track}</gpx>`)).parse(),
  graticule: () => new LatLngGraticule(),
};

const withoutOverlays = new Set([
  ...['SVG renderer', 'canvas renderer', 'picture', 'rotated picture', 'graticule', 'popup', 'tooltip'],
]);

/** Tells which listeners were added since to the window or to what is in the page, and not removed. */
function watchListeners(): { list(): string[]; stop(): void } {
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  const listeners = new Map<EventTarget, Map<string, Set<unknown>>>();
  EventTarget.prototype.addEventListener = function (this: EventTarget, type, listener, options) {
    // A bare `addEventListener(...)` call has no `this`; the browser takes it as the window.
    const target = this ?? window;
    if (!listeners.has(target)) listeners.set(target, new Map());
    const types = listeners.get(target)!;
    types.set(type, (types.get(type) ?? new Set()).add(listener));
    addEventListener.call(target, type, listener, options);
  };
  EventTarget.prototype.removeEventListener = function (this: EventTarget, type, listener, options) {
    const target = this ?? window;
    listeners.get(target)?.get(type)?.delete(listener);
    removeEventListener.call(target, type, listener, options);
  };
  return {
    // Targets outside the page are left out, since their listeners go with them. Two forgotten
    // click listeners on one target give two entries.
    list: () =>
      [...listeners]
        .filter(([target]) => target === window || (target as Node).isConnected)
        .flatMap(([target, types]) =>
          [...types].flatMap(([type, set]) => Array(set.size).fill(`${type} on ${target.constructor.name}`)),
        ),
    stop: () => Object.assign(EventTarget.prototype, { addEventListener, removeEventListener }),
  };
}

function describeMap(map: TesseraMap) {
  return {
    elements: map.getContainer().querySelectorAll('*').length,
    bodyElements: document.body.childElementCount,
    layers: Object.keys(map._layers).length,
    targets: Object.keys(map.interactiveTargets).length,
    mapListeners: Object.values(map._events).flat().length,
  };
}

/** What a user does with a layer while it is there. */
function use(kind: string, layer: Layer, map: TesseraMap): void {
  const event = { latlng: map.getCenter(), originalEvent: new MouseEvent('mousemove') };
  if (!withoutOverlays.has(kind)) layer.bindPopup('popup').bindTooltip('tooltip', { sticky: true });
  // The second `mouseover` leaves the layer hovered when it is removed.
  for (const type of ['mouseover', 'mousemove', 'click', 'mouseout', 'mouseover']) layer.fire(type, event);
  map.panBy([20, 10]).setZoom(6);
}

test.each(Object.keys(kinds))('%s leaves no element, listener or entry behind', (kind) => {
  const map = showTestMap();
  // The map keeps its shared renderer once a path has needed it.
  const first = polyline(box).addTo(map);
  first.remove();
  // Has to follow the first path's removal, or the shared renderer would count as left behind.
  const before = describeMap(map);
  const watch = watchListeners();
  try {
    const layer = kinds[kind]!();
    for (let round = 0; round < 2; round++) {
      layer.addTo(map);
      use(kind, layer, map);
      layer.remove();
      map.setView([50, 15], 5);
    }
    // A renderer of the caller's own stays on the map when its last path goes.
    map.eachLayer((left) => left !== first._renderer && left.remove());
    expect(describeMap(map)).toEqual(before);
    expect(watch.list()).toEqual([]);
  } finally {
    // Must run after a failure too, or the next test would wrap these wrappers.
    watch.stop();
    map.remove();
  }
});
