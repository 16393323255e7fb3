/*
 * Checks popups, tooltips, groups, GeoJSON layers and image overlays against a real page layout.
 * Each test gets a fresh map of 400 × 300 pixels in the top left corner of the page, so container
 * points can be compared directly with client rectangles. Places are mostly given in pixels and
 * converted to coordinates, and content has a fixed size, which makes the expected edges plain
 * arithmetic. Tests about events collect the event types in a shared list and compare their order.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import {
  divIcon,
  featureGroup,
  geoJSON,
  imageOverlay,
  layerGroup,
  marker,
  polygon,
  polyline,
  popup,
  tooltip,
  type Layer,
  type TesseraMap,
} from '../index';
import { showTestMap } from '../testMap';
import type { FeatureCollection } from 'geojson';

let map: TesseraMap;
/**
 * Event types in order of arrival, emptied before each test.
 */
let seen: string[];
beforeEach(() => {
  map = showTestMap();
  seen = [];
});
// Takes the container out of the page too, so `elementFromPoint` can't hit an old map.
afterEach(() => map.remove());

const at = (x: number, y: number) => map.containerPointToLatLng([x, y]);
/**
 * Content of a known size keeps the results independent of fonts.
 */
const box = (width: number, height = 20) => `<div style="width: ${width}px; height: ${height}px"></div>`;
const find = (selector: string) => map.getContainer().querySelector<HTMLElement>(selector);

describe('popups', () => {
  // The bound that wins shows in the width, plus one pixel: 120 is raised to 200, 500 is cut to
  // 300 by default, and a minimum of 400 beats a maximum of 300.
  test.each([
    { options: { minWidth: 200 }, content: 120, width: 201 },
    { options: {}, content: 500, width: 301 },
    { options: { minWidth: 400, maxWidth: 300 }, content: 120, width: 401 },
  ])('$options with content of $content px', ({ options, content, width }) => {
    map.openPopup(popup({ ...options, autoPan: false }).setContent(box(content)), at(200, 200));
    expect(find('.tessera-popup-content')?.style.width).toBe(`${width}px`);
  });

  test('the tip points at the place, and moves with it through a zoom', () => {
    map.openPopup(popup({ autoPan: false }).setContent('here'), at(200, 200));
    const expectTip = () => {
      const tip = find('.tessera-popup-tip')!.getBoundingClientRect();
      const place = map.latLngToContainerPoint(map._popup!.getLatLng()!);
      expect(Math.abs(tip.bottom - place.y)).toBeLessThan(1.5);
      expect(Math.abs((tip.left + tip.right) / 2 - place.x)).toBeLessThan(1.5);
    };
    expectTip();
    // Both the center and the zoom change, from 5 to 6, so the popup has to be placed anew.
    map.setView(at(180, 140), 6);
    expectTip();
  });

  test('the map pans until the popup is in view; without autoPan it stays', () => {
    const center = map.getCenter();
    const shown = popup({ autoPan: false }).setContent(box(100, 50));
    // Centred on x = 390, content 100 wide would reach 440 on a map of 400, so only `autoPan:
    // false` can explain a map that stays.
    map.openPopup(shown, at(390, 30));
    expect(map.getCenter().equals(center)).toBe(true);
    shown.close();
    map.openPopup(popup().setContent(box(100, 50)), at(390, 30));
    const { right, top } = find('.tessera-popup')!.getBoundingClientRect();
    // The pan stops with 5 pixels to spare: 400 - 5 = 395 at the right, 5 at the top.
    expect(right).toBeCloseTo(395, 0);
    expect(top).toBeCloseTo(5, 0);
  });

  test('one covers the markers under it', () => {
    // The marker's spot lies 30 pixels above the popup's place, within the 50 pixels its content
    // takes up.
    marker(at(200, 170), { icon: divIcon({ iconSize: [20, 20] }) }).addTo(map);
    map.openPopup(popup().setContent(box(100, 50)), at(200, 200));
    expect(document.elementFromPoint(200, 170)?.closest('.tessera-popup')).not.toBeNull();
  });

  test('one closes when another opens, unless it has said otherwise', () => {
    map.on('popupopen popupclose', ({ type }) => seen.push(type));
    map.openPopup('one', at(100, 200));
    map.openPopup(popup({ autoClose: false }).setContent('two'), at(200, 200));
    // The old popup reports its closing before the new one reports its opening.
    expect(seen).toEqual(['popupopen', 'popupclose', 'popupopen']);
    map.openPopup('three', at(300, 200));
    // "two" has `autoClose: false` and stays beside "three"; "one" is gone already.
    expect(map.getContainer().querySelectorAll('.tessera-popup')).toHaveLength(2);
  });

  test('the close button closes and leaves the address as it is', () => {
    const { href } = location;
    map.openPopup('one', at(200, 200));
    find('.tessera-popup-close-button')?.click();
    expect(find('.tessera-popup')).toBeNull();
    expect(location.href).toBe(href);
  });

  test('a marker’s second click closes its popup, a line’s opens it at the new place', () => {
    const icon = divIcon({ iconSize: [20, 20] });
    const shown = marker(at(200, 200), { icon }).addTo(map).bindPopup('marker', { autoPan: false });
    shown.getElement()?.click();
    expect(shown.isPopupOpen()).toBe(true);
    shown.getElement()?.click();
    expect(shown.isPopupOpen()).toBe(false);
    const line = polyline([at(0, 200), at(400, 200)], { interactive: true })
      .addTo(map)
      .bindPopup('line');
    // Both clicks carry a place of their own. The second must move the popup to x = 200, where a
    // marker's would close it.
    line.fire('click', { latlng: at(100, 200) });
    line.fire('click', { latlng: at(200, 200) });
    expect(map.latLngToContainerPoint(line.getPopup()!.getLatLng()!).x).toBeCloseTo(200);
  });

  test('a popup bound to a group opens at its first member on the map', () => {
    const shown = marker(at(100, 200), { icon: divIcon() });
    // The group is not on a map yet, so this call opens nothing.
    const group = featureGroup([shown]).bindPopup('group').openPopup();
    expect(group.isPopupOpen()).toBe(false);
    group.addTo(map).openPopup();
    // `toBe` asks for the marker's very own LatLng object, not an equal one.
    expect(group.getPopup()?.getLatLng()).toBe(shown.getLatLng());
  });
});

