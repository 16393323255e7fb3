import { Point } from 'maplibre-gl';

export type PointForm = Point | readonly [number, number] | readonly number[] | { x: number; y: number };

/** A pixel point. It is also a point of the map engine, so either can be handed to the engine. */
export class PointTSR extends Point {
  constructor(x: number, y: number, round = false) {
    super(round ? Math.round(x) : x, round ? Math.round(y) : y);
  }

  static fromEnginePoint(point: { x: number; y: number }): PointTSR {
    return new PointTSR(point.x, point.y);
  }

  override clone(): PointTSR {
    return new PointTSR(this.x, this.y);
  }

  override add(other: PointForm): PointTSR {
    const { x, y } = toPoint(other);
    return new PointTSR(this.x + x, this.y + y);
  }

  subtract(other: PointForm): PointTSR {
    const { x, y } = toPoint(other);
    return new PointTSR(this.x - x, this.y - y);
  }

  override sub(other: PointForm): PointTSR {
    return this.subtract(other);
  }

  multiplyBy(factor: number): PointTSR {
    return new PointTSR(this.x * factor, this.y * factor);
  }

  override mult(factor: number): PointTSR {
    return this.multiplyBy(factor);
  }

  divideBy(divisor: number): PointTSR {
    return new PointTSR(this.x / divisor, this.y / divisor);
  }

  override div(divisor: number): PointTSR {
    return this.divideBy(divisor);
  }

  scaleBy(other: PointForm): PointTSR {
    const { x, y } = toPoint(other);
    return new PointTSR(this.x * x, this.y * y);
  }

  override multByPoint(other: PointForm): PointTSR {
    return this.scaleBy(other);
  }

  override divByPoint(other: PointForm): PointTSR {
    const { x, y } = toPoint(other);
    return new PointTSR(this.x / x, this.y / y);
  }

  override round(): PointTSR {
    return new PointTSR(Math.round(this.x), Math.round(this.y));
  }

  floor(): PointTSR {
    return new PointTSR(Math.floor(this.x), Math.floor(this.y));
  }

  ceil(): PointTSR {
    return new PointTSR(Math.ceil(this.x), Math.ceil(this.y));
  }

  override equals(other: PointForm): boolean {
    const { x, y } = toPoint(other);
    return this.x === x && this.y === y;
  }

  distanceTo(other: PointForm): number {
    const { x, y } = toPoint(other);
    return Math.hypot(this.x - x, this.y - y);
  }

  /** Whether the other point lies no further from the origin than this one, on both axes. */
  contains(other: PointForm): boolean {
    const { x, y } = toPoint(other);
    return Math.abs(x) <= Math.abs(this.x) && Math.abs(y) <= Math.abs(this.y);
  }
}

export function toPoint(point: PointForm): PointTSR;
export function toPoint(x: number, y: number): PointTSR;
export function toPoint(first: PointForm | number, y?: number): PointTSR {
  if (first instanceof PointTSR) return first;
  if (typeof first === 'number') return new PointTSR(first, y as number);
  if ('x' in first) return new PointTSR(first.x, first.y);
  return new PointTSR(first[0] as number, first[1] as number);
}

export function isPointLike(value: unknown): value is PointForm {
  if (Array.isArray(value)) return typeof value[0] === 'number';
  return typeof value === 'object' && value !== null && 'x' in value;
}
