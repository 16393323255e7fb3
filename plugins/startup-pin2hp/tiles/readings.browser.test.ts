/*
 * Checks how a reported wind is written, and which day counts as today around clock changes, where
 * a day may last 23 or 25 hours.
 */
import { utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { clockChanges } from '../../../tests/support/clockChanges';
import { decodeMetar } from '../../shared/places/metar-parser/index';
import { findToday, writeMetarWind } from './readings';

test.each([
  ['27012KT', '270 / 12 KT'],
  ['27036KMH', '270 / 36 KMH'],
  ['VRB02MPS', 'VRB / 2 MPS'],
  ['00000KT', 'Wind calm'],
  ['', ''],
])('the wind group "%s" reads "%s"', (group, text) => {
  // The group is set into a whole report, so decoding and writing are tested together.
  expect(writeMetarWind(decodeMetar(`LSZH 101220Z ${group} 9999 FEW030 10/05 Q1013`).wind)).toBe(text);
});

test.each(clockChanges)('$zone: today lasts until midnight when clocks change at $at', ({ midnights }) => {
  onTestFinished(() => void vi.useRealTimers());
  // `findToday` reads nothing but the timestamps, hence the cast.
  const summary = midnights.map((timestamp) => ({ timestamp })) as Parameters<typeof findToday>[0]['summary'];
  const findAt = (ts: number) => {
    vi.setSystemTime(ts);
    return findToday({ summary, data: { wind: [] } });
  };
  midnights.slice(1).forEach((midnight, i) => {
    // One millisecond before midnight is still day i; midnight itself belongs to the next.
    expect([midnight - 1, midnight].map(findAt)).toEqual([i, i + 1]);
  });
  // The last day has no successor and is taken to last 24 hours.
  expect(findAt(midnights.at(-1)! + utils.tsDay)).toBe(-1);
});