describe('tooltips', () => {
  // The box measures 40 × 20 and the place is at y = 200. Centred, it starts at 200 - 20 = 180 and
  // 200 - 10 = 190. The other sides keep a gap of 8 pixels: "top" gives 200 - 20 - 8 = 172, and
  // "auto" at x = 300 turns left, to 300 - 40 - 8 = 252.
  test.each([
    { direction: 'top', x: 200, left: 180, top: 172 },
    { direction: 'bottom', x: 200, left: 180, top: 208 },
    { direction: 'center', x: 200, left: 180, top: 190 },
    { direction: 'auto', x: 100, left: 108, top: 190 },
    { direction: 'auto', x: 300, left: 252, top: 190 },
  ])('$direction at x $x', ({ direction, x, left, top }) => {
    // Without padding the tooltip is exactly as large as its content, which the expected numbers
    // count on.
    const content = '<style>.bare { padding: 0 !important }</style>' + box(40);
    map.openTooltip(tooltip({ direction, className: 'bare' }).setContent(content), at(x, 200));
    const place = find('.tessera-tooltip')!.getBoundingClientRect();
    expect([Math.round(place.left), Math.round(place.top)]).toEqual([left, top]);
  });

  test('one that is bound anew opens as the new one does', () => {
    const shown = marker(at(200, 200)).bindTooltip('hover').addTo(map);
    // Bound while the marker is on the map, a permanent tooltip opens at once, and the hover
    // listeners of the first binding must no longer close it.
    shown.bindTooltip('always', { permanent: true });
    shown.fire('mouseout');
    expect(shown.isTooltipOpen()).toBe(true);
    // The other way round, nothing of the permanent binding may open the tooltip when the marker
    // is added again.
    shown.remove().unbindTooltip().bindTooltip('hover').addTo(map);
    expect(shown.isTooltipOpen()).toBe(false);
    shown.fire('mouseover');
    expect(shown.isTooltipOpen()).toBe(true);
  });

  test('one opens on hover and on keyboard focus, and describes the marker', () => {
    const shown = marker(at(100, 200), { icon: divIcon() }).bindTooltip('name').addTo(map);
    shown.fire('mouseover', { latlng: at(100, 200) });
    expect(shown.isTooltipOpen()).toBe(true);
    expect(shown.getElement()?.getAttribute('aria-describedby')).toBe(find('.tessera-tooltip')?.id);
    shown.fire('mouseout');
    expect(shown.isTooltipOpen()).toBe(false);
    shown.remove();
    // The event is dispatched by hand, so the page itself needs no focus. Taking the marker off
    // and adding it again must leave focus working.
    shown.addTo(map).getElement()?.dispatchEvent(new FocusEvent('focus'));
    expect(shown.isTooltipOpen()).toBe(true);
  });
});

test('groups hand their members’ events on, measure them and take them along', () => {
  const icon = divIcon();
  const dot = marker([10, 20], { icon });
  const group = featureGroup([dot, polyline([[0, 0], [5, 30]])]); // prettier-ignore
  group.on('layeradd layerremove mouseover', ({ type }) => seen.push(type));
  // West, south, east, north: longitudes run from 0 to 30, latitudes from 0 to 10.
  expect(group.getBounds().toBBoxString()).toBe('0,0,30,10');
  // The dot is a member already, so no "layeradd" may show up in the list below.
  group.addLayer(dot);
  layerGroup([group]).addTo(map);
  expect(map.hasLayer(dot)).toBe(true);
  // The last argument lets the event travel on to the group.
  dot.fire('mouseover', null, true);
  group.removeLayer(dot);
  expect(map.hasLayer(dot)).toBe(false);
  expect(seen).toEqual(['mouseover', 'layerremove']);
});

