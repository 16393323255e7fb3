import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';

/** Passes the bus's requests to the map that is in use: the flat one or the globe. */
export function init(): void {
  broadcast.on('zoomIn', () => broadcast.emit(`${store.get('mapLibrary')}-zoomIn`));
  broadcast.on('zoomOut', () => broadcast.emit(`${store.get('mapLibrary')}-zoomOut`));
  broadcast.on('paramsChanged', (...args) =>
    broadcast.emit(`${store.get('mapLibrary')}-paramsChanged`, ...args),
  );
}
