/*
 * Pins the edges of the air quality bands, the text keys built from them, and the order and
 * rounding of the pollutant list.
 */
import { expect, test } from 'vitest';
import { aqiRangeTextKey, aqiRecommendationTextKey, listPollutants, pollutantInfoTextKey } from './index';

// A fraction stays in the band of the whole number below it: 150.5 still belongs to 101 to 150.
// NaN matches no band and falls back to the good one.
test.each([
  [-3, 'GOOD'],
  [50.5, 'GOOD'],
  [51, 'MODERATE'],
  [150.5, 'UNHEALTHY_SENSITIVE'],
  [300.5, 'VERY_UNHEALTHY'],
  [301, 'HAZARDOUS'],
  [Number.NaN, 'GOOD'],
])('an index of %d is %s', (value, band) => {
  expect(aqiRangeTextKey(value)).toBe(`AIRQ_RANGE_${band}`);
  expect(aqiRecommendationTextKey(value, 'pm25')).toBe(`AIRQ_REC_PM_${band}`);
});

test('pollutants have their own texts, the kinds of dust share theirs', () => {
  expect(aqiRecommendationTextKey(120, 'pm25')).toBe('AIRQ_REC_PM_UNHEALTHY_SENSITIVE');
  expect([pollutantInfoTextKey('no2'), pollutantInfoTextKey('nh3')]).toEqual(['AIRQ_INFO_NO2', undefined]);
});

// 61.7 is rounded to the number 62, while 3.14159 becomes the text 3.14.
test('the worst pollutant comes first, one without an index not at all', () => {
  const observation = { pm25: 3.14159, pm25_aqi: 20, o3: 61.7, o3_aqi: 45, no2: 5, no2_aqi: null };
  expect(listPollutants(observation)).toEqual([
    { name: 'O₃', value: 62, aqi: 45 },
    { name: 'PM2.5', value: '3.14', aqi: 20 },
  ]);
});
