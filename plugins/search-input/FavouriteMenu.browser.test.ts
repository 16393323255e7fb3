/*
 * Checks with a faked clock that the menu stays open while focus is on the star or inside it, and
 * that losing focus closes it only where the device can hover.
 */
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import FavouriteMenu from './FavouriteMenu.svelte';

test.each([true, false])(
  'the menu of the star closes by itself for a mouse (%s) once keys have left it',
  (canHover) => {
    // Clock and media query are replaced before the mount, so that the menu meets them from its
    // start.
    vi.useFakeTimers();
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: canHover } as MediaQueryList);
    const onClose = vi.fn();
    const target = document.createElement('div');
    target.innerHTML = '<button type="button">Star</button>';
    document.body.append(target);
    const menu = mount(FavouriteMenu, { target, props: { onClose } });
    onTestFinished(async () => {
      await unmount(menu);
      target.remove();
      vi.restoreAllMocks();
      vi.useRealTimers();
    });
    flushSync();
    // The star comes first in the target, so these two are the star and the menu's first button.
    for (const button of [...target.querySelectorAll('button')].slice(0, 2)) {
      button.focus();
      vi.advanceTimersByTime(60_000);
      expect(onClose).not.toHaveBeenCalled();
    }
    (document.activeElement as HTMLElement).blur();
    vi.advanceTimersByTime(60_000);
    expect(onClose).toHaveBeenCalledTimes(canHover ? 1 : 0);
  },
);
