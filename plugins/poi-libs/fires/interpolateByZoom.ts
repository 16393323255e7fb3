import { utils } from '@kovraCore';

/** Reads a table that has one value for each whole zoom of the map from 3 on; the ends go on beyond it. */
export function interpolateByZoom(values: readonly number[], zoom: number): number {
  const index = utils.clamp(zoom - 3, 0, values.length - 1);
  const lower = Math.floor(index);
  return utils.lerp(values[lower]!, values[Math.ceil(index)]!, index - lower);
}
