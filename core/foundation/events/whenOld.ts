import { store } from '../settings/store';
import { tsMinute } from '../utils';
import { type DataKind, lifetimes } from './lifetimes';
import { onReturn } from './onReturn';

/**
 * Calls back while the page is seen and data of this kind, asked for at `getTime()`, have grown old: at each return, and
 * every minute until they are new again. Yields what ends it.
 */
export function whenOld(kind: DataKind, getTime: () => number, renew: () => void): () => void {
  const look = () => {
    if (store.get('visibility') && Date.now() - getTime() >= lifetimes[kind]) renew();
  };
  // The clock of longer timers stands still while the device sleeps.
  const timer = setInterval(look, tsMinute);
  const stopListening = onReturn(look);
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
