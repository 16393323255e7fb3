/*
 * Plays touch gestures on a marker in a pane and checks where it is while fingers are down and
 * after they leave. The tests share the listeners and their list of parked elements, so each must
 * end with an event without touches.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { initMultiTouch } from './multiTouch';

const container = document.createElement('div');
const pane = document.createElement('div');
let marker: HTMLElement;

beforeAll(() => {
  document.body.append(container, pane);
  initMultiTouch(container);
});

beforeEach(() => {
  container.replaceChildren();
  pane.innerHTML = '<i></i><b data-poi="favs"></b><i></i>';
  marker = pane.querySelector('b')!;
});

/**
 * The targets are the fingers still down; none means that the last has left.
 */
const touch = (type: string, ...targets: Element[]) =>
  marker.dispatchEvent(
    new TouchEvent(type, {
      bubbles: true,
      touches: targets.map((target, identifier) => new Touch({ identifier, target })),
    }),
  );

test.each(['touchend', 'touchcancel'])('a marker waits until the last finger has left, by %s', (type) => {
  touch('touchstart', marker);
  touch('touchstart', marker, container);
  touch('touchend', marker);
  expect([marker.parentNode, marker.style.visibility]).toEqual([container, 'hidden']);
  touch(type);
  expect(marker.style.visibility).toBe('');
  expect(pane.innerHTML).toBe('<i></i><b data-poi="favs" style=""></b><i></i>');
});

// Clearing the pane disconnects the placeholder, while removing the marker takes it out of the
// container; either one rules out its return.
test.each([
  ['whose layer was cleared', () => pane.replaceChildren()],
  ['that was removed', () => marker.remove()],
])('a marker %s under two fingers does not come back', (_, act) => {
  touch('touchstart', marker, container);
  act();
  touch('touchend');
  expect([marker.isConnected, pane.querySelector('b'), container.childNodes.length]).toEqual([
    false,
    null,
    0,
  ]);
});
