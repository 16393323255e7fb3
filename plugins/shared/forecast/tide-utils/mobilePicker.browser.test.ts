import { broadcast } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startCloseTimer } from './index';

test('the picker closes after its time, but not under the keys that are in it', () => {
  vi.useFakeTimers();
  const close = vi.fn();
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
  expect(close.mock.calls).toEqual([['picker-mobile']]);
});
