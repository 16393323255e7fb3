import { broadcast, type FullRenderingParams, type IsolineData, store } from '@kovraCore';
import { expect, test, vi } from 'vitest';
import { paramsChanged } from './index';
import { readLines } from './isolinesFile';

test('lines go when those of the next hours, which share a file, stay away', async () => {
  const shown: (IsolineData | null)[] = [];
  broadcast.on('globe-isolines', (data) => shown.push(data as IsolineData | null));
  store.set('mapLibrary', 'globe');
  const request = vi.fn((url: string) =>
    url.includes('/first/')
      ? Promise.resolve(Response.json({ isoline: [], low: {}, high: {} }))
      : new Promise<Response>(() => {}),
  );
  vi.stubGlobal('fetch', request);
  const showHour = (path: string) =>
    paramsChanged({
      ...{ isolinesType: 'pressure', product: 'gfs', directory: 'gfs', refTime: '2026031000', path },
    } as FullRenderingParams);

  showHour('first');
  await expect.poll(() => shown).toHaveLength(1);
  showHour('second');
  await expect.poll(() => request).toHaveBeenCalledTimes(2);
  showHour('second');
  await expect.poll(() => shown.at(-1)).toBeNull();
  vi.unstubAllGlobals();
});

test('a broken line of a file costs only itself', () => {
  const line = { bbox: [50, 10, 40, 0], points: [45, 5, 46, 6], value: 101_500 };
  const isoline = [
    null,
    { ...line, bbox: undefined },
    line,
    { ...line, points: 7 },
    { ...line, value: 'text' },
  ];
  expect(readLines({ isoline, low: null } as never)).toEqual({
    isoline: [line],
    low: { value: [], points: [] },
    high: { value: [], points: [] },
  });
  expect(readLines('text' as never)).toBeNull();
});
