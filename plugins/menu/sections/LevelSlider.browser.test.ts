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
