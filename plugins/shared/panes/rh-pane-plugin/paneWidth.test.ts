/*
 * Checks how a wanted width is bounded.
 */
import { expect, test } from 'vitest';
import { paneWidth } from './paneWidth';

const pane = { pluginIdent: 'sounding', initialWidth: 500, min: 440, max: 1000 };

// Nine tenths of 900 are 810; of 400 they are 360, so `min` wins with 440.
test.each([
  [1200, 1600, 1000],
  [1200, 900, 810],
  [700, 400, 440],
  [100, 1600, 440],
  [NaN, 1600, 500],
  [-5, 1600, 500],
])('asked for %d px in a window of %i px, the pane takes %i px', (wanted, windowWidth, expected) => {
  expect(paneWidth(wanted, pane, windowWidth)).toBe(expected);
});
