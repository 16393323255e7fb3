/*
 * Checks the map facade against its engine in a real page, as panes and the canvas need layout.
 * Each test builds its map through one helper, which records it in a shared list; the hook after
 * each test empties that list and clears the page.
 */
import { afterEach, expect, test } from 'vitest';
import { FacadeLayer } from './FacadeLayer';
import { TesseraMap } from './TesseraMap';
import type { MapOptions } from './mapOptions';

const maps: TesseraMap[] = [];

function showMap(options: Partial<MapOptions> = {}): TesseraMap {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = 'width: 400px; height: 300px';
  const map = new TesseraMap(container, { center: [50, 15], zoom: 5, ...options });
  maps.push(map);
  return map;
}

afterEach(() => {
  for (const map of maps.splice(0)) {
    const container = map.getContainer();
    map.remove();
    container.remove();
  }
});

test('facade zooms are one more than the engine’s', () => {
  const map = showMap({ minZoom: 3, maxZoom: 16 });
  expect(map.getZoom()).toBe(5);
  expect(map.engineMap.getZoom()).toBe(4);
  // Limits count in engine zooms: the options 3 and 16 read back as 2 and 15, and a maximum of 11
  // stops `setZoom(20)` at facade zoom 12.
  expect([map.getMinZoom(), map.getMaxZoom()]).toEqual([2, 15]);
  map.setMaxZoom(11).setZoom(20);
  expect(map.getZoom()).toBe(12);
});

test('without limits the map takes the engine’s', () => {
  expect(showMap().getZoom()).toBe(5);
});

test('panes follow the camera', () => {
  const map = showMap();
  const element = document.createElement('i');
  const layer = Object.assign(new FacadeLayer(), {
    onAdd: () => layer.getPane()?.append(element),
    onRemove: () => element.remove(),
  });
  map.addLayer(layer);
  // The element is placed once, before the pan, so it stays within a pixel of its point only if
  // the pane itself moves.
  const { x, y } = map.latLngToLayerPoint([51, 16]);
  element.style.cssText = `position: absolute; left: ${x}px; top: ${y}px`;
  map.panBy([37, -20]);
  const onScreen = map.latLngToContainerPoint([51, 16]);
  const { left, top } = element.getBoundingClientRect();
  const canvas = map.engineMap.getCanvas().getBoundingClientRect();
  expect(Math.abs(left - canvas.left - onScreen.x)).toBeLessThan(1);
  expect(Math.abs(top - canvas.top - onScreen.y)).toBeLessThan(1);
});
