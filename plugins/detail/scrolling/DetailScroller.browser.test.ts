/*
 * Sends wheel events to a strip inside a frame that can scroll vertically, and checks how far the
 * strip has moved sideways.
 */
import { expect, test } from 'vitest';
import { DetailScroller } from './DetailScroller';

test.each([
  { turn: 'a wheel', frameHeight: 20, delta: { deltaY: 120 }, scrollLeft: 120 },
  { turn: 'one that zooms the page', frameHeight: 20, delta: { deltaY: 120, ctrlKey: true }, scrollLeft: 0 },
  { turn: 'one over rows that are cut off', frameHeight: 10, delta: { deltaY: 120 }, scrollLeft: 0 },
])('$turn takes the forecast to $scrollLeft px', ({ frameHeight, delta, scrollLeft }) => {
  const frame = document.createElement('div');
  // The content is 20 px high, so a frame of 10 px has rows left to scroll to, while one of 20 px
  // has none.
  frame.style.cssText = `width: 100px; height: ${frameHeight}px; overflow: hidden auto`;
  // 500 px in a width of 100 leave 400 to scroll, so the 120 of the wheel are not cut short.
  frame.innerHTML = '<div style="overflow: hidden"><div style="width: 500px; height: 20px"></div></div>';
  document.body.append(frame);
  const scrollEl = frame.firstElementChild as HTMLElement;
  const scroller = new DetailScroller({ scrollEl });
  scrollEl.dispatchEvent(new WheelEvent('wheel', delta));
  expect(scrollEl.scrollLeft).toBe(scrollLeft);
  scroller.destroy();
  frame.remove();
});
