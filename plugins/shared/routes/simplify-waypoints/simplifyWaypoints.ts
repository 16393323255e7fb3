import type { LatLon } from '@kovraCore';
import { LineUtil, PointTSR } from '@tessera';

/** What a file or a foreign link brings into the planner is thinned out to so many. */
export const mostWaypoints = 100;
const mostPasses = 100;
/** So long a track may hold up the page. */
const sliceMs = 30;

/** Thins a track out to the 100 points or fewer that keep its shape; both ends stay. */
export async function simplifyWaypoints(points: readonly LatLon[]): Promise<LatLon[]> {
  // A step across the 180th meridian must not count as a way around the Earth.
  const plane: PointTSR[] = [];
  let length = 0;
  for (const { lat, lon } of points) {
    const last = plane.at(-1);
    const point = new PointTSR(lat, last ? lon + 360 * Math.round((last.y - lon) / 360) : lon);
    if (last) length += point.distanceTo(last);
    plane.push(point);
  }
  if (!length) return points.length > 1 ? [points[0]!, points.at(-1)!] : [...points];

  let kept = plane;
  let sliceStart = performance.now();
  for (let pass = 0, tolerance = length / points.length / 8; pass < mostPasses; pass++, tolerance *= 1.2) {
    if (performance.now() - sliceStart > sliceMs) {
      await new Promise((resolve) => setTimeout(resolve));
      sliceStart = performance.now();
    }
    kept = LineUtil.simplify(plane, tolerance);
    if (kept.length <= mostWaypoints) break;
  }
  const isKept = new Set(kept);
  return points.filter((_, index) => isKept.has(plane[index]!)).map(({ lat, lon }) => ({ lat, lon }));
}
