import { expect, test } from 'vitest';
import { openApp } from './openApp';

test('the page opens without a complaint', async () => {
  const { page, complaints, close } = await openApp();
  await expect.poll(() => page.title()).toBe('Kovra: Weather map & forecast');
  expect(complaints).toEqual([]);
  await close();
});
