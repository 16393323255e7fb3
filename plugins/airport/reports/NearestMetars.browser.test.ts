/*
 * Checks that the ages of neighbouring reports go on counting without a new answer, with a mocked
 * server and a clock that the test moves.
 */
import { http, trans, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import NearestMetars from './NearestMetars.svelte';

test('the reports of the neighbours grow older while the airport stays open', async () => {
  await trans.loadLangFile('airport');
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  // The age is 15 minutes when the answer comes, and the distance of 9.2 shows as 9km.
  const report = { id: 'LSMD', dist: 9.2, diff: 15, flight_category: 'V' };
  // Builds a new response for each call, because a body can be read just once. The age in it stays
  // 15, so a mere reload could not produce the later 195.
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json([report]));
  http.init();
  const airport = { lat: 47.46, lon: 8.55, info: { id: 'LSZH' } } as never;
  const section = mount(NearestMetars, { target: document.body, props: { airport, active: true } });
  onTestFinished(async () => {
    await unmount(section);
    server.mockRestore();
    vi.useRealTimers();
  });
  await expect.poll(() => document.body.textContent).toContain('9km away - 15min ago');
  vi.setSystemTime(Date.now() + 3 * utils.tsHour);
  // Setting the clock fires no interval, so five seconds are played through to let the section
  // notice the new time.
  vi.advanceTimersByTime(5000);
  flushSync();
  // 15 minutes at the start and 180 passed make 195.
  expect(document.body.textContent).toContain('9km away - 195min ago');
});
