/*
 * Checks both directions of the conversion between strip and table on one small forecast: a tap
 * gives a scroll position, and a scroll position gives the handle's distances from both ends of
 * the strip.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import { OverviewPositions } from './overviewPositions';

const { tsHour } = utils;
const columnPx = 34;

/** 16 columns of 3 hours on a strip of 300 px: 20 px each. */
const ts = Array.from({ length: 16 }, (_, column) => column * 3 * tsHour);
const x = utils.scaleLinear({ domain: [0, 45 * tsHour], range: [0, 300] });
const positions = new OverviewPositions({ ts, minIndex: 0, maxIndex: 15, x, width: 300 }, columnPx);

// At 101 px the time is 15.15 hours; the first column not before it is 6, at 18 hours, hence 6 *
// 34 - 125 = 79.
test.each([
  { where: 'the start', stripX: 0, scroll: 0 },
  { where: 'left of it', stripX: -20, scroll: 0 },
  { where: 'a column', stripX: 100, scroll: 5 * columnPx - 125 },
  { where: 'just past a column', stripX: 101, scroll: 6 * columnPx - 125 },
  { where: 'the last pixel', stripX: 299, scroll: 15 * columnPx - 125 },
  { where: 'right of the end', stripX: 900, scroll: 15 * columnPx - 125 },
])('a tap on $where of the strip scrolls to $scroll px', ({ stripX, scroll }) => {
  expect(positions.scrollAt(stripX)).toBe(scroll);
});

test.each([
  { scroll: 0, handle: { left: 0, right: 100 } },
  { scroll: 125 + 2.5 * columnPx + 1, handle: { left: 50, right: 50 } },
  { scroll: 125 + 5 * columnPx + 1, handle: { left: 100, right: 0 } },
  { scroll: 5000, handle: { left: 275, right: 0 } },
])('the handle shows ten columns from $scroll px on', ({ scroll, handle }) => {
  expect(positions.handleAt(scroll, 10 * columnPx)).toEqual(handle);
});
