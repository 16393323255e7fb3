/*
 * Checks that a formatted day keeps its Gregorian number, 27, in English and in Persian digits.
 */
import { expect, test } from 'vitest';
import { createDayFormatter } from './days';

test('a day has the same number in every language', () => {
  const day = Date.UTC(2026, 11, 27);
  expect(createDayFormatter('en')(day)).toContain('27');
  expect(createDayFormatter('fa')(day)).toContain((27).toLocaleString('fa'));
});
