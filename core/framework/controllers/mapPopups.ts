import type { FacadeEvent, Popup } from '@tessera';
import { addClosable } from '../../foundation/page/closables';
import { map } from '../../render/map/map';

/** A card that a tap on the map has opened closes like any menu; those under the mouse go with it, and have no cross. */
export function init(): void {
  const ends = new WeakMap<Popup, () => void>();
  const getPopup = (event: FacadeEvent) => event.popup as Popup;
  map.on('popupopen', (event) => {
    const popup = getPopup(event);
    if (!popup.options.closeButton) return;
    ends.set(popup, addClosable({ node: popup.getElement(), close: () => popup.close() }));
  });
  map.on('popupclose', (event) => ends.get(getPopup(event))?.());
}
