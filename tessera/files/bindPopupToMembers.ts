import { LayerGroup } from '../overlays/LayerGroup';
import type { FacadeLayer } from '../base/FacadeLayer';

/**
 * Binds the popup to every layer inside that has none yet: a click on a line or area stays with it and never
 * reaches its group. Must come before the layers are added to a map.
 */
export function bindPopupToMembers(layer: FacadeLayer, content: string, options?: object): void {
  if (layer instanceof LayerGroup) {
    layer.eachLayer((member) => bindPopupToMembers(member, content, options));
  } else if (!layer.getPopup()) {
    Object.assign(layer.options, { interactive: true });
    layer.bindPopup(content, options);
  }
}
