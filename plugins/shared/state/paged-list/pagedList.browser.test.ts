import { expect, test } from 'vitest';
import { PagedList } from './index';

test('of overlapping loads the newest counts, and only a retry asks again for a page that failed', async () => {
  const asked: { page: number; resolve: (items: { id: number }[]) => void; reject: () => void }[] = [];
  const list = new PagedList<{ id: number }>(
    (page) => new Promise((resolve, reject) => asked.push({ page, resolve, reject })),
  );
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
  asked[3]!.resolve([{ id: 1 }, { id: 2 }]);
  await again;
  expect(asked.map(({ page }) => page)).toEqual([0, 0, 1, 1]);
  expect(list.items).toEqual([{ id: 1 }, { id: 2 }]);
});
