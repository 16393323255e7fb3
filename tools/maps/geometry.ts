/** Points as x, y, x, y … in units of the world's width (Web Mercator, y from the north). */
export type Line = number[];

export const lonToX = (lon: number) => lon / 360 + 0.5;

export function latToY(lat: number): number {
  const sine = Math.sin((Math.min(Math.max(lat, -89.9), 89.9) * Math.PI) / 180);
  return 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
}

/** Leaves out points that lie nearer than `tolerance` to the line without them. */
export function simplifyLine(line: Line, tolerance: number): Line {
  const count = line.length / 2;
  if (count < 3) return line;
  const keep = new Uint8Array(count);
  keep[0] = keep[count - 1] = 1;
  const ranges: [number, number][] = [[0, count - 1]];
  // A ring's ends coincide, so it is first split at the point farthest from them.
  while (ranges.length) {
    const [first, last] = ranges.pop()!;
    const [x1, y1, x2, y2] = [line[first * 2]!, line[first * 2 + 1]!, line[last * 2]!, line[last * 2 + 1]!];
    const [dx, dy] = [x2 - x1, y2 - y1];
    const length = dx * dx + dy * dy;
    let farthest = tolerance * tolerance;
    let index = -1;
    for (let i = first + 1; i < last; i++) {
      const [px, py] = [line[i * 2]! - x1, line[i * 2 + 1]! - y1];
      const t = length ? Math.min(Math.max((px * dx + py * dy) / length, 0), 1) : 0;
      const distance = (px - t * dx) ** 2 + (py - t * dy) ** 2;
      if (distance > farthest) [farthest, index] = [distance, i];
    }
    if (index < 0) continue;
    keep[index] = 1;
    ranges.push([first, index], [index, last]);
  }
  const result: Line = [];
  for (let i = 0; i < count; i++) if (keep[i]) result.push(line[i * 2]!, line[i * 2 + 1]!);
  return result;
}

export function measureArea(ring: Line): number {
  let area = 0;
  for (let i = 0, j = ring.length - 2; i < ring.length; j = i, i += 2) {
    area += ring[j]! * ring[i + 1]! - ring[i]! * ring[j + 1]!;
  }
  return Math.abs(area / 2);
}

/** The part of a ring on one side of a line across the axis (0 x, 1 y): from `from` on, or up to `to`. */
function clipSide(ring: Line, axis: 0 | 1, limit: number, keepsGreater: boolean): Line {
  const result: Line = [];
  const isInside = (value: number) => (keepsGreater ? value >= limit : value <= limit);
  for (let i = 0, j = ring.length - 2; i < ring.length; j = i, i += 2) {
    const [here, before] = [ring[i + axis]!, ring[j + axis]!];
    if (isInside(here) !== isInside(before)) {
      const t = (limit - before) / (here - before);
      const other = ring[j + 1 - axis]! + t * (ring[i + 1 - axis]! - ring[j + 1 - axis]!);
      result.push(...(axis === 0 ? [limit, other] : [other, limit]));
    }
    if (isInside(here)) result.push(ring[i]!, ring[i + 1]!);
  }
  return result;
}

export function clipRing(ring: Line, axis: 0 | 1, from: number, to: number): Line {
  const rest = clipSide(ring, axis, from, true);
  return rest.length ? clipSide(rest, axis, to, false) : rest;
}

/** The pieces of an open line between two lines across the axis. */
export function clipLine(line: Line, axis: 0 | 1, from: number, to: number): Line[] {
  const pieces: Line[] = [];
  let piece: Line = [];
  for (let i = 2; i < line.length; i += 2) {
    const [start, end] = [line[i - 2 + axis]!, line[i + axis]!];
    const at = (limit: number) => (limit - start) / (end - start);
    let [t1, t2] = [0, 1];
    if (start === end) {
      if (start < from || start > to) t1 = 2;
    } else {
      t1 = Math.max(0, Math.min(at(from), at(to)));
      t2 = Math.min(1, Math.max(at(from), at(to)));
    }
    if (t1 >= t2) {
      if (piece.length) pieces.push(piece);
      piece = [];
      continue;
    }
    const point = (t: number): [number, number] =>
      t === 0
        ? [line[i - 2]!, line[i - 1]!]
        : t === 1
          ? [line[i]!, line[i + 1]!]
          : [line[i - 2]! + t * (line[i]! - line[i - 2]!), line[i - 1]! + t * (line[i + 1]! - line[i - 1]!)];
    if (!piece.length || t1 > 0) {
      if (piece.length) pieces.push(piece);
      piece = [...point(t1)];
    }
    piece.push(...point(t2));
    if (t2 < 1) {
      pieces.push(piece);
      piece = [];
    }
  }
  if (piece.length) pieces.push(piece);
  return pieces;
}
