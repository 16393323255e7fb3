import { Bounds } from '@tessera';
import type { Vector } from '../../shared/hazards/storm-model/index';

const rowCount = 16;

/**
 * Boxes, one below the other, that hold all that paths have painted on a canvas: a slanting track leaves most of a
 * single box clear. Lengths are in pixels of the canvas.
 */
export class PaintedRows {
  private readonly rows = Array.from({ length: rowCount }, () => new Bounds());

  /** `reach` is how far the paint goes beside a path. */
  constructor(
    private readonly canvas: { width: number; height: number },
    private readonly reach: number,
  ) {}

  /** What a path encloses in a row counts as painted. */
  addPath(path: readonly Vector[], isClosed: boolean): void {
    const { reach } = this;
    const { width, height } = this.canvas;
    // Whole pixels, so that the rows don't overlap.
    const rowHeight = Math.ceil(height / rowCount);
    this.rows.forEach((row, index) => {
      const top = index * rowHeight;
      const bottom = top + rowHeight;
      const xs = path.flatMap((to, end) => {
        const from = end || isClosed ? path.at(end - 1)! : to;
        return findCrossing(from, to, top - reach, bottom + reach);
      });
      const left = Math.max(Math.min(...xs) - reach, 0);
      const right = Math.min(Math.max(...xs) + reach, width);
      if (left < right) row.extend([left, top]).extend([right, bottom]);
    });
  }

  getBoxes(): Bounds[] {
    return this.rows.filter((row) => row.isValid());
  }
}

/** Where a line enters and leaves the space between two heights, if it does. */
function findCrossing([fromX, fromY]: Vector, [toX, toY]: Vector, top: number, bottom: number): number[] {
  if (Math.max(fromY, toY) < top || Math.min(fromY, toY) > bottom) return [];
  const findX = (y: number) => fromX + ((toX - fromX) * (y - fromY)) / (toY - fromY);
  return [
    [fromX, fromY],
    [toX, toY],
  ].map(([x, y]) => (y! < top ? findX(top) : y! > bottom ? findX(bottom) : x!));
}
