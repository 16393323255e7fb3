import { DomEvent } from '../dom/DomEvent';
import type { FacadeLayer } from '../base/FacadeLayer';

/** Whose tooltips an element opens already. */
const ownersOfElements = new WeakMap<Element, Set<FacadeLayer>>();

/** Focusing the element opens the owner's tooltip at the source layer; leaving it closes the tooltip. */
export function addTooltipFocusListeners(element: Element, source: FacadeLayer, owner: FacadeLayer): void {
  const owners = ownersOfElements.get(element) ?? new Set();
  if (owners.has(owner)) return;
  ownersOfElements.set(element, owners.add(owner));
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
