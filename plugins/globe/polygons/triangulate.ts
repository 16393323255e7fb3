import { utils } from '@kovraCore';
import { getTurn, type Point, type Triangle } from './plane';
import { fillRings } from './sweep';

const getDistance = (a: Point, b: Point) => Math.hypot(b[0] - a[0], b[1] - a[1]);

/** Neighbours cut the edge that they share at the same points, so no cracks open when they are bent. */
function subdivide(triangle: Triangle, maxEdge: number): Triangle[] {
  const lengths = triangle.map((_, corner) =>
    getDistance(triangle[(corner + 1) % 3]!, triangle[(corner + 2) % 3]!),
  );
  const length = Math.max(...lengths);
  const [apex, from, to] = [0, 1, 2].map(
    (step) => triangle[(lengths.indexOf(length) + step) % 3],
  ) as unknown as Triangle;
  const parts = Math.round(length / maxEdge);
  if (parts <= 1) return [[apex, from, to]];
  const foot =
    ((apex[0] - from[0]) * (to[0] - from[0]) + (apex[1] - from[1]) * (to[1] - from[1])) / length ** 2;
  const share = utils.clamp(Math.round(foot * parts), 1, parts - 1) / parts;
  const cut: Point = [utils.lerp(from[0], to[0], share), utils.lerp(from[1], to[1], share)];
  return [...subdivide([cut, apex, from], maxEdge), ...subdivide([cut, to, apex], maxEdge)];
}

/**
 * Triangles that fill an area with its holes; all of them turn right, with y upwards. With `maxEdge` no edge is longer
 * than one and a half times that. A ring with a broken point is left out; rings that enclose nothing are an error.
 */
export function triangulate(rings: readonly (readonly Point[])[], maxEdge = 0): Triangle[] {
  const sound = rings.filter((ring) => ring.length >= 3 && ring.flat().every(Number.isFinite));
  const triangles = fillRings(sound).map(([a, b, c]): Triangle =>
    getTurn(a, b, c) < 0 ? [a, b, c] : [a, c, b],
  );
  if (sound.length && !triangles.length) throw new Error('triangulate: the rings have no area');
  return maxEdge ? triangles.flatMap((triangle) => subdivide(triangle, maxEdge)) : triangles;
}
