/*
 * Mounts the hour strip in a browser, moves it as a user or the store would, and compares its
 * scroll position with the stored time. Every position follows from one scale: a day is 160 pixels
 * wide, so 20 pixels are three hours, and 0 is the first midnight. Tests share the store and the
 * variables `component`, `strip` and `gestures`, which are set anew before each test. Since the
 * strip glides and settles with a delay, most checks first wait until it stands still.
 */
import { Calendar, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { get, writable } from 'svelte/store';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MobileHourScroller, MobileTimecode } from './index';

const { tsHour, tsDay } = utils;
// Neither midnight nor a change of the clocks comes in between.
vi.setSystemTime(new Date(2026, 5, 10, 9));
const midnight = Calendar.getMidnight().getTime();
/** Waits until the strip stands still; its last pixel takes longer than a few frames. */
const nextFrames = async () => {
  // `NaN` equals nothing, so the loop waits at least one round before it compares two positions.
  for (let left = NaN; left !== strip.scrollLeft;) {
    left = strip.scrollLeft;
    await utils.wait(80);
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  }
};

function setCalendar(dayCount = 6, firstHour = 0): void {
  // Six days give 143, the last hour of the sixth day. A later `ref` is made up for below: with a
  // first hour of 6 the range is 137 long and still ends at 143.
  const hours = dayCount * 24 - 1;
  const minifest = {
    ref: new Date(midnight + firstHour * tsHour).toISOString(),
    dst: [[1, 0, hours - firstHour]] as [[number, number, number]],
  };
  const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: hours });
  store.set('calendar', calendar, { forceChange: true });
}

let component: Record<string, unknown>;
let strip: HTMLElement;
let gestures: string[];

// Each test starts at noon of the first of six days, with the strip at 80 pixels.
beforeEach(async () => {
  setCalendar();
  store.set('timestamp', midnight + 12 * tsHour);
  gestures = [];
  component = mount(MobileHourScroller, {
    target: document.body,
    props: { onScrollStart: () => gestures.push('start'), onScrollEnd: () => gestures.push('end') },
  });
  flushSync();
  strip = document.querySelector<HTMLElement>('.strip')!;
  await nextFrames();
});

afterEach(() => unmount(component));

const getHour = () => Math.round(((store.get('timestamp') - midnight) / tsHour) * 100) / 100;
/**
 * A bare event will do, as the touch listeners read nothing from it.
 */
const touch = (name: string) => strip.dispatchEvent(new Event(name));

test('the time stands under the middle, and follows the strip', async () => {
  // 80 pixels are half of the first day, so the middle of that day has to stand under the middle
  // of the strip.
  expect(strip.scrollLeft).toBe(80);
  const firstDay = strip.querySelector('.day')!.getBoundingClientRect();
  const middle = strip.getBoundingClientRect().left + strip.clientWidth / 2;
  expect(firstDay.left + firstDay.width / 2).toBeCloseTo(middle, 0);

  strip.scrollLeft = 160;
  await nextFrames();
  expect(getHour()).toBe(24);
  // The browser stops this at the end of the strip, 960 pixels or six days.
  strip.scrollLeft = 10_000;
  await nextFrames();
  expect(getHour()).toBe(6 * 24);
});

test('the label names no hour for which the map has no weather', () => {
  const label = mount(MobileTimecode, { target: document.body });
  const readLabel = () => (flushSync(), document.querySelector('.timecode')!.textContent.trim());
  store.set('timestamp', midnight + 5 * 24 * tsHour);
  expect(readLabel()).toBe('0:00');
  store.set('timestamp', midnight + 6 * 24 * tsHour);
  expect(readLabel()).toBe('Far future');
  void unmount(label);
});

