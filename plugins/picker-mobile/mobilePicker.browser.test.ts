/*
 * Runs the close timer on a fake clock and lifts its two obstacles one after the other: first the
 * keyboard focus, then the moving map. A timer that runs out while the picker is in use starts
 * itself again, so one start serves the whole test.
 */
import { broadcast } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setMap } from '../../core/render/map/mapInstance';
import { startCloseTimer } from './mobilePicker';

test('the picker closes after its time, but neither under the keys that are in it nor while the map moves', () => {
  vi.useFakeTimers();
  const close = vi.fn();
  let isMoving = true;
  setMap({ engineMap: { isMoving: () => isMoving } } as never);
  const listener = broadcast.on('rqstClose', close);
  onTestFinished(() => {
    broadcast.off(listener);
    vi.useRealTimers();
  });
  document.body.innerHTML = '<div id="plugin-picker-mobile"><button>Forecast</button></div>';
  const button = document.querySelector('button')!;

  button.focus();
  startCloseTimer();
  vi.advanceTimersByTime(60_000);
  expect(close).not.toHaveBeenCalled();
  button.blur();
  vi.advanceTimersByTime(60_000);
  expect(close).not.toHaveBeenCalled();
  isMoving = false;
  vi.advanceTimersByTime(60_000);
  // Exactly one request, as closing does not start the timer again.
  expect(close.mock.calls).toEqual([['picker-mobile']]);
});
