import type { NumericGradient } from '../../../catalogue/Color';

/** The user's own gradient of a colour scale, whose ident is the `id`. */
export interface CustomColor {
  id: string;
  gradient: NumericGradient;
}

/** More than any scale needs, and few enough for its editor. */
const mostStops = 300;

const isChannel = (value: unknown) => typeof value === 'number' && value >= 0 && value <= 255;

const isStop = (stop: unknown) =>
  Array.isArray(stop) &&
  stop.length === 2 &&
  Number.isFinite(stop[0]) &&
  Array.isArray(stop[1]) &&
  stop[1].length === 4 &&
  stop[1].every(isChannel);

/** Whether the map can be painted with it. */
export const isGradient = (value: unknown): value is NumericGradient =>
  Array.isArray(value) && value.length > 0 && value.length <= mostStops && value.every(isStop);
