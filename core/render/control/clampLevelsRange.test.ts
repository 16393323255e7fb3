/*
 * Checks how one range narrows to the different levels of three layers.
 */
import { expect, test } from 'vitest';
import { clampLevelsRange } from './clampLevelsRange';

// The last range lies below both layers, so its two ends meet at their lowest level.
test.each([
  ['850h-150h', '850h-300h', '850h-150h'],
  ['950h-300h', '950h-300h', '850h-300h'],
  ['surface-100m', '950h-950h', '850h-850h'],
])('the range %s covers %s of icing and %s of turbulence', (range, icing, turbulence) => {
  expect(clampLevelsRange('flightDangersIcing', range)).toBe(icing);
  expect(clampLevelsRange('flightDangersTurbulence', range)).toBe(turbulence);
  expect(clampLevelsRange('capAlerts', range)).toBe('surface-surface');
});
