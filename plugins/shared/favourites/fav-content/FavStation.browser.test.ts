import { http, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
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
