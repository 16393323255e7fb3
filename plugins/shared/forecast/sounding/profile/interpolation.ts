import { utils } from '@kovraCore';
import type { DataPoint } from './DataPoint';

export interface Interpolator {
  (x: number): number;
  invert: (y: number) => number;
}

export const nearlyEqual = (a: number, b: number): boolean => Math.abs(a - b) < 1e-6;

export const lerpBetween = (x0: number, y0: number, x1: number, y1: number, x: number): number =>
  x0 === x1 ? y0 : y0 + ((y1 - y0) * (x - x0)) / (x1 - x0);

/** Reads a table that rises or falls; beyond its ends the outer segments go on. */
export function interpolateAt(xs: number[], ys: number[], x: number): number {
  if (xs.length < 2) return ys[0] ?? NaN;
  const isFalling = xs[0]! > xs.at(-1)!;
  let i = 1;
  while (i < xs.length - 1 && (isFalling ? xs[i]! > x : xs[i]! < x)) i++;
  return lerpBetween(xs[i - 1]!, ys[i - 1]!, xs[i]!, ys[i]!, x);
}

export function logPressureInterpolator(pressures: number[], values: number[]): Interpolator {
  const logarithms = pressures.map(Math.log);
  return Object.assign((pressure: number) => interpolateAt(logarithms, values, Math.log(pressure)), {
    invert: (value: number) => Math.exp(interpolateAt(values, logarithms, value)),
  });
}

export const createPressureToElevation = (points: DataPoint[]): Interpolator =>
  logPressureInterpolator(
    points.map(({ level }) => level),
    points.map(({ gh }) => gh),
  );

const blendedFields = [
  'gh',
  'temp',
  'dewpoint',
  'rh',
  'wind_u',
  'wind_v',
  'clouds',
  'lat',
  'lon',
  'timestamp',
] as const;

/** Between winds from 350° and 10° lies one from the north. */
function blendWinds(a: DataPoint, b: DataPoint, share: number): Pick<DataPoint, 'wind' | 'windDir'> {
  const [from, to] = [a, b].map(({ wind = NaN, windDir = NaN }) => {
    const radians = utils.deg2rad(windDir);
    return [wind * Math.sin(radians), wind * Math.cos(radians)] as const;
  });
  const [east, north] = [0, 1].map((axis) => utils.lerp(from![axis]!, to![axis]!, share));
  if (Number.isNaN(east)) return {};
  const degrees = (Math.atan2(east!, north!) * 180) / Math.PI;
  return { wind: Math.hypot(east!, north!), windDir: (degrees + 360) % 360 };
}

/** Pressure is blended in its logarithm, all else in a straight line. What `b` lacks stays as in `a`. */
export function blendLevels(a: DataPoint, b: DataPoint, share: number): DataPoint {
  if (nearlyEqual(share, 0)) return { ...a };
  if (nearlyEqual(share, 1)) return { ...b };
  const blended = { ...a, ...blendWinds(a, b, share), level: a.level * (b.level / a.level) ** share };
  for (const field of blendedFields) {
    const [from, to] = [a[field], b[field]];
    if (from !== undefined && to !== undefined) blended[field] = from + (to - from) * share;
  }
  return blended;
}

/** A level that only one of the two has is left out. */
export function blendProfiles(a: DataPoint[], b: DataPoint[], share: number): DataPoint[] {
  if (nearlyEqual(share, 0)) return [...a];
  if (nearlyEqual(share, 1)) return [...b];
  return a.flatMap((point) => {
    // The ground may have the very pressure of a level.
    const partner = b.find(({ isSurface, level }) =>
      point.isSurface ? isSurface : !isSurface && level === point.level,
    );
    return partner ? blendLevels(point, partner, share) : [];
  });
}

/** The air where `read` yields `target`; `read` must grow along the list. Beyond its ends it is their air. */
export function findPointAt(
  points: DataPoint[],
  read: (point: DataPoint) => number,
  target: number,
): DataPoint | undefined {
  const index = points.findIndex((point) => read(point) > target);
  if (index <= 0) return points.at(index);
  const [a, b] = [points[index - 1]!, points[index]!];
  return blendLevels(a, b, (target - read(a)) / (read(b) - read(a)));
}

/** The lowest place where two curves meet; both are given at the same rising heights. */
export function firstCrossing(
  a: number[],
  b: number[],
  heights: number[],
): [value: number, height: number] | null {
  for (const [i, height] of heights.entries()) {
    const gap = b[i]! - a[i]!;
    if (nearlyEqual(gap, 0)) return [a[i]!, height];
    const nextGap = b[i + 1]! - a[i + 1]!;
    if (gap * nextGap < 0) {
      return [
        lerpBetween(gap, a[i]!, nextGap, a[i + 1]!, 0),
        lerpBetween(gap, height, nextGap, heights[i + 1]!, 0),
      ];
    }
  }
  return null;
}
