import type { Air } from './air';
import type { Ground } from './ground';
import type { Moisture } from './moisture';

const shade = ({ lowClouds, middleClouds, highClouds, fog }: Moisture) =>
  (1 - 0.66 * lowClouds) * (1 - 0.5 * middleClouds) * (1 - 0.2 * highClouds) * (1 - 0.4 * fog);

/** Power of the sun on level ground, W/m². */
export function solarPower({ sun }: Air, ground: Ground, moisture: Moisture): number {
  if (sun <= 0) return 0;
  const clear = 1070 * sun * 0.78 ** (0.55 / (sun + 0.05)) * (1 + ground.elevation * 0.00002);
  return clear * shade(moisture);
}

export function uvIndex({ sun }: Air, ground: Ground, moisture: Moisture): number {
  if (sun <= 0) return 0;
  return 12.6 * sun ** 2.35 * (1 + ground.elevation * 0.00009) * (0.25 + 0.75 * shade(moisture));
}
