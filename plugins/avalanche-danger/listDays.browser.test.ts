/*
 * Checks the list of days at fixed moments, in a browser whose time zone is set through its
 * debugging protocol.
 */
import { store } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { listDays } from './listDays';

test('no date comes twice or is missing when the clocks change', async () => {
  const setZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  await setZone('Europe/Zurich');
  onTestFinished(async () => void (await setZone('')));
  const listDates = (now: string) => listDays(new Date(now)).map(({ value }) => value.slice(5));
  // The 25th has 25 hours here, so 24 hours before 23:30 it is still the 25th. In March the 29th
  // has only 23, and steps of 24 hours from 00:30 would skip it.
  expect(listDates('2026-10-25T23:30+01:00').join(' ')).toBe('10-20 10-21 10-22 10-23 10-24 10-25 10-26');
  expect(listDates('2026-03-30T00:30+02:00').join(' ')).toBe('03-25 03-26 03-27 03-28 03-29 03-30 03-31');
});

test('a day has the same number in every language', () => {
  store.set('usedLang', 'fa');
  // Five days before 27 December is the 22nd, expected in Persian digits but not in the Persian
  // calendar.
  const [first] = listDays(new Date(2026, 11, 27));
  expect(first!.label).toContain((22).toLocaleString('fa'));
});
