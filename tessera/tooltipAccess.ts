import { DomEvent } from './DomEvent';
import type { FacadeLayer } from './FacadeLayer';

/** Focusing the element opens the owner's tooltip at the source layer; leaving it closes the tooltip. */
export function addTooltipFocusListeners(element: Element, source: FacadeLayer, owner: FacadeLayer): void {
  DomEvent.on(element, 'focus', () => {
    const tooltip = owner.getTooltip();
    if (!tooltip) return;
    tooltip._source = source;
    owner.openTooltip();
  });
  DomEvent.on(element, 'blur', () => owner.closeTooltip());
}

export function setAriaDescribedBy(element: Element, owner: FacadeLayer): void {
  const id = owner.getTooltip()?.containerId;
  if (id) element.setAttribute('aria-describedby', id);
}
