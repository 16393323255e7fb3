interface ParkedElement {
  element: HTMLElement;
  /** Keeps its place, for as long as the map has a use for the element. */
  placeholder: Comment;
  visibility: string;
}

let parked: ParkedElement[] = [];

/**
 * A browser sends the touches of a gesture to the element where they began. While two fingers zoom the map, the
 * labels and markers under them wait in the engine's container, so that the map's redrawing can't remove them and
 * end the gesture. They go back once the last finger has left.
 */
export function initMultiTouch(container: HTMLElement): void {
  document.addEventListener('touchstart', ({ touches }) => {
    if (touches.length < 2) return;
    for (const { target } of touches) {
      const element = target as HTMLElement;
      if (!element.dataset?.poi || !element.parentNode || element.parentNode === container) continue;
      const placeholder = document.createComment('');
      parked.push({ element, placeholder, visibility: element.style.visibility });
      element.replaceWith(placeholder);
      element.style.visibility = 'hidden';
      container.append(element);
    }
  });
  const putBack = ({ touches }: TouchEvent) => {
    if (touches.length) return;
    for (const { element, placeholder, visibility } of parked) {
      element.style.visibility = visibility;
      if (placeholder.isConnected && element.parentNode === container) placeholder.replaceWith(element);
      else element.remove();
      placeholder.remove();
    }
    parked = [];
  };
  document.addEventListener('touchend', putBack);
  document.addEventListener('touchcancel', putBack);
}
