/*
 * Keeps a box as its smallest and largest corner, with y growing downwards. Every way of building
 * one goes through `extend`, which sorts the coordinates, so corners may be given in any order.
 * Methods that take another box pass it through `toBounds` first. Apart from `extend` and
 * `isValid`, the methods that read the box's own corners need a box that is not empty.
 */
import { isPointLike, PointTSR, toPoint, type PointForm } from './PointTSR';

export type BoundsForm = Bounds | { min: PointForm; max: PointForm } | readonly PointForm[];

/** A box of pixels or tiles. Without corners it is empty: `min` and `max` are missing and `isValid` is false. */
export class Bounds {
  /**
   * Missing until the first point arrives, in spite of the type; ask `isValid` first when a box
   * may be empty.
   */
  min!: PointTSR;
  max!: PointTSR;

  constructor(first?: PointForm | BoundsForm | null, second?: PointForm | null) {
    if (!first) return;
    let points: readonly PointForm[];
    if (isPointLike(first)) points = second ? [first, second] : [first];
    else if ('min' in first) points = [first.min, first.max];
    else points = first;
    for (const point of points) this.extend(point);
  }

  extend(other: PointForm | BoundsForm | null | undefined): this {
    if (!other) return this;
    let min: PointTSR;
    let max: PointTSR;
    if (isPointLike(other)) {
      min = max = toPoint(other);
    } else {
      const bounds = toBounds(other);
      // An empty box adds nothing, rather than spoiling the corners with missing values.
      if (!bounds.isValid()) return this;
      ({ min, max } = bounds);
    }
    if (this.isValid()) {
      this.min.x = Math.min(this.min.x, min.x);
      this.min.y = Math.min(this.min.y, min.y);
      this.max.x = Math.max(this.max.x, max.x);
      this.max.y = Math.max(this.max.y, max.y);
    } else {
      // Copies are needed because later calls change the corners in place. For a single point both
      // corners start as the same object, and the caller may still hold it.
      this.min = min.clone();
      this.max = max.clone();
    }
    return this;
  }

  getCenter(round = false): PointTSR {
    return new PointTSR((this.min.x + this.max.x) / 2, (this.min.y + this.max.y) / 2, round);
  }

  getBottomLeft(): PointTSR {
    return new PointTSR(this.min.x, this.max.y);
  }

  getTopRight(): PointTSR {
    return new PointTSR(this.max.x, this.min.y);
  }

  getTopLeft(): PointTSR {
    // The box's own corner, not a copy, so changing it changes the box.
    return this.min;
  }

  getBottomRight(): PointTSR {
    return this.max;
  }

  getSize(): PointTSR {
    return this.max.subtract(this.min);
  }

  contains(other: PointForm | BoundsForm): boolean {
    const { min, max } = isPointLike(other) ? new Bounds(other) : toBounds(other);
    return min.x >= this.min.x && max.x <= this.max.x && min.y >= this.min.y && max.y <= this.max.y;
  }

  /** Whether the boxes share at least a point; touching counts. */
  intersects(other: BoundsForm): boolean {
    const { min, max } = toBounds(other);
    return max.x >= this.min.x && min.x <= this.max.x && max.y >= this.min.y && min.y <= this.max.y;
  }

  /** Whether the boxes share an area; touching does not count. */
  overlaps(other: BoundsForm): boolean {
    const { min, max } = toBounds(other);
    return max.x > this.min.x && min.x < this.max.x && max.y > this.min.y && min.y < this.max.y;
  }

  isValid(): boolean {
    return Boolean(this.min && this.max);
  }

  /** Grown on every side by a share of the width and height. */
  pad(ratio: number): Bounds {
    // A box from 0,0 to 10,20 with the ratio 0.5 gets margins of 5 and 10 and reaches from -5,-10
    // to 15,30.
    const margin = this.getSize().multiplyBy(ratio);
    return new Bounds(this.min.subtract(margin), this.max.add(margin));
  }

  equals(other: BoundsForm | null | undefined): boolean {
    if (!other) return false;
    const bounds = toBounds(other);
    return this.min.equals(bounds.getTopLeft()) && this.max.equals(bounds.getBottomRight());
  }
}

/**
 * An existing box comes back as the same object, and `second` is then ignored.
 */
export function toBounds(first: PointForm | BoundsForm, second?: PointForm): Bounds {
  return first instanceof Bounds ? first : new Bounds(first, second);
}
