import { clickOutside } from './clickOutside';

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Nobody hears the rest of a tap; a finger may still scroll. */
function dropTap(press: Event): void {
  if (press.type === 'mousedown') drop(press);
  const nextPress = new AbortController();
  const options = { capture: true, signal: nextPress.signal };
  addEventListener('pointerdown', () => nextPress.abort(), options);
  addEventListener('mousedown', drop, options);
  // Keys and scripts click nowhere.
  addEventListener('click', (event) => event.detail > 0 && drop(event), options);
}

/** An attachment for a menu while it is open: a tap elsewhere closes it, and does nothing else. */
export const closesOutside =
  (close: () => void) =>
  (element: HTMLElement): (() => void) =>
    clickOutside(element, (press) => {
      dropTap(press);
      close();
    }).destroy;
