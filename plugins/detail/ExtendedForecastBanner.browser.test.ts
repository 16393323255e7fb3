/*
 * Checks that the banner's button can still be hit for a while after it is told to hide. The test
 * sets the time of its animations by hand and asks the document what lies where the button was.
 */
import { trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { fromStore, writable } from 'svelte/store';
import { expect, onTestFinished, test } from 'vitest';
import { detailContext, DetailState } from './DetailState.svelte';
import ExtendedForecastBanner from './ExtendedForecastBanner.svelte';

test('as the button for more days leaves, a finger on its way to it still gets it for a moment', async () => {
  await trans.loadLangFile('detail');
  const target = document.body.appendChild(document.createElement('div'));
  target.style.cssText = '--ease: linear; position: relative; width: 390px; height: 90px; overflow: hidden';
  const isHidden = writable(false);
  const hidden = fromStore(isHidden);
  const banner = mount(ExtendedForecastBanner, {
    target,
    context: new Map([[detailContext, new DetailState()]]),
    props: {
      display: 'horizontal',
      get hideToTheRight() {
        return hidden.current;
      },
    },
  });
  onTestFinished(async () => {
    await unmount(banner);
    target.remove();
  });
  const button = target.querySelector('button')!;
  // Measured before the button moves, since the finger aims at its former place.
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const listMoves = () => button.getAnimations({ subtree: true });
  const isHitAfter = (ms: number) => {
    // Setting currentTime puts each animation at that moment without waiting, and the hit test
    // that follows sees the button there.
    for (const move of listMoves()) move.currentTime = ms;
    return button.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
  };
  isHidden.set(true);
  // The animations begin only after the change has reached the DOM; with an empty list there would
  // be nothing to set.
  await expect.poll(() => listMoves().length).toBeGreaterThan(0);
  // The button must leave its place between 1900 and 2100 ms.
  expect([0, 600, 1900, 2100].map(isHitAfter)).toEqual([true, true, true, false]);
});
