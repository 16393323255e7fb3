/*
 * Cuts a ring to a rectangle one side at a time: each pass takes the output of the one before,
 * keeps the points on the inner side and adds a point wherever the ring crosses that side. An
 * empty ring stays empty.
 */
import type { Bounds } from '../geometry/Bounds';
import type { PointTSR } from '../geometry/PointTSR';
import { boundsCode, edgeIntersection } from './LineUtil';

const edges = [1, 4, 2, 8];

/** The part of a closed ring inside the bounds, as one ring that may run along their edges. */
export function clipRingToBounds(points: readonly PointTSR[], bounds: Bounds, round?: boolean): PointTSR[] {
  let ring = points.slice();
  let codes = ring.map((point) => boundsCode(point, bounds));
  for (const edge of edges) {
    const clipped: PointTSR[] = [];
    const clippedCodes: number[] = [];
    const add = (point: PointTSR, code: number) => {
      clipped.push(point);
      clippedCodes.push(code);
    };
    const addCrossing = (from: PointTSR, to: PointTSR) => {
      const crossing = edgeIntersection(from, to, edge, bounds, round);
      // The crossing may still lie beyond a side whose turn is yet to come, so it needs a code of
      // its own.
      add(crossing, boundsCode(crossing, bounds));
    };
    // Starting with the last point as the previous one includes the segment that closes the ring.
    for (let index = 0, previous = ring.length - 1; index < ring.length; previous = index++) {
      const point = ring[index]!;
      const before = ring[previous]!;
      const isOutside = codes[index]! & edge;
      const wasOutside = codes[previous]! & edge;
      if (isOutside ? !wasOutside : wasOutside) addCrossing(before, point);
      if (!isOutside) add(point, codes[index]!);
    }
    ring = clipped;
    codes = clippedCodes;
  }
  return ring;
}
