/*
 * Checks on which days a warning is shown, which fetched tiles count as whole, and how points on a
 * tile become glyphs. The display window is state shared by all tests here: setCapDisplayWindow
 * sets it, and isInCapDisplayWindow reads it, also from within createGlyphs, so it has to be set
 * before anything is asked. A replaced clock or fetch is put back after the test that replaced it.
 */
import { http, utils } from '@kovraCore';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  capEventIcon,
  getCapAlertTile,
  isInCapDisplayWindow,
  setCapDisplayWindow,
  todayMidnight,
  type CapAlertFeature,
} from '../shared/hazards/cap-utils/index';
import { createGlyphs } from './CapAlertIconsLayer';

afterEach(() => void vi.useRealTimers());

/**
 * Months count from 0, so 5 is June. The hours are those of the device's own zone, in which
 * midnight is reckoned too.
 */
const at = (day: number, hour: number) => new Date(2026, 5, day, hour).getTime();

test('the days of the switch follow the clock over midnight', () => {
  const findDays = (start: number, end: number) =>
    (['all', 'today', 'tomm', 'later'] as const).filter((display) => {
      setCapDisplayWindow(display);
      return isInCapDisplayWindow({ start, end });
    });
  // Without useFakeTimers this replaces only Date; the hook above brings the real one back.
  vi.setSystemTime(at(10, 20));
  expect(findDays(at(10, 8), at(10, 23))).toEqual(['all', 'today']);
  // An end on the stroke of midnight still touches the day that begins then, so this warning
  // counts for both.
  expect(findDays(at(10, 8), at(11, 0))).toEqual(['all', 'today', 'tomm']);
  expect(findDays(at(12, 9), at(12, 12))).toEqual(['all', 'later']);
  vi.setSystemTime(at(11, 1));
  expect(todayMidnight()).toBe(at(11, 0));
  // At 1:00 on the 11th this warning has been over for two hours, and even 'all' leaves it out.
  expect(findDays(at(10, 8), at(10, 23))).toEqual([]);
  expect(findDays(at(11, 9), at(11, 12))).toEqual(['all', 'today']);
  expect(findDays(at(12, 9), at(12, 12))).toEqual(['all', 'tomm']);
});

test.each([
  { device: 'is fast', learnedAt: utils.tsHour, shownAt: utils.tsHour },
  { device: 'was slow until now', learnedAt: -utils.tsHour, shownAt: 0 },
])('what is still in force shows also where the device $device', async ({ learnedAt, shownAt }) => {
  const now = Date.now();
  const end = now + 10 * utils.tsMinute;
  const learnTime = () => http.get('/metadata/v1.0/forecast/ecmwf-hres/minifest.json', { cache: 'no-store' });
  // The time learned from the server outlasts the test. It is learned again only once the clock is
  // real, or the false difference would stay for later tests.
  onTestFinished(async () => {
    vi.useRealTimers();
    await learnTime();
  });
  vi.useFakeTimers({ toFake: ['Date'], now: now + learnedAt });
  await learnTime();
  // The warning ends ten minutes from the real now. A device one hour fast would take it to be
  // over for 50 minutes; so would one just set right that still added the hour it had been slow.
  vi.setSystemTime(now + shownAt);
  setCapDisplayWindow('all');
  expect(isInCapDisplayWindow({ start: 0, end })).toBe(true);
});

test('a warning that lacks a field is on the map of every day, and one without a place is missed', async () => {
  const area = [
    [
      [0, 0],
      [9, 0],
      [9, 9],
    ],
  ];
  const features = [{ type: 3, geometry: area, tags: { severity: 'E' } }];
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ features }));
  onTestFinished(() => fetched.mockRestore());
  const load = () => getCapAlertTile({ z: 2, x: 1, y: 1 });
  const tile = await load();
  expect(tile.isWhole).toBe(true);
  for (const display of ['today', 'tomm', 'later'] as const) {
    setCapDisplayWindow(display);
    expect(tile.features.filter(({ tags }) => isInCapDisplayWindow(tags))).toHaveLength(1);
  }
  // The mock writes out the same array at each request, so the next load brings this feature too.
  // Having no geometry, it is dropped, while the good one stays and the tile is no longer whole.
  features.push({ type: 3, tags: { severity: 'E' } } as never);
  expect(await load()).toEqual({ ...tile, isWhole: false });
});

test('each point has its glyphs, each kind of event once', () => {
  setCapDisplayWindow('all');
  const mark = (type: string, ...geometry: [number, number][]): CapAlertFeature => ({
    type: 1,
    geometry,
    tags: { severity: 'M', type, start: 0, end: Infinity },
  });
  // A tile of 4096 units is 256 pixels wide, so 160 lies at 10px and 170 at 10.625px, within the
  // same pixel. The group keeps the place of its first point. T and N share one icon, which comes
  // twice because kinds are counted, not icons.
  const features = [
    mark('T', [160, 320], [800, 0], [-20, 5]),
    mark('N', [170, 330]),
    mark('T', [801, 1]),
    mark('-', [0, 0]),
  ];
  expect(
    createGlyphs({ features, isWhole: true }).map(({ style, textContent }) => [
      style.left,
      style.top,
      textContent,
    ]),
  ).toEqual([
    ['10px', '20px', capEventIcon('T').repeat(2)],
    ['50px', '0px', capEventIcon('T')],
  ]);
});
