/*
 * Steps faders through given frame times and the choice of scene through a row of scales, both
 * without a renderer.
 */
import { expect, test } from 'vitest';
import { Fader } from './Fader';
import { wantsZoomedScene } from './GlobeScene';

const follow = (fader: Fader, steps: number[]) =>
  steps.map((dts) => {
    fader.update(dts);
    return Number(fader.alpha.toFixed(4));
  });

test('the new weather fades in after a moment; the old one stays whole until it is covered', () => {
  // The wait of 50 ms takes the first step and 10 ms of the second; the remaining 30 of 600 ms
  // give 0.05.
  expect(follow(Fader.newDefault().setFadeIn(true), [40, 40, 40, 600])).toEqual([0, 0.05, 0.1167, 1]);
  expect(follow(Fader.newDefault().setFadeIn(true).setFadeIn(false, 1), [600, 50, 1])).toEqual([1, 1, 0]);
});

test('the zoomed scene is left later than it is entered', () => {
  let isZoomed = false;
  // Each choice feeds the next, so the order of scales matters.
  const choices = [1.7, 1.8, 1.6, 1.5, 1.4].map((scale) => (isZoomed = wantsZoomedScene(scale, isZoomed)));
  expect(choices).toEqual([false, true, true, true, false]);
});
