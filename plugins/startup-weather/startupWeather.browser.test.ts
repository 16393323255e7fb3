/*
 * Tests the parts of the startup weather one by one: the place's name in the search field, the
 * reading of warnings and the lines that show them. Names go through the real store and lookup,
 * and warnings through `readWarnings`, so defaults and conversions take part. The last test also
 * relies on the browser's database, which remembers which warnings have slid out.
 */
import { authParams, http, idbInstances, placeNames, query, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { readWarnings } from './answers';
import { showPlaceName } from './showPlaceName';
import WarningLines from './WarningLines.svelte';

beforeAll(() => {
  authParams.init();
  http.init();
});

// The kept name counts if it is near and in the language in use. 0.009 degrees is near enough and
// 0.011 is not; in the third row the place is the same but the language differs.
test.each([
  [0.009, 'en', 'Remembered'],
  [0.011, 'en', 'Bern'],
  [0, 'de', 'Bern'],
])('a name kept %f degrees away in "%s" gives "%s"', async (offset, lang, name) => {
  store.set('startupReverseName', { lat: 46.948 + offset, lon: 7.447, lang, name: 'Remembered' });
  // Empties the field, so a name left by the row before can't pass for this one.
  query.set('');
  showPlaceName({ lat: 46.948, lon: 7.447, source: 'gps' }, new AbortController().signal);
  await expect.poll(query.get).toContain(name);
});

test('a name that comes after the greeting stays out of the search field', async () => {
  query.set('typed');
  const greeting = new AbortController();
  const place = { lat: 47.37, lon: 8.54, source: 'gps' };
  showPlaceName(place, greeting.signal);
  // Aborted in the same turn, before a looked-up name can arrive.
  greeting.abort();
  // Asks for the same name at the zoom used for a GPS place. Once this is answered, a late name
  // would have had its chance to show.
  await placeNames.get(place, 14);
  expect(query.get()).toBe('typed');
});

test.each([
  ['nothing', '', 0, true],
  ['an empty list', [], 0, true],
  ['two warnings with a field each', [{ severity: 'E' }, { event: 'Storm' }], 2, true],
  ['one that nobody can read', [null], 0, false],
  ['a warning beside it', [null, { id: 1 }], 1, false],
] as const)(
  'of %s as the answer, what can be read shows, and the rest is missed',
  (_, answer, count, isWhole) => {
    // The empty string stands for an empty body and becomes an empty list, which is whole. A null
    // among the warnings is dropped, and `isWhole` turns false to tell of it.
    const warnings = readWarnings(answer as unknown as unknown[]);
    expect([warnings.items.length, warnings.isWhole]).toEqual([count, isWhole]);
  },
);

test('the details of a warning slide out once', async () => {
  // New ids on each run, so no warning counts as told before. The end hour is a string on purpose:
  // reading turns it into a number.
  const warn = (event: string, weekday: string) => ({
    ...{ id: crypto.randomUUID(), severity: 'S', event, start: 0, end: 1 },
    startLocal: { weekday: 'MON', hour: 6 },
    endLocal: { weekday, hour: '18' },
  });
  // 25 characters are one too many and get cut to 24 with dots; 24 stay whole. The second ends on
  // another weekday, so that day is written too.
  const { items: warnings } = readWarnings([
    warn('x'.repeat(25), 'MON'),
    warn('y'.repeat(24), 'TUE'),
    warn('z', 'MON'),
  ]);
  const show = () => mount(WarningLines, { target: document.body, props: { warnings, onclick() {} } });
  // Reads, in the order of the warnings, what the database has kept about each.
  const readTold = () => Promise.all(warnings.map(({ id }) => idbInstances.slidedCapAlertsIdb.get(id)));
  const readDetails = () => [...document.querySelectorAll('.details')].map(({ textContent }) => textContent);

  const first = show();
  await expect
    .poll(readDetails)
    .toEqual([`${'x'.repeat(24)}...Mon 6:00 - 18:00`, `${'y'.repeat(24)}Mon 6:00 - Tue 18:00`]);
  await unmount(first);
  // The details slide out in real time, so the wait for the second record is long, and the test
  // has a limit of 90 seconds.
  await vi.waitUntil(async () => (await readTold())[1], { timeout: 60_000 });
  const told = await readTold();
  // The third warning shows no details, and so is not recorded either.
  expect(told.map(Boolean)).toEqual([true, true, false]);

  const second = show();
  onTestFinished(() => unmount(second));
  // Waits for the settled state first; an empty list of details before it would prove nothing.
  await expect.poll(() => document.querySelector('.settled')).toBeTruthy();
  expect(readDetails()).toEqual([]);
  // Showing the warnings again must not write new records.
  expect(await readTold()).toEqual(told);
}, 90_000);
