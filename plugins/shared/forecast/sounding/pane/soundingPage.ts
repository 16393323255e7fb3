import { map, plugins, rootScope, utils, type LatLon } from '@kovraCore';
import { hideControlsUnder, moveMapBesidePane } from '../../../panes/make-room/index';
import css from './page.css?inline';

type Ident = 'sounding' | 'radiosonde';

/** The rules for the rest of the page while one of the two screens is open. */
export const createPageCss = (ident: Ident): string =>
  moveMapBesidePane(ident) +
  hideControlsUnder(ident) +
  css.replaceAll('.on-plugin', `.on${ident}`).replaceAll('#plugin-ident', `#plugin-${ident}`);

/** On phones the middle is that of what the pane leaves of the map. */
export function centerBesidePane({ lat, lon }: LatLon, ident: Ident): void {
  utils.onceWindowMoves(() => {
    const { isOpen, node } = plugins[ident];
    if (isOpen) map.centerMap({ lat, lon, paddingTop: rootScope.isMobile ? -node!.offsetHeight : 0 }, true);
  });
}
