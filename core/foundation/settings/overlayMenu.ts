import { isMobileOrTablet, overlays } from '../page/rootScope';
import { store } from './store';

const key = isMobileOrTablet ? 'favOverlaysMobile' : 'favOverlaysDesktop';

/** Unknown overlays would show as empty rows. The account keeps them: a newer version on another device may have them. */
export function cleanOverlayMenu(): void {
  const chosen = store.get(key);
  const known = chosen.filter((ident) => (overlays as readonly string[]).includes(ident));
  if (known.length && known.length < chosen.length) store.set(key, known, { doNotStore: true });
}

/** Keeps the menu's own overlays to those that this version has. */
export function init(): void {
  store.on(key, cleanOverlayMenu);
}
