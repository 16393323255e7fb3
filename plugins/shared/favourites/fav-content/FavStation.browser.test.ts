import { format, http, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import FavStation from './FavStation.svelte';

test('on a card that stays open an observation grows older', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const observation = { id: 'ad-LSZH', type: 'ad', diff: 5 };
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(observation));
  http.init();
  const target = document.createElement('div');
  document.body.append(target);
  const card = mount(FavStation, { target, props: { favType: 'station', stationId: 'ad-LSZH' } });
  const readAge = () => target.querySelector('.status-line')?.lastChild?.textContent?.trim();
  await vi.waitFor(() => expect(readAge()).toBe(format.howOld({ diffMin: 5, translate: true })));
  vi.setSystemTime(Date.now() + 2 * utils.tsHour);
  vi.advanceTimersByTime(5000);
  flushSync();
  expect(readAge()).toBe(format.howOld({ diffMin: 125, translate: true }));
  void unmount(card);
  server.mockRestore();
  vi.useRealTimers();
});
