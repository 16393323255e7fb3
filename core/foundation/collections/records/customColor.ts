import type { NumericGradient } from '../../../catalogue/Color';
import type { Unchecked } from '../DeviceStore';

/** The gradient that the user has chosen for a colour scale, whose ident is the `id`. */
export interface CustomColor {
  id: string;
  gradient: NumericGradient;
  /** Of one that somebody else has made: the user's own, which it stands in for; null where they had none. */
  own?: NumericGradient | null;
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

export const readCustomColor = ({ id, gradient, own }: Unchecked<CustomColor>): CustomColor | undefined =>
  isGradient(gradient)
    ? { id: String(id), gradient, own: own === null || isGradient(own) ? own : undefined }
    : undefined;
