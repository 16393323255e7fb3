import { store } from '../settings/store';
import { tsMinute } from '../utils';
import { onReturn } from './onReturn';

/** Calls back while the page is seen and something is due: at each return, and every minute. Yields what ends it. */
export function whenDue(isDue: () => boolean, renew: () => void): () => void {
  const look = () => {
    if (store.get('visibility') && isDue()) renew();
  };
  // The clock of longer timers stands still while the device sleeps.
  const timer = setInterval(look, tsMinute);
  const stopListening = onReturn(look);
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
