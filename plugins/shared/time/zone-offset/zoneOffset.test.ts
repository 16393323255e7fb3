import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createOffsetReader } from './index';

const [winter, summer] = [Date.UTC(2026, 2, 28), Date.UTC(2026, 2, 30)];

beforeEach(() => void vi.useFakeTimers({ now: winter }));
afterEach(() => void vi.useRealTimers());

test.each([
  ['clocks that change', { TZname: 'Europe/Zurich', TZoffset: 1 }, [1, 2]],
  ['clocks of another half hour', { TZname: 'America/St_Johns', TZoffset: -2.5 }, [-2.5, -2.5]],
  ['UTC', { TZname: 'Etc/UTC', TZoffset: 0 }, [0, 0]],
  [
    'a zone whose rules have changed since the device learnt them',
    { TZname: 'Europe/Zurich', TZoffset: 2 },
    [2, 2],
  ],
  ['a zone that the device does not know', { TZname: 'Alpine time', TZoffset: 1 }, [1, 1]],
  ['a zone without a name', { TZoffset: 5.75 }, [5.75, 5.75]],
])('%s', (_, zone, offsets) => {
  expect([winter, summer].map(createOffsetReader(zone))).toEqual(offsets);
});