test('strip and label name the first hour of the model run for all that comes before', async () => {
  const label = mount(MobileTimecode, { target: document.body });
  onTestFinished(() => unmount(label));
  const read = async () => {
    await nextFrames();
    return [strip.scrollLeft, document.querySelector('.timecode')!.textContent.trim()];
  };
  setCalendar(6, 6);
  // 10 pixels would be 1:30, before the first hour, so the strip has to return to 40. It does so
  // only after 150 ms without a scroll, which `nextFrames` may not outlast.
  strip.scrollLeft = 10;
  await vi.waitFor(async () => expect(await read()).toEqual([40, '6:00']));
  expect(getHour()).toBe(6);
  // Somebody else's, which a longer forecast has.
  store.set('timestamp', midnight + 3 * tsHour);
  expect(await read()).toEqual([40, '6:00']);
  // Showing 6:00 must not write it to the store.
  expect(getHour()).toBe(3);
});

test('a time from elsewhere moves the strip and is not written back', async () => {
  // A pixel is nine minutes, so the odd 1234 ms would be lost if the strip's position were written
  // back.
  const ts = midnight + 30 * tsHour + 1234;
  store.set('timestamp', ts);
  await nextFrames();
  expect([Math.round(strip.scrollLeft), store.get('timestamp')]).toEqual([200, ts]);

  store.set('timestamp', midnight - tsDay);
  await nextFrames();
  expect([strip.scrollLeft, store.get('timestamp')]).toEqual([0, midnight - tsDay]);
  // The strip has not moved for the next one, so that the user's scroll is the first to be heard.
  store.set('timestamp', midnight - 2 * tsDay);
  strip.scrollLeft = 40;
  await nextFrames();
  expect(getHour()).toBe(6);
});

test('under a screen that hides it, the strip still comes to each moment', async () => {
  strip.style.visibility = 'hidden';
  for (const [hour, left] of [
    [24, 160],
    [30, 200],
  ] as const) {
    store.set('timestamp', midnight + hour * tsHour);
    // A hidden strip does not glide but jumps after 200 ms, and `nextFrames` could take that pause
    // for rest.
    await vi.waitFor(() => expect(strip.scrollLeft).toBe(left));
  }
});

test('a renewed calendar moves nothing', async () => {
  const days = [...strip.querySelectorAll('.day')];
  strip.scrollLeft = 250;
  await nextFrames();
  const before = store.get('timestamp');
  setCalendar(6);
  await nextFrames();
  setCalendar(8);
  await nextFrames();
  // 250 pixels are 37.5 hours, before and after two more days are added at the end.
  expect([strip.scrollLeft, store.get('timestamp')]).toEqual([250, before]);
  expect([...strip.querySelectorAll('.day')].slice(0, 6)).toEqual(days);
});

test('an overlay without a calendar leaves days and time as they are', async () => {
  store.set('calendar', null);
  await nextFrames();
  expect([strip.scrollLeft, getHour(), strip.querySelectorAll('.day').length]).toEqual([80, 12, 6]);
});

test('a playing forecast waits for the finger and goes on from where it lifts', async () => {
  touch('touchstart');
  strip.scrollLeft = 240;
  await nextFrames();
  // While the finger holds the strip at hour 36, the 37 set here is taken back in a microtask.
  store.set('timestamp', store.get('timestamp') + tsHour);
  await nextFrames();
  expect([strip.scrollLeft, getHour(), gestures]).toEqual([240, 36, ['start']]);

  touch('touchend');
  // The strip counts as scrolled for 150 ms after its last scroll event, and a change within that
  // time would be taken back too. Afterwards 36 + 3 = 39 hours, or 260 pixels.
  await utils.wait(200);
  store.set('timestamp', store.get('timestamp') + 3 * tsHour);
  await nextFrames();
  expect([strip.scrollLeft, gestures]).toEqual([260, ['start', 'end']]);
});

