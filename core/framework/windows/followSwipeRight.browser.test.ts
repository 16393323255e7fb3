import { expect, test } from 'vitest';
import { followSwipeRight } from './followSwipeRight';

test.each<[way: string, selector: string, x: number, y: number, transform: string]>([
  ['to the right', 'p', 80, 10, 'translateX(68px)'],
  ['down', 'p', 30, 80, ''],
  ['to the left', 'p', -80, 0, ''],
  ['to the right in what scrolls itself', 'i', 80, 0, ''],
])('a pane and a finger that goes %s', (_, selector, x, y, transform) => {
  const pane = document.body.appendChild(document.createElement('div'));
  pane.innerHTML = '<p></p><i data-ignore-swipe></i>';
  followSwipeRight(pane);
  const target = pane.querySelector(selector)!;
  const send = (name: string, clientX: number, clientY: number) => {
    const touches = [new Touch({ identifier: 1, target, clientX, clientY })];
    target.dispatchEvent(new TouchEvent(name, { touches, bubbles: true }));
  };
  send('touchstart', 100, 100);
  send('touchmove', 100 + x, 100 + y);
  expect(pane.style.transform).toBe(transform);
  send('touchend', 100 + x, 100 + y);
  expect(pane.style.transform).toBe('');
  pane.remove();
});
