function scrollsDown(element: Element): boolean {
  const isCutOff = element.scrollHeight > element.clientHeight;
  return isCutOff && /auto|scroll/.test(getComputedStyle(element).overflowY);
}

/**
 * Most mice turn only one way: their wheel scrolls the strip sideways, unless something in or around it scrolls down.
 * Sideways the strip scrolls by itself. The function that it yields ends this.
 */
export function scrollByWheel(strip: HTMLElement): () => void {
  const onWheel = ({ deltaX, deltaY, ctrlKey, target }: WheelEvent) => {
    if (ctrlKey || Math.abs(deltaY) <= Math.abs(deltaX)) return;
    for (let element = target as Element | null; element; element = element.parentElement) {
      if (scrollsDown(element)) return;
    }
    strip.scrollLeft += deltaY;
  };
  strip.addEventListener('wheel', onWheel, { passive: true });
  return () => strip.removeEventListener('wheel', onWheel);
}
