export type OutsideCallback = (event: Event) => void;

/** Calls back on every press outside the element; usable as an element action. */
export function clickOutside(element: HTMLElement, callback: OutsideCallback) {
  const events = ['mousedown', 'touchstart'] as const;
  const onPress = (event: Event) => {
    // A banner is answered without an end to anything else.
    const isAnswer = (event.target as Element).closest?.('.top-message');
    if (!isAnswer && !element.contains(event.target as Node)) callback(event);
  };
  for (const name of events) document.addEventListener(name, onPress, true);
  return {
    update(next: OutsideCallback) {
      callback = next;
    },
    destroy() {
      for (const name of events) document.removeEventListener(name, onPress, true);
    },
  };
}
