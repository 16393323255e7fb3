import { metrics } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { ObservationCard, type Observation } from './index';

function show(type: string, values: Partial<Observation>): HTMLElement {
  const data = { id: '1', type, lat: 50, lon: 14, diff: 5, ...values };
  const target = document.body.appendChild(document.createElement('div'));
  const props = { type, data, size: 'wide', resolveReverseName: false } as const;
  const card = mount(ObservationCard, { target, props });
  flushSync();
  onTestFinished(() => unmount(card).then(() => target.remove()));
  return target;
}

test.each<[type: string, values: Partial<Observation>, shown: string]>([
  ['airq', { aqi: 0 }, '0'],
  ['airq', { aqi: null }, '----'],
  ['station', { temp: null }, '----'],
])('the card of a %s with %j shows %s', (type, values, shown) => {
  expect(show(type, values).querySelector('big')!.textContent).toBe(shown);
});

test('a trace of rain, which is nothing in inches, has no label there', () => {
  const readLabels = () => show('station', { precip: 0.1 }).querySelector('.labels')!.textContent.trim();
  const inMillimetres = readLabels();
  metrics.rain.setMetric('in');
  onTestFinished(() => metrics.rain.setMetric('mm'));
  expect([inMillimetres, readLabels()]).toEqual(['0.1mm', '']);
});
