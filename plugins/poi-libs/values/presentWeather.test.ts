/*
 * Pins the kind and the amount for typical codes; where two kinds stand in one code, as in `RASN`,
 * the last counts.
 */
import { expect, test } from 'vitest';
import { estimateAmount, findPrecipitationKind } from './presentWeather';

test.each([
  ['-SHRA', 'RA', 0.5],
  ['+TSRA', 'RA', 2],
  ['SN', 'SN', 1],
  ['RASN', 'SN', 1],
  ['-DZ', 'DZ', 0.1],
  ['DZ', 'DZ', 0.2],
  ['BR', undefined, 0],
])('%s shows %s and counts as %d mm', (code, kind, mm) => {
  expect(findPrecipitationKind(code)).toBe(kind);
  expect(estimateAmount(code)).toBe(mm);
});
