import { expect, test } from 'vitest';
import { displayFamilyMatches, windComparisonModels } from './displayModels';

test.each([
  ['table', 'mblue', true],
  ['table', 'ecmwfWaves', false],
  ['airgram', 'camsEu', false],
  ['waves', 'iconEuWaves', true],
  ['waves', 'ecmwf', false],
  ['airq', 'cams', true],
  ['airq', 'gfsWaves', false],
] as const)('%s offers %s: %s', (display, product, isOffered) => {
  expect(displayFamilyMatches(display, product)).toBe(isOffered);
});

const pacific = { lat: -40, lon: -120 };
const alsace = { lat: 48.6, lon: 7.7 };
test.each([
  { place: 'where only global models reach', point: pacific, model: 'icon', list: 'icon mblue gfs ecmwf' },
  { place: 'for waves', point: pacific, model: 'ecmwfWaves', list: 'mblue gfs ecmwf icon' },
  {
    place: 'where finer ones reach',
    point: alsace,
    model: 'gfs',
    list: 'gfs mblue ecmwf iconD2 arome czeAladin ukv',
  },
] as const)('winds are compared $place with $model first', ({ point, model, list }) => {
  expect(windComparisonModels(point, model).join(' ')).toBe(list);
});
