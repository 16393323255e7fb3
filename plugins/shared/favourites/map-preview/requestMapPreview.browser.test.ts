/*
 * Checks in a real browser how requests share one hidden map, how a stuck map is replaced, and
 * where a route is drawn. The default `setup` records its map in `maps`, so the length counts
 * pictures that were begun and the distinct entries count maps, while `countMaps` sees the engine
 * canvases still in the page. Time limits run on faked timers, but frames and promises stay real.
 */
import type { TesseraMap } from '@tessera';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { requestMapPreview, requestRoutePreview, type MapPreviewRequest } from './index';

const maps: TesseraMap[] = [];
const countMaps = () => document.querySelectorAll('.maplibregl-canvas').length;

const request = (fields?: Partial<MapPreviewRequest>) =>
  requestMapPreview({
    width: 60,
    height: 40,
    setup: (map) => void maps.push(map.setView([47, 8], 5)),
    ...fields,
  });

// The limits pass only when a test says so, however slowly the machine draws.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));

afterEach(async () => {
  // Lets the idle map's 5000 ms run out, so that no test inherits a map from the one before.
  await vi.advanceTimersByTimeAsync(5000);
  expect(countMaps()).toBe(0);
  maps.length = 0;
  vi.useRealTimers();
});

test('requests take turns on one map, which goes when it has not been needed for a while', async () => {
  const second = new AbortController();
  const done: string[] = [];
  const requests = [request(), request({ signal: second.signal }), request({ width: 80 })];
  second.abort();
  await Promise.all(
    requests.map((picture) =>
      picture.then(
        async (element) =>
          done.push(
            String(
              (await createImageBitmap(await (await fetch(element.querySelector('img')!.src)).blob())).width /
                devicePixelRatio,
            ),
          ),
        (error: Error) => done.push(error.name),
      ),
    ),
  );
  expect(done.toSorted()).toEqual(['60', '80', 'PreviewAbortError']);
  // Two entries, not three: the aborted request never got to its `setup`.
  expect([maps.length, new Set(maps).size, countMaps()]).toEqual([2, 1, 1]);

  await vi.advanceTimersByTimeAsync(5000);
  await request();
  expect(new Set(maps).size).toBe(2);
});

test('a map that does not load in time is discarded, and the next request gets a new one', async () => {
  const stuck = request().catch((error: Error) => error.message);
  const next = request();
  // The engine loads with a frame, and none comes between these steps.
  while (!countMaps()) await Promise.resolve();
  // The limit starts in the same step that adds the canvas, so it is already running here. `stuck`
  // never reaches `setup`, hence the single entry in `maps` below.
  vi.advanceTimersByTime(5000);
  expect(await stuck).toBe('map preview timed out after 5000ms');
  await next;
  expect([maps.length, countMaps()]).toEqual([1, 1]);
});

test('a route is a red line within its picture, and is gone from the next one', async () => {
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'position: fixed; top: 0; left: 0; width: 150px; height: 84px';
  box.append(
    await requestRoutePreview(
      [
        [47.5, 8.5],
        [46.2, 7.3],
      ],
      150,
      84,
    ),
  );
  const line = box.querySelector('path')!;
  const { top, bottom, left, right } = line.getBoundingClientRect();
  expect(line.getAttribute('stroke')).toBe('red');
  // Padding of 10 in a height of 84 puts the ends at 10 and 74; rounding to fives makes that 75
  // and forgives small shifts.
  expect([top, bottom, (left + right) / 2].map((px) => Math.round(px / 5) * 5)).toEqual([10, 75, 75]);
  expect((await request()).querySelector('path')).toBeNull();
  box.remove();
});
