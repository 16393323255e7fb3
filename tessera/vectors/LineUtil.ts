import type { Bounds } from '../geometry/Bounds';
import type { CRS } from '../geometry/CRS';
import { latLng, type LatLng } from '../geometry/LatLng';
import { LatLngBounds } from '../geometry/LatLngBounds';
import { PointTSR } from '../geometry/PointTSR';
import { findFirstFlatList, isLatLngArrayFlat, type LatLngsForm } from './latLngLists';

export interface PlanePoint {
  x: number;
  y: number;
}

const LEFT = 1;
const RIGHT = 2;
const TOP = 4;
const BOTTOM = 8;

const smallExtentM2 = 1700;

/**
 * Some long lines, such as even zigzags, would need the square of their length in checks. Past this limit the
 * rest of a line keeps all its points.
 */
const simplifyChecksPerPoint = 60;
const minSimplifyChecks = 1_000_000;

/** Edge code of the previous segment's end, before clipping. */
let lastCode = 0;

/** Tells beyond which edges of the bounds a point lies; 0 inside and on an edge. */
export function boundsCode(point: PlanePoint, bounds: Bounds): number {
  const { min, max } = bounds;
  let code = 0;
  if (point.x < min.x) code |= LEFT;
  else if (point.x > max.x) code |= RIGHT;
  if (point.y < min.y) code |= TOP;
  else if (point.y > max.y) code |= BOTTOM;
  return code;
}

/** The point where the line through a and b crosses an edge of the bounds. */
export function edgeIntersection(
  a: PlanePoint,
  b: PlanePoint,
  code: number,
  bounds: Bounds,
  round?: boolean,
): PointTSR {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const { min, max } = bounds;
  if (code & BOTTOM) return new PointTSR(a.x + (dx * (max.y - a.y)) / dy, max.y, round);
  if (code & TOP) return new PointTSR(a.x + (dx * (min.y - a.y)) / dy, min.y, round);
  if (code & RIGHT) return new PointTSR(max.x, a.y + (dy * (max.x - a.x)) / dx, round);
  return new PointTSR(min.x, a.y + (dy * (min.x - a.x)) / dx, round);
}

/**
 * The part of a segment inside the bounds, or false. Set `useLastCode` only for a segment that starts
 * where the one of the previous call ended: the edge code of that point is then taken over.
 */
function clipSegment<P extends PlanePoint>(
  a: P,
  b: P,
  bounds: Bounds,
  useLastCode?: boolean | number,
  round?: boolean,
): [P | PointTSR, P | PointTSR] | false {
  let start: P | PointTSR = a;
  let end: P | PointTSR = b;
  let startCode = useLastCode ? lastCode : boundsCode(a, bounds);
  let endCode = boundsCode(b, bounds);
  lastCode = endCode;

  // Bounds with fractions can leave a rounded crossing outside again; an edge is cut once, so that this ends.
  let edges = LEFT | RIGHT | TOP | BOTTOM;
  while (startCode | endCode) {
    if (startCode & endCode) return false;
    const code = startCode || endCode;
    const crossing = edgeIntersection(start, end, code, bounds, round);
    edges &= ~(code & BOTTOM || code & TOP || code & RIGHT || LEFT);
    if (startCode) {
      start = crossing;
      startCode = boundsCode(crossing, bounds) & edges;
    } else {
      end = crossing;
      endCode = boundsCode(crossing, bounds) & edges;
    }
  }
  return [start, end];
}

function closestPointOnSegment(point: PlanePoint, start: PlanePoint, end: PlanePoint): PointTSR {
  const dx = end.x - start.x;
  const dy = end.y - start.y;
  const squaredLength = dx * dx + dy * dy;
  const fraction =
    squaredLength > 0 ? ((point.x - start.x) * dx + (point.y - start.y) * dy) / squaredLength : 0;
  if (fraction > 1) return new PointTSR(end.x, end.y);
  if (fraction > 0) return new PointTSR(start.x + dx * fraction, start.y + dy * fraction);
  return new PointTSR(start.x, start.y);
}

function squaredDistanceOfClosestPointOnSegment(
  point: PlanePoint,
  start: PlanePoint,
  end: PlanePoint,
): number {
  let { x, y } = start;
  let dx = end.x - x;
  let dy = end.y - y;
  const squaredLength = dx * dx + dy * dy;
  if (squaredLength > 0) {
    const fraction = ((point.x - x) * dx + (point.y - y) * dy) / squaredLength;
    if (fraction > 1) {
      ({ x, y } = end);
    } else if (fraction > 0) {
      x += dx * fraction;
      y += dy * fraction;
    }
  }
  dx = point.x - x;
  dy = point.y - y;
  return dx * dx + dy * dy;
}

