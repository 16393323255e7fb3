/*
 * Drives StandIn by a fake clock, with keys such as hours or letters as wishes, to pin down how
 * long a former picture may stay. Each test wants and shows one key, then wants others and checks
 * mayShow and onEnd around the limit of three seconds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StandIn } from './StandIn';

// StandIn compares performance.now() with stored moments and also sets timers, so both must
// advance together.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an old picture stands in for three seconds, however often the wish changes', () => {
  const onEnd = vi.fn();
  const standIn = new StandIn(onEnd);
  standIn.want('10:00');
  standIn.show('10:00');
  vi.advanceTimersByTime(60_000);
  expect(standIn.mayShow()).toBe(true);
  for (let hour = 11; hour < 17; hour++) {
    standIn.want(`${hour}:00`);
    vi.advanceTimersByTime(490);
  }
  // Six wishes 490 ms apart make 2940 ms since 10:00 ceased to be wanted, just inside the limit;
  // the next 100 ms pass it.
  expect([standIn.mayShow(), standIn.isCurrent]).toEqual([true, false]);
  standIn.want('17:00');
  vi.advanceTimersByTime(100);
  expect(standIn.mayShow()).toBe(false);
  expect(onEnd).toHaveBeenCalledOnce();
});

test('a picture that comes late counts from when it ceased to be wanted', () => {
  const standIn = new StandIn();
  standIn.want('a');
  standIn.show('a');
  standIn.want('b');
  vi.advanceTimersByTime(2000);
  standIn.want('c');
  vi.advanceTimersByTime(2000);
  standIn.show('b');
  // At 4000 ms, b has been unwanted for 2000 and has 1000 left, while a ended at 0.
  expect([standIn.mayShow(), standIn.mayShow('a')]).toEqual([true, false]);
  vi.advanceTimersByTime(1000);
  expect(standIn.mayShow()).toBe(false);
  standIn.want('b');
  expect(standIn.mayShow()).toBe(true);
  // Whatever nobody has asked for has no right to stand.
  expect(standIn.mayShow('d')).toBe(false);
});

test('what was asked for some time ago leaves the picture before it so much less', () => {
  const standIn = new StandIn();
  standIn.want('a');
  standIn.show('a');
  vi.advanceTimersByTime(2000);
  standIn.want('b', performance.now() - 2000);
  expect(standIn.outdatedAt).toBe(performance.now() - 2000);
  vi.advanceTimersByTime(1000);
  expect(standIn.mayShow()).toBe(false);
});

test('the end is told once, also when another wish comes between it and its timer', () => {
  const onEnd = vi.fn();
  const standIn = new StandIn(onEnd);
  standIn.want('a');
  standIn.show('a');
  standIn.want('b', performance.now() - 3500);
  standIn.want('c');
  // The wish for c cancels the timer that b had set, so watch must set it again.
  vi.advanceTimersByTime(10);
  expect(onEnd).toHaveBeenCalledOnce();
  standIn.want('d');
  vi.advanceTimersByTime(5000);
  expect(onEnd).toHaveBeenCalledOnce();
});

test('what a timer finds a moment too early is gone at its end all the same', () => {
  const onEnd = vi.fn();
  const standIn = new StandIn(onEnd);
  standIn.want('a');
  standIn.show('a');
  standIn.want('b');
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() - 20);
  // The slow clock reads 2981 here, so the timer finds 19 ms left and sets itself again for 20.
  vi.advanceTimersByTime(3001);
  expect(onEnd).not.toHaveBeenCalled();
  vi.advanceTimersByTime(20);
  expect([onEnd.mock.calls.length, standIn.mayShow()]).toEqual([1, false]);
  clock.mockRestore();
});
