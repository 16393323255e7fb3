import { http, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import '../../../../core/framework/styles/index.css';
import FavStation from './FavStation.svelte';

test('on a card that stays open an observation grows older', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const observation = { id: 'ad-LSZH', type: 'ad', diff: 5 };
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(observation));
  http.init();
  const target = document.createElement('div');
  document.body.append(target);
  const card = mount(FavStation, { target, props: { favType: 'station', stationId: 'ad-LSZH' } });
  const readAge = () => target.querySelector('.status-line')?.textContent.trim();
  await vi.waitFor(() => expect(readAge()).toMatch(/ 5m ago$/));
  vi.setSystemTime(Date.now() + 2 * utils.tsHour);
  vi.advanceTimersByTime(5000);
  flushSync();
  expect(readAge()).toMatch(/ 2h 5m ago$/);
  void unmount(card);
  server.mockRestore();
  vi.useRealTimers();
});

test('a card that stays open shows the newest observation, asked for while it is seen; failures take nothing away', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  let answer = () => Response.json({ id: 'ad-LSZH', type: 'ad', diff: 5, rh: 61 });
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answer());
  http.init();
  const target = document.createElement('div');
  document.body.append(target);
  const reports: string[] = [];
  const onLoaded = (status: string) => reports.push(status);
  const card = mount(FavStation, { target, props: { favType: 'station', stationId: 'ad-LSZH', onLoaded } });
  onTestFinished(async () => {
    await unmount(card);
    store.set('visibility', true);
    server.mockRestore();
    vi.useRealTimers();
  });
  const read = () => target.querySelector('.value-box')?.textContent;
  await vi.waitFor(() => expect(read()).toContain('61'));

  const countAfter = async (minutes: number) => {
    server.mockClear();
    await vi.advanceTimersByTimeAsync(minutes * utils.tsMinute);
    return server.mock.calls.filter(([url]) => String(url).includes('/pois/')).length;
  };
  expect(await countAfter(9), 'requests for what is new').toBe(0);
  store.set('visibility', false);
  expect(await countAfter(15), 'requests behind the scenes').toBe(0);
  answer = () => new Response('', { status: 503 });
  store.set('visibility', true);
  expect(await countAfter(2), 'tries of a server that fails').toBeGreaterThan(1);
  expect(read()).toContain('61');
  expect(reports.at(-1), 'word of what has grown old').toBe('error');
  answer = () => Response.json({ id: 'ad-LSZH', type: 'ad', diff: 5, rh: 74 });
  expect(await countAfter(9)).toBe(1);
  await vi.waitFor(() => expect(read()).toContain('74'));
  await vi.waitFor(() => expect(reports.at(-1), 'word of what is new again').toBe('ok'));
});

test('six boxes of an air-quality station stand in two rows of three, however long the name of the first', async () => {
  const pollutants = ['pm25', 'pm10', 'o3', 'no2', 'so2'].flatMap((key) => [
    [key, 12],
    [`${key}_aqi`, 45],
  ]);
  const observation = { id: 'airq-7', diff: 5, aqi: 120, ...Object.fromEntries(pollutants) };
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(observation));
  http.init();
  const target = document.createElement('div');
  target.style.width = '326px';
  document.body.append(target);
  const card = mount(FavStation, { target, props: { favType: 'station', stationId: 'airq-airq-7' } });
  const readRows = () => [...target.querySelectorAll<HTMLElement>('.value-box')].map((box) => box.offsetTop);
  await vi.waitFor(() => expect(readRows()).toHaveLength(6));
  const [first, , , fourth] = readRows();
  expect(fourth).toBeGreaterThan(first!);
  expect(readRows()).toEqual([first, first, first, fourth, fourth, fourth]);
  void unmount(card);
  server.mockRestore();
});
