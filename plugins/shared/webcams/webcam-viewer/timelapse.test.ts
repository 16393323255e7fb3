import { store } from '@kovraCore';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FrameState } from './FrameLoader';
import { frameTimeText, shortTimespan } from './frameTimes';
import { listCoveredRuns } from './listCoveredRuns';
import { Playback } from './Playback.svelte';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Frames as letters: loaded, failed, or a dot for one still to come. */
function play(frames: string, index: number) {
  const reel = { frames, shown: [] as number[] };
  const states: Record<string, FrameState> = { l: 'loaded', f: 'failed' };
  const playback = new Playback({
    listStates: () => [...reel.frames].map((letter) => states[letter]),
    isArchiveLoading: () => false,
    getIndex: () => reel.shown.at(-1) ?? index,
    goTo: (next) => reel.shown.push(next),
  });
  playback.toggle();
  return { reel, playback };
}

test('plays in a loop at its speed and skips what failed', () => {
  const { reel, playback } = play('llflllllll', 9);
  vi.advanceTimersByTime(374);
  expect(reel.shown).toEqual([]);
  vi.advanceTimersByTime(1 + 2 * 375);
  expect(reel.shown).toEqual([0, 1, 3]);
  playback.setSpeed(5);
  vi.advanceTimersByTime(300);
  playback.toggle();
  vi.advanceTimersByTime(5000);
  expect(reel.shown).toEqual([0, 1, 3, 4, 5]);
});

test('starts, and goes on after a stall, only with half of the next ten frames', () => {
  const { reel, playback } = play('llll...............l', 19);
  vi.advanceTimersByTime(5000);
  expect([reel.shown, playback.buffering]).toEqual([[], true]);
  reel.frames = 'llll....f..........l';
  vi.advanceTimersByTime(5000);
  expect(reel.shown).toEqual([0, 1, 2, 3]);
  reel.frames = 'llllll..f..........l';
  vi.advanceTimersByTime(5000);
  expect([reel.shown.length, playback.buffering]).toEqual([4, true]);
});

test('stops when every frame has failed', () => {
  const { playback } = play('fff', 2);
  vi.advanceTimersByTime(375);
  expect(playback.playing).toBe(false);
});

test.each([
  [[true, false], 300, [{ x: 0, width: 150, coverage: 1 }]],
  [[true], 300, [{ x: 0, width: 300, coverage: 1 }]],
  [
    [false, true],
    5,
    [
      { x: 2, width: 1, coverage: 0.5 },
      { x: 3, width: 2, coverage: 1 },
    ],
  ],
  [[], 300, []],
])('the bar of the frames %j on %i px', (settled, width, runs) => {
  expect(listCoveredRuns(settled, width, 15)).toEqual(runs);
});

test('in Thai too a picture is dated by the calendar that forecasts are in', () => {
  store.set('usedLang', 'th');
  expect(frameTimeText(new Date(2026, 0, 2).getTime(), 'year')).toMatch(/^2 .* 2026$/);
});

test.each([
  ['en', [/^24h$/, /^30d$/, /^1y$/]],
  ['ru', [/^24\sч/, /^30\sд/, /^1\sг/]],
])('in "%s" the chosen timespan is written %j', (lang, texts) => {
  store.set('usedLang', lang as 'en');
  expect((['day', 'month', 'year'] as const).map(shortTimespan)).toEqual(
    texts.map((text) => expect.stringMatching(text)),
  );
});
