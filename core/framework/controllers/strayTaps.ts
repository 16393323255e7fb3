/** Two taps within this time and distance are one gesture. */
const doubleTapMs = 450;
const doubleTapPx = 30;

/**
 * Within one of them the second tap is always meant, such as for the next of some steps. A question counts for itself, and so
 * does what comes or goes with a tap, such as a failure with its "Retry": nobody answers what they have not read.
 */
const panes = '[data-question], [id^="plugin-"], body > *';

const findPane = (element: Element | null) => element?.closest(panes);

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
  /** The last tap that was not dropped: who goes on tapping is heard again after a moment. */
  let last: MouseEvent | undefined;
  let tapped: Element | null | undefined;
  const isStray = (event: MouseEvent) =>
    last !== undefined &&
    isOneGesture(last, event) &&
    findPane(event.target as Element) !== tapped &&
    findPane(document.elementFromPoint(last.clientX, last.clientY)) !== tapped;
  const dropStray = (event: MouseEvent) => {
    // Keys and scripts click nowhere.
    if (event.detail === 0) return;
    if (isStray(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (event.type === 'click') {
      last = event;
      tapped = findPane(event.target as Element);
    }
  };
  // A field takes the focus, and a list opens, when it is pressed. Touches are told as such presses once they were taps.
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    addEventListener(type, dropStray, { capture: true });
  }
}
