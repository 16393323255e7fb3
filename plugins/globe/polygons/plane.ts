export type Point = readonly [x: number, y: number];
export type Triangle = readonly [Point, Point, Point];

/** Above 0 where the way from `a` over `b` to `c` turns left, with y upwards; twice the triangle's area. */
export const getTurn = (a: Point, b: Point, c: Point): number =>
  (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);

/** By y, and by x where that is equal: so no edge is level. */
export const comparePoints = (a: Point, b: Point): number => a[1] - b[1] || a[0] - b[0];
