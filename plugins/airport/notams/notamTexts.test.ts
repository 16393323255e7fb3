/*
 * Checks the end time that is read from a notice's validity, for dates, permanent notices and ends
 * in words.
 */
import { expect, test } from 'vitest';
import { notamEndTime } from './notamTexts';

// Months count from 0 in Date.UTC, so 11 is December. An end in words gives undefined.
test.each([
  ['2312011200-2312312359', Date.UTC(2023, 11, 31, 23, 59)],
  ['2312011200 - 2401150800EST', Date.UTC(2024, 0, 15, 8)],
  ['2312011200-PERM', 3650 * 86_400_000],
  ['01 DEC - 31 DEC', undefined],
])('the end of %s', (fromTo, end) => {
  // With 0 as the present, a permanent notice ends at exactly 3650 days.
  expect(notamEndTime(fromTo, 0)).toBe(end);
});