describe('GeoJSON', () => {
  // One feature for each kind of geometry, with a third coordinate in the first point and a hole
  // in the polygon, as these are easily lost on the way. The ids double as line weights in the
  // style test.
  const data: FeatureCollection = {
    type: 'FeatureCollection',
    features: [
      { type: 'Feature', properties: { id: 1 }, geometry: { type: 'Point', coordinates: [10, 50, 7] } },
      { type: 'Feature', properties: { id: 2 }, geometry: { type: 'LineString', coordinates: [[10, 50], [11, 51]] } }, // prettier-ignore
      { type: 'Feature', properties: { id: 3 }, geometry: { type: 'MultiPoint', coordinates: [[1, 2], [3, 4]] } }, // prettier-ignore
      { type: 'Feature', properties: { id: 4 }, geometry: { type: 'Polygon', coordinates: [[[0, 0], [0, 1], [1, 1], [0, 0]], [[0.1, 0.1], [0.1, 0.2], [0.2, 0.2], [0.1, 0.1]]] } }, // prettier-ignore
      { type: 'Feature', properties: { id: 5 }, geometry: { type: 'MultiPolygon', coordinates: [[[[0, 0], [0, 1], [1, 1], [0, 0]]], [[[5, 5], [5, 6], [6, 6], [5, 5]]]] } }, // prettier-ignore
      { type: 'Feature', properties: { id: 6 }, geometry: { type: 'GeometryCollection', geometries: [{ type: 'Point', coordinates: [1, 2] }] } }, // prettier-ignore
    ],
  };

  test('what is read is written again', () => {
    expect(geoJSON(data).addTo(map).toGeoJSON()).toEqual(data);
  });

  test('filters, skips what has no geometry and refuses what it doesn’t know', () => {
    const isPoint = (object: object) => (object as { geometry: { type: string } }).geometry.type === 'Point';
    expect(geoJSON(data, { filter: isPoint }).getLayers()).toHaveLength(1);
    const noPlace = { type: 'Point', coordinates: [null, null] };
    // No geometry, no coordinates and empty coordinates all give no layer rather than an error.
    for (const geometry of [null, { type: 'Point', coordinates: [] }, noPlace])
      expect(geoJSON({ type: 'Feature', properties: {}, geometry } as never).getLayers()).toEqual([]);
    // Only [7, 46] and [8, 47] are usable; the rest is dropped, and the bounds show what is left.
    const gaps = [[null, null], [7, 46], null, [], [8, 47]];
    // The second round wraps the same line in a MultiLineString, behind an empty line.
    for (const coordinates of [gaps, [[], gaps]]) {
      const type = coordinates === gaps ? 'LineString' : 'MultiLineString';
      expect(
        geoJSON({ type, coordinates } as never)
          .getBounds()
          .toBBoxString(),
      ).toBe('7,46,8,47');
    }
    expect(() => geoJSON({ type: 'Blob' } as never)).toThrow('Invalid GeoJSON object.');
  });

  test('a reset brings back the style by feature', () => {
    const style = (feature?: { properties: unknown }) => ({
      weight: (feature?.properties as { id: number }).id,
    });
    const layer = geoJSON(data, { style, color: 'green' });
    // The second feature has id 2, hence weight 2 from the style function.
    const line = layer.getLayers()[1] as Layer & { options: object };
    layer.setStyle({ color: 'red', weight: 9 });
    expect(line.options).toMatchObject({ color: 'red', weight: 9 });
    layer.resetStyle();
    // Green comes back from the plain options and 2 from the function, so a reset has to combine
    // both.
    expect(line.options).toMatchObject({ color: 'green', weight: 2 });
  });

  test('rings are closed, with as many decimals as asked for', () => {
    // The last point repeats the first and is dropped on reading, so three remain; writing adds it
    // again.
    const triangle = polygon([[0, 0], [0, 1.2345], [1, 1], [0, 0]]); // prettier-ignore
    expect(triangle.getLatLngs()[0]).toHaveLength(3);
    // GeoJSON puts longitude first: latitude 0, longitude 1.2345 becomes [1.23, 0] with two
    // decimals.
    expect(triangle.toGeoJSON(2).geometry).toEqual({
      type: 'Polygon',
      coordinates: [[[0, 0], [1.23, 0], [1, 1], [0, 0]]], // prettier-ignore
    });
  });
});

test('a picture covers its box, and its replacement is tried once', async () => {
  const picture = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='1' height='1'/>";
  // The first address holds no picture and fails to load, which brings in the replacement.
  const overlay = imageOverlay('data:,', [[48, 12], [52, 18]], { errorOverlayUrl: picture }); // prettier-ignore
  const loaded = new Promise((resolve) => overlay.on('load', resolve));
  overlay.on('error', () => seen.push('error')).addTo(map);
  await loaded;
  expect(seen).toEqual(['error']);
  map.setZoom(6);
  const shown = overlay.getElement()!.getBoundingClientRect();
  // The north-western corner of the box; the right edge is measured from the south-eastern one.
  const corner = map.latLngToContainerPoint([52, 12]);
  expect(shown.left).toBeCloseTo(corner.x, 0);
  expect(shown.top).toBeCloseTo(corner.y, 0);
  expect(shown.right).toBeCloseTo(map.latLngToContainerPoint([48, 18]).x, 0);
});
