/*
 * Drives a `Throttler` frame by frame on fake timers and checks which items resume in which frame,
 * by the names that `queue` adds to `done`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Throttler } from './throttler';

let throttler: Throttler;
const done: string[] = [];

beforeEach(() => {
  // Faked before the `Throttler` is made, as its constructor already starts an interval.
  vi.useFakeTimers();
  done.length = 0;
  throttler = new Throttler();
});
afterEach(() => {
  throttler.dispose();
  vi.useRealTimers();
});

const queue = (name: string, weight = 1, priority = 0, signal: AbortSignal | null = null) =>
  void throttler.awaitThrottled(signal, priority, weight).then(() => done.push(name));
async function runFrame() {
  done.length = 0;
  throttler.onNewFrame();
  await Promise.resolve();
  return done.join(' ');
}

test('ten light items fit into a frame, the next one waits', async () => {
  for (let i = 1; i <= 11; i++) queue(String(i), 0.1);
  expect(await runFrame()).toBe('1 2 3 4 5 6 7 8 9 10');
  expect(await runFrame()).toBe('11');
});

test('a heavy item runs on a full budget and later frames pay for it', async () => {
  // The energy drops from 1 to -2 and gains 1 at the end of each frame: -1, 0, 1. Only then can
  // `next`, of weight 1, run.
  queue('heavy', 3);
  queue('next');
  expect([await runFrame(), await runFrame(), await runFrame(), await runFrame()]).toEqual([
    'heavy',
    '',
    '',
    'next',
  ]);
});

test('the most urgent item goes first, and aborted ones cost nothing', async () => {
  const controller = new AbortController();
  queue('first');
  queue('urgent', 1, 5);
  queue('aborted', 1, 0, controller.signal);
  controller.abort();
  expect(await runFrame()).toBe('aborted urgent');
});

test('work goes on while the map does not draw, and nobody is left waiting at the end', async () => {
  queue('slow');
  // The interval is 101 ms, so it has fired twice by now without a call of `onNewFrame` from here.
  await vi.advanceTimersByTimeAsync(202);
  expect(done).toEqual(['slow']);
  queue('left', 5);
  throttler.dispose();
  await Promise.resolve();
  expect(done).toContain('left');
});
