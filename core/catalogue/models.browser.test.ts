/*
 * Moves a simulated map over America, Europe and the Pacific and checks which products are offered
 * and which one stays selected. The helper shifts the shared center and the stored coordinates
 * together, then reads the resulting list. The second test builds on the listener that the first
 * one attaches, so their order matters.
 */
import { expect, test } from 'vitest';
import { broadcast } from '../foundation/events/broadcast';
import { store } from '../foundation/settings/store';
import * as models from './models';
import type { ViewedMap } from './Product';

let center = { lat: 0, lng: 0 };
const pixelsPerDegree = 20;

/** A view of the window's size in which degrees are equally wide everywhere. */
const map: ViewedMap = {
  getBounds: () => ({
    getNorthWest: () => map.containerPointToLatLng([0, 0]),
    getSouthEast: () => map.containerPointToLatLng([innerWidth, innerHeight]),
  }),
  latLngToContainerPoint: ({ lat, lng }) => ({
    x: innerWidth / 2 + (lng - center.lng) * pixelsPerDegree,
    y: innerHeight / 2 - (lat - center.lat) * pixelsPerDegree,
  }),
  containerPointToLatLng: ([x, y]) => ({
    lat: center.lat - (y - innerHeight / 2) / pixelsPerDegree,
    lng: center.lng + (x - innerWidth / 2) / pixelsPerDegree,
  }),
};

function lookAt(lat: number, lng: number): string[] {
  // The view has to move first, because storing mapCoords makes the listener measure the map at
  // once.
  center = { lat, lng };
  store.set('mapCoords', { source: 'maps', lat, lon: lng, zoom: 5 });
  return store.get('visibleProducts');
}

test('offers the regional products in the view and leaves one that was left behind', async () => {
  models.init(() => map);
  store.set('overlay', 'wind', { forceChange: true });
  store.set('product', 'hrrrConus');
  store.set('preferredProduct', 'ecmwf');
  // Nothing listens to mapCoords until paramsChanged has fired, so this move leaves the list as it
  // was.
  expect(lookAt(40, -100)).not.toContain('hrrrConus');

  broadcast.emit('paramsChanged', {} as never);
  expect(store.get('visibleProducts')).toEqual(expect.arrayContaining(['hrrrConus', 'gfs']));
  expect(store.get('product')).toBe('hrrrConus');

  const inPrague = lookAt(50, 14);
  expect(inPrague).toEqual(expect.arrayContaining(['iconD2', 'czeAladin', 'ecmwf']));
  expect(inPrague).not.toContain('hrrrConus');
  expect(store.get('product')).toBe('ecmwf');

  // The model for Central Europe belongs to that for Europe, which has no data in America either.
  store.set('product', 'iconD2');
  store.set('preferredProduct', 'iconEu');
  lookAt(40, -100);
  expect(store.get('product')).toBe('icon');
});

test('a rim of the view does not count, and the view runs on beyond the date line', () => {
  const widthInDegrees = innerWidth / pixelsPerDegree;
  // Here the right edge of the view lies at 120° east: a window 1280 pixels wide spans 64 degrees,
  // which gives 88. The shifts below uncover strips of 3.2 and 9.6 degrees, and just the wider one
  // gets past the ignored rim.
  const westOfJapan = 120 - widthInDegrees / 2;
  expect(lookAt(35, westOfJapan + 0.05 * widthInDegrees)).not.toContain('jmaMsm');
  expect(lookAt(35, westOfJapan + 0.15 * widthInDegrees)).toContain('jmaMsm');
  // Longitude 200 is 160° west, written without wrapping.
  expect(lookAt(20, 200)).toContain('rrfs-hi');
});
