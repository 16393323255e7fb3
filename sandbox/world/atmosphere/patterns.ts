import type { Release } from './airmass';
import { addNoise } from '../noise';

/**
 * Patterns that the air carries along and draws out, mostly from -1 to 1. `grain` is how many of them fit into an
 * Earth radius; `drift` lets them change while they travel, in units a day.
 */
export const patterns = {
  bands: { grain: 11, drift: 0, shift: 0 },
  veils: { grain: 17, drift: 0, shift: 40 },
  streaks: { grain: 31, drift: 0, shift: 0 },
  cells: { grain: 60, drift: 5, shift: 0 },
  specks: { grain: 88, drift: 1.5, shift: 0 },
} as const;

export type PatternName = keyof typeof patterns;
export const patternNames = Object.keys(patterns) as PatternName[];

const shiftPerRelease = 3.7;

/**
 * Writes a pattern for a row of points into `out`. `origins` holds eight numbers a point: where its air was at the
 * last release and at the one before, as unit vectors, and how far each leaps between points of the air's grid.
 */
export function fillPattern(
  name: PatternName,
  { young, old, order }: Release,
  days: number,
  origins: Float64Array,
  out: Float64Array,
) {
  const { grain, drift, shift } = patterns[name];
  const youngShift = shift + drift * days + order * shiftPerRelease;
  const even = 1 / Math.sqrt(young * young + old * old);
  out.fill(0);
  addNoise(origins, 0, 8, grain, youngShift, young * even, out, 6);
  addNoise(origins, 3, 8, grain, youngShift - shiftPerRelease, old * even, out, 7);
  if (name === 'specks') {
    // Detail for the closest views.
    addNoise(origins, 0, 8, grain * 3.6, youngShift, 0.5 * young * even, out, 6);
    addNoise(origins, 3, 8, grain * 3.6, youngShift - shiftPerRelease, 0.5 * old * even, out, 7);
  }
}
