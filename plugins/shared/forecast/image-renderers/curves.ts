export interface CurvePoint {
  x: number;
  y: number;
}

/** Share of the way between its neighbours that a point's tangent takes. */
const tension = 0.2;

/** Control point beside b, towards c, of a curve through the three. It runs flat through peaks and troughs. */
export function smoothControlPoint(a: CurvePoint, b: CurvePoint, c: CurvePoint): CurvePoint {
  const isExtreme = (a.y >= b.y && c.y >= b.y) || (a.y <= b.y && c.y <= b.y);
  return { x: b.x + tension * (c.x - a.x), y: isExtreme ? b.y : b.y + tension * (c.y - a.y) };
}

/** Evens out the heights from left to right, except those of the two points at each end. */
export function smoothPoints(points: CurvePoint[]): void {
  for (let i = 2; i < points.length - 2; i++) {
    const y = (step: number) => points[i + step]!.y;
    points[i]!.y = 0.6 * y(0) + 0.15 * (y(-1) + y(1)) + 0.05 * (y(-2) + y(2));
  }
}

/** Goes on from point `from` to point `to`, forwards or backwards; each needs a neighbour beyond it. */
export function drawCurve(
  ctx: CanvasRenderingContext2D,
  points: CurvePoint[],
  from: number,
  to: number,
): void {
  const step = from < to ? 1 : -1;
  const at = (i: number) => points[Math.max(0, Math.min(i, points.length - 1))]!;
  for (let i = from; i !== to; i += step) {
    const start = smoothControlPoint(at(i - step), at(i), at(i + step));
    const end = smoothControlPoint(at(i + 2 * step), at(i + step), at(i));
    ctx.bezierCurveTo(start.x, start.y, end.x, end.y, at(i + step).x, at(i + step).y);
  }
}

export type MonotoneSegment =
  | [point: CurvePoint]
  | [control: CurvePoint, point: CurvePoint]
  | [control: CurvePoint, control: CurvePoint, point: CurvePoint];

/**
 * A curve through points from left to right that never swings beyond them: the first point, then a segment with two
 * control points, then segments that take their first control point from the one before.
 */
export function monotoneControlPoints(points: readonly CurvePoint[]): MonotoneSegment[] {
  const last = points.length - 1;
  if (last < 1) return points.map((point) => [point]);
  const secants = points.slice(1).map((point, i) => (point.y - points[i]!.y) / (point.x - points[i]!.x));
  const tangents = points.map((_, i) => {
    if (i === 0) return secants[0]!;
    return i === last ? secants[last - 1]! : (secants[i - 1]! + secants[i]!) / 2;
  });
  secants.forEach((secant, i) => {
    if (Math.abs(secant) < 1e-6) {
      tangents[i] = tangents[i + 1] = 0;
      return;
    }
    const [a, b] = [tangents[i]! / secant, tangents[i + 1]! / secant];
    const size = a * a + b * b;
    if (size <= 9) return;
    const scale = (3 * secant) / Math.sqrt(size);
    tangents[i] = scale * a;
    tangents[i + 1] = scale * b;
  });
  const offsets = points.map((_, i) => {
    const width = points[Math.min(last, i + 1)]!.x - points[Math.max(0, i - 1)]!.x;
    const x = width / (6 * (1 + tangents[i]! ** 2));
    return { x: x || 0, y: tangents[i]! * x || 0 };
  });
  const move = (i: number, direction: 1 | -1) => ({
    x: points[i]!.x + direction * offsets[i]!.x,
    y: points[i]!.y + direction * offsets[i]!.y,
  });
  return points.map((point, i): MonotoneSegment => {
    if (i === 0) return [point];
    return i === 1 ? [move(0, 1), move(1, -1), point] : [move(i, -1), point];
  });
}
