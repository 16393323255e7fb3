/*
 * Runs on fake timers and compares the times of the callbacks with the ends of the loads.
 */
import { expect, test, vi } from 'vitest';
import { followLoads } from './followLoads';

// In the second row patience runs out at 3000; the load ending at 5000 starts a 300 ms wait that
// takes in 5100, and the last, at 7000, is told of at once.
test.each([
  ['all at once', [100, 200, 300], [300]],
  ['late ones, those that come together as one', [100, 5000, 5100, 7000], [3000, 5300, 7000]],
  ['none in time', [4000], [3000, 4000]],
])('tells of things that load: %s', async (_, ends, told) => {
  vi.useFakeTimers({ now: 0 });
  const follow = (signal: AbortSignal) => {
    const calls: number[] = [];
    const loads = ends.map((ms) => new Promise((resolve) => setTimeout(resolve, ms)));
    followLoads(loads, signal, () => calls.push(Date.now()));
    return calls;
  };
  const controller = new AbortController();
  const [calls, aborted] = [follow(new AbortController().signal), follow(controller.signal)];
  controller.abort();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(calls).toEqual(told);
  expect(aborted).toEqual([]);
  vi.useRealTimers();
});
