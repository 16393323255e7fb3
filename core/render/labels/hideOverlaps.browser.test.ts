/*
 * Checks in a real browser layout which labels get the class `covered`, using fixed boxes and one
 * button inside a control bar.
 */
import { expect, test } from 'vitest';
import { hideOverlaps } from './hideOverlaps';

test('names give way to greater ones and to the buttons over the map', () => {
  const button = '<button style="position: fixed; left: 300px; top: 0; width: 40px; height: 40px"></button>';
  document.body.innerHTML = `<section id="bottom-wrapper">${button}</section>`;
  const labels = [
    ['city-2', 100, 10],
    ['city-1', 110, 14],
    ['city-3 under the button', 290, 10],
    ['city-3 beside the button', 235, 10],
  ].map(([name, left, top]) => {
    const label = document.createElement('div');
    label.className = String(name);
    label.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: 50px; height: 14px`;
    document.body.prepend(label);
    return label;
  });
  hideOverlaps(labels);
  // City-1 outranks city-2, which it overlaps from 110 to 150. The third label's middle, 315, lies
  // within the button's 300 to 340; the fourth ends at 285.
  expect(labels.map(({ classList }) => classList.contains('covered'))).toEqual([true, false, true, false]);
});
