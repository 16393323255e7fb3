/*
 * Loads a place's forecast, makes the next requests fail and moves the clock on by a day. The tile
 * must then drop the day that has ended, and tell its age after a short wait.
 */
import { authParams, broadcast, fetch, http, products, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import PlaceTile from './PlaceTile.svelte';

test('a forecast that can not be renewed begins with the present day, and tells its age', async () => {
  authParams.init();
  http.init();
  fetch.init(products);
  // `setTimeout` stays real, so polling goes on while the date is moved by hand.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const target = document.body.appendChild(document.createElement('div'));
  const tile = mount(PlaceTile, { target, props: { title: 'Zermatt', lat: 46.02, lon: 7.75 } });
  onTestFinished(async () => {
    // Lifts the fault again even if the test fails, so that later tests get answers.
    await setFaults();
    await unmount(tile);
    target.remove();
    vi.useRealTimers();
  });
  const readDays = () => [...target.querySelectorAll('.day')].map(({ textContent }) => textContent);
  await expect.poll(readDays).toHaveLength(4);
  // Leaves out the first day: the other three are what should remain a day later.
  const [, ...coming] = readDays();
  expect(target.textContent).not.toContain('ago');

  await setFaults({ fault: 503, path: '/forecast/' });
  vi.setSystemTime(Date.now() + utils.tsDay);
  // Setting the clock fires no timer, so coming back to the app is what prompts the tile to look
  // again.
  broadcast.emit('onResume');
  await expect.poll(readDays).toEqual(coming);
  // A newer one may still come before anybody has read it.
  expect(target.textContent).not.toContain('ago');
  vi.advanceTimersByTime(10_000);
  await expect.poll(() => target.textContent).toContain('ago');
});
