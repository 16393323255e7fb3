import { onReturn } from '@kovraCore';
import { createSubscriber } from 'svelte/reactivity';

const tickMs = 5000;

const subscribe = createSubscriber((update) => {
  const timer = setInterval(update, tickMs);
  // The timer slept with the device.
  const stopListening = onReturn(update);
  return () => {
    clearInterval(timer);
    stopListening();
  };
});

/** Computes again every few seconds what depends on the present, such as an age, while a component shows it. */
export function keepCurrent<Value>(compute: () => Value): Value {
  subscribe();
  return compute();
}
