/*
 * Tests when paths already on show have to leave and when they may stay. Each test first computes
 * real paths through the shared `trajectories` object, then makes fetch fail or hang and asks
 * again. As that object outlives a test, each one resets it at the end.
 */
import { authParams, getForecastTime, giveTimeBack, products, showLayerTime, utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { TrajectoryRequest } from './fetchTrajectories';
import { trajectories } from './trajectories.svelte';

/** As after each return of the user. */
function computeForPresent(request: Omit<TrajectoryRequest, 'startTime'>) {
  // Has to come before getForecastTime, which is read for the start of the request.
  giveTimeBack(null);
  return trajectories.compute({ ...request, startTime: getForecastTime() });
}

const request = {
  coords: { lat: 50, lon: 16 },
  product: products.ecmwf,
  levels: ['850h' as const],
  duration: 6,
};
const longer = { ...request, duration: 24 };

// Each case asks for something else than what shows; the arrays merely run the calls in order, and
// nothing waits for their results.
test.each<[string, () => unknown]>([
  [
    'another duration, while the present moves on',
    () => [computeForPresent(longer), computeForPresent(longer)],
  ],
  [
    'another duration, which was on its way when the panel closed',
    () => [computeForPresent(longer), trajectories.stop(), computeForPresent(longer)],
  ],
  [
    'the hour of a picture of the radar',
    () => {
      const startTime = getForecastTime() - utils.tsHour;
      showLayerTime(startTime);
      return trajectories.compute({ ...request, startTime });
    },
  ],
])('the paths that show do not pass for those of %s', async (_, askForOthers) => {
  // For the message about the failure.
  document.body.innerHTML = '<div data-plugin="plugins"></div>';
  authParams.init();
  onTestFinished(() => trajectories.reset());
  await computeForPresent(request);
  // Without paths at the start, the empty list at the end would prove nothing.
  expect(trajectories.paths).toHaveLength(1);
  // A new Response for each call, since a body can be read only once.
  vi.spyOn(window, 'fetch').mockImplementation(() => Promise.resolve(new Response('busy', { status: 503 })));
  onTestFinished(() => void vi.restoreAllMocks());
  askForOthers();
  await expect.poll(() => [trajectories.status, trajectories.paths.length]).toEqual(['failed', 0]);
});

test('on a slow line the paths leave, however fast the hours change', async () => {
  authParams.init();
  onTestFinished(() => trajectories.reset());
  await computeForPresent(request);
  expect(trajectories.paths).toHaveLength(1);
  // Only now, so that the first paths load with real timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Never settles, so the status stays 'loading' and only a timer can remove the paths.
  vi.spyOn(window, 'fetch').mockReturnValue(new Promise(() => {}));
  onTestFinished(() => void vi.restoreAllMocks());
  // The paths are still there 1.5 seconds after the first change and gone 1.5 seconds after the
  // second. A wait that began anew with each change would still be running then.
  for (const hours of [1, 2]) {
    expect(trajectories.paths).toHaveLength(1);
    const startTime = getForecastTime() + hours * utils.tsHour;
    void trajectories.compute({ ...request, startTime });
    vi.advanceTimersByTime(1500);
  }
  expect(trajectories).toMatchObject({ status: 'loading', paths: [] });
});

test('on a slow line the paths of a chosen hour stay when the panel opens again', async () => {
  authParams.init();
  onTestFinished(() => trajectories.reset());
  const chosen = { ...request, startTime: getForecastTime() + 3 * utils.tsHour };
  await trajectories.compute(chosen);
  trajectories.stop();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // A copy with equal values: the request has to be recognised by its content, not by its
  // identity.
  void trajectories.compute({ ...chosen });
  // Well beyond the 3 seconds within which the paths leave in the test above.
  vi.advanceTimersByTime(5000);
  expect(trajectories.paths).toHaveLength(1);
});
