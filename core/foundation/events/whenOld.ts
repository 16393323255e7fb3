import { store } from '../settings/store';
import { tsMinute } from '../utils';
import { onReturn } from './onReturn';

/** Longer than answers are cached. */
const longestLifeMs = 10 * tsMinute;

/**
 * Calls back while the page is seen and what dates from `getTime()` has grown old: at each return, and every minute
 * until it is new again. Yields what ends it.
 */
export function whenOld(getTime: () => number, renew: () => void, longestMs = longestLifeMs): () => void {
  const look = () => {
    if (store.get('visibility') && Date.now() - getTime() >= longestMs) renew();
  };
  // The clock of longer timers stands still while the device sleeps.
  const timer = setInterval(look, tsMinute);
  const stopListening = onReturn(look);
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
