import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LongTap } from './index';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['a tap', 300, ['click']],
  ['a long press', 600, ['longTap', 'longTapEnd']],
])('%s is told from the other', (_, heldMs, expected) => {
  const heard: string[] = [];
  const el = document.createElement('button');
  const longTap = new LongTap({
    el,
    onClick: () => heard.push('click'),
    onLongTap: () => heard.push('longTap'),
    onLongTapEnd: () => heard.push('longTapEnd'),
  });
  el.dispatchEvent(new Event('touchstart'));
  vi.advanceTimersByTime(heldMs);
  el.dispatchEvent(new Event('touchend'));
  el.click();
  expect(heard).toEqual(expected);
  longTap.destroy();
});
