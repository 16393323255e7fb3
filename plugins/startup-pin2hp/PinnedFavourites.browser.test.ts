/*
 * Checks the pinned tiles in a real page, with favourites stored beforehand and the component
 * opened by `onopen`. The first test measures the layout at two page heights and counts the
 * requests that tiles make before and after scrolling. The second rearranges four tiles and taps
 * twice on the same spot, to see that a tile which has just moved there ignores the second tap.
 */
import { authParams, http, idbInstances, startup, store, trans, userFavs } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import PinnedFavourites from './PinnedFavourites.svelte';

test('a hundred tiles leave the button below them in reach, and only those near the visible part ask for readings', async () => {
  document.documentElement.style.setProperty('--page-height', '800px');
  authParams.init();
  http.init();
  startup.init();
  store.set('user', { id: 1 } as never);
  for (let index = 0; index < 100; index++) {
    const id = `wmo-${index}`;
    // Halving the index keeps the latitudes apart and in range: the last is 49.5.
    const station = { id, type: 'station' as const, stationId: id, title: id, lat: index / 2, lon: 7 };
    // Keys begin at 1, since a key of 0 means not pinned.
    await idbInstances.userFavsIdb.put(id, { ...station, pin2homepage: index + 1 }, true);
  }
  // A new Response for each call, because a body can be read once.
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}));
  const tiles = mount(PinnedFavourites, { target: document.body });
  onTestFinished(async () => {
    fetched.mockRestore();
    await unmount(tiles);
  });
  await tiles.onopen();

  const listRequests = () => fetched.mock.calls.map(([url]) => url as string);
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/wmo-0?'));
  // The lower edge of the arrange button, which lies below the list, stands for the height of the
  // whole.
  const readHeight = () => document.querySelector('.arrange')!.getBoundingClientRect().bottom;
  expect(readHeight()).toBeLessThan(500);
  // In a low window 270 px above and 100 px below belong to the weather, a card and the radar's player.
  document.documentElement.style.setProperty('--page-height', '530px');
  // 530 - 270 - 100 leaves 160 px.
  expect(readHeight()).toBeLessThan(160);
  document.documentElement.style.setProperty('--page-height', '800px');
  // Were all hundred tiles to ask at once, there would be at least a hundred requests.
  expect(listRequests().length).toBeLessThan(70);
  const list = document.querySelector('ul:has(> li)')!;
  // Scrolling to the end brings the last tile near, and its request must follow.
  list.scrollTop = list.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/wmo-99?'));
});

test('a tile that comes to lie under the finger takes no tap until it has settled', async () => {
  // The stations of the test above would otherwise be among the tiles.
  await idbInstances.userFavsIdb.removeAll();
  await registerUser();
  for (const [index, title] of ['A', 'B', 'C', 'D'].entries())
    await userFavs.add({ type: 'fav', title, lat: 40 + index, lon: 7, cc: 'xx', pin2homepage: index + 1 });
  const tiles = mount(PinnedFavourites, { target: document.body });
  onTestFinished(() => unmount(tiles));
  await tiles.onopen();
  document.querySelector<HTMLElement>('.arrange')!.click();

  const listTiles = () => [...document.querySelectorAll('ul:has(> li) > li')];
  const findButton = (position: number, label: string) =>
    listTiles()[position]!.querySelector<HTMLElement>(`[aria-label^="${label}"]`)!;
  // The titles are single letters and end the label of the unpin button, so its last character
  // names the tile.
  const readOrder = () =>
    listTiles()
      .map((tile) => tile.querySelector('.unpin')?.getAttribute('aria-label')?.at(-1))
      .join('');
  // Settled means that the list is no longer busy and no tile is animated. A busy list is returned
  // as an element, which never equals the empty array.
  const whenSettled = () =>
    expect
      .poll(
        () =>
          document.querySelector('ul[aria-busy=true]') ?? listTiles().flatMap((tile) => tile.getAnimations()),
      )
      .toEqual([]);
  // `detail: 1` marks a click by pointer; a click from the keyboard or from `click()` has 0.
  const tap = (position: number, label: string) =>
    findButton(position, label).dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  /** Taps, and once more as soon as another tile comes to lie there. */
  const tapTwice = async (position: number, label: string) => {
    // Watching begins before the tap, so that a change made at once is not missed.
    const isMoved = new Promise((resolve) =>
      new MutationObserver((_, observer) => {
        observer.disconnect();
        // Waits for the next frame, when the moved tile is there but may still be sliding.
        requestAnimationFrame(resolve);
      }).observe(document.querySelector('ul:has(> li)')!, { childList: true }),
    );
    tap(position, label);
    await isMoved;
    tap(position, label);
    await whenSettled();
  };
  await expect.poll(readOrder).toBe('ABCD');
  // B moves left and A comes to lie at position 1. Had the second tap counted, A would move back
  // and the order be ABCD again.
  await tapTwice(1, trans.t.ARRANGE_MOVE_LEFT);
  expect(readOrder()).toBe('BACD');
  // A goes and C takes its place; a second tap that counted would unpin C as well.
  await tapTwice(1, trans.t.FAVS_UNPIN_HOMEPAGE);
  expect(readOrder()).toBe('BCD');
  // After settling, a single tap works again: C moves before B.
  tap(1, trans.t.ARRANGE_MOVE_LEFT);
  await expect.poll(readOrder).toBe('CBD');
});
