import { isGradient, type NumericGradient } from '@kovraCore';
import * as v from 'valibot';

/**
 * A gradient that the map can be painted with: its stops come out in the order of their values. Whatever a user typed
 * or another one shared must pass it.
 */
export const gradientShape = v.pipe(
  v.custom<NumericGradient>(isGradient),
  v.sortItems(([first], [second]) => first - second),
);
