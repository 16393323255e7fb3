import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import { plugins } from '../plugins';

/** Whoever needs the flat map gets it, also while the globe still loads. */
function closeGlobe(): void {
  if (plugins.globe.isOpenOrOpening) plugins.globe.close({ disableClosingAnimation: true });
}

/** Passes the bus's requests to the map that is in use: the flat one or the globe. */
export function init(): void {
  broadcast.on('globeClose', closeGlobe);
  // The menus of the globe offer none of these; a link, a dashboard or a change of mind may ask for one.
  store.on('overlay', (ident) => {
    if (overlays[ident].globeNotSupported && ident !== 'capAlerts') closeGlobe();
  });
  broadcast.on('zoomIn', () => broadcast.emit(`${store.get('mapLibrary')}-zoomIn`));
  broadcast.on('zoomOut', () => broadcast.emit(`${store.get('mapLibrary')}-zoomOut`));
  broadcast.on('paramsChanged', (...args) =>
    broadcast.emit(`${store.get('mapLibrary')}-paramsChanged`, ...args),
  );
}
