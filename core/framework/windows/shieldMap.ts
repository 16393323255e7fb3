import { isMobile } from '../../foundation/page/rootScope';
import { $ } from '../../foundation/utils';

const covers = '.onsearch, .plugin-mobile-bottom-slide.open:not(.open-half, .auto-height, [hidden])';

/** Keys and screen readers pass the map by while a phone's sheet, or its search, lies over it. */
export function shieldMap(): void {
  const map = $('#map-container');
  if (map) map.inert = isMobile && $(covers) !== null;
}
