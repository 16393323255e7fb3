import { map as mapModule, type LatLon } from '@kovraCore';
import { Popup, type PopupOptions } from '@tessera';
import { flushSync, mount, unmount, type Component } from 'svelte';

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
  return {
    popup,
    close() {
      popup.close();
      void unmount(component);
    },
  };
}
