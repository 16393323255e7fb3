import { expect, test, vi } from 'vitest';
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
