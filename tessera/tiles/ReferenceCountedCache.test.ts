/*
 * Checks how the cache shares loads, counts tokens, deletes idle values and shuts down. Loads stay
 * open until a test finishes or fails them by hand, and a fake clock moves time, so each order of
 * events can be set up exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ReferenceCountedCache } from './ReferenceCountedCache';

// The cache compares `performance.now()` inside an interval, so both have to follow the fake
// clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createCache() {
  const deleted: string[] = [];
  // In the order the loads were started, so an index tells which request began one.
  const loads: { finish(value: string): void; fail(error: Error): void; signal: AbortSignal }[] = [];
  const cache = new ReferenceCountedCache<string, string>(
    (key) => key,
    (_, signal) => new Promise((finish, fail) => loads.push({ finish, fail, signal })),
    (value) => deleted.push(value),
  );
  return { cache, deleted, loads };
}

test('users share one load and hold a token each, good for one return', async () => {
  const { cache, deleted, loads } = createCache();
  // `awaitLoad` starts nothing, and the second `get` joins the first one's load.
  const answers = [cache.get('a'), cache.get('a'), cache.awaitLoad('a')];
  expect(loads).toHaveLength(1);
  loads[0]?.finish('value');
  const tokens = await Promise.all(answers);
  expect(new Set(tokens).size).toBe(3);
  for (const token of tokens) cache.free(token);
  expect(() => cache.free(tokens[0]!)).toThrow('already used or is invalid');

  // 9 seconds is short of the default 10. Taken again, the value then outlives 20 more seconds
  // because a token is out.
  await vi.advanceTimersByTimeAsync(9000);
  const again = await cache.get('a');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(deleted).toEqual([]);
  cache.free(again);
  // The limit of 10 seconds plus one for the check, which runs once a second.
  await vi.advanceTimersByTimeAsync(11_000);
  expect(deleted).toEqual(['value']);
  expect(() => cache.free(again)).toThrow('already deleted');
});

test('a load ends when everyone has given up, and a late value is deleted', async () => {
  const { cache, deleted, loads } = createCache();
  const [first, second] = [new AbortController(), new AbortController()];
  const answers = [cache.get('a', first.signal), cache.get('a', second.signal)];
  // Collected before the aborts, so no rejection goes unhandled.
  const results = Promise.allSettled(answers);
  first.abort();
  expect(loads[0]?.signal.aborted).toBe(false);
  second.abort();
  expect(loads[0]?.signal.reason).toBe('tile aborted: request cancelled');
  // This load ignores its signal. The value comes too late for anyone and goes to the delete
  // callback, not into the cache.
  loads[0]?.finish('late');
  expect((await results).map((result) => result.status === 'rejected' && result.reason.message)).toEqual([
    'Aborted.',
    'Aborted.',
  ]);
  expect(deleted).toEqual(['late']);

  const next = cache.get('a');
  loads[1]?.finish('value');
  expect((await next).value).toBe('value');
});

test('a failed load fails everyone who waits, and the next request loads again', async () => {
  const { cache, loads } = createCache();
  // Here the wait begins before any load does and still shares its failure.
  const answers = Promise.allSettled([cache.awaitLoad('a'), cache.get('a')]);
  loads[0]?.fail(new Error('gone'));
  expect((await answers).every((result) => result.status === 'rejected')).toBe(true);
  void cache.get('a');
  expect(loads).toHaveLength(2);
});

test('a shorter timeout deletes at once what is idle for that long', async () => {
  const { cache, deleted, loads } = createCache();
  const answer = cache.get('a');
  loads[0]?.finish('value');
  cache.free(await answer);
  await vi.advanceTimersByTimeAsync(2000);
  // The setter sweeps at once, and idle for exactly the limit is enough.
  cache.deleteTimeoutSeconds = 2;
  expect(deleted).toEqual(['value']);
});

test('a disposed cache frees everything and refuses calls', async () => {
  const { cache, deleted, loads } = createCache();
  const used = cache.get('a');
  loads[0]?.finish('used');
  await used;
  const results = Promise.allSettled([cache.get('b'), cache.awaitLoad('c')]);
  cache.dispose();
  // "b" is rejected only once its load settles, so this is needed for the results to arrive. "c"
  // started no load, which makes "b" the second.
  loads[1]?.finish('late');
  expect((await results).map((result) => result.status === 'rejected' && String(result.reason))).toEqual([
    'Error: Aborted.',
    'Cache was disposed of.',
  ]);
  expect(deleted.sort()).toEqual(['late', 'used']);
  await expect(cache.get('a')).rejects.toThrow('Cache is disposed.');
  expect(() => cache.dispose()).toThrow('Cache is disposed.');
});
