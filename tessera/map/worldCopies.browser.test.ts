/*
 * Adds one layer of each listed kind at 179° east, moves the view over the date line and checks
 * that the layer's element follows to the copy of the world in view. The element's middle must lie
 * within 3 pixels of where the map projects the expected longitude.
 */
import { expect, test } from 'vitest';
import {
  circle,
  circleMarker,
  divIcon,
  imageOverlay,
  marker,
  polygon,
  polyline,
  popup,
  type Layer,
  type TesseraMap,
} from '../index';
import { showReadyMap } from '../testMap';

const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
const corners: [number, number][] = [
  [1, 178],
  [-1, 180],
];

/** Each stands around the equator at 179° east. */
const layers: [string, () => Layer, (map: TesseraMap) => Element | null | undefined][] = [
  [
    'marker',
    () => marker([0, 179], { icon: divIcon() }),
    (map) => map.getPane('markerPane')?.firstElementChild,
  ],
  [
    'popup',
    () => popup({ autoPan: false }).setContent('here').setLatLng([0, 179]),
    (map) => find(map, '.tessera-popup-tip'),
  ],
  ['line', () => polyline(corners), (map) => find(map, 'path')],
  ['area', () => polygon([...corners, [-1, 178]]), (map) => find(map, 'path')],
  ['circle', () => circle([0, 179], 50_000), (map) => find(map, 'path')],
  ['circle marker', () => circleMarker([0, 179]), (map) => find(map, 'path')],
  ['picture', () => imageOverlay(pixel, corners), (map) => find(map, 'img')],
];
/**
 * The getters above can use it although it is declared after them, since they run only inside the
 * tests.
 */
const find = (map: TesseraMap, selector: string) => map.getContainer().querySelector(selector);

test.each(layers)('a %s stays in view beyond the date line', async (_, create, getElement) => {
  const map = await showReadyMap({ center: [0, 175], zoom: 5 });
  map.addLayer(create());
  const expectInPlace = (lng: number) => {
    const { left, right } = getElement(map)!.getBoundingClientRect();
    const place = map.latLngToContainerPoint([0, lng]);
    expect(Math.abs((left + right) / 2 - place.x)).toBeLessThan(3);
  };
  expectInPlace(179);
  // Panned step by step, as a finger does.
  for (const lng of [179, -178, -175]) {
    map.setView([0, lng]);
    // 179 − 360 = −181, the same meridian one world further west, which lies 3 degrees left of a
    // centre at −178.
    expectInPlace(lng < 0 ? -181 : 179);
  }
  map.setView([0, -177], 6);
  expectInPlace(-181);
});
