import { expect, test } from 'vitest';
import { scrollByWheel } from './scrollByWheel';

test.each([
  { turn: 'a wheel', frameHeight: 20, delta: { deltaY: 120 }, scrollLeft: 120 },
  { turn: 'one that zooms the page', frameHeight: 20, delta: { deltaY: 120, ctrlKey: true }, scrollLeft: 0 },
  { turn: 'one over rows that are cut off', frameHeight: 10, delta: { deltaY: 120 }, scrollLeft: 0 },
  {
    turn: 'one over a text that scrolls',
    frameHeight: 20,
    textPx: 50,
    delta: { deltaY: 120 },
    scrollLeft: 0,
  },
])('$turn takes a strip to $scrollLeft px', ({ frameHeight, textPx = 10, delta, scrollLeft }) => {
  const frame = document.createElement('div');
  frame.style.cssText = `width: 100px; height: ${frameHeight}px; overflow: hidden auto`;
  frame.innerHTML = `
    <div style="overflow: hidden">
      <div style="width: 500px; height: 20px; overflow: auto"><p style="height: ${textPx}px; margin: 0"></p></div>
    </div>`;
  document.body.append(frame);
  const strip = frame.firstElementChild as HTMLElement;
  const leave = scrollByWheel(strip);
  frame.querySelector('p')!.dispatchEvent(new WheelEvent('wheel', { ...delta, bubbles: true }));
  expect(strip.scrollLeft).toBe(scrollLeft);
  leave();
  frame.remove();
});
