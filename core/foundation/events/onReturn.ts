import { store } from '../settings/store';
import { broadcast } from './broadcast';

/** Who has come back: the user, at a moment of his own, or the line, maybe that of many. */
export type ReturnCause = 'user' | 'line';

const listeners = new Set<(cause: ReturnCause) => void>();
let isListening = false;

const callAll = (cause: ReturnCause) => [...listeners].forEach((callback) => callback(cause));

/**
 * Calls back whenever the user returns to the app and when the line is back: it pays to ask then for what is old or
 * missing. Yields what ends it.
 */
export function onReturn(callback: (cause: ReturnCause) => void): () => void {
  if (!isListening) {
    isListening = true;
    broadcast.on('onResume', () => callAll('user'));
    store.on('visibility', (isOn) => isOn && callAll('user'));
    store.on('connection', (isOn) => isOn && callAll('line'));
  }
  listeners.add(callback);
  return () => void listeners.delete(callback);
}
