import { rootScope, store } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import LevelSlider from './LevelSlider.svelte';

test('the map follows the finger over the levels at its own pace', () => {
  vi.useFakeTimers();
  store.set('availLevels', [...rootScope.levels]);
  store.set('level', 'surface');
  const written: string[] = [];
  const listener = store.on('level', (level) => written.push(level));
  const slider = mount(LevelSlider, { target: document.body });
  const thumb = document.querySelector<HTMLElement>('[role="slider"]')!;
  const press = () => thumb.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }));

  for (let step = 0; step < 10; step++) {
    press();
    flushSync();
    vi.advanceTimersByTime(50);
  }
  expect(written).toEqual([rootScope.levels[1]]);
  vi.advanceTimersByTime(1200);
  expect(written.at(-1)).toBe(rootScope.levels[10]);
  expect(written.length).toBeLessThan(4);

  store.set('level', '850h');
  flushSync();
  expect(thumb.ariaValueText).toContain('850hPa');
  store.set('availLevels', ['surface']);
  flushSync();
  expect(thumb.ariaDisabled).toBe('true');

  void unmount(slider);
  store.off(listener);
  vi.useRealTimers();
});

test('a finger takes the thumb along from where it has grabbed it', () => {
  store.set('availLevels', [...rootScope.levels]);
  store.set('level', '850h');
  const slider = mount(LevelSlider, { target: document.body });
  const thumb = document.querySelector<HTMLElement>('[role="slider"]')!;
  const index = rootScope.levels.indexOf('850h');
  const stepPx = (thumb.parentElement!.offsetWidth - thumb.offsetWidth) / (rootScope.levels.length - 1);
  const { right } = thumb.getBoundingClientRect();
  const point = (type: string, clientX: number) => {
    // That of the mouse, which can be captured at any time.
    thumb.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
    flushSync();
    return Number(thumb.ariaValueNow);
  };

  // The thumb feels fingers beside it, too.
  const start = right + 9;
  point('pointerdown', start);
  expect(point('pointermove', start + 1)).toBe(index);
  expect(point('pointermove', start + 2 * stepPx)).toBe(index + 2);
  expect(point('pointercancel', start)).toBe(index);
  expect(point('pointermove', start + 2 * stepPx)).toBe(index);
  void unmount(slider);
});
