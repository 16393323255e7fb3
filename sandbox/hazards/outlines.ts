import { contours } from 'd3-contour';
import type { Position } from 'geojson';

/**
 * The polygons in which a grid's values are positive, as GeoJSON coordinates. `locate` turns a place on the grid,
 * where whole numbers are the edges of its cells, into longitude and latitude.
 */
export function traceOutlines(
  values: ArrayLike<number>,
  columns: number,
  locate: (x: number, y: number) => Position,
): Position[][][] {
  const { coordinates } = contours()
    .size([columns, values.length / columns])
    .contour(values as number[], 0);
  // A speck of one or two cells is no area.
  const isArea = (ring: Position[]) => ring.length > 7;
  return coordinates
    .filter(([outer]) => isArea(outer!))
    .map((rings) => rings.filter(isArea).map((ring) => ring.map(([x, y]) => locate(x!, y!))));
}

export const roundPosition = (lon: number, lat: number): Position => [
  Math.round(lon * 1000) / 1000,
  Math.round(lat * 1000) / 1000,
];

/** By the even-odd rule. */
export function isInRings(rings: Position[][], x: number, y: number): boolean {
  let inside = false;
  for (const ring of rings) {
    for (let i = 1; i < ring.length; i++) {
      const [a, b] = [ring[i - 1]!, ring[i]!];
      if (a[1]! > y === b[1]! > y) continue;
      if (x < a[0]! + ((b[0]! - a[0]!) * (y - a[1]!)) / (b[1]! - a[1]!)) inside = !inside;
    }
  }
  return inside;
}
