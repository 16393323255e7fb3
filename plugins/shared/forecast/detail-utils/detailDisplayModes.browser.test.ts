/*
 * Checks which display goes with which model, and which of them may show the longer range, by
 * calling the rules directly without mounting anything.
 */
import { expect, test } from 'vitest';
import {
  displaySupportsExtended,
  getDetailDisplayModes,
  productSupportsDisplay,
  type DetailDisplay,
} from './detailDisplayModes';

test.each([
  ['ecmwf', 'table wind meteogram airgram'],
  // It has no upper levels to draw.
  ['arome', 'table wind'],
  ['ecmwfWaves', 'waves'],
  ['camsEu', 'airq'],
  ['radar', ''],
] as const)('%s can show: %s', (product, displays) => {
  const all: DetailDisplay[] = ['table', 'wind', 'meteogram', 'airgram', 'waves', 'airq'];
  // The filter keeps the order of `all`, so the expected text has to name its displays in that
  // order; a model with none gives ''.
  expect(all.filter((display) => productSupportsDisplay(product as 'ecmwf', display)).join(' ')).toBe(
    displays,
  );
});

test('a display falls back to a model that can show it', () => {
  const broken = getDetailDisplayModes().filter(
    (mode) => !productSupportsDisplay(mode.fallbackProduct, mode.type),
  );
  // Comparing with an empty list makes a failure print the broken modes.
  expect(broken).toEqual([]);
});

test.each([
  ['table', 'mblue', true],
  ['waves', 'ecmwfWaves', true],
  ['airgram', 'ecmwf', true],
  ['airgram', 'mblue', false],
  ['wind', 'ecmwf', false],
  ['airq', 'cams', false],
] as const)('%s of %s may show the longer range: %s', (display, product, mayShow) => {
  expect(displaySupportsExtended(display, product)).toBe(mayShow);
});
