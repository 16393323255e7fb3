/*
 * Takes a cache of two entries through eviction, overwriting and removal, checking order and size.
 */
import { expect, test } from 'vitest';
import { lruCache } from './lruCache';

test('forgets the entry that was unused for longest and stays consistent', () => {
  const cache = new lruCache<number>(2);
  cache.put('a', 1);
  cache.put('b', 2);
  // Makes `b` the oldest, so `c` pushes it out.
  cache.get('a');
  expect(cache.put('c', 3)).toMatchObject({ key: 'b', value: 2 });
  // Overwriting first removes the old entry, so none is evicted.
  expect(cache.put('a', 4)).toBeUndefined();
  expect(cache.size).toBe(2);
  expect(cache.toJSON()).toEqual([
    { key: 'c', value: 3 },
    { key: 'a', value: 4 },
  ]);
  expect(cache.remove('c')).toBe(3);
  expect(cache.get('c')).toBeUndefined();
  cache.put('d', 5);
  expect([cache.size, cache.head?.key, cache.tail?.key]).toEqual([2, 'a', 'd']);
});