test('a strip that is left where its moment was refused goes back to the one that holds', async () => {
  await unmount(component);
  const end = midnight + 36 * tsHour;
  const { subscribe, set } = writable(midnight + 24 * tsHour);
  // Refuses everything from hour 36 on. 600 pixels are hour 90, so the store stays at 24 and the
  // strip has to go back to 160.
  const timestamp = { subscribe, set: (moment: number) => moment < end && set(moment) };
  component = mount(MobileHourScroller, { target: document.body, props: { timestamp } });
  flushSync();
  strip = document.querySelector<HTMLElement>('.strip')!;
  await nextFrames();
  strip.scrollLeft = 600;
  await vi.waitFor(() => expect(strip.scrollLeft).toBe(160));
  touch('touchstart');
  strip.scrollLeft = 600;
  // Longer than the 150 ms of rest: as long as the finger is down, the strip may stay at a refused
  // moment.
  await utils.wait(200);
  expect(strip.scrollLeft).toBe(600);
  touch('touchend');
  await vi.waitFor(() => expect(strip.scrollLeft).toBe(160));
});

test('slow turns of a wheel, and keys in each zone, move a moment that has full hours only', async () => {
  await unmount(component);
  const noon = midnight + 12 * tsHour;
  const { subscribe, set } = writable(noon);
  const timestamp = { subscribe, set: (moment: number) => set(Math.round(moment / tsHour) * tsHour) };
  component = mount(MobileHourScroller, { target: document.body, props: { timestamp } });
  flushSync();
  strip = document.querySelector<HTMLElement>('.strip')!;
  await nextFrames();
  const turn = { deltaY: 4, bubbles: true, cancelable: true };
  // 25 such turns make three hours, so one makes about seven minutes. Had each started from the
  // stored moment, its rounding to full hours would undo every turn. The strip's own moment adds
  // them up to 3.12 hours, which the store rounds to 3.
  for (let turns = 0; turns < 26; turns++) strip.dispatchEvent(new WheelEvent('wheel', turn));
  await vi.waitFor(() => expect([get(timestamp), strip.scrollLeft]).toEqual([noon + 3 * tsHour, 100]));

  // Five and a half hours ahead of UTC, full hours on the user's clock lie half an hour beside
  // those of the store. A key still has to move by one whole hour, from 15 to 14.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-330);
  onTestFinished(() => void vi.restoreAllMocks());
  await utils.wait(200);
  strip.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }));
  expect(get(timestamp)).toBe(noon + 2 * tsHour);
});

test('a tap and a later change from elsewhere are no gesture', async () => {
  touch('touchstart');
  // The strip glides under the resting finger, but those scroll events come from its own steps and
  // must not count as the user's.
  store.set('timestamp', midnight + 40 * tsHour);
  await nextFrames();
  touch('touchend');
  expect(gestures).toEqual([]);
});

test('wheel and keys move it, in a page that reads from right to left too', async () => {
  document.documentElement.dir = 'rtl';
  await nextFrames();
  const turn = { deltaY: 4, bubbles: true, cancelable: true };
  for (let turns = 0; turns < 25; turns++) strip.dispatchEvent(new WheelEvent('wheel', turn));
  await nextFrames();
  // The position stays positive and later hours stay on the right, whatever the direction of the
  // page.
  expect([getHour(), strip.scrollLeft]).toEqual([15, 100]);
  await utils.wait(200);
  strip.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }));
  await nextFrames();
  // Hour 16 is at 106.67 pixels, hence the rounding.
  expect([getHour(), Math.round(strip.scrollLeft)]).toEqual([16, 107]);
  document.documentElement.dir = '';
});

test('hours follow the clock that the user reads', () => {
  const getLabels = () =>
    [...strip.querySelectorAll('.day:first-child .hours span')].map((label) => label.textContent);
  expect(getLabels()).toEqual(['03', '06', '09', '12', '15', '18', '21']);
  store.set('hourFormat', '12h');
  flushSync();
  expect(getLabels()).toEqual(['03', '06', '09', '12', '03', '06', '09']);
  // The store outlives the test, so the clock is put back for whatever runs next.
  store.set('hourFormat', '24h');
});
