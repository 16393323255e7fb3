import { utils } from '@kovraCore';
import { createSubscriber } from 'svelte/reactivity';

const subscribe = createSubscriber((update) => {
  const timer = setInterval(update, utils.tsMinute / 2);
  return () => clearInterval(timer);
});

/** The present time; whatever reads it is worked out again as the minutes pass. */
export function followClock(): number {
  subscribe();
  return Date.now();
}
