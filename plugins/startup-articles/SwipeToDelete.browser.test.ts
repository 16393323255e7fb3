/*
 * Plays a swipe with made-up mouse events on a div that is never put in the page. Each drag
 * returns the shift while held, the shift after release and the running count of deletions.
 */
import { expect, test, vi } from 'vitest';
import { SwipeToDelete } from './SwipeToDelete';

test('a card follows to the left only, slides back from 119 px and is thrown away once beyond 120', () => {
  const card = document.createElement('div');
  const ondelete = vi.fn();
  const swipe = new SwipeToDelete(card, ondelete);
  const drag = (...shifts: number[]) => {
    card.dispatchEvent(new MouseEvent('mousedown', { clientX: 300 }));
    for (const shift of shifts) dispatchEvent(new MouseEvent('mousemove', { clientX: 300 + shift }));
    // Read before the release, which clears the shift of a card that is kept.
    const { translate } = card.style;
    dispatchEvent(new MouseEvent('mouseup'));
    return [translate, card.style.translate, ondelete.mock.calls.length];
  };
  expect(drag(40)).toEqual(['0px', '', 0]);
  expect(drag(-119)).toEqual(['-119px', '', 0]);
  // -121 is clamped to -120px and deletes. The move to -150 then finds the card already deleted,
  // so the count stays 1.
  expect(drag(-121, -150)).toEqual(['-120px', '-120px', 1]);
  swipe.destroy();
});
