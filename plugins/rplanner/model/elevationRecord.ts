import * as v from 'valibot';

const numbers = v.pipe(v.array(v.number()), v.minLength(2));

/** All in metres; `gain` and `loss` are the whole ascent and descent. */
export const elevationShape = v.pipe(
  v.object({
    distances: numbers,
    elevations: numbers,
    min: v.number(),
    max: v.number(),
    gain: v.number(),
    loss: v.number(),
  }),
  v.check(({ distances, elevations }) => distances.length === elevations.length),
);

export interface Peak {
  /** Index of the sample. */
  position: number;
  value: number;
  /** A summit, not the bottom of a valley. */
  max: boolean;
}

export interface ElevationRecord extends v.InferOutput<typeof elevationShape> {
  extremes: Peak[];
  /** Smoothed for drawing. */
  elevationsGraph: number[];
}

export function normaliseKernel(weights: readonly number[]): number[] {
  const sum = weights.reduce((total, weight) => total + weight, 0);
  return weights.map((weight) => weight / sum);
}

/** Smooths the values, except those around the peaks to keep. */
export function convolute(
  values: readonly number[],
  kernel: readonly number[],
  keep: readonly Peak[] = [],
): number[] {
  const reach = Math.floor(kernel.length / 2);
  const at = (index: number) => values[Math.max(0, Math.min(index, values.length - 1))]!;
  return values.map((value, i) =>
    keep.some(({ position }) => Math.abs(position - i) <= reach)
      ? value
      : kernel.reduce((sum, weight, k) => sum + weight * at(i + k - reach), 0),
  );
}

/** Of peaks of one kind that lie close together only the most extreme stays. */
function mergePeaks(peaks: Peak[], distance: number): Peak[] {
  const clusters: Peak[][] = [];
  for (const peak of peaks) {
    const cluster = clusters.at(-1);
    const centre = cluster && cluster.reduce((sum, { position }) => sum + position, 0) / cluster.length;
    if (cluster && peak.position <= centre! + distance) cluster.push(peak);
    else clusters.push([peak]);
  }
  return clusters.map((cluster) =>
    cluster.reduce((best, peak) =>
      (peak.max ? peak.value > best.value : peak.value < best.value) ? peak : best,
    ),
  );
}

/** The summits, then the valleys, behind which the values turn by more than `delta`; distances are in samples. */
export function peakdet(
  values: readonly number[],
  delta: number,
  maxDistance: number,
  minDistance: number,
): Peak[] {
  const peaks: Peak[] = [];
  let candidate: Peak = { position: 0, value: -Infinity, max: true };
  values.forEach((value, position) => {
    const beyond = candidate.max ? value - candidate.value : candidate.value - value;
    if (beyond > 0) {
      candidate = { position, value, max: candidate.max };
    } else if (beyond < -delta) {
      peaks.push(candidate);
      candidate = { position, value, max: !candidate.max };
    }
  });
  const [summits, valleys] = [peaks.filter(({ max }) => max), peaks.filter(({ max }) => !max)];
  return [...mergePeaks(summits, maxDistance), ...mergePeaks(valleys, minDistance)];
}

export function processElevation(answer: v.InferOutput<typeof elevationShape>): ElevationRecord {
  const { elevations, min, max } = answer;
  const { length } = elevations;
  const extremes = peakdet(elevations, 0.15 * (max - Math.min(min, 0)), 0.05 * length, 0.2 * length);
  const kernel = normaliseKernel([0.1, 0.15, 0.5, 0.15, 0.1]);
  return { ...answer, extremes, elevationsGraph: convolute(elevations, kernel, extremes) };
}
