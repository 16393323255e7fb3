import type { Air } from './air';
import type { Release } from './airmass';
import { noise } from './noise';

/**
 * Patterns that the air carries along and draws out, mostly from -1 to 1. `grain` is how many of them fit into an
 * Earth radius; `drift` lets them change while they travel.
 */
export function readPattern(air: Air, { young, old, order }: Release, grain: number, drift = 0): number {
  const shift = order * 3.7 + drift;
  return (
    (young * noise(air.youngX * grain, air.youngY * grain, air.youngZ * grain + shift) +
      old * noise(air.oldX * grain, air.oldY * grain, air.oldZ * grain + shift - 3.7)) /
    Math.sqrt(young * young + old * old)
  );
}

/** 0 below 0, 1 above 1, and a soft rise between. */
export const smoothStep = (t: number): number => (t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t));
