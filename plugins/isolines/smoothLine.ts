import { utils } from '@kovraCore';

/** Six numbers a vertex in world units: the handle before it, the vertex itself, the handle after it. */
export type Curve = Float64Array;

const sameWithin = 0.0001;
/** The part of the way between its neighbours by which a vertex moves aside, which rounds off the data's grid. */
const shift = 0.025;
const longestChord = 0.02;

/** Also on different copies of the world. */
const isSame = (a: number, b: number) => Math.abs(a - b - Math.round(a - b)) < sameWithin / 2;

/** Turns latitudes and longitudes, one after the other, into a curve of cubic Bézier segments. */
export function smoothLine(points: readonly number[]): Curve {
  const count = points.length >> 1;
  const x = Float64Array.from({ length: count }, (_, i) => utils.lonDegToXUnit(points[2 * i + 1]!));
  const y = Float64Array.from({ length: count }, (_, i) => utils.latDegToYUnit(points[2 * i]!));
  const last = count - 1;
  const isLoop = count > 2 && isSame(x[0]!, x[last]!) && isSame(y[0]!, y[last]!);
  const curve = new Float64Array(6 * count);

  /** The neighbour on either side; beyond the end of an open line it is the other one, mirrored. */
  const getNeighbour = (i: number, step: 1 | -1): [number, number] => {
    const next = i + step;
    if (next >= 0 && next <= last) return [x[next]!, y[next]!];
    if (isLoop) {
      const [here, there] = step < 0 ? [0, last] : [last, 0];
      return [x[there + step]! + x[here]! - x[there]!, y[there + step]! + y[here]! - y[there]!];
    }
    const other = Math.min(last, Math.max(0, i - step));
    return [2 * x[i]! - x[other]!, 2 * y[i]! - y[other]!];
  };

  for (let i = 0; i < count; i++) {
    let [px, py] = [x[i]!, y[i]!];
    const [ax, ay] = getNeighbour(i, -1);
    const [cx, cy] = getNeighbour(i, 1);
    const [dx, dy] = [cx - ax, cy - ay];
    const chord = Math.hypot(dx, dy);
    const before = Math.hypot(px - ax, py - ay);
    const after = Math.hypot(cx - px, cy - py);
    if (isLoop || (i > 0 && i < last)) {
      const side = (px - ax) * dy - (py - ay) * dx > 0 ? -shift : shift;
      const amount = chord > longestChord ? (side * longestChord) / chord : side;
      px += dy * amount;
      py -= dx * amount;
    }
    // Where both neighbours are one point, the line turns back and has a corner.
    const handle = chord > 0 ? 0.25 / chord : 0;
    curve.set(
      [
        px - handle * before * dx,
        py - handle * before * dy,
        px,
        py,
        px + handle * after * dx,
        py + handle * after * dy,
      ],
      6 * i,
    );
  }
  return curve;
}
