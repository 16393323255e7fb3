/*
 * Measures a route made of great-circle legs and spreads samples evenly over it. The lengths from
 * measureLegs are summed for the total, and sampleRoute walks through them to turn each distance
 * into a leg and a share of it. Points keep the longitude first because d3-geo expects that order.
 */
import { geoDistance, geoInterpolate } from 'd3-geo';

export type RoutePoints = [lon: number, lat: number][];

export interface RouteSample {
  lat: number;
  lon: number;
  /** Metres from the start. */
  distance: number;
  /** Degrees of the direction of travel. */
  bearing: number;
}

const earthRadiusM = 6_371_000;
const radians = Math.PI / 180;

const measureLegs = (points: RoutePoints) =>
  points.slice(1).map((end, i) => earthRadiusM * geoDistance(points[i]!, end));

export const measureRoute = (points: RoutePoints): number =>
  measureLegs(points).reduce((sum, metres) => sum + metres, 0);

function getBearing([fromLon, fromLat]: number[], [toLon, toLat]: number[]): number {
  const [lat1, lat2, turn] = [fromLat! * radians, toLat! * radians, (toLon! - fromLon!) * radians];
  const north = Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(turn);
  return (Math.atan2(Math.sin(turn) * Math.cos(lat2), north) / radians + 360) % 360;
}

/** Places at equal distances along the great circles of a route that has a length, from its start to its end. */
export function sampleRoute(points: RoutePoints, count: number): RouteSample[] {
  // A point given twice makes a leg of length 0, which would divide by zero below.
  const legs = measureLegs(points)
    .map((metres, i) => ({ metres, getPlace: geoInterpolate(points[i]!, points[i + 1]!) }))
    .filter(({ metres }) => metres > 0);
  const total = measureRoute(points);
  let [index, legStart] = [0, 0];
  return Array.from({ length: count }, (_, i) => {
    const distance = (total * i) / (count - 1);
    // Distances only rise, so `index` and `legStart` carry on from the sample before. With legs of
    // 100 and 50 km, a sample at 120 km lies at 0.4 of the second. The last leg is never left,
    // even if rounding puts the end slightly beyond it.
    while (index < legs.length - 1 && distance > legStart + legs[index]!.metres) {
      legStart += legs[index++]!.metres;
    }
    const { metres, getPlace } = legs[index]!;
    const share = (distance - legStart) / metres;
    const [lon, lat] = getPlace(share);
    return { lat, lon, distance, bearing: getBearing([lon, lat], getPlace(share + 0.001)) };
  });
}
