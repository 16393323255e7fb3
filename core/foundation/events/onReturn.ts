import { store } from '../settings/store';
import { broadcast } from './broadcast';

/** Who has come back: the user, at a moment of his own, or the line, maybe that of many. */
export type ReturnCause = 'user' | 'line';

/** `awayMs`: for how long the page was not seen. */
type ReturnListener = (cause: ReturnCause, awayMs: number) => void;

const listeners = new Set<ReturnListener>();
let isListening = false;
/** When the user has looked away; undefined while the page is seen. */
let leftAt: number | undefined;

function callAll(cause: ReturnCause): void {
  const awayMs = leftAt === undefined ? 0 : Date.now() - leftAt;
  for (const callback of [...listeners]) callback(cause, awayMs);
}

function noteSight(isSeen: boolean): void {
  if (isSeen) callAll('user');
  leftAt = isSeen ? undefined : Date.now();
}

/**
 * Calls back whenever the user returns to the app and when the line is back: it pays to ask then for what is old or
 * missing. Yields what ends it.
 */
export function onReturn(callback: ReturnListener): () => void {
  if (!isListening) {
    isListening = true;
    broadcast.on('onResume', () => callAll('user'));
    store.on('visibility', noteSight);
    store.on('connection', (isOn) => isOn && callAll('line'));
  }
  listeners.add(callback);
  return () => void listeners.delete(callback);
}
