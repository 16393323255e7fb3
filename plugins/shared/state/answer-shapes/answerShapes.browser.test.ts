import * as v from 'valibot';
import { expect, test } from 'vitest';
import { lenient, listOf, webAddress } from './index';

test('a broken or repeated item and a bad link cost only themselves', () => {
  const shape = listOf(v.object({ id: v.string(), link: lenient(webAddress) }), ({ id }) => id);
  const answer = [
    { id: 'a', link: 'https://example.com/a' },
    null,
    { id: 'b', link: ' JavaScript:alert(1)' },
    { id: 'a' },
    { id: 7 },
    { id: 'c', link: null },
    { id: 'd' },
  ];
  expect(v.parse(shape, answer)).toEqual([
    { id: 'a', link: 'https://example.com/a' },
    { id: 'b' },
    { id: 'c' },
    { id: 'd' },
  ]);
  expect(v.safeParse(shape, {}).success).toBe(false);
});