function pointToSegmentDistance(point: PlanePoint, start: PlanePoint, end: PlanePoint): number {
  return Math.sqrt(squaredDistanceOfClosestPointOnSegment(point, start, end));
}

function reduceByDistance<P extends PlanePoint>(points: readonly P[], squaredTolerance: number): P[] {
  let last = points[0]!;
  const kept = [last];
  for (const point of points) {
    const dx = point.x - last.x;
    const dy = point.y - last.y;
    if (dx * dx + dy * dy > squaredTolerance) {
      kept.push(point);
      last = point;
    }
  }
  const end = points[points.length - 1]!;
  if (last !== end) kept.push(end);
  return kept;
}

function reduceByDouglasPeucker<P extends PlanePoint>(points: readonly P[], squaredTolerance: number): P[] {
  const keep = new Uint8Array(points.length);
  keep[0] = 1;
  keep[points.length - 1] = 1;
  let checksLeft = minSimplifyChecks + points.length * simplifyChecksPerPoint;
  // A stack of its own: a long winding track would recurse too deep.
  const stretches = [0, points.length - 1];
  while (stretches.length) {
    const last = stretches.pop()!;
    const first = stretches.pop()!;
    checksLeft -= last - first;
    if (checksLeft < 0) {
      keep.fill(1, first, last);
      continue;
    }
    let farthest = -1;
    let largest = squaredTolerance;
    for (let index = first + 1; index < last; index++) {
      const squaredDistance = squaredDistanceOfClosestPointOnSegment(
        points[index]!,
        points[first]!,
        points[last]!,
      );
      if (squaredDistance > largest) {
        farthest = index;
        largest = squaredDistance;
      }
    }
    if (farthest > 0) {
      keep[farthest] = 1;
      stretches.push(first, farthest, farthest, last);
    }
  }
  return points.filter((_point, index) => keep[index]);
}

/** The points that still matter when detail below the tolerance (in the points' units) is dropped. */
function simplify<P extends PlanePoint>(points: readonly P[], tolerance?: number): P[] {
  if (!tolerance || !points.length) return points.slice();
  const squaredTolerance = tolerance * tolerance;
  return reduceByDouglasPeucker(reduceByDistance(points, squaredTolerance), squaredTolerance);
}

/**
 * Projects a line or ring around an origin near it when it is small, since projected metres of a whole
 * world are too coarse there. `toLatLng` leads back from a projected point.
 */
export function projectLocally(
  list: LatLngsForm,
  crs: CRS,
): { points: PointTSR[]; toLatLng: (point: PointTSR) => LatLng } {
  if (!list?.length) throw new Error('latlngs not passed');
  if (!isLatLngArrayFlat(list)) {
    console.warn('latlngs are not flat! Only the first ring will be used');
  }
  const positions = findFirstFlatList(list).map((position) => latLng(position));
  if (!positions.length) throw new Error('latlngs not passed');

  const bounds = new LatLngBounds(positions);
  const northWest = bounds.getNorthWest();
  const extentM2 = northWest.distanceTo(bounds.getSouthWest()) * bounds.getNorthEast().distanceTo(northWest);
  let originLat = 0;
  let originLng = 0;
  if (extentM2 < smallExtentM2) {
    for (const { lat, lng } of positions) {
      originLat += lat / positions.length;
      originLng += lng / positions.length;
    }
  }

  return {
    points: positions.map(({ lat, lng }) => crs.project([lat - originLat, lng - originLng])),
    toLatLng(point) {
      const { lat, lng } = crs.unproject(point);
      return latLng(lat + originLat, lng + originLng);
    },
  };
}

/** The position at half the length of a line; of a nested list only the first line counts. */
function polylineCenter(list: LatLngsForm, crs: CRS): LatLng {
  const { points, toLatLng } = projectLocally(list, crs);
  let half = 0;
  for (let index = 1; index < points.length; index++) {
    half += points[index - 1]!.distanceTo(points[index]!) / 2;
  }
  if (half === 0) return toLatLng(points[0]!);

  let walked = 0;
  for (let index = 1; index < points.length; index++) {
    const start = points[index - 1]!;
    const end = points[index]!;
    const length = start.distanceTo(end);
    walked += length;
    if (walked > half) {
      const back = (walked - half) / length;
      return toLatLng(new PointTSR(end.x - back * (end.x - start.x), end.y - back * (end.y - start.y)));
    }
  }
  return toLatLng(points[points.length - 1]!);
}

export const LineUtil = {
  simplify,
  pointToSegmentDistance,
  squaredDistanceOfClosestPointOnSegment,
  closestPointOnSegment,
  clipSegment,
  polylineCenter,
};
