import { utils } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { placeToDir } from '../engine/GlobeUtils';

/** An isoline on the unit sphere. */
export interface IsolineCurve {
  isLoop: boolean;
  /** A loop has its first point only once. */
  basePoints: vec3[];
  tangents: vec3[];
}

const leastPointsForLabel = 9;
const labelSpacing = 6;

const create = (): vec3 => [0, 0, 0];
const getDirection = (from: vec3, to: vec3) => vec3.normalize(create(), vec3.subtract(create(), to, from));

/** Takes latitudes and longitudes in turn. Null for a line that is broken or too short. */
export function createCurve(points: readonly number[]): IsolineCurve | null {
  if (!Array.isArray(points) || points.length % 2 || points.length < 6 || !points.every(Number.isFinite))
    return null;
  const lonGap = Math.abs(points[1]! - points.at(-1)!) % 360;
  const isLoop = Math.abs(points[0]! - points.at(-2)!) < 0.01 && Math.min(lonGap, 360 - lonGap) < 0.01;
  const count = points.length / 2 - Number(isLoop);
  if (count < 3) return null;

  const raw = Array.from({ length: count }, (_, i) =>
    placeToDir({ lat: points[2 * i]!, lon: points[2 * i + 1]! }),
  );
  const get = (index: number) => raw[isLoop ? (index + count) % count : utils.clamp(index, 0, count - 1)]!;
  const tangents = raw.map((_, index) => getDirection(get(index - 1), get(index + 1)));
  // Each point gives way a little towards the inside of its bend.
  const basePoints = raw.map((point, index) => {
    const next = get(index + 1);
    const side = vec3.cross(create(), point, tangents[index]!);
    const nudge =
      0.12 * vec3.dot(side, getDirection(point, next)) * Math.min(vec3.distance(point, next), 0.05);
    return vec3.scaleAndAdd(create(), point, side, nudge);
  });
  return { isLoop, basePoints, tangents };
}

/** Points of a smooth curve through the base points, closer where it bends. A loop ends with its first one. */
export function sampleCurve({ isLoop, basePoints, tangents }: IsolineCurve): vec3[] {
  const count = basePoints.length;
  const samples: vec3[] = [];
  for (let index = 0; index < (isLoop ? count : count - 1); index++) {
    const [from, to] = [basePoints[index]!, basePoints[(index + 1) % count]!];
    const [leaving, arriving] = [tangents[index]!, tangents[(index + 1) % count]!];
    const chord = vec3.distance(from, to);
    const first = vec3.scaleAndAdd(create(), from, leaving, 0.28 * chord);
    const second = vec3.scaleAndAdd(create(), to, arriving, -0.28 * chord);
    const straightness = Math.min(
      vec3.dot(leaving, getDirection(first, second)),
      vec3.dot(leaving, arriving),
    );
    const bend = Math.acos(utils.clamp(straightness, -1, 1));
    const steps = Math.max(2, Math.round(150 * chord), Math.round(14 * bend));
    for (let step = 0; step < steps; step++) {
      const sample = vec3.bezier(create(), from, first, second, to, step / steps);
      samples.push(vec3.normalize(sample, sample));
    }
  }
  samples.push(isLoop ? samples[0]! : basePoints.at(-1)!);
  return samples;
}

/** No more samples than these are left out at a stretch: each further one would be compared with all of them. */
const longestGap = 64;

/** Leaves out samples that the line between those around them passes within `tolerance`, in radii of the globe. */
export function thinSamples(samples: readonly vec3[], tolerance: number): vec3[] {
  const [way, offset] = [create(), create()];
  const getStray = (from: vec3, to: vec3, sample: vec3) => {
    vec3.subtract(way, to, from);
    vec3.subtract(offset, sample, from);
    const share = utils.clamp(vec3.dot(offset, way) / (vec3.squaredLength(way) || 1), 0, 1);
    return vec3.distance(offset, vec3.scale(way, way, share));
  };
  const kept = samples.slice(0, 1);
  for (let first = 0, index = 2; index < samples.length; index++) {
    const between = samples.slice(first + 1, index);
    const isNear = (sample: vec3) => getStray(samples[first]!, samples[index]!, sample) < tolerance;
    if (between.length <= longestGap && between.every(isNear)) continue;
    first = index - 1;
    kept.push(samples[first]!);
  }
  return [...kept, samples.at(-1)!];
}

/** The base points that carry a label: where the line runs most nearly east to west, and not too near one another. */
export function selectLabelPoints({ tangents }: IsolineCurve): number[] {
  const count = tangents.length;
  if (count < leastPointsForLabel) return [];
  const getSlope = (index: number) => Math.abs(tangents[index]![2]!);
  const candidates = [...tangents.keys()].sort((a, b) => getSlope(a) - getSlope(b)).slice(0, count >> 2);
  const selected: number[] = [];
  for (const index of candidates) {
    const isApart = (other: number) =>
      Math.min(Math.abs(index - other), count - Math.abs(index - other)) >= labelSpacing;
    if (selected.every(isApart)) selected.push(index);
  }
  return selected;
}
