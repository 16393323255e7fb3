import type { LatLng } from '@tessera';
import { getDistance } from '../../places/get-distance/index';
import { vincentyInverse, type Position } from '../geodesic/index';

export interface WaypointRecord {
  /** The waypoint's name, or its number in the route. */
  ident: number | string;
  /** Within ±180°. */
  point: Position;
  /** Metres to the next waypoint; the last one has none. */
  distance?: number;
  /** Degrees from 0 to 360 on which the leg to the next waypoint sets out. */
  initialBearing?: number;
}

export interface MeasuredRoute {
  points: WaypointRecord[];
  /** Metres. */
  totalDistance: number;
}

/** Metres between two positions, as all routes print them. */
export const measureLeg = (from: Position, to: Position): number =>
  getDistance({ lat: from.lat, lon: from.lng }, { lat: to.lat, lon: to.lng });

/** Of two waypoints in a row at the same place only the second gets a record. */
export function measureRoute(waypoints: readonly { position: LatLng; name?: string }[]): MeasuredRoute {
  const points = waypoints.flatMap(({ position, name }, index): WaypointRecord[] => {
    const record = { ident: name || index + 1, point: position.wrap() };
    const next = waypoints[index + 1]?.position.wrap();
    if (!next) return [record];
    const leg = vincentyInverse(record.point, next);
    if (!leg) return [];
    const initialBearing = (leg.initialBearing + 360) % 360;
    return [{ ...record, distance: measureLeg(record.point, next), initialBearing }];
  });
  return { points, totalDistance: points.reduce((sum, { distance = 0 }) => sum + distance, 0) };
}
