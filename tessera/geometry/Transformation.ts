import { PointTSR } from './PointTSR';

/** An affine map of points: (a · x + b, c · y + d), times a scale. */
export class Transformation {
  a: number;
  b: number;
  c: number;
  d: number;

  constructor(numbers: readonly [number, number, number, number]);
  constructor(a: number, b: number, c: number, d: number);
  constructor(first: number | readonly [number, number, number, number], b = 0, c = 0, d = 0) {
    [this.a, this.b, this.c, this.d] = typeof first === 'number' ? [first, b, c, d] : first;
  }

  transform(point: { x: number; y: number }, scale?: number): PointTSR {
    return this._transform(new PointTSR(point.x, point.y), scale);
  }

  /** Changes the given point and returns it. */
  _transform(point: PointTSR, scale?: number): PointTSR {
    const factor = scale || 1;
    point.x = factor * (this.a * point.x + this.b);
    point.y = factor * (this.c * point.y + this.d);
    return point;
  }

  untransform(point: { x: number; y: number }, scale?: number): PointTSR {
    const factor = scale || 1;
    return new PointTSR((point.x / factor - this.b) / this.a, (point.y / factor - this.d) / this.c);
  }
}
