import * as v from 'valibot';

const channel = v.pipe(v.number(), v.minValue(0), v.maxValue(255));
const stop = v.strictTuple([
  v.pipe(v.number(), v.finite()),
  v.strictTuple([channel, channel, channel, channel]),
]);

/**
 * A gradient that the map can be painted with: its stops come out in the order of their values. Whatever a user typed
 * or another one shared must pass it.
 */
export const gradientShape = v.pipe(
  v.array(stop),
  v.nonEmpty(),
  v.sortItems(([first], [second]) => first - second),
);
