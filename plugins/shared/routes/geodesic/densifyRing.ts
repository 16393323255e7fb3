import { followGeodesic, vincentyInverse, type Position } from './vincenty';

export interface DensifyOptions {
  /** Into how many equal steps each segment is cut. */
  steps: number;
  /** The drawn share of every step; 1 is a solid line. */
  dash: number;
  /** Keeps the longitudes within ±180°, and cuts the line where it crosses that meridian. */
  wrap: boolean;
}

const edgeLng = 179.999;

const isSame = (a: Position, b: Position) =>
  Math.abs(a.lat - b.lat) <= 1e-9 && Math.abs(a.lng - b.lng) <= 1e-9;

const wrapLng = (lng: number) => lng - 360 * Math.floor((lng + 180) / 360);

function cutAtAntimeridian(ring: Position[]): Position[][] {
  const parts: Position[][] = [[]];
  let last: Position | undefined;
  for (const { lat, lng } of ring) {
    const point = { lat, lng: wrapLng(lng) };
    if (last && Math.abs(point.lng - last.lng) > 180) {
      const side = Math.sign(last.lng);
      const share = (180 * side - last.lng) / (point.lng + 360 * side - last.lng);
      const crossingLat = last.lat + share * (lat - last.lat);
      parts.at(-1)!.push({ lat: crossingLat, lng: side * edgeLng });
      parts.push([{ lat: crossingLat, lng: -side * edgeLng }]);
    }
    parts.at(-1)!.push(point);
    last = point;
  }
  return parts;
}

/** The lines to draw for the geodesics through the points: one, possibly empty, unless it is dashed or cut. */
export function densifyRing(
  points: readonly Position[],
  { steps, dash, wrap }: DensifyOptions,
): Position[][] {
  const rings: Position[][] = [[]];
  let start = points[0]!;
  for (const end of points.slice(1)) {
    const solution = isSame(start, end) ? null : vincentyInverse(start, end);
    if (!solution) continue;
    const getPoint = followGeodesic(start, solution.initialBearing);
    const stepMetres = solution.distance / steps;
    rings.at(-1)!.push(start);
    for (let step = 0; step < steps; step++) {
      rings.at(-1)!.push(getPoint(stepMetres * (step + dash)));
      if (dash < 1) rings.push([getPoint(stepMetres * (step + 1))]);
    }
    start = rings.at(-1)!.at(-1)!;
  }
  return wrap ? rings.flatMap(cutAtAntimeridian) : rings;
}
