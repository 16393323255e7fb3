import { DomEvent } from '../dom/DomEvent';
import { latLng } from '../geometry/LatLng';
import { requireMap } from '../base/requireMap';
import type { FacadeLayer } from '../base/FacadeLayer';

/**
 * Turns a click on the element, or on anything inside it, into a `click` of the layer alone: neither the
 * map nor the layer's groups see it. `DomEvent.off(element, 'click')` detaches it.
 */
export function attachLayerClick(element: Element, layer: FacadeLayer): void {
  DomEvent.on(element, 'click', (event: MouseEvent) => {
    const map = requireMap(layer, 'click');
    DomEvent.stopPropagation(event);
    const containerPoint = map.mouseEventToContainerPoint(event);
    const latlng = latLng(map.containerPointToLatLng(containerPoint));
    layer.fire('click', {
      containerPoint,
      latlng,
      layerPoint: map.latLngToLayerPoint(latlng),
      originalEvent: event,
    });
  });
}
