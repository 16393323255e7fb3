import { select } from 'd3-selection';
import { zoom, type D3ZoomEvent, type ZoomTransform } from 'd3-zoom';

export interface GestureListeners {
  /** In pixels of the element; without a place once the pointer has gone. A lifted finger leaves its last place. */
  onPoint: (place?: { x: number; y: number }) => void;
  onZoom: (transform: ZoomTransform) => void;
}

const maxZoom = 6;

/** The mouse points, drags and zooms with its wheel. One finger only points, two zoom and drag. */
export function followGestures(element: HTMLElement, { onPoint, onZoom }: GestureListeners): () => void {
  const listeners = new AbortController();
  const options = { signal: listeners.signal, passive: true };

  function pointAt({ clientX, clientY }: Touch | PointerEvent) {
    const { left, top } = element.getBoundingClientRect();
    onPoint({ x: clientX - left, y: clientY - top });
  }

  function onTouch(event: TouchEvent) {
    const [finger, second] = event.touches;
    if (!finger || second) return onPoint();
    // Subscribed before the zoom, which so never hears of a single finger.
    event.stopImmediatePropagation();
    pointAt(finger);
  }

  element.addEventListener('touchstart', onTouch, options);
  element.addEventListener('touchmove', onTouch, options);
  element.addEventListener(
    'pointermove',
    (event) => event.pointerType !== 'touch' && pointAt(event),
    options,
  );
  element.addEventListener('pointerleave', (event) => event.pointerType !== 'touch' && onPoint(), options);

  const getExtent = (): [[number, number], [number, number]] => [
    [0, 0],
    [element.clientWidth, element.clientHeight],
  ];
  const behavior = zoom<HTMLElement, unknown>()
    .touchable(true)
    .scaleExtent([1, maxZoom])
    .extent(getExtent())
    .translateExtent(getExtent())
    .on('zoom', ({ transform }: D3ZoomEvent<HTMLElement, unknown>) => onZoom(transform));
  const selection = select(element).call(behavior).on('dblclick.zoom', null);

  return () => {
    listeners.abort();
    selection.on('.zoom', null);
  };
}
