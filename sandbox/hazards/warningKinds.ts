import type { Air } from '../world/atmosphere/air';
import type { Ground } from '../world/ground';
import type { Moisture } from '../world/atmosphere/moisture';
import { readGust } from '../world/atmosphere/winds';

export const severities = ['A', 'M', 'S', 'E'] as const;

/** The values from which a warning is an advisory, moderate, severe and extreme. */
type Limits = readonly [number, number, number, number];

/** A value as a level that runs smoothly through 1 at the first limit up to 4 at the last; from 0 to 5. */
function rate(value: number, limits: Limits): number {
  const step = value < limits[1] ? 0 : value < limits[2] ? 1 : 2;
  const level = 1 + step + (value - limits[step]) / (limits[step + 1]! - limits[step]);
  return Math.min(Math.max(level, 0), 5);
}

/** m/s */
export const gustLimits: Limits = [18, 21, 25, 30];

/** By the letter that the app shows a sign for. Heat and cold count only where they are unusual, too. */
export const warningKinds = {
  W: (water, air, ground) => rate(readGust(air, ground, water), gustLimits),
  R: ({ rain, snow }) => rate(rain * (1 - snow), [2, 3.5, 7, 14]),
  S: ({ rain, snow }) => rate(rain * snow, [0.5, 0.9, 1.5, 2.5]),
  T: ({ lightning }) => rate(lightning, [0.4, 1, 2.5, 5]),
  H: ({ temperature }, { warmth }) =>
    Math.min(rate(temperature, [305, 308, 311, 314]), rate(warmth, [2, 3, 5, 7])),
  L: ({ temperature }, { warmth }) =>
    Math.min(rate(-temperature, [-262, -256, -248, -240]), rate(-warmth, [6, 8, 11, 14])),
  G: ({ fog }) => rate(fog, [0.7, 0.95, 2, 3]),
} satisfies Record<string, (water: Moisture, air: Air, ground: Ground) => number>;

export type WarningType = keyof typeof warningKinds;
