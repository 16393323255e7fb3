/*
 * Checks the sign and the fill that `findTideState` gives at single moments between, before and
 * without events.
 */
import { expect, test } from 'vitest';
import { findTideState, type TideEvent } from './tideState';

/**
 * Margins of 3000 s leave 4000 to 18 000 for the fall, so 11 000 is half way.
 */
const falling: TideEvent[] = [
  [1000, 'HT'],
  [21_000, 'LT'],
];
const flood: TideEvent[] = [
  [0, 'SF'],
  [10_000, 'MF'],
];

test.each([
  ['half way down', falling, 11_000, '4', 50],
  ['still high', falling, 2000, 'H', 100],
  ['nearly low', falling, 20_000, 'L', 0],
  ['slack before the flood', flood, 1000, 'S', 0],
  ['in the flood', flood, 5000, 'F', 50],
  ['before all events', falling, 500, 'q', 100],
  ['without events', null, 500, 'q', 100],
])('%s', (_, events, now, sign, fill) => expect(findTideState(events, now)).toMatchObject({ sign, fill }));
