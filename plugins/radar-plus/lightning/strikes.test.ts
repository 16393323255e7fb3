/*
 * Checks the decoders of strikes, the clock, the choice of files, the hot strikes, the frame
 * store, the time window and the looks. Most inputs are built from one strike, written both as
 * bytes of a frame and as a live row, so the same strike can arrive by several routes. Tests of
 * the store hold a device time that they move by hand, and let pending promises run with `settle`
 * before they look at counts and progress.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ServerClock } from '../player/ServerClock';
import { hourMs, minuteMs } from '../player/timelineScale';
import { HotStrikes } from './HotStrikes';
import { LightningFrameStore } from './LightningFrameStore';
import { findStrikeFile, StrikeFiles, type FetchStrikeFile } from './StrikeFiles';
import { decodeLiveStrikes, decodeStrikeFrame, frameDurationMs, type Strike } from './strikeFormats';
import { flashSizeAndAlpha, getSoundWave, getStrikeLooks } from './strikeLooks';
import { isLive, lightningTimeWindow } from './timeWindow';

/**
 * Empty pieces are dropped because the text of `createHour` ends in a space: `parseInt` of nothing
 * is NaN, which would become one more zero byte at the end.
 */
const toBytes = (hex: string) =>
  Uint8Array.from(hex.split(' ').filter(Boolean), (byte) => parseInt(byte, 16));
const at = (time: string) => Date.parse(`2024-05-06T${time}Z`);
/**
 * A timer fires only after the promise callbacks already queued have run, so answers that are
 * ready have been handled by then.
 */
const settle = () => new Promise<void>((done) => setTimeout(done));

/** One strike on the equator, half a second into its frame. */
const oneStrike = '02 00 01 23 45 00 00 63 05';
/**
 * A live row counts time in tenths of a second. Place and intensity equal those of `oneStrike`:
 * 74,565 is hex 12345, whose low half is 23 45 and whose top bits are in the byte 63.
 */
const getRow = (ts: number) => [ts / 100, 74_565, 131_072, 3];
const strikeAt = (timestamp: number, mercatorX = 0.3): Strike => ({
  timestamp,
  mercatorX,
  mercatorY: 0.5,
  intensity: 1,
});
/**
 * The header promises twelve frames of nine bytes, the length of `oneStrike`, whatever `count` is;
 * with 11 the last frame is cut off.
 */
const createHour = (count: number) =>
  toBytes(`01 0c ${'00 00 00 09 '.repeat(12)}${`${oneStrike} `.repeat(count)}`);

test('a frame tells place, time and intensity of its strikes', () => {
  // Times build on one another: FF brings an absolute one, 04 B0 or 1200 tenths, and the 05 of the
  // third strike is added to it. So 120.5 s of the 300 s of a frame give 0.4016667.
  const strikes = decodeStrikeFrame(
    toBytes('02 00 03 23 45 00 00 63 05 00 00 AA AA E0 FF 04 B0 00 00 00 00 20 05'),
  );
  // Four numbers for each strike: x, y, share of the frame, intensity. The second y is not linear
  // in its bytes: 174,762 of 262,144 lies near 30 degrees north, which is 0.412577 in Mercator.
  const expected = [0.284443, 0.5, 0.0016667, 3, 0.75, 0.412577, 0.4, 0, 0, 0.5, 0.4016667, 0];
  expect([...strikes]).toEqual(expected.map((value) => expect.closeTo(value, 5)));
  // 0B B8 is 3000 tenths, the whole five minutes, so a share of exactly 1 is allowed.
  expect(decodeStrikeFrame(toBytes('02 00 01 00 00 00 00 20 FF 0B B8'))[2]).toBe(1);
  // A first byte of 07 gives an empty list, while 03 is an error in the next test.
  expect(decodeStrikeFrame(toBytes('07 00 01 23 45 00 00 63'))).toHaveLength(0);
});

test.each([
  ['no bytes', ''],
  ['another version', oneStrike.replace('02', '03')],
  ['a count larger than the file', oneStrike.replace('01', '02')],
  ['half an absolute time', '02 00 01 23 45 00 00 63 FF 04'],
])('a frame with %s is an error', (_, hex) => {
  expect(() => decodeStrikeFrame(toBytes(hex))).toThrow();
});

