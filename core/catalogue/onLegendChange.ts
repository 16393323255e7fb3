import { broadcast } from '../foundation/events/broadcast';
import { store } from '../foundation/settings/store';

const keys = ['overlay', 'usedLang', 'satelliteMode', 'satelliteRadarEnabled'] as const;

/** Calls back whenever the current overlay's legend may look different. Yields what ends it. */
export function onLegendChange(callback: () => void): () => void {
  const storeListeners = keys.map((key) => store.on(key, callback));
  const metricListener = broadcast.on('metricChanged', callback);
  return () => {
    storeListeners.forEach((listener) => store.off(listener));
    broadcast.off(metricListener);
  };
}
