import { broadcast, store } from '@kovraCore';
import { afterEach, expect, test } from 'vitest';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import { startPlayerTime } from './playerTime';
import { archiveOn, playAnimation, radarCalendar, timestamp } from './stores';
import { dayMs, hourMs } from './timelineScale';

const refTimeTs = Date.now() - 5 * 60_000;
const live = { isArchive: false, start: refTimeTs - dayMs, end: refTimeTs + hourMs, refTimeTs };
const archive = {
  isArchive: true,
  start: refTimeTs - 9 * dayMs,
  end: refTimeTs - 8 * dayMs,
  refTimeTs: refTimeTs - 8 * dayMs,
};

const publish = (calendar: object) => radarCalendar.set(calendar as RadarCalendar);
const getAges = () => [timestamp.get(), store.get('timestamp')].map((ts) => (refTimeTs - ts) / hourMs);

let stop = () => {};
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

  archiveOn.set(true);
  publish(archive);
  expect(getAges()[0]).toBe(9 * 24);
  broadcast.emit('back2home');
  expect(archiveOn.get()).toBe(false);
  publish(live);
  expect(getAges()).toEqual([0, 0]);
});
