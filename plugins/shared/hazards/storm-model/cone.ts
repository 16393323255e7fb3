import polygonClipping from 'polygon-clipping';
import { radians, stormPointLatLng, unwrapPath, type Path, type Position } from './geoLon';

const earthRadiusKm = 6371;

interface ConePoint {
  lat: number;
  lon: number;
  /** km. */
  radius: number | null;
}

interface ConeOptions {
  /** Corners of a circle, at least 12. */
  accuracy: number;
  /** Degrees between the points of the rounded outline; 0 leaves its corners. */
  smoothFactor?: number;
}

interface Circle {
  centre: Position;
  radius: number;
  corners: Path;
}

/** A circle on the ground; its longitudes stay next to that of its centre. */
function circlePolygon([lat, lon]: Position, radiusKm: number, accuracy: number): Path {
  const reach = radiusKm / earthRadiusKm;
  const [sinLat, cosLat] = [Math.sin(lat * radians), Math.cos(lat * radians)];
  return Array.from({ length: accuracy }, (_, corner) => {
    if (!radiusKm) return [lat, lon];
    const bearing = (2 * Math.PI * corner) / accuracy;
    const sinCorner = sinLat * Math.cos(reach) + cosLat * Math.sin(reach) * Math.cos(bearing);
    const east = Math.atan2(
      Math.sin(bearing) * Math.sin(reach) * cosLat,
      Math.cos(reach) - sinLat * sinCorner,
    );
    return [Math.asin(sinCorner) / radians, lon + east / radians];
  });
}

/** Positive on one side of the line through the first two positions, negative on the other. */
const measureSide = (from: Position, to: Position, other: Position) =>
  (to[0] - from[0]) * (other[1] - from[1]) - (to[1] - from[1]) * (other[0] - from[0]);

/**
 * The corners at which one outer tangent touches both circles. Each end of a line walks round its circle for as long
 * as a corner lies outside the line; with one circle inside the other that never ends.
 */
function findTangent(a: Circle, b: Circle, side: 1 | -1): [Position, Position] | undefined {
  const count = a.corners.length;
  const findOutermost = ({ corners }: Circle) => {
    const offsets = corners.map((corner) => side * measureSide(a.centre, b.centre, corner));
    return offsets.indexOf(Math.max(...offsets));
  };
  let [onA, onB] = [findOutermost(a), findOutermost(b)];
  for (let step = 0; step <= 2 * count; step++) {
    const line: [Position, Position] = [a.corners[onA]!, b.corners[onB]!];
    const walk = ({ corners }: Circle, index: number) =>
      [(index + 1) % count, (index + count - 1) % count].find(
        (neighbour) => side * measureSide(...line, corners[neighbour]!) > 1e-12,
      );
    const [nextOnA, nextOnB] = [walk(a, onA), walk(b, onB)];
    if (nextOnA !== undefined) onA = nextOnA;
    else if (nextOnB !== undefined) onB = nextOnB;
    else return line;
  }
  return undefined;
}

/** The four corners between the two outer tangents, if there are such. */
function bridgeCircles(a: Circle, b: Circle): Path | undefined {
  const [left, right] = [findTangent(a, b, 1), findTangent(a, b, -1)];
  return left && right && [...left, right[1], right[0]];
}

/** A denser path through the same points, of cubic curves that pass each point without a corner. */
function smoothPath(points: Path, step: number): Path {
  const tangents = points.map((point, index): Position => {
    const [before, after] = [points[index - 1] ?? point, points[index + 1] ?? point];
    const [north, east] = [after[0] - before[0], after[1] - before[1]];
    const length = Math.hypot(north, east) || 1;
    return [north / length, east / length];
  });
  return points.flatMap((from, index): Path => {
    const to = points[index + 1];
    if (!to) return [from];
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    const curve = (axis: 0 | 1, share: number) => {
      const leaving = from[axis] + 0.35 * length * tangents[index]![axis];
      const arriving = to[axis] - 0.35 * length * tangents[index + 1]![axis];
      const rest = 1 - share;
      return (
        rest ** 3 * from[axis] +
        3 * rest * share * (rest * leaving + share * arriving) +
        share ** 3 * to[axis]
      );
    };
    const count = Math.round(length / step) + 1;
    return Array.from({ length: count }, (_, i) => [curve(0, i / count), curve(1, i / count)]);
  });
}

/** The closed outer ring of the union, without its holes. */
function unite(rings: Path[]): Path | undefined {
  const polygons = polygonClipping.union([rings[0]!], ...rings.slice(1).map((ring) => [ring]));
  if (polygons.length > 1)
    throw new Error('Prediction cone: the circles of the forecast do not hang together');
  return polygons[0]?.[0];
}

/**
 * The outline of where a storm's centre may go, as an open ring with continuous longitudes. The points run from the
 * last forecast to the present position, where the cone has its tip. Throws if they give no single outline.
 */
export function buildPredictionCone(
  points: readonly ConePoint[],
  { accuracy, smoothFactor = 0 }: ConeOptions,
): Path | null {
  if (points.length < 2) return null;
  if (accuracy < 12) throw new Error('Insufficient number of points.');
  const circles = unwrapPath(points.map(stormPointLatLng)).map((centre, index): Circle => {
    const radius = points[index]!.radius ?? 0;
    return { centre, radius, corners: circlePolygon(centre, radius, accuracy) };
  });

  const pieces: Path[] = [];
  let tip: Path | undefined;
  let anchor: Circle | undefined;
  for (const circle of circles) {
    const bridge = anchor && bridgeCircles(anchor, circle);
    if (bridge || !anchor) anchor = circle;
    if (circle.radius) pieces.push(...(bridge ? [bridge] : []), circle.corners);
    else tip = bridge ?? tip;
  }
  if (!pieces.length) throw new Error('Prediction cone: no point of the forecast has a radius');

  let ring = unite(pieces);
  if (ring && smoothFactor > 0) ring = smoothPath(ring, smoothFactor);
  if (ring && tip) ring = unite([ring, tip]);
  return ring?.slice(0, -1) ?? null;
}
