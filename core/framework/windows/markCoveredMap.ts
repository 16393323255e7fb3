import { isMobile } from '../../foundation/page/rootScope';
import { $ } from '../../foundation/utils';

const sidePane = '.plugin-rhpane.open:not([hidden])';
const sheet = '.plugin-mobile-bottom-slide.open:not(.open-half, .auto-height, [hidden])';

/**
 * Tells how much of the map the open windows leave: by classes of the page, to the styles, and to keys and screen
 * readers, who pass the map by while a phone's sheet, or its search, lies over it.
 */
export function markCoveredMap(): void {
  const isUnderSheet = isMobile && $(sheet) !== null;
  document.body.classList.toggle('beside-pane', $(sidePane) !== null);
  document.body.classList.toggle('under-sheet', isUnderSheet);
  const map = $('#map-container');
  if (map) map.inert = isUnderSheet || (isMobile && $('.onsearch') !== null);
}
