/**
 * An attachment for what holds a passing message: the element stays as high as it has been. Also a message below all else
 * would move it, where a list that is scrolled to its end gets shorter.
 */
export function keepRoom(element: HTMLElement): () => void {
  const observer = new ResizeObserver(() => (element.style.minHeight = `${element.offsetHeight}px`));
  observer.observe(element);
  return () => observer.disconnect();
}
