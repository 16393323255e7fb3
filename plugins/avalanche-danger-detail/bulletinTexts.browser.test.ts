/*
 * Checks the words of an avalanche bulletin, partly by calling the text functions and partly by
 * mounting components into the page. The mounted ones are found by plain selectors such as `dd`,
 * so each test has to unmount its component or a later one could read the wrong element. The hour
 * format lives in the shared store, so tests that depend on it set it first.
 */
import { store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { clockChanges } from '../../tests/support/clockChanges';
import AvalancheDangerIcon from './AvalancheDangerIcon.svelte';
import BulletinValidityTable from './BulletinValidityTable.svelte';
import {
  arrangeProblems,
  describeElevation,
  describeLocalTime,
  flattenHeadings,
  nameProblem,
  nameValidDay,
} from './bulletinTexts';

test('a problem of the whole day stands in both halves of a divided one', () => {
  // The first problem has no period and therefore counts for the whole day. In each half it
  // follows the problems that belong to that half alone.
  const [always, later, earlier] = [
    { problemType: 'wind_slab' },
    { validTimePeriod: 'later' },
    { validTimePeriod: 'earlier' },
  ];
  expect(
    arrangeProblems([always, later, earlier]).map(({ problem, partOfDay }) => [partOfDay, problem]),
  ).toEqual([
    ['Morning', earlier],
    ['Morning', always],
    ['Afternoon', later],
    ['Afternoon', always],
  ]);
  // With nothing to divide the day, no part of it is named.
  expect(arrangeProblems([always])).toEqual([{ problem: always }]);
});

// The middle of the validity decides. From 17:00 on the 14th to 17:00 on the 15th it is 05:00 on
// the 15th; from 07:00 to 07:00 it is 19:00 on the first day. Without an end there is no middle
// and no name.
test.each([
  { name: 'of one day', start: '2026-01-15T00:00', end: '2026-01-16T00:00', day: 'Thursday 15' },
  { name: 'from the evening before', start: '2026-01-14T17:00', end: '2026-01-15T17:00', day: 'Thursday 15' },
  { name: 'from the morning on', start: '2026-01-15T07:00', end: '2026-01-16T07:00', day: 'Thursday 15' },
  { name: 'without an end', start: '2026-01-15T07:00', end: undefined, day: undefined },
])('the day of a bulletin $name', ({ start, end, day }) => {
  // The written offset must agree with `TZoffset` below, or the middle would be read on another
  // clock.
  const toTime = (local?: string) => local && Date.parse(`${local}+01:00`);
  const validTime = { startTime: toTime(start), endTime: toTime(end) } as { startTime?: number };
  expect(nameValidDay({ bulletin: { validTime }, tzInfo: { TZoffset: 1 } })).toBe(day);
});

test('the words of a bulletin', () => {
  expect(['persistent_weak_layers', 'favourable_situation', undefined].map(nameProblem)).toEqual([
    'Persistent Weak Layers',
    'Favourable Situation',
    'Unknown',
  ]);
  const elevations = [
    { lowerBound: '2200' },
    { upperBound: 'treeline' },
    { lowerBound: '900', upperBound: '1800' },
    undefined,
  ];
  expect(elevations.map(describeElevation)).toEqual([
    'Above 2,200m',
    'Below treeline',
    'From 900m to 1,800m',
    '',
  ]);
  // The opening heading goes together with the space around it, whatever its case and attributes.
  // The later one stays as a bold paragraph.
  expect(flattenHeadings(' <H2 id=a>Title</H2>\n<p>One</p><h4>More</h4>')).toBe(
    '<p>One</p><p><b>More</b></p>',
  );
  store.set('hourFormat', '24h');
  // 16:00 UTC with an offset of one hour is 17:00. Months count from 0, so 7 is August.
  expect(describeLocalTime(Date.UTC(2026, 7, 3, 16), 1)).toBe('Monday 3, 17:00');
});

test('an open bulletin follows the clock that the user chooses', async () => {
  store.set('hourFormat', '24h');
  const props = { bulletin: { publicationTime: Date.UTC(2026, 7, 3, 16) } };
  const table = mount(BulletinValidityTable, { target: document.body, props });
  store.set('hourFormat', '12h');
  // Svelte applies changes of state later; without this the old text would still be read.
  flushSync();
  expect(document.querySelector('dl')!.textContent).toContain('Monday 3, 4:00 PM');
  await unmount(table);
});

test.each(clockChanges)('$zone: a bulletin tells the hour at which it ends after $at', (change) => {
  const { zone, before, readClock } = change;
  store.set('hourFormat', '24h');
  // Now is six hours before the clocks change and the end twelve hours after it. `TZoffset` still
  // holds the offset of before, so using it for the end would give a wrong hour.
  vi.setSystemTime(change.change - 6 * utils.tsHour);
  const endTime = change.change + 12 * utils.tsHour;
  const props = { bulletin: { validTime: { endTime } }, tzInfo: { TZname: zone, TZoffset: before } };
  const table = mount(BulletinValidityTable, { target: document.body, props });
  // Registered before the assertion, so that the clock and the page are restored even when it
  // fails.
  onTestFinished(async () => {
    vi.useRealTimers();
    await unmount(table);
  });
  // Cuts hours and minutes out of the ISO text and drops a leading zero: 05:00 becomes 5:00. The
  // space in the pattern below then keeps 5:00 from matching the end of 15:00.
  const end = readClock(endTime).toISOString().slice(11, 16).replace(/^0/, '');
  expect(document.querySelector('dd')!.textContent).toMatch(new RegExp(` ${end}$`));
});

test('the long name of a border leaves the name of the danger free', async () => {
  const props = { risk: { low: 1, high: 3, threshold: 'limite de la forêt' }, displayText: true } as const;
  const icon = mount(AvalancheDangerIcon, { target: document.body, props });
  const [border, danger] = ['limite de la forêt', 'Considerable'].map((name) =>
    [...document.querySelectorAll('.danger-icon *')]
      .findLast(({ textContent }) => textContent.trim() === name)!
      .getBoundingClientRect(),
  );
  // The boxes are apart if the danger starts to the right of the border's name or below it.
  expect(danger!.left >= border!.right || danger!.top >= border!.bottom).toBe(true);
  await unmount(icon);
});
