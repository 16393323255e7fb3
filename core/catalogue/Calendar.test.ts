/*
 * Checks how the calendar turns the step ranges of a model run into sorted times, data paths and
 * local days, and which input it refuses. The constructor reads the clock and the local zone, so
 * both are pinned before each test and a calendar must be created inside a test. Expected steps
 * are written as hours after `ref`, which keeps them apart from the zone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tsHour } from '../foundation/utils';
import { Calendar, type Minifest } from './Calendar';

const ref = '2026-03-27T06:00:00.000Z';
const refTs = Date.parse(ref);

/**
 * A test's own `ref` wins, as it is spread last. With `minimumHours` 0 the last step alone sets
 * the length.
 */
const create = (minifest: Partial<Minifest>, minimumHours = 0) =>
  new Calendar({ productIdent: 'gfs', minifest: { ref, ...minifest } as Minifest, minimumHours });

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Prague');
  // It is 11:37 in Prague, two days before summer time begins. Other timers stay real.
  vi.useFakeTimers({ now: Date.parse('2026-03-27T10:37:00Z'), toFake: ['Date'] });
});

afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

test('lists the steps of a run with their paths', () => {
  const calendar = create({
    dst: [
      [1, 0, 3],
      [3, 3, 9],
    ],
  });
  const hours = calendar.timestamps.map((ts) => (ts - refTs) / tsHour);
  // Hour 3 stands twice because both ranges include it; duplicates are kept.
  expect(hours).toEqual([0, 1, 2, 3, 3, 6, 9]);
  expect(calendar.paths.at(-1)).toBe('2026032715');
  // Times outside the run go to its first or last step, and 4.5, midway between 3 and 6, goes to
  // the later one.
  expect([-5, 2.4, 3, 4.5, 99].map((hour) => calendar.ts2path(refTs + hour * tsHour))).toEqual([
    '2026032706',
    '2026032708',
    '2026032709',
    '2026032712',
    '2026032715',
  ]);
});

test('leaves out steps after the last hour and puts the others in order', () => {
  // The last row sets the limit of 6 hours for all rows, though its own step of 0 yields nothing.
  // The first row thus stops at 6 instead of 12.
  const calendar = create({
    dst: [
      [3, 3, 12],
      [1, 0, 6],
      [0, 0, 6],
    ],
  });
  const hours = calendar.timestamps.map((ts) => (ts - refTs) / tsHour);
  expect(hours).toEqual([0, 1, 2, 3, 3, 4, 5, 6, 6]);
});

test('spreads the run over local days, also over a change to summer time', () => {
  const calendar = create({ dst: [[1, 0, 50]] }, 96);
  expect(calendar.start).toBe(Date.parse('2026-03-27T00:00:00+01:00'));
  // The last step is 57 hours after local midnight, so the minimum of 96 gives four days of 24
  // hours. The fourth starts at 01:00 summer time on Monday, after the last step, hence no
  // forecast.
  expect(calendar.days.map(({ display, day, hasForecast }) => [display, day, hasForecast])).toEqual([
    ['FRI2', 27, true],
    ['SAT2', 28, true],
    ['SUN2', 29, true],
    ['MON2', 30, false],
  ]);
  expect(calendar.end).toBe(refTs + 50 * tsHour);
  expect(calendar.boundTs(0)).toBe(calendar.start);
  expect(calendar.boundTs(Infinity)).toBe(calendar.end);
});

test('a run that has ended before today has no days', () => {
  // Here `end` lies before `start`, and `boundTs` must still yield `start`.
  const calendar = create({ ref: '2026-03-20T00:00:00Z', dst: [[6, 0, 6]] });
  expect(calendar.days).toEqual([]);
  expect(calendar.boundTs(Date.now())).toBe(calendar.start);
});

test.each<[string, unknown]>([
  ['nothing', undefined],
  ['a text', '<html>'],
  ['no reference time', { dst: [[1, 0, 3]] }],
  ['a wrong reference time', { ref: 'soon', dst: [[1, 0, 3]] }],
  ['no steps', { ref, dst: [] }],
  ['steps of no length', { ref, dst: [[0, 0, 3]] }],
  ['steps of another shape', { ref, dst: [7] }],
])('refuses %s', (_, minifest) => {
  // Each case leaves the list of timestamps empty, by a missing last hour, an unreadable `ref` or
  // a skipped step, and so ends in the same error.
  const options = { productIdent: 'gfs', minifest: minifest as Minifest, minimumHours: 0 } as const;
  expect(() => new Calendar(options)).toThrow('Invalid minifest for gfs');
});

test('local midnight of a day', () => {
  expect(Calendar.getMidnight('2026-07-01T12:00:00Z').toISOString()).toBe('2026-06-30T22:00:00.000Z');
  // 0 counts as no date, so it means today and not 1970.
  expect(Calendar.getMidnight(0)).toEqual(Calendar.getMidnight());
});
