import { comparePoints, getTurn, type Point, type Triangle } from './plane';

/** `from` comes first in the sweep. */
interface Edge {
  from: Point;
  to: Point;
  /** The edge of the ring that it is a piece of: its own ends may be rounded. */
  line: readonly [Point, Point];
}

/** The border of what is filled so far between two neighbouring edges of the sweep, from the left one to the right one. */
type Front = Point[];

const getHeading = ({ line: [from, to] }: Edge): Point => [to[0] - from[0], to[1] - from[1]];

const toEdges = (points: readonly Point[], line?: Edge['line']): Edge[] =>
  points.slice(1).flatMap((point, index) => {
    const [from, to] = [points[index]!, point].sort(comparePoints) as [Point, Point];
    return comparePoints(from, to) ? { from, to, line: line ?? [from, to] } : [];
  });

/** Simplified outlines cross themselves here and there; each crossing becomes a corner. */
function cutAtCrossings(edges: Edge[]): Edge[] {
  edges.sort((a, b) => comparePoints(a.from, b.from));
  const cuts = edges.map((): Point[] => []);
  for (const [i, a] of edges.entries()) {
    for (let j = i + 1; j < edges.length && edges[j]!.from[1] <= a.to[1]; j++) {
      const b = edges[j]!;
      const [aFrom, aTo] = [getTurn(b.from, b.to, a.from), getTurn(b.from, b.to, a.to)];
      const [bFrom, bTo] = [getTurn(a.from, a.to, b.from), getTurn(a.from, a.to, b.to)];
      if (aFrom * aTo >= 0 || bFrom * bTo >= 0) continue;
      // One division, so that all edges through a crossing of a grid get the very same point.
      const getCoordinate = (axis: 0 | 1) => (aFrom * a.to[axis] - aTo * a.from[axis]) / (aFrom - aTo);
      for (const index of [i, j]) cuts[index]!.push([getCoordinate(0), getCoordinate(1)]);
    }
  }
  return edges.flatMap(({ from, to, line }, index) =>
    toEdges([from, ...cuts[index]!.sort(comparePoints), to], line),
  );
}

/** Joins a point to a front, fills all that it sees of it, and gives the fronts that remain to its left and right. */
function advanceFront(front: Front, point: Point, triangles: Triangle[]): [left: Front, right: Front] {
  const newest = front.reduce(
    (best, corner, index) => (comparePoints(corner, front[best]!) > 0 ? index : best),
    0,
  );
  const fill = (corners: Point[], sense: 1 | -1) => {
    while (corners.length > 1 && sense * getTurn(corners.at(-2)!, corners.at(-1)!, point) > 0) {
      triangles.push([corners.at(-2)!, corners.pop()!, point]);
    }
    return [...corners, point];
  };
  return [fill(front.slice(0, newest + 1), 1), fill(front.slice(newest).reverse(), -1).reverse()];
}

/**
 * Fills rings by the even-odd rule, in one sweep along y. Rings may touch, run along or cross themselves and one
 * another, and their sense does not matter.
 */
export function fillRings(rings: readonly (readonly Point[])[]): Triangle[] {
  const edges = cutAtCrossings(rings.flatMap((ring) => toEdges([...ring, ...ring.slice(0, 1)])));
  edges.sort((a, b) => comparePoints(b.from, a.from));
  const corners = edges.flatMap(({ from, to }) => [from, to]).sort(comparePoints);
  const triangles: Triangle[] = [];
  /** The edges that the sweep is on, from left to right. Gap i lies left of edge i; the odd ones are inside. */
  let active: Edge[] = [];
  const fronts: Front[] = [[]];

  for (const [index, point] of corners.entries()) {
    if (index && !comparePoints(point, corners[index - 1]!)) continue;
    const getSide = ({ to, line }: Edge) =>
      comparePoints(to, point) ? Math.sign(getTurn(...line, point)) : 0;
    const [left, through, right] = [-1, 0, 1].map((side) =>
      active.filter((edge) => getSide(edge) === side),
    ) as [Edge[], Edge[], Edge[]];

    const starting = through.filter(({ to }) => comparePoints(to, point));
    while (edges.length && !comparePoints(edges.at(-1)!.from, point)) starting.push(edges.pop()!);
    starting.sort((a, b) => getTurn([0, 0], getHeading(a), getHeading(b)));

    const parts = fronts
      .slice(left.length, left.length + through.length + 1)
      .map((front, offset) =>
        (left.length + offset) % 2 ? advanceFront(front, point, triangles) : [[point], [point]],
      );
    const [leftFront, rightFront] = [parts[0]![0]!, parts.at(-1)![1]!];
    const nextFronts = starting.length
      ? [leftFront, ...starting.slice(1).map(() => [point]), rightFront]
      : [[...leftFront, ...rightFront.slice(1)]];
    fronts.splice(left.length, through.length + 1, ...nextFronts);
    active = [...left, ...starting, ...right];
  }
  return triangles;
}
