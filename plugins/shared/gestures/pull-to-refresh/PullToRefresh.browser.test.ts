import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PullToRefreshController } from './index';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function pull(distancePx: number, scrollTop = 0) {
  const el = document.createElement('div');
  el.style.cssText = 'position: absolute; top: 50px; width: 50px; height: 50px; overflow: auto';
  el.innerHTML = '<div style="height: 500px"></div>';
  document.body.append(el);
  el.scrollTop = scrollTop;
  let highestPx = 0;
  const onRefresh = vi.fn();
  const onChange = (_: string, heightPx: number) => (highestPx = Math.max(highestPx, heightPx));
  const controller = new PullToRefreshController({ el, onRefresh, onChange });
  el.dispatchEvent(new MouseEvent('mousedown', { clientY: 60 }));
  window.dispatchEvent(new MouseEvent('mousemove', { clientY: 60 + distancePx }));
  vi.advanceTimersByTime(1000);
  window.dispatchEvent(new MouseEvent('mouseup', { clientY: 60 + distancePx }));
  vi.advanceTimersByTime(5000);
  controller.destroy();
  el.remove();
  return { heightPx: Math.round(highestPx), refreshes: onRefresh.mock.calls.length };
}

test.each([
  [120, 0, { heightPx: 72, refreshes: 0 }],
  [140, 0, { heightPx: 84, refreshes: 1 }],
  [140, 30, { heightPx: 0, refreshes: 0 }],
])('a pull of %i px from scroll position %i', (distancePx, scrollTop, expected) => {
  expect(pull(distancePx, scrollTop)).toEqual(expected);
});
