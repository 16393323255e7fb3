import { broadcast, type FullRenderingParams, type IsolineData, store } from '@kovraCore';
import { expect, test, vi } from 'vitest';
import { paramsChanged } from './index';

test('lines go when the file that several hours share can not be had', async () => {
  const shown: (IsolineData | null)[] = [];
  broadcast.on('globe-isolines', (data) => shown.push(data as IsolineData | null));
  store.set('mapLibrary', 'globe');
  let refuse = () => {};
  const request = vi.fn((url: string) =>
    url.includes('/first/')
      ? Promise.resolve(Response.json({ isoline: [], low: {}, high: {} }))
      : new Promise<Response>((_, reject) => (refuse = () => reject(new Error('Offline')))),
  );
  vi.stubGlobal('fetch', request);
  const showHour = (path: string) =>
    paramsChanged({
      ...{ isolinesType: 'pressure', product: 'gfs', directory: 'gfs', refTime: '2026031000', path },
    } as FullRenderingParams);

  showHour('first');
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  showHour('second');
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2));
  showHour('second');
  refuse();
  await vi.waitFor(() => expect(shown.at(-1)).toBeNull());
  vi.unstubAllGlobals();
});
