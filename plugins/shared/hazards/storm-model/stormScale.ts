const metresPerSecondOfKnot = 1852 / 3600;

/** Knots from which a storm is a tropical storm, and then of the categories 1 to 5 of the Saffir-Simpson scale. */
const typeLimits = [34, 64, 83, 96, 113, 137];

/** 0 tropical depression, 1 tropical storm, 2 to 6 the categories 1 to 5; null without a `speed` (m/s). */
export function stormTypeOfSpeed(speed: number | null): number | null {
  if (speed === null) return null;
  // The scale is one of whole knots: 32.9 m/s stands for 64 of them.
  const knots = Math.round(speed / metresPerSecondOfKnot);
  return typeLimits.filter((limit) => knots >= limit).length;
}

/** 1 to 5, or 0 where there is none to tell: below the force of a hurricane and without a speed. */
export const stormCategoryOfSpeed = (speed: number | null): number =>
  Math.max((stormTypeOfSpeed(speed) ?? 0) - 1, 0);
