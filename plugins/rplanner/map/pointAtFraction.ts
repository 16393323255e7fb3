/*
 * Walks along the legs until the one that holds the goal, then goes the rest of the way on a great
 * circle from that leg's first point.
 */
import type { Position } from '../../shared/routes/geodesic/index';
import type { MeasuredRoute } from '../../shared/routes/route-line/index';

const earthRadiusM = 6_378_137;
const radians = Math.PI / 180;
const { sin, cos } = Math;

/** Where a traveller is after that share of the route, from 0 to 1. */
export function pointAtFraction(
  { points, totalDistance }: MeasuredRoute,
  fraction: number,
): Position | undefined {
  const goal = totalDistance * fraction;
  let covered = 0;
  for (const { point, distance, initialBearing } of points) {
    // A point without distance or bearing has no leg to follow.
    if (distance === undefined || initialBearing === undefined) break;
    if (covered + distance >= goal) {
      const [arc, bearing, lat] = [
        (goal - covered) / earthRadiusM,
        initialBearing * radians,
        point.lat * radians,
      ];
      const sinLat = sin(lat) * cos(arc) + cos(lat) * sin(arc) * cos(bearing);
      const turn = Math.atan2(sin(bearing) * sin(arc) * cos(lat), cos(arc) - sin(lat) * sinLat);
      // Brings the longitude back into -180 to 180: 179 plus a turn of 2 gives -179.
      return { lat: Math.asin(sinLat) / radians, lng: ((point.lng + turn / radians + 540) % 360) - 180 };
    }
    covered += distance;
  }
  return undefined;
}
