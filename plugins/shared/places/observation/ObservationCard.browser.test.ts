import { http, metrics, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { loadNearestObservations, ObservationCard, type Observation } from './index';

function show(type: string, values: Partial<Observation>): HTMLElement {
  const data = { id: '1', type, lat: 50, lon: 14, ...values };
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

test('however late its card is made, an observation is as old as its server and the time since then say', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const station = { id: 'ad-LSZH', type: 'ad', diff: 12 };
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json([station]));
  onTestFinished(() => {
    server.mockRestore();
    vi.useRealTimers();
  });
  http.init();
  const load = () => loadNearestObservations('stations', { lat: 47, lon: 8 }, new AbortController().signal);
  await load();
  vi.setSystemTime(Date.now() + 4 * utils.tsMinute);
  const [observation] = await load();
  vi.setSystemTime(Date.now() + 3 * utils.tsMinute);
  expect(show('station', observation!).textContent).toContain('19m ago');
  expect(server).toHaveBeenCalledOnce();
});
