import { expect, test } from 'vitest';
import { avalancheRisksByPeriod } from './dangerScale';

const above = (mainValue: string, lowerBound?: string) => ({ mainValue, elevation: { lowerBound } });
const below = (mainValue: string, upperBound: string) => ({ mainValue, elevation: { upperBound } });
const during = (mainValue: string, validTimePeriod: string) => ({ mainValue, validTimePeriod });

test.each([
  ['none', [], [{ low: 0, high: 0 }]],
  ['no snow', [above('no_snow')], [{ low: 0, high: 0 }]],
  [
    'two bands',
    [above('considerable', '2000'), below('low', '2000')],
    [{ low: 1, high: 3, threshold: 2000 }],
  ],
  [
    'three bands',
    [above('low'), above('moderate', '2400'), above('considerable', '1800')],
    [{ low: 1, high: 3, threshold: 1800 }],
  ],
  [
    'the worst on top',
    [above('low'), above('moderate', '1800'), above('high', '2400')],
    [{ low: 2, high: 4, threshold: 2400 }],
  ],
  [
    'the tree line',
    [above('very_high', 'treeline'), below('moderate', 'treeline')],
    [{ low: 2, high: 5, threshold: 'treeline' }],
  ],
  [
    'two halves',
    [during('considerable', 'later'), during('moderate', 'earlier')],
    [
      { low: 2, high: 2 },
      { low: 3, high: 3 },
    ],
  ],
  ['one half', [during('low', 'all_day'), during('high', 'later')], [{ low: 4, high: 4 }]],
  [
    'less than those of the whole day',
    [during('considerable', 'all_day'), during('moderate', 'earlier'), during('high', 'later')],
    [
      { low: 3, high: 3 },
      { low: 4, high: 4 },
    ],
  ],
])('ratings: %s', (_name, dangerRatings, risks) => {
  expect(avalancheRisksByPeriod({ dangerRatings })).toEqual(risks);
});

test('a danger outside the scale is refused', () => {
  expect(() => avalancheRisksByPeriod({ dangerRatings: [above('huge')] })).toThrow(
    'Unknown CAAML danger rating value: huge',
  );
});