test('a row of rubbish costs only itself', () => {
  // In turn: no row, too short, a string for a number, and an x of 2 ** 18, the first value past
  // the grid.
  const strikes = decodeLiveStrikes([null, [1, 2], ['1', 2, 3, 4], [1, 2 ** 18, 3, 4], getRow(1.7e12)]);
  expect(strikes).toEqual([{ timestamp: 1.7e12, mercatorX: 74_565 / 2 ** 18, mercatorY: 0.5, intensity: 3 }]);
});

// Being ahead by up to 10 s may be the delay of the message and is left alone; beyond that, or
// when behind, the whole difference is taken away.
test.each([
  [5000, 5000],
  [15_000, 0],
  [-1000, 0],
])('a clock %d ms ahead of the server is %d ms ahead afterwards', (aheadMs, left) => {
  const clock = new ServerClock(() => 1e6 + aheadMs);
  clock.correctClockSkew(1e6);
  expect(clock.now()).toBe(1e6 + left);
});

test('what a server has already moves a slow clock on, but not by days', () => {
  const clock = new ServerClock(() => 1e6);
  // The steps share one clock: the second moves it on by six minutes, and the third is ignored
  // because it would need a leap of more than a day.
  for (const [ts, now] of [
    [1e6 - minuteMs, 1e6],
    [1e6 + 6 * minuteMs, 1e6 + 6 * minuteMs],
    [1e6 + 48 * hourMs, 1e6 + 6 * minuteMs],
  ] as const) {
    clock.hasPassed(ts);
    expect(clock.now()).toBe(now);
  }
});

test('frames come with their hour from ten minutes after its end, in one file; one that is cut off is missing alone', async () => {
  expect(findStrikeFile(at('13:45'), at('14:09:59'))).toEqual({ kind: '5mins', startTs: at('13:45') });
  const hour = findStrikeFile(at('13:45'), at('14:10'));
  expect(hour).toEqual({ kind: '60mins', startTs: at('13:00') });

  let count = 11;
  const ask = vi.fn(async () => createHour(count++));
  const files = new StrikeFiles(ask);
  const load = async () => [...(await files.load(hour, new AbortController().signal))!.keys()];
  // Eleven whole frames are usable although the twelfth is cut off, but such a file is not kept,
  // so the next load asks again.
  expect((await load()).map((ts) => (ts - at('13:00')) / frameDurationMs)).toEqual([...Array(11).keys()]);
  // Once it is whole it is kept.
  expect([(await load()).length, (await load()).length, ask.mock.calls.length]).toEqual([12, 12, 2]);
});

test.each([
  [[0], [0]],
  [
    [0, 0, 0, 0],
    [0, -500, -1000, -1500],
  ],
  [
    [0, 0, 1000, 5000],
    [0, -500, -1900, -5100],
  ],
])('strikes at %j flash at %j', (times, flashTimes) => {
  const hot = new HotStrikes();
  hot.addMessage(times.map((ts, index) => strikeAt(ts, index / 10)));
  expect(hot.list.map(({ flashTime }) => flashTime)).toEqual(flashTimes);
});

test('missed strikes flash within ten seconds, old ones not at all; after a pause they are spread anew', () => {
  const hot = new HotStrikes();
  // At 45 s the oldest strike is past flashing and is handed back as settled; the other two wait 5
  // s and 10 s.
  const settled = hot.addBacklog(
    [0, 20_000, 40_000].map((ts) => strikeAt(ts)),
    45_000,
  );
  expect([settled, hot.list.map(({ flashTime }) => flashTime)]).toEqual([[strikeAt(0)], [-5000, -10_000]]);
  hot.advance(45_000);
  expect(hot.advance(70_000)).toEqual([]);
  // Both flashes would have come due within the 25 s without a call. Instead they begin 2 s apart
  // after it, not together.
  const begun = Array.from({ length: 60 }, (_, i) => hot.advance(70_100 + 100 * i).map(() => 200 + 100 * i));
  expect(begun.flat()).toEqual([3000, 5000]);
});

