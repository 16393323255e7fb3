import { broadcast, metrics, onReturn, store } from '@kovraCore';
import { createSubscriber } from 'svelte/reactivity';

/** Makes the effect or derived value that calls it run again when the user chooses another unit. */
export const followUnits = createSubscriber((update) => {
  const listener = broadcast.on('metricChanged', update);
  return () => broadcast.off(listener);
});

/** The same for the clock: that of 12 or 24 hours, of UTC, and of the place to which the device has been taken. */
export const followClock = createSubscriber((update) => {
  const listeners = (['hourFormat', 'zuluMode'] as const).map((key) => store.on(key, update));
  const stopListening = onReturn(update);
  return () => {
    listeners.forEach((listener) => store.off(listener));
    stopListening();
  };
});

/** A metric whose reader runs again when the user changes a unit. Call it where the value is converted. */
export function liveMetric<Ident extends keyof typeof metrics>(ident: Ident): (typeof metrics)[Ident] {
  followUnits();
  return metrics[ident];
}
