/*
 * Drives one `LatestLoad` through failures, answers and retries, and looks at what it shows after
 * each. The loads are functions that settle at once, so awaiting `run` or `retry` is enough to see
 * the outcome. The last test leaves the asking to `keepFresh` and a faked clock.
 */
import { errors } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { LatestLoad } from './index';

const fail = () => Promise.reject(new Error('busy'));

test('a failure never takes the place of what shows, and a retry changes nothing until there is an answer', async () => {
  const load = new LatestLoad<string>();
  await load.run(fail);
  expect([load.status, load.answer]).toEqual(['failed', { is: 'unknown' }]);

  const ask = vi.fn(() => Promise.resolve('today'));
  await load.run(ask);
  expect(load.answer).toEqual({ is: 'known', value: 'today' });

  ask.mockImplementationOnce(fail);
  await load.run(ask, { keep: true });
  expect([load.status, load.value, load.isOutdated]).toEqual(['loaded', 'today', true]);

  ask.mockResolvedValueOnce('tomorrow');
  // The first retry sets `isAsking` before it awaits anything, so the second yields false without
  // a load. That makes three calls of `ask`: the run, the one with `keep`, and one retry.
  const retries = [load.retry(), load.retry()];
  expect([load.value, load.isOutdated, load.isAsking]).toEqual(['today', true, true]);
  await Promise.all(retries);
  expect([load.value, load.isOutdated, load.isAsking]).toEqual(['tomorrow', false, false]);
  expect(ask).toHaveBeenCalledTimes(3);

  // Something else is asked for: nothing of the former stays under its name.
  await load.run(fail);
  expect([load.status, load.value]).toEqual(['failed', undefined]);
  await load.run(() => Promise.resolve(''));
  expect(load.answer).toEqual({ is: 'none' });
});

// After a 503 `#askedAt` falls back to 0, so the next load is due once the failure is a minute
// old. A 404 keeps its time and waits out the whole lifetime.
test.each([
  [503, 2],
  [404, 1],
])(
  'a failure with status %i that stays in sight has been asked for %i times after a minute',
  async (status, count) => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const load = new LatestLoad<string>();
    onTestFinished(load.keepFresh());
    const ask = vi.fn(() => Promise.reject<string>(new errors.HttpError(status, '')));
    await load.run(ask);
    vi.advanceTimersByTime(60_000);
    expect(ask).toHaveBeenCalledTimes(count);
  },
);
