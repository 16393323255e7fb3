/*
 * Checks how the slider's places, levels and heights translate into one another, and how the
 * mounted slider keeps the band in the store. The first tests call plain functions; the last two
 * mount the component, drive it through the store or a key press and read levelsRange back.
 */
import { levelUtils, store } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { findLevel, getHeightTexts, getTopHeight } from './levelBand';
import LevelsRangeSlider from './LevelsRangeSlider.svelte';

test('the slider reaches over the heights of both flight dangers', () => {
  const levels = levelUtils.getAvailableLevels('flightDangers', 'ecmwf');
  expect(getTopHeight(levels)).toBe(45_000);
  // With a top of 45,000 feet these places are 9000, 20,250 and 31,500 feet, and each yields the
  // level nearest to it.
  expect([20, 45, 70].map((percent) => findLevel(levels, percent))).toEqual(['700h', '500h', '300h']);
  expect([0, 100].map((percent) => findLevel(levels, percent))).toEqual([levels[0], '150h']);
});

test('half-way between two levels the first in the list counts', () => {
  // The higher level is the top here, so 87.5 percent is half-way if the other stands at 75
  // percent.
  expect(findLevel(['500h', '400h'], 87.5)).toBe('500h');
  expect(findLevel([], 50)).toBeUndefined();
});

test('heights are told in metres and in feet', () => {
  expect([getHeightTexts('850h'), getHeightTexts('surface'), getHeightTexts(undefined)]).toEqual([
    ['1500m', '5000ft'],
    ['', ''],
    ['', ''],
  ]);
});

test('a band that nobody has chosen stays when the product of the next overlay comes before it', () => {
  store.set('overlay', 'icing');
  const slider = mount(LevelsRangeSlider, { target: document.body });
  onTestFinished(() => unmount(slider));
  // Runs the pending effects, so that the slider has settled before the store is read.
  flushSync();
  const band = store.get('levelsRange');
  expect(band).toBe('800h-500h');
  for (const [product, overlay] of [
    ['radar', 'radar'],
    ['nems', 'temp'],
  ] as const) {
    // The product changes while the overlay is still 'icing'; this state in between must not touch
    // the band.
    store.set('product', product);
    store.set('overlay', overlay);
    expect([product, store.get('levelsRange')]).toEqual([product, band]);
    store.set('product', 'ecmwf');
    store.set('overlay', 'icing');
  }
});

test('a handle stays under the finger that moves it', () => {
  store.set('overlay', 'flightDangers');
  const slider = mount(LevelsRangeSlider, { target: document.body });
  onTestFinished(() => unmount(slider));
  flushSync();
  const press = new KeyboardEvent('keydown', { key: 'ArrowRight' });
  document.querySelector('.noUi-handle-upper')!.dispatchEvent(press);
  expect(store.get('levelsRange')).toBe('700h-250h');
  // It would glide there.
  expect(document.querySelector('.noUi-state-tap')).toBeNull();
});
