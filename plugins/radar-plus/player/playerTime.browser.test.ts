/*
 * Checks in a browser how the player's time and the app's time move together while calendars, the
 * archive, the product and the clock change. Each test starts the player, feeds it hand-made
 * calendars or store values, and reads both times back as ages against one newest frame. The
 * stores are shared by the tests, so what a test starts has to be ended before the next one
 * begins.
 */
import { broadcast, store } from '@kovraCore';
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import { startPlayerTime } from './playerTime';
import { timeLabel } from '../controls/timeTexts';
import { archiveOn, archiveTimestamp, playAnimation, radarCalendar, scale, timestamp } from './stores';
import { dayMs, hourMs } from './timelineScale';

const refTimeTs = Date.now() - 5 * 60_000;
const live = { isArchive: false, start: refTimeTs - dayMs, end: refTimeTs + hourMs, refTimeTs };
const archive = {
  isArchive: true,
  start: refTimeTs - 9 * dayMs,
  end: refTimeTs - 8 * dayMs,
  refTimeTs: refTimeTs - 8 * dayMs,
};

/**
 * The objects carry just the four fields that the player's time logic reads, hence the cast.
 */
const publish = (calendar: object) => radarCalendar.set(calendar as RadarCalendar);
/**
 * Hours before the newest frame, the player's first and the app's second; a time in the nowcast is
 * negative.
 */
const getAges = () => [timestamp.get(), store.get('timestamp')].map((ts) => (refTimeTs - ts) / hourMs);

let stop = () => {};
// The player passes its time on to the app only while the product is radar or satellite.
beforeAll(() => void store.set('product', 'radar'));
// With the calendar back at null, the next player has no former calendar and takes the first one
// it gets as the present.
afterEach(() => {
  stop();
  radarCalendar.set(null);
});

test('who plays before there is a frame begins with the newest', () => {
  stop = startPlayerTime();
  playAnimation.set(true);
  publish(live);
  expect(getAges()).toEqual([0, 0]);
});

test('the way home leads from an earlier time, and from the archive, to the newest frame', () => {
  stop = startPlayerTime();
  publish(live);
  timestamp.set(refTimeTs - 5 * hourMs);
  playAnimation.set(true);
  broadcast.emit('back2home');
  expect(getAges()).toEqual([0, 0]);

  // An archive calendar puts the time at its start, nine days back. Going home then clears the
  // archive flag, but the newest live frame is reached only once a live calendar follows.
  archiveOn.set(true);
  publish(archive);
  expect(getAges()[0]).toBe(9 * 24);
  broadcast.emit('back2home');
  expect(archiveOn.get()).toBe(false);
  publish(live);
  expect(getAges()).toEqual([0, 0]);
});

test("a time that is pressed on the map is the picture's, as far as there are any", async () => {
  stop = startPlayerTime();
  publish(live);
  for (const [ahead, age] of [
    [-5, 5],
    [48, -1],
  ] as const) {
    // The player answers in a microtask, hence the polling. 48 hours ahead is cut to the
    // calendar's end, one hour after the newest frame.
    store.set('timestamp', refTimeTs + ahead * hourMs, { UIident: 'map' });
    await expect.poll(getAges).toEqual([age, age]);
  }
});

test('a player that makes way for a forecast leaves the time to that, unless it is called off', () => {
  stop = startPlayerTime();
  publish(live);
  store.set('product', 'ecmwf');
  store.set('timestamp', refTimeTs + 20 * hourMs);
  timestamp.set(refTimeTs - 5 * hourMs);
  expect(getAges()[1]).toBe(-20);
  store.set('product', 'radar');
  expect(getAges()[1]).toBe(5);
});

test.each([
  ['further east', -9],
  ['further west', 5],
])('a day that was chosen %s is the same day here', (_, hours) => {
  // Half a day is added before the day is read: -9 hours becomes 3:00 and 5 hours becomes 17:00,
  // both within the same day.
  const midnight = new Date(2026, 4, 6).getTime();
  archiveTimestamp.set(midnight + hours * hourMs);
  stop = startPlayerTime();
  expect(archiveTimestamp.get()).toBe(midnight);
});

test('after a sleep the time of the picture and the timeline count from the present', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: refTimeTs + 5 * 60_000 });
  stop = startPlayerTime();
  publish(live);
  let [label, place] = ['', 0];
  const ends = [
    timeLabel.subscribe((text) => (label = text)),
    scale.subscribe((x) => (place = x.get(refTimeTs))),
  ];
  onTestFinished(() => {
    vi.useRealTimers();
    for (const end of ends) end();
  });
  expect([label, place > 0.5]).toEqual([expect.stringMatching(/ 5m ago$/), true]);
  // The newest frame moves from 5 minutes to 95 minutes back, out of the last-hour segment into
  // the one before: its place falls from about 0.73 to 0.47.
  vi.setSystemTime(refTimeTs + 95 * 60_000);
  store.set('visibility', true, { forceChange: true });
  expect([label, place < 0.5]).toEqual([expect.stringMatching(/ 1h 35m ago$/), true]);
});

test('after a long pause a time that has passed gives way to the newest frame, but in the archive', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: refTimeTs + 5 * 60_000 });
  onTestFinished(() => {
    vi.useRealTimers();
    archiveOn.set(false);
  });
  stop = startPlayerTime();
  const leaveFor = (hours: number) => {
    store.set('visibility', false);
    vi.setSystemTime(Date.now() + hours * hourMs);
    store.set('visibility', true);
  };
  publish(live);
  timestamp.set(refTimeTs + hourMs);
  // Half an hour later the chosen time, an hour after the newest frame, is still ahead; two more
  // hours put it in the past.
  leaveFor(0.5);
  expect(getAges()).toEqual([-1, -1]);
  leaveFor(2);
  expect(getAges()).toEqual([0, 0]);

  archiveOn.set(true);
  publish(archive);
  leaveFor(2);
  expect(getAges()[0]).toBe(9 * 24);
});
