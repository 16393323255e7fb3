/*
 * Checks in a real browser that a moved element stays at the expected pixel, with the native
 * scroll timeline and with the scroll listener.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { moveWithScroll } from './moveWithScroll';

afterEach(() => {
  vi.unstubAllGlobals();
  document.body.innerHTML = '';
});

test.each([true, false])(
  'an element keeps up with a scroller (by the browser alone: %s)',
  async (isNative) => {
    // Without this global, `moveWithScroll` takes its listener branch.
    if (!isNative) vi.stubGlobal('ScrollTimeline', undefined);
    document.body.innerHTML = `
    <div style="width: 100px; overflow: auto"><div style="width: 1100px; height: 10px"></div></div>
    <div style="position: absolute; left: 0; width: 10px; height: 10px"></div>`;
    const [scrollEl, element] = document.body.children as unknown as [HTMLElement, HTMLElement];
    const stop = moveWithScroll(element, scrollEl, { scrolled: [-100, 700], px: [0, -80] });
    // Scrolling 800 px moves the element 80: at 300, 400 / 800 gives -40. At 305 the step is
    // unfinished, and 1000 lies past the end.
    for (const [scrolled, px] of [
      [0, -10],
      [300, -40],
      [305, -40],
      [1000, -80],
      [100, -20],
    ] as const) {
      scrollEl.scrollLeft = scrolled;
      // The browser's own sums may be a pixel behind.
      await expect.poll(() => Math.abs(element.getBoundingClientRect().left - px)).toBeLessThan(2);
    }
    stop();
    expect(element.getAnimations()).toEqual([]);
  },
);
