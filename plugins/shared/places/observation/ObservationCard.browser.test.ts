import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { ObservationCard, type Observation } from './index';

test.each<[type: string, values: Partial<Observation>, shown: string]>([
  ['airq', { aqi: 0 }, '0'],
  ['airq', { aqi: null }, '----'],
  ['station', { temp: null }, '----'],
])('the card of a %s with %j shows %s', (type, values, shown) => {
  const data = { id: '1', type, lat: 50, lon: 14, diff: 5, ...values };
  const target = document.body.appendChild(document.createElement('div'));
  const props = { type, data, size: 'wide', resolveReverseName: false } as const;
  const card = mount(ObservationCard, { target, props });
  flushSync();
  onTestFinished(() => unmount(card).then(() => target.remove()));
  expect(target.querySelector('big')!.textContent).toBe(shown);
});
