/*
 * Uses fake timers to check when the pauses of `createPauses` end: clients that start together
 * drift apart, and a return of the user or the line cuts a wait short, except when only the line
 * is back and the server was busy.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../settings/store';
import { createPauses } from './createPauses';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const comeBack = (key: 'visibility' | 'connection') => {
  store.set(key, false);
  store.set(key, true);
};

test('clients that have failed together ask again one after another', async () => {
  // Six pauses are built on 1, 2, 4, 8, 16 and 30 s, 61 s in all; chance stretches that to at most
  // 85.4 s, so 120 s see every client through.
  const moments = Array.from({ length: 20 }, async () => {
    const pause = createPauses();
    for (let times = 0; times < 6; times++) await pause();
    return Math.round(performance.now() / 1000);
  });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(new Set(await Promise.all(moments)).size).toBeGreaterThan(5);
});

test.each([
  ['the user', 'visibility', true, true],
  ['the line', 'connection', false, true],
  ['the line', 'connection', true, false],
] as const)(
  'a return of %s (%s) ends a pause, of a busy server: %s, at once: %s',
  async (_, key, isBusy, ends) => {
    const onEnd = vi.fn();
    void createPauses()(isBusy).then(onEnd);
    comeBack(key);
    await vi.advanceTimersByTimeAsync(0);
    expect(onEnd).toHaveBeenCalledTimes(ends ? 1 : 0);
    // The first pause lasts at most 1400 ms, so by now its own timer has ended it where the return
    // did not.
    await vi.advanceTimersByTimeAsync(2000);
    expect(onEnd).toHaveBeenCalledOnce();
  },
);
