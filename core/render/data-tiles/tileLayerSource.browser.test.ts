import { expect, test, vi } from 'vitest';
import { TesseraMap } from '@tessera';
import { SimpleTileSource } from './tileLayerSource';

test('a picture that no server answers is asked for twice', async () => {
  const map = new TesseraMap(document.createElement('div'), { center: [0, 0], zoom: 4, zoomControl: false });
  await map.waitReady();
  const source = new SimpleTileSource();
  source.init(map.engineMap);
  let requests = 0;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // The app is online: its test of the connection is answered.
    if (!String(address).includes('/5/1/1.png')) return new Response();
    requests += 1;
    throw new TypeError('Failed to fetch');
  });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const timer = setInterval(() => vi.advanceTimersByTime(500), 5);
  const { value } = await source.get('https://tiles.example/5/1/1.png');
  clearInterval(timer);
  vi.useRealTimers();
  expect(value.valid).toBe(false);
  expect(requests).toBe(2);
  source.dispose();
  map.remove();
});
