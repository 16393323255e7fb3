/*
 * Mounts the date picker in a browser and reads its DOM to check that dates keep Gregorian numbers
 * in languages with other calendars or digits. A second test checks how the device's regional
 * formats combine with the app's language.
 */
import { store } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { archiveTimestamp } from '../player/stores';
import { getLocaleInfo } from '../../shared/time/locale-info/index';
import ArchiveDatePicker from './ArchiveDatePicker.svelte';

test.each(['en', 'fa', 'th'])('in "%s" the chosen day is written in the calendar of its month', (lang) => {
  store.set('usedLang', lang as 'en');
  archiveTimestamp.set(new Date(2026, 11, 27).getTime());
  const props = { minDateTs: Date.UTC(2026, 0), maxDateTs: Date.UTC(2027, 0) };
  const picker = mount(ArchiveDatePicker, { target: document.body, props });
  flushSync();
  // Written in the language's own digits; without `useGrouping: false`, 2026 could become "2,026".
  const [day, year] = [27, 2026].map((value) => value.toLocaleString(lang, { useGrouping: false }));
  expect(document.querySelector('.month [aria-pressed="true"]')!.textContent).toContain('27');
  const text = document.querySelector('.days [aria-expanded]')!.textContent;
  expect([text.includes(day!), text.includes(year!)]).toEqual([true, true]);
  void unmount(picker);
});

test('days are written as the device writes them, in the language of the app', () => {
  // Registered ahead of the spy, so the real languages return even if the expectation fails.
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(['fr-CA', 'en-GB']);
  const write = (code: string) => new Date(2026, 5, 4).toLocaleDateString(getLocaleInfo(code).locale);
  expect(['en', 'fr', 'de'].map(write)).toEqual(['04/06/2026', '2026-06-04', '4.6.2026']);
});
