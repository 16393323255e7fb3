import { broadcast } from '@kovraCore';
import { createSubscriber } from 'svelte/reactivity';

/** Makes the effect or derived value that calls it run again when the user chooses another unit. */
export const followUnits = createSubscriber((update) => {
  const listener = broadcast.on('metricChanged', update);
  return () => broadcast.off(listener);
});
