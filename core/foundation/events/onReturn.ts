import { store } from '../settings/store';
import { broadcast } from './broadcast';

const listeners = new Set<() => void>();
let isListening = false;

const callAll = () => [...listeners].forEach((callback) => callback());

/**
 * Calls back whenever the user returns to the app and when the line is back: it pays to ask then for what is old or
 * missing. Yields what ends it.
 */
export function onReturn(callback: () => void): () => void {
  if (!isListening) {
    isListening = true;
    broadcast.on('onResume', callAll);
    for (const key of ['visibility', 'connection'] as const) store.on(key, (isOn) => isOn && callAll());
  }
  listeners.add(callback);
  return () => void listeners.delete(callback);
}
