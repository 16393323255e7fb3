import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import FavouriteMenu from './FavouriteMenu.svelte';

test.each([true, false])(
  'the menu of the star closes by itself for a mouse (%s) once keys have left it',
  (canHover) => {
    vi.useFakeTimers();
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: canHover } as MediaQueryList);
    const onClose = vi.fn();
    const menu = mount(FavouriteMenu, { target: document.body, props: { onClose } });
    onTestFinished(async () => {
      await unmount(menu);
      vi.restoreAllMocks();
      vi.useRealTimers();
    });
    flushSync();
    const row = document.querySelector('button')!;
    row.focus();
    vi.advanceTimersByTime(60_000);
    expect(onClose).not.toHaveBeenCalled();
    row.blur();
    vi.advanceTimersByTime(60_000);
    expect(onClose).toHaveBeenCalledTimes(canHover ? 1 : 0);
  },
);
