/** Two taps within this time and distance are one gesture. */
const doubleTapMs = 350;
const doubleTapPx = 30;

const isOnMap = ({ target }: Event) => (target as Element).closest?.('#map-container') != null;

/**
 * Who taps a button twice means that button. If the first tap closes the screen on which it is, the second one falls
 * on the map, where it would open something else and zoom.
 */
export function init(): void {
  let beside: MouseEvent | undefined;
  const keepFromMap = (event: MouseEvent) => {
    const isSecond =
      beside !== undefined &&
      event.timeStamp - beside.timeStamp < doubleTapMs &&
      Math.hypot(event.clientX - beside.clientX, event.clientY - beside.clientY) < doubleTapPx;
    if (!isOnMap(event)) beside = event;
    else if (isSecond) event.stopImmediatePropagation();
  };
  addEventListener('click', keepFromMap, { capture: true });
  addEventListener('dblclick', keepFromMap, { capture: true });
}
