/** Two taps within this time and distance are one gesture. */
const doubleTapMs = 300;
const doubleTapPx = 30;

/** Within one of them the second tap is always meant, such as for the next of some steps. */
const panes = '[id^="plugin-"], body > *';

/** The clicks of a mouse are counted by the platform, as its user has set it. */
const isOneGesture = (last: MouseEvent, next: MouseEvent) =>
  (last as PointerEvent).pointerType === 'mouse'
    ? next.detail > 1
    : next.timeStamp - last.timeStamp < doubleTapMs &&
      Math.hypot(next.clientX - last.clientX, next.clientY - last.clientY) < doubleTapPx;

/**
 * Who taps twice means what was there. If its pane has gone after the first tap, or another one covers it, the second
 * tap does nothing to what lies there now.
 */
export function init(): void {
  let last: MouseEvent | undefined;
  let tapped: Element | null = null;
  const isStray = (event: MouseEvent) =>
    last !== undefined &&
    tapped !== null &&
    isOneGesture(last, event) &&
    !tapped.contains(event.target as Element) &&
    !tapped.contains(document.elementFromPoint(last.clientX, last.clientY));
  const dropStray = (event: MouseEvent) => {
    // Keys and scripts click nowhere.
    if (event.detail === 0) return;
    const isDropped = isStray(event);
    if (isDropped) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    if (event.type !== 'click') return;
    last = event;
    if (!isDropped) tapped = (event.target as Element).closest(panes);
  };
  // A field takes the focus, and a list opens, when it is pressed. Touches are told as such presses once they were taps.
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    addEventListener(type, dropStray, { capture: true });
  }
}
