/*
 * Plays failing tiles of two dangers over three hours and checks that the message appears after
 * the wait, names both, and is closed once when nobody awaits them.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { init } from '../../foundation/page/appServices';
import { emitter } from '../control/renderUtils';
import { setAwaited } from './missingDangers';

afterEach(() => void vi.useRealTimers());

test('dangers that fail for each hour are named, however fast the hours change, until nobody awaits them', async () => {
  vi.useFakeTimers();
  const close = vi.fn();
  const displayTopMessage = vi.fn(() => Promise.resolve({ isOpen: true, close }));
  init({ displayTopMessage });
  // Two separate objects, because each drawer is a key of its own.
  const [turbulence, icing] = [{}, {}];
  const setAllAwaited = (isLoading: boolean) => {
    setAwaited(turbulence, 'flightDangersTurbulence', isLoading);
    setAwaited(icing, 'flightDangersIcing', isLoading);
  };
  // The awaited dangers live in the module, so they are given up even if an expectation fails.
  onTestFinished(() => setAllAwaited(false));

  setAllAwaited(true);
  for (const hour of ['00', '03', '06']) {
    // Failures at 0 and 1500 ms must stay silent; those at 3000 ms are overdue.
    expect(displayTopMessage).not.toHaveBeenCalled();
    emitter.emit('tileFailed', `/${hour}/turbulence_max-fl100.png`);
    emitter.emit('tileFailed', `/${hour}/icing_max-fl100.png`);
    vi.advanceTimersByTime(1500);
  }
  // One call for turbulence alone, then another for turbulence with icing.
  expect(displayTopMessage).toHaveBeenCalledTimes(2);
  setAllAwaited(false);
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
  expect(displayTopMessage).toHaveBeenCalledTimes(2);
});
