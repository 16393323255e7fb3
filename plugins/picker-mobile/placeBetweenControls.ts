import { utils } from '@kovraCore';

const edgeOf = (name: string, edge: 'top' | 'bottom') =>
  utils.$(`[data-plugin="${name}"]`)?.getBoundingClientRect()[edge];

/** Keeps one element under the search box and another one over the controls at the bottom, whichever are open. */
export function placeBetweenControls(upper: HTMLElement, lower: HTMLElement): () => void {
  const place = () => {
    const searchBottom = edgeOf('search-input', 'bottom');
    if (searchBottom !== undefined) upper.style.top = `${searchBottom}px`;
    const controlsTop = Math.min(
      edgeOf('bottom-controls-mobile', 'top') ?? innerHeight,
      edgeOf('bottom-below-controls-mobile', 'top') ?? innerHeight,
    );
    lower.style.bottom = `${innerHeight - controlsTop}px`;
  };
  const observer = new ResizeObserver(place);
  for (const selector of ['body', '#search', '#bottom-wrapper']) {
    const element = utils.$(selector);
    if (element) observer.observe(element);
  }
  return () => observer.disconnect();
}
