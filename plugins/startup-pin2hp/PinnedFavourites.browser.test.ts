import { authParams, http, idbInstances, startup, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import PinnedFavourites from './PinnedFavourites.svelte';

test('a hundred tiles leave the button below them in reach, and only those near the visible part ask for readings', async () => {
  document.documentElement.style.setProperty('--page-height', '800px');
  authParams.init();
  http.init();
  startup.init();
  store.set('user', { id: 1 } as never);
  for (let index = 0; index < 100; index++) {
    const id = `wmo-${index}`;
    const station = { id, type: 'station' as const, stationId: id, title: id, lat: index / 2, lon: 7 };
    await idbInstances.userFavsIdb.put(id, { ...station, pin2homepage: index + 1 }, true);
  }
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}));
  const tiles = mount(PinnedFavourites, { target: document.body });
  onTestFinished(async () => {
    fetched.mockRestore();
    await unmount(tiles);
  });
  await tiles.onopen();

  const listRequests = () => fetched.mock.calls.map(([url]) => url as string);
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/wmo-0?'));
  const readHeight = () => document.querySelector('.arrange')!.getBoundingClientRect().bottom;
  expect(readHeight()).toBeLessThan(500);
  // In a low window 270 px above and 100 px below belong to the weather, a card and the radar's player.
  document.documentElement.style.setProperty('--page-height', '530px');
  expect(readHeight()).toBeLessThan(160);
  document.documentElement.style.setProperty('--page-height', '800px');
  expect(listRequests().length).toBeLessThan(70);
  const list = document.querySelector('ul:has(> li)')!;
  list.scrollTop = list.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/wmo-99?'));
});
