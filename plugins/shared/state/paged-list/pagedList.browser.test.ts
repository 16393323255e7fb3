/*
 * Tests `PagedList` in two ways. In the first test each page is a promise that the test settles by
 * hand, so that answers can come late or fail in a chosen order. In the second, pages answer at
 * once, a faked clock makes them old, and a real scroll container decides whether somebody reads
 * the list.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { PagedList } from './index';

test('of overlapping loads the newest counts, and only a retry asks again for a page that failed', async () => {
  const asked: { page: number; resolve: (items: { id: number }[]) => void; reject: () => void }[] = [];
  const list = new PagedList<{ id: number }>(
    (page) => new Promise((resolve, reject) => asked.push({ page, resolve, reject })),
  );
  // The second reload aborts the signal of the first, whose item 9 comes later and must be
  // dropped.
  const [older, newer] = [list.reload(), list.reload()];
  asked[1]!.resolve([{ id: 1 }]);
  await newer;
  asked[0]!.resolve([{ id: 9 }]);
  await older;
  const failing = list.loadMore();
  asked[2]!.reject();
  await failing;
  expect(await list.loadMore()).toBe(false);
  const again = list.retry();
  // Its message stays until there is an answer.
  expect([list.status, list.isAsking, await list.retry()]).toEqual(['failed', true, false]);
  // Item 1 is known from the first page, so only 2 is added.
  asked[3]!.resolve([{ id: 1 }, { id: 2 }]);
  await again;
  expect(asked.map(({ page }) => page)).toEqual([0, 0, 1, 1]);
  expect(list.items).toEqual([{ id: 1 }, { id: 2 }]);
});

test('a list that stays open renews all of its pages in one step, and keeps them when one fails', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  let edition = 'morning';
  let failing = -1;
  const order = [0, 1];
  const list = new PagedList((page) =>
    page === failing ? Promise.reject(new Error('busy')) : Promise.resolve([{ id: order[page]!, edition }]),
  );
  document.body.innerHTML =
    '<div class="plugin__content" style="height: 50px; overflow: auto"><p style="height: 500px"></p></div>';
  const scroller = document.querySelector('div')!;
  onTestFinished(list.keepFresh('webcam', () => scroller.firstElementChild!));
  const read = () => list.items.map(({ id, edition }) => `${id} ${edition}`).join();
  await list.loadMore();
  await list.loadMore();

  // Page 0 has its noon edition, but page 1 fails, so neither is taken over. The list also stays
  // due, because a failed renewal leaves `#askedAt` as it was.
  edition = 'noon';
  failing = 1;
  vi.advanceTimersByTime(600_000);
  await vi.waitFor(() => expect(list.isAsking).toBe(false));
  expect([read(), list.status]).toEqual(['0 morning,1 morning', 'idle']);
  failing = -1;
  // While somebody reads it, nothing changes its place.
  scroller.scrollTop = 100;
  // The server's order is now 1, 0. While the list is read, items take their new content in their
  // old places, and the renewal counts as held. Back at the top, that alone makes the next one
  // due, and the new order shows.
  order.reverse();
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(read()).toBe('0 noon,1 noon'));
  scroller.scrollTop = 0;
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(read()).toBe('1 noon,0 noon'));
});
