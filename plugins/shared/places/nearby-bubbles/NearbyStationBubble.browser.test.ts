/*
 * Mounts the station bubble against a faked server and clock to check what it shows while answers
 * fail, grow old and come back. Each test swaps the server's answer, moves the clock on and reads
 * the page.
 */
import { http, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { NearbyStationBubble } from './index';

test('a bubble that stays open shows the present temperature, for a while the one before, and none that is old', async () => {
  // `setTimeout` stays real, so timeouts do not fire when the test jumps the clock.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  // Called anew for each request, since a response body can be read only once; assigning another
  // function changes what the server says from then on.
  let answer = () => Response.json([{ id: 'a', temp: 7 }]);
  const server = vi.spyOn(window, 'fetch').mockImplementation(async () => answer());
  http.init();
  const place = { lat: 46.5, lon: 8, syncCounter: 1 };
  const target = document.body.appendChild(document.createElement('div'));
  const bubble = mount(NearbyStationBubble, { target, props: { nearbyParams: place, syncCounter: 1 } });
  onTestFinished(async () => {
    await unmount(bubble);
    server.mockRestore();
    vi.useRealTimers();
  });
  const shown = new Set<string | undefined>();
  const read = () => target.querySelector('.temp')?.textContent;
  await vi.waitFor(() => expect(read()).toBe('7°'));
  // Records each text that appears after the first 7°, so that even a short gap between two
  // temperatures would be noticed.
  new MutationObserver(() => shown.add(read())).observe(target, {
    subtree: true,
    childList: true,
    characterData: true,
  });

  answer = () => new Response('', { status: 503 });
  // The reload fails here, and the old reading has to stay.
  await vi.advanceTimersByTimeAsync(15 * utils.tsMinute);
  expect(read()).toBe('7°');
  answer = () => Response.json([{ id: 'a', temp: 12 }]);
  await vi.advanceTimersByTimeAsync(utils.tsMinute);
  await vi.waitFor(() => expect(read()).toBe('12°'));
  // Had the temperature vanished for a moment, `undefined` would be in the set too.
  expect([...shown]).toEqual(['12°']);

  answer = () => new Response('', { status: 503 });
  // After an hour of failures the 12° is too old to pass for the present, so the element must go.
  await vi.advanceTimersByTimeAsync(utils.tsHour);
  await vi.waitFor(() => expect(read()).toBeUndefined());
  answer = () => Response.json([{ id: 'a', temp: 13 }]);
  await vi.advanceTimersByTimeAsync(utils.tsMinute);
  await vi.waitFor(() => expect(read()).toBe('13°'));
});

test('the stations stay up to date while the sensors can not be had', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  let temp = 7;
  let hasSensors = true;
  const server = vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    // The path tells the two requests apart, so that one can fail while the other goes on.
    if (!String(url).includes('/airq/')) return Response.json([{ id: 'a', temp }]);
    return hasSensors ? Response.json([{ id: 'b', aqi: 40 }]) : new Response('', { status: 503 });
  });
  http.init();
  const target = document.body.appendChild(document.createElement('div'));
  const nearbyParams = { lat: 46.6, lon: 8, syncCounter: 1 };
  const displayTypes = ['station', 'airq'] as const;
  const props = { nearbyParams, syncCounter: 1, displayTypes };
  const bubble = mount(NearbyStationBubble, { target, props });
  onTestFinished(async () => {
    await unmount(bubble);
    server.mockRestore();
    vi.useRealTimers();
  });
  // They take turns.
  await vi.waitFor(async () => {
    // Each try moves the clock by 3000 ms, as long as `rotate` shows one item, until the sensor
    // has its turn.
    await vi.advanceTimersByTimeAsync(3000);
    expect(target.textContent).toContain('40');
  });
  // The station changes just as the sensors fail: 8° can only show if the failure does not hold up
  // the stations.
  temp = 8;
  hasSensors = false;
  await vi.advanceTimersByTimeAsync(utils.tsHour);
  await vi.waitFor(() => expect(target.querySelector('.temp')?.textContent).toBe('8°'));
});