function createStore(fetchFile: FetchStrikeFile) {
  const time = { now: at('12:00:10') };
  const clock = new ServerClock(() => time.now);
  // Pauses within the store last one turn of the timers, so that new tries cost no real time.
  const pause = () => settle();
  /** How many files were under way each time that something changed. */
  const told: number[] = [];
  // The last callback reads `store` itself, so it must not run before the constructor has
  // returned.
  const store: LightningFrameStore = new LightningFrameStore(
    new StrikeFiles(fetchFile),
    clock,
    () => pause,
    () => told.push(store.progress.total),
  );
  // Strikes lie flat in their array, four numbers each.
  const count = () =>
    store.getFramesInRange(0, Infinity).reduce((sum, { strikes }) => sum + strikes.length / 4, 0);
  return { store, time, clock, count, told };
}

test('a strike counts and flashes once, whether by stream, hot file or frame, and goes with its window', async () => {
  const { store, time, count } = createStore(async ({ startTs }) =>
    startTs === at('12:00') ? toBytes(oneStrike) : null,
  );
  const strikes = decodeLiveStrikes([getRow(at('12:00:00.5'))]);
  store.setSpan(at('11:50'));
  let flashes = 0;
  // 300 steps of 100 ms make 30 s, longer than the 25 s of a flash, so the hot list must be empty
  // at the end.
  for (let tick = 0; tick < 300; tick++, time.now += 100) {
    store.addMessage(strikes);
    store.addBacklog(strikes);
    flashes += store.hotStrikes.advance(time.now).length;
    store.commitStrikes();
  }
  expect([count(), flashes, store.hotStrikes.list]).toEqual([1, 1, []]);

  // Now the file of 12:00 brings the strike once more and takes the place of the hot frame, so the
  // count stays at 1.
  time.now = at('12:05:20');
  store.onLastFrame(at('12:05'));
  await settle();
  store.addBacklog(strikes);
  expect([count(), store.getFramesInRange(0, Infinity)[0]!.isHot]).toEqual([1, false]);
  store.setSpan(at('12:05'));
  expect(count()).toBe(0);
});

test('a device whose clock is slow keeps the newest strikes; once the time is known, later ones are rubbish', () => {
  const { store, clock, count } = createStore(async () => null);
  store.setSpan(at('11:50'));
  // By the device it is 12:00:10, so both strikes seem to lie almost six minutes ahead. They are
  // kept as long as no server has told the time.
  const strikes = decodeLiveStrikes([getRow(at('12:05:50')), getRow(at('12:06:08'))]);
  store.addBacklog(strikes);
  clock.correctClockSkew(at('12:06:10'));
  store.addBacklog([...strikes, strikeAt(at('12:30'))]);
  for (let tick = 0; tick < 200; tick++) store.hotStrikes.advance(clock.now() + 100 * tick);
  store.commitStrikes();
  expect(count()).toBe(2);
});

test('a broken file is told and asked for again; one that arrives after the store was emptied is dropped', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // Only `performance` is faked: `settle` and `expect.poll` need real timers.
  vi.useFakeTimers({ toFake: ['performance'] });
  // The count says nine strikes where one follows, so decoding throws.
  let answer = toBytes('02 00 09 23 45 00 00 63 05');
  const { store, count } = createStore(async () => answer);
  store.setSpan(at('11:50'), at('12:00'));
  await settle();
  expect([count(), store.progress]).toEqual([0, { total: 2, settled: 0, late: 2, hasFailed: false }]);
  vi.advanceTimersByTime(3000);
  await expect.poll(() => store.progress).toMatchObject({ settled: 2, hasFailed: true });

  answer = toBytes(oneStrike);
  await expect.poll(() => [count(), store.progress.total]).toEqual([2, 0]);
  store.deallocate();
  store.setSpan(at('11:50'), at('12:00'));
  // Emptied while the files are still under way: their answers must not fill the store again.
  store.deallocate();
  await settle();
  expect(count()).toBe(0);
});

