import { metrics } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { aqiRangeTextKey, aqiRecommendationTextKey, listPollutants } from '../aqi/index';
import { observationQuantities, ValueBox } from './index';

function show(value: number | null) {
  const target = document.body.appendChild(document.createElement('div'));
  const box = mount(ValueBox, { target, props: { config: observationQuantities.wind, value } });
  flushSync();
  onTestFinished(() => unmount(box).then(() => target.remove()));
  return { target, read: () => target.textContent.replace(/\s+/g, ' ').trim() };
}

test('a box shows every number, also 0, and follows the unit that any box switches', () => {
  metrics.wind.setMetric('kt');
  const [calm, fresh] = [show(0), show(10)];
  expect([calm, fresh, show(null), show(NaN)].map(({ read }) => read())).toEqual([
    'Wind: 0 kt',
    'Wind: 19 kt',
    '',
    '',
  ]);
  calm.target.querySelector('button')!.click();
  flushSync();
  expect(fresh.read()).toBe('Wind: 5 bft');
});

test.each([
  [50.5, 'GOOD'],
  [-3, 'GOOD'],
  [NaN, 'GOOD'],
  [51, 'MODERATE'],
  [150.5, 'UNHEALTHY_SENSITIVE'],
  [300.5, 'VERY_UNHEALTHY'],
  [301, 'HAZARDOUS'],
])('an index of %d is %s', (value, band) => {
  expect(aqiRangeTextKey(value)).toBe(`AIRQ_RANGE_${band}`);
  expect(aqiRecommendationTextKey(value, 'pm25')).toBe(`AIRQ_REC_PM_${band}`);
});

test('pollutants with an index are listed, the worst first', () => {
  const observation = { pm25: 3.14159, pm25_aqi: 20, o3: 61.7, o3_aqi: 45, no2: 5, no2_aqi: null };
  expect(listPollutants(observation)).toEqual([
    { name: 'O₃', value: 62, aqi: 45 },
    { name: 'PM2.5', value: '3.14', aqi: 20 },
  ]);
});
