interface ParkedElement {
  element: HTMLElement;
  parent: Node;
  next: Node | null;
  visibility: string;
}

let parked: ParkedElement[] = [];

/**
 * A browser sends the touches of a gesture to the element where they began. While two fingers zoom the map, the
 * labels and markers under them wait in the engine's container, so that the map's redrawing can't remove them and
 * end the gesture.
 */
export function initMultiTouch(container: HTMLElement): void {
  document.addEventListener('touchstart', ({ touches }) => {
    if (touches.length < 2) return;
    for (const { target } of touches) {
      const element = target as HTMLElement;
      if (!element.dataset?.poi || !element.parentNode || element.parentNode === container) continue;
      parked.push({
        element,
        parent: element.parentNode,
        next: element.nextSibling,
        visibility: element.style.visibility,
      });
      element.style.visibility = 'hidden';
      container.append(element);
    }
  });
  document.addEventListener('touchend', () => {
    for (const { element, parent, next, visibility } of parked.reverse()) {
      element.style.visibility = visibility;
      if (parent.isConnected) parent.insertBefore(element, next?.parentNode === parent ? next : null);
      else element.remove();
    }
    parked = [];
  });
}
