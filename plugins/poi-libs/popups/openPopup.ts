import { map as mapModule, type LatLon } from '@kovraCore';
import { Popup, type PopupOptions } from '@tessera';
import { flushSync, mount, unmount, type Component } from 'svelte';

/** Pixels between the card and the edges of the map, */
const margin = 8;
/** and between the card and its place. */
const gap = 6;

export interface OpenedPopup {
  popup: Popup;
  close(): void;
}

/** Opens a card over the map that holds a component. */
export function openPopup<Props extends Record<string, unknown>>(
  { lat, lon }: LatLon,
  content: Component<Props>,
  props: Props,
  options: Partial<PopupOptions>,
): OpenedPopup {
  const target = document.createElement('div');
  const component = mount(content, { target, props });
  // The popup takes its size from its content.
  flushSync();
  const popup = new Popup([lat, lon], { closeButton: false, minWidth: 200, autoPan: false, ...options });
  popup.setContent(target).openOn(mapModule.map);
  keepInView(popup);
  return {
    popup,
    close() {
      popup.close();
      void unmount(component);
    },
  };
}

/** Moves it to the free side of its place: panning the map would take the place from under the mouse. */
function keepInView(popup: Popup): void {
  const box = popup.getElement()!.getBoundingClientRect();
  const view = mapModule.map.getContainer().getBoundingClientRect();
  const isAboveView = box.top < view.top + margin;
  const beyondLeft = Math.max(0, view.left + margin - box.left);
  const beyondRight = Math.max(0, box.right + margin - view.right);
  if (!isAboveView && !beyondLeft && !beyondRight) return;
  const [x, y] = popup.options.offset as [number, number];
  popup.options.offset = [x + beyondLeft - beyondRight, isAboveView ? box.height - y + 2 * gap : y];
  popup.setLatLng(popup.getLatLng()!);
}
