import type { DomListener } from './DomEvent';

const pointerTypes: Record<string, string> = {
  touchstart: 'pointerdown',
  touchmove: 'pointermove',
  touchend: 'pointerup',
  touchcancel: 'pointercancel',
};

const pointersDown = new Map<number, PointerEvent>();
let isTracking = false;

/** A pointer event as touch listeners see it. */
type PointerTouch = PointerEvent & { touches: PointerEvent[]; changedTouches: PointerEvent[] };

/** For browsers with pointer events but without touch events. Unknown touch types give nothing. */
export function toPointerType(touchType: string): string | undefined {
  const type = pointerTypes[touchType];
  if (!type) console.warn('wrong event specified:', touchType);
  return type;
}

/** Serves a touch listener from pointer events: `touches` holds every finger that is down. */
export function createTouchHandler(handler: DomListener): DomListener {
  return (event: PointerEvent) => {
    if (event.pointerType === 'mouse') return;
    const touch = event as PointerTouch;
    touch.touches = [...pointersDown.values()];
    touch.changedTouches = [event];
    handler(touch);
  };
}

/** Follows the fingers from the first `touchstart` listener on, for as long as the page lives. */
export function trackPointers(): void {
  if (isTracking) return;
  isTracking = true;
  const remember = (event: PointerEvent) => pointersDown.set(event.pointerId, event);
  const forget = (event: PointerEvent) => pointersDown.delete(event.pointerId);
  document.addEventListener('pointerdown', remember, true);
  document.addEventListener(
    'pointermove',
    (event) => {
      if (pointersDown.has(event.pointerId)) remember(event);
    },
    true,
  );
  document.addEventListener('pointerup', forget, true);
  document.addEventListener('pointercancel', forget, true);
}