test('a file that is late costs nothing when its strikes have come live', async () => {
  onTestFinished(() => void vi.useRealTimers());
  vi.useFakeTimers({ toFake: ['performance'] });
  // Here null means that there is nothing to have, and undefined that the file is not to be had
  // yet.
  const { store, time } = createStore(async ({ startTs }) => (startTs < at('12:00') ? null : undefined));
  store.setSpan(at('11:50'));
  const pass = async (now: string) => {
    time.now = at(now);
    store.onLastFrame(time.now - 20_000);
    vi.advanceTimersByTime(4000);
    for (let turn = 0; turn < 5; turn++) await settle();
    return store.progress;
  };
  await pass('12:00:20');
  store.addBacklog([]);
  expect(await pass('12:05:20')).toMatchObject({ total: 0, hasFailed: false });
  // Once live strikes have been missed, the file that was still lacking counts again, as one that
  // failed.
  store.onMissed(time.now);
  expect(store.progress).toMatchObject({ total: 1, hasFailed: true });
});

test('files of a day that was left are called off at once, and an hour that the server lacks is not asked for again', async () => {
  const signals: AbortSignal[] = [];
  const { store, time, told } = createStore((_, signal) => {
    signals.push(signal);
    // The first two requests never settle, so only their signals can end them.
    return signals.length > 2 ? Promise.resolve(undefined) : new Promise(() => {});
  });
  store.setSpan(at('02:00'), at('04:00'));
  expect(signals.map(({ aborted }) => aborted)).toEqual([false, false]);
  store.setSpan(at('06:00'), at('07:00'));
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, true, false]);
  // The store tells once for each span, and the second total no longer holds the files called off.
  expect(told).toEqual([2, 1]);
  await settle();
  time.now += minuteMs;
  store.setSpan(at('06:00'), at('07:00'));
  await settle();
  expect([signals.length, store.progress.hasFailed]).toEqual([3, true]);
});

test('while nobody tells of the present, the files of its frames fill in', async () => {
  const asked: string[] = [];
  const { store, time, count } = createStore(async ({ startTs }) => {
    asked.push(new Date(startTs).toISOString().slice(11, 16));
    return toBytes(oneStrike);
  });
  store.setSpan(at('11:50'));
  expect(store.progress.hasFailed).toBe(false);
  time.now = at('12:06');
  store.onMissed(time.now);
  await settle();
  // The failure stands for the unknown present, as both files arrived; even an empty backlog
  // clears it.
  expect([asked, count(), store.progress.hasFailed]).toEqual([['11:50', '11:55'], 2, true]);
  store.addBacklog([]);
  expect(store.progress.hasFailed).toBe(false);
});

test('the newest frame shows the strikes up to the present, an earlier time those up to itself', () => {
  const calendar = { isArchive: false, start: 0, end: at('13:03'), refTimeTs: at('12:00') };
  // The values come in the order in which the window is built: start, end, age reference.
  const getWindow = (shown: string) =>
    Object.values(lightningTimeWindow(calendar, 'medium', at(shown), at('12:03')));
  expect(getWindow('11:00')).toEqual([at('05:30'), at('11:00'), at('11:00')]);
  expect(getWindow('12:00')).toEqual([at('05:30'), at('12:03'), at('12:03')]);
  // The nowcast adds no strikes after 12:03, but they are shown 27 minutes older.
  expect(getWindow('12:30')).toEqual([at('05:30'), at('12:03'), at('12:30')]);
  expect([6, 8].map((minutes) => isLive(calendar, at('12:00') - minutes * minuteMs))).toEqual([true, false]);
  expect(isLive({ ...calendar, isArchive: true, start: at('12:00') - 24 * hourMs }, at('12:00'))).toBe(false);
});

test('sizes follow the zoom, a flash falls in, and its ring runs with the speed of sound', () => {
  const looks = getStrikeLooks(9);
  expect(looks).toMatchObject({ iconSize: 22.5, trailSize: 53, visibilityMinutes: 30.75 });
  expect(getStrikeLooks(13).iconSize).toBe(36);
  // At zoom 9 the flash starts at 30 * 9 - 45 = 225 and shrinks with the square of the time left,
  // until the corona of 1.6 * 22.5 = 36 takes over.
  expect([0, 500, 1000, 2000].map((ms) => flashSizeAndAlpha(ms, looks, 0.8).size)).toEqual([
    225, 126.5625, 56.25, 36,
  ]);
  // The ring has a lead of 2000 ms, so 10,000 ms at 0.00034 km each make 3.4 km.
  expect(getSoundWave(8000).radiusKm).toBeCloseTo(3.4);
});
