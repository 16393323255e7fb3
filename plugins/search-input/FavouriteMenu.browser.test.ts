import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import FavouriteMenu from './FavouriteMenu.svelte';

test('the menu of the star closes by itself, but not under the keys that are in it', () => {
  vi.useFakeTimers();
  const onClose = vi.fn();
  const menu = mount(FavouriteMenu, { target: document.body, props: { onClose } });
  onTestFinished(async () => {
    await unmount(menu);
    vi.useRealTimers();
  });
  flushSync();
  const row = document.querySelector('button')!;
  row.focus();
  vi.advanceTimersByTime(60_000);
  expect(onClose).not.toHaveBeenCalled();
  row.blur();
  vi.advanceTimersByTime(60_000);
  expect(onClose).toHaveBeenCalledOnce();
});
