/*
 * Checks that `SimpleTileSource` keeps asking for a picture through failures of network, server
 * and decoding, and gives up on a 404. A mocked `fetch` hands out the prepared answers one by one.
 */
import { expect, test, vi } from 'vitest';
import { TesseraMap } from '@tessera';
import { SimpleTileSource } from './tileLayerSource';

const fail = () => Promise.reject(new TypeError('Failed to fetch'));
const answer = (status: number) => () => Promise.resolve(new Response(null, { status }));
const cutOff = () => Promise.resolve(new Response('half a pic'));
async function givePicture(): Promise<Response> {
  const canvas = new OffscreenCanvas(1, 1);
  canvas.getContext('2d');
  return new Response(await canvas.convertToBlob());
}

test.each([
  ['is there', [fail, fail, answer(500), answer(429), cutOff, givePicture], true],
  ['does not exist', [answer(503), answer(404)], false],
])('a picture is asked for until the server says that it %s', async (_, answers, isThere) => {
  const map = new TesseraMap(document.createElement('div'), { center: [0, 0], zoom: 4, zoomControl: false });
  await map.waitReady();
  const source = new SimpleTileSource();
  source.init(map.engineMap);
  const remaining = [...answers];
  vi.spyOn(globalThis, 'fetch').mockImplementation((address) =>
    // The app is online: its test of the connection is answered.
    String(address).includes('/5/1/1.png') ? remaining.shift()!() : Promise.resolve(new Response()),
  );
  // Only `setTimeout` is faked: the real interval below moves it on by 500 ms every 5 ms, so the
  // pauses between the attempts pass quickly.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const timer = setInterval(() => vi.advanceTimersByTime(500), 5);
  const { value } = await source.get('https://tiles.example/5/1/1.png');
  clearInterval(timer);
  vi.useRealTimers();
  expect(value.valid).toBe(isThere);
  // Nothing left over means that the source did not give up before the last answer.
  expect(remaining).toEqual([]);
  source.dispose();
  map.remove();
});
