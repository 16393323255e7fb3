import { http, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { NearbyStationBubble } from './index';

test('a bubble that stays open shows the present temperature, for a while the one before, and none that is old', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  let answer = () => Response.json([{ id: 'a', temp: 7 }]);
  const server = vi.spyOn(window, 'fetch').mockImplementation(async () => answer());
  http.init();
  const place = { lat: 46.5, lon: 8, syncCounter: 1 };
  const target = document.body.appendChild(document.createElement('div'));
  const bubble = mount(NearbyStationBubble, { target, props: { nearbyParams: place, syncCounter: 1 } });
  onTestFinished(async () => {
    await unmount(bubble);
    server.mockRestore();
    vi.useRealTimers();
  });
  const shown = new Set<string | undefined>();
  const read = () => target.querySelector('.temp')?.textContent;
  await vi.waitFor(() => expect(read()).toBe('7°'));
  new MutationObserver(() => shown.add(read())).observe(target, {
    subtree: true,
    childList: true,
    characterData: true,
  });

  answer = () => new Response('', { status: 503 });
  await vi.advanceTimersByTimeAsync(15 * utils.tsMinute);
  expect(read()).toBe('7°');
  answer = () => Response.json([{ id: 'a', temp: 12 }]);
  await vi.advanceTimersByTimeAsync(utils.tsMinute);
  await vi.waitFor(() => expect(read()).toBe('12°'));
  expect([...shown]).toEqual(['12°']);

  answer = () => new Response('', { status: 503 });
  await vi.advanceTimersByTimeAsync(utils.tsHour);
  await vi.waitFor(() => expect(read()).toBeUndefined());
  answer = () => Response.json([{ id: 'a', temp: 13 }]);
  await vi.advanceTimersByTimeAsync(utils.tsMinute);
  await vi.waitFor(() => expect(read()).toBe('13°'));
});
