/*
 * Checks that the offset from UTC is right on both sides of a clock change, whether it comes from
 * the device's rules, the server's one offset or a table's hours. The device's rules count only
 * where they agree with what the server told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clockChanges } from '../../../../tests/support/clockChanges';
import { createOffsetReader, createTableOffsetReader } from './index';

const hourMs = 3_600_000;
/**
 * Zurich's clocks change on 29 March 2026, between the two.
 */
const [winter, summer] = [Date.UTC(2026, 2, 28), Date.UTC(2026, 2, 30)];

// The reader compares the device's rules with the server's offset at the present, so that has to
// be the winter moment.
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
  ['a zone of which only the name is told', { TZname: 'Europe/Zurich' }, [1, 2]],
])('%s', (_, zone, offsets) => {
  expect([winter, summer].map(createOffsetReader(zone))).toEqual(offsets);
});

test.each(clockChanges)('$zone: a table of 3 hours tells the clocks that change at $at', (change) => {
  const { zone, midnights, getOffset, readClock } = change;
  const ts = Array.from({ length: 40 }, (_, i) => midnights[0]! + 3 * i * hourMs);
  const columns = { ts, hour: ts.map((time) => readClock(time).getUTCHours()) };
  const times = Array.from({ length: 240 }, (_, i) => midnights[0]! + (i / 2) * hourMs);
  // The told offset may stem from either end of the period; the table's hours have to lead to the
  // same results.
  for (const answeredAt of [midnights[0]!, midnights.at(-1)!]) {
    const described = { TZname: zone, TZoffset: getOffset(answeredAt) };
    expect(times.map(createTableOffsetReader(described, columns))).toEqual(times.map(getOffset));
  }
});
