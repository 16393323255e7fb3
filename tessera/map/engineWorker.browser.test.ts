/*
 * Adds a GeoJSON square to a map that is already ready, then polls one pixel until its red fill
 * shows.
 */
import { expect, test } from 'vitest';
import { readPixels, showReadyMap } from '../testMap';

test('sources of the engine that need its workers get them, also long after the start', async () => {
  const map = await showReadyMap({ center: [0, 0], zoom: 5 });
  const { engineMap } = map;
  // Yields [-5, 5], [-5, -5], [5, -5], [5, 5], a ring whose sides don't cross.
  const corners = [-5, 5].flatMap((x) => [-x, x].map((y) => [x, y]));
  engineMap.addSource('square', {
    type: 'geojson',
    data: { type: 'Polygon', coordinates: [[...corners, corners[0]!]] },
  });
  engineMap.addLayer({ id: 'square', type: 'fill', source: 'square', paint: { 'fill-color': '#f00' } });
  await expect.poll(() => readPixels(map, [[200, 150]])).toEqual([[255, 0, 0, 255]]);
});
