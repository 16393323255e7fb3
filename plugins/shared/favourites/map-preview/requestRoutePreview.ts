/*
 * Draws a route through the shared preview map: `setup` adds the veil and the line and fits the
 * camera, and `teardown` takes both away so that the next picture starts without them.
 */
import { Polyline } from '@tessera';
import { requestMapPreview } from './requestMapPreview';

type Point = [lat: number, lon: number];

const veilId = 'grey';

/** A leg over the 180th meridian takes the short way. */
function unwrap(points: readonly Point[]): Point[] {
  // Each longitude moves by whole turns to lie nearest the one before: 170 then -170 becomes 170
  // then 190.
  let previous = points[0]?.[1] ?? 0;
  return points.map(([lat, lon]) => [lat, (previous = lon + 360 * Math.round((previous - lon) / 360))]);
}

/** The route as a red line over a dimmed map. */
export function requestRoutePreview(
  points: readonly Point[],
  width: number,
  height: number,
  signal?: AbortSignal,
): Promise<HTMLElement> {
  const line = new Polyline(unwrap(points), { color: 'red', weight: 2 });
  return requestMapPreview({
    width,
    height,
    signal,
    setup(map) {
      const paint = { 'background-color': '#808080', 'background-opacity': 0.5 };
      map.addEngineOrderedLayerToBucket({ id: veilId, type: 'background', paint }, 1);
      map.addLayer(line).fitBounds(line.getBounds(), { padding: 10, animate: false });
    },
    teardown(map) {
      // Where `setup` failed early, the veil may not be there.
      if (map.engineMap.getLayer(veilId)) map.removeEngineOrderedLayer(veilId);
      map.removeLayer(line);
    },
  });
}
