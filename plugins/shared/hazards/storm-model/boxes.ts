export type Vector = readonly [x: number, y: number];
export type Segment = readonly [from: Vector, to: Vector];

export interface Box {
  centre: Vector;
  size: Vector;
}

const axes = [0, 1] as const;

export const addScaled = (start: Vector, way: Vector, factor = 1): Vector => [
  start[0] + way[0] * factor,
  start[1] + way[1] * factor,
];

/** From the centre of a box along a direction to where that leaves the box. */
export function boxEdgeVector([width, height]: Vector, [x, y]: Vector): Vector {
  if (!x && !y) return [0, 0];
  const factor = Math.min(width / 2 / Math.abs(x), height / 2 / Math.abs(y));
  return [x * factor, y * factor];
}

export const boxesOverlap = (a: Box, b: Box): boolean =>
  axes.every((axis) => Math.abs(a.centre[axis] - b.centre[axis]) < (a.size[axis] + b.size[axis]) / 2);

export function boxTouchesCircle({ centre, size }: Box, middle: Vector, radius: number): boolean {
  const gaps = axes.map((axis) => Math.max(Math.abs(middle[axis] - centre[axis]) - size[axis] / 2, 0));
  return Math.hypot(...gaps) <= radius;
}

export function segmentMeetsBox([from, to]: Segment, { centre, size }: Box): boolean {
  // The part of the segment, from 0 to 1, that lies between the box's edges on both axes.
  let [enter, leave] = [0, 1];
  for (const axis of axes) {
    const [start, way, half] = [from[axis] - centre[axis], to[axis] - from[axis], size[axis] / 2];
    if (!way && Math.abs(start) > half) return false;
    if (!way) continue;
    const edges = [(-half - start) / way, (half - start) / way];
    enter = Math.max(enter, Math.min(...edges));
    leave = Math.min(leave, Math.max(...edges));
  }
  return enter <= leave;
}

export function segmentsCross(a: Segment, b: Segment): boolean {
  const side = ([from, to]: Segment, [x, y]: Vector) =>
    (to[0] - from[0]) * (y - from[1]) - (to[1] - from[1]) * (x - from[0]);
  return side(a, b[0]) * side(a, b[1]) < 0 && side(b, a[0]) * side(b, a[1]) < 0;
}
