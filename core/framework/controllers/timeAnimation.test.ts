/*
 * Plays forecasts under fake timers and measures how far the setting `timestamp` moves. A case
 * sets a calendar, switches `animation` on and lets time pass; the player's first step falls
 * within that very `store.set`, and the next ones follow 50 ms apart. The store and the player are
 * shared by the cases, so what one changes stays for the next unless it is set anew.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Calendar } from '../../catalogue/Calendar';
import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import type { StoreValues } from '../../foundation/settings/StoreValues';
import { tsHour, tsMinute } from '../../foundation/utils';
import * as timeAnimation from './timeAnimation';

const now = Date.parse('2026-03-10T06:00Z');

function setCalendar(stepHours: number, hours = 72): Calendar {
  const minifest = {
    ref: new Date(now).toISOString(),
    dst: [[stepHours, 0, hours]] as [[number, number, number]],
  };
  const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: hours });
  store.set('calendar', calendar, { forceChange: true });
  return calendar;
}

/** How far the time moves in a second of playing, in minutes. */
async function playSecond(): Promise<number> {
  const before = store.get('timestamp');
  // Twenty ticks fit in here: with 3 h steps at normal speed each moves the time by 5 minutes,
  // which makes 100.
  await vi.advanceTimersByTimeAsync(1000);
  return (store.get('timestamp') - before) / tsMinute;
}

beforeAll(() => timeAnimation.init());

beforeEach(() => {
  vi.useFakeTimers({ now });
  store.set('animationSpeed', 'normal');
  store.set('timestamp', now);
});

// Switching off comes first, while the fake `clearTimeout` is still in place to clear the fake
// timer of a play that runs on.
afterEach(() => {
  store.set('animation', false);
  vi.useRealTimers();
});

test.each<[stepHours: number, speed: StoreValues['animationSpeed'], minutesInSecond: number]>([
  [3, 'normal', 100],
  [3, 'fast', 400],
  [3, 'very-fast', 800],
  [1, 'normal', 33.3],
  [1, 'very-fast', 266.7],
])('steps of %i h play %s at %d minutes a second', async (stepHours, speed, minutes) => {
  setCalendar(stepHours);
  store.set('animationSpeed', speed);
  store.set('animation', true);
  expect(await playSecond()).toBeCloseTo(minutes, 1);
});

test('a change of speed or time while playing counts from the next moment on', async () => {
  setCalendar(3);
  store.set('animation', true);
  store.set('animationSpeed', 'fast');
  store.set('timestamp', now + 24 * tsHour);
  expect(await playSecond()).toBeCloseTo(400);
  expect(store.get('timestamp')).toBeGreaterThan(now + 24 * tsHour);
  // The map shows the run's first hour for all that comes before, and would stand still until then.
  store.set('timestamp', now - 24 * tsHour);
  // Counted from the run's start, 20 ticks of 20 minutes end 400 minutes after `now`; counted from
  // the day before, they would stay far short of it.
  await playSecond();
  expect(store.get('timestamp')).toBeGreaterThan(now + tsHour);
});

test('stops before the end of the forecast, and begins anew from the present', async () => {
  const { end } = setCalendar(3);
  store.set('timestamp', end - 2 * tsHour);
  store.set('animation', true);
  // From 2 h before the end, moves of 5 minutes would reach it at the 24th tick, after little more
  // than a second. That tick stops instead of moving, which leaves 5 minutes.
  await vi.advanceTimersByTimeAsync(3000);
  expect(store.get('animation')).toBe(false);
  expect(end - store.get('timestamp')).toBeGreaterThan(0);
  expect(end - store.get('timestamp')).toBeLessThanOrEqual(5 * tsMinute);

  store.set('animation', true);
  // The fake clock has gone 3 s past `now` by then, and the first tick has added its 5 minutes.
  expect(store.get('timestamp') - Date.now()).toBe(5 * tsMinute);
});

test.each<[event: string, cause: () => unknown, isPlaying: boolean]>([
  ['a hidden page', () => store.set('visibility', false), false],
  ['an accumulation', () => store.set('overlay', 'rainAccu'), false],
  ['another overlay', () => store.set('overlay', 'rain'), true],
  ['a screen', () => broadcast.emit('pluginOpened', 'menu'), false],
  ['the picker', () => broadcast.emit('pluginOpened', 'picker-mobile'), true],
  ['a new product', () => store.set('product', 'gfs'), false],
])('%s: goes on playing or not', async (_, cause, isPlaying) => {
  store.set('visibility', true);
  store.set('overlay', 'wind');
  store.set('product', 'ecmwf');
  setCalendar(3);
  store.set('animation', true);
  cause();
  expect(store.get('animation')).toBe(isPlaying);
  // The flag could be off while a timer still runs, so the time is watched too.
  expect((await playSecond()) > 0).toBe(isPlaying);
});

test('radar images are not played as a forecast', () => {
  store.set('product', 'radar');
  setCalendar(3);
  store.set('animation', true);
  expect(store.get('animation')).toBe(false);
  expect(store.get('timestamp')).toBe(now);
  store.set('product', 'ecmwf');
});
