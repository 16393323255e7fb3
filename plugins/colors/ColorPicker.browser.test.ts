/*
 * Checks that a touch on the colour picker first sends a touchend with no touches left up to the
 * document, where other listeners can take the former drag as ended.
 */
import type { Rgba } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import ColorPicker from './ColorPicker.svelte';

test('a touch first ends a cancelled drag, in the words that others on the page understand', async () => {
  const props = { color: [255, 0, 0, 255] as Rgba, hasAlpha: false, onChange() {} };
  const picker = mount(ColorPicker, { target: document.body, props });
  flushSync();
  const onEnd = vi.fn(({ touches }: TouchEvent) => touches.length);
  document.addEventListener('touchend', onEnd, { once: true });
  document.querySelector('rgb-color-picker')!.dispatchEvent(new TouchEvent('touchstart', { bubbles: true }));
  // Fails also if no touchend has come by the time the dispatch returns.
  expect(onEnd).toHaveReturnedWith(0);
  await unmount(picker);
});
