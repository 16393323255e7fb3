/*
 * Calls protocol handlers straight from the engine's table, as the engine would, and checks how
 * they share, cache, abort and replace tiles. The requests go to the configured tile server. Cache
 * and flights outlive a single test, so the first two tests use tile columns of their own, which
 * keeps the request count of column 16 meaningful.
 */
import { config } from '@tessera';
import { expect, test } from 'vitest';
import { servers } from '../../foundation/network/servers';
import { registerCustomTileProtocol } from './customProtocol';

const tileOf = (x: number) => `${servers.tiles}/tiles/v11.2/darkmap/5/${x}/10.png`;
const countRequests = (x: number) => performance.getEntriesByName(tileOf(x)).length;

function load(url: string, controller = new AbortController()): Promise<{ data: unknown }> {
  const [protocol] = url.split(':');
  return config.REGISTERED_PROTOCOLS[protocol!]!({ url }, controller) as Promise<{ data: unknown }>;
}

registerCustomTileProtocol('plain', (url) => ({ modifiedUrl: url.replace(/^plain:/, '') }));

test('requests for one tile share a fetch, and later ones the tile', async () => {
  const [first, second] = await Promise.all([load(`plain:${tileOf(16)}`), load(`plain:${tileOf(16)}`)]);
  expect(first.data).toBeInstanceOf(ArrayBuffer);
  expect(second.data).toBe(first.data);
  expect((await load(`plain:${tileOf(16)}`)).data).toBe(first.data);
  expect(countRequests(16)).toBe(1);
});

test('a request that ends early harms neither those that wait with it nor later ones', async () => {
  const impatient = new AbortController();
  const [left, patient] = [load(`plain:${tileOf(17)}`, impatient), load(`plain:${tileOf(17)}`)];
  // Both loads have joined the flight by now, as the handler runs without a pause up to its wait.
  // The count drops from 2 to 1, so the fetch goes on.
  impatient.abort();
  await expect(left).rejects.toThrow('no longer wanted');
  expect((await patient).data).toBeInstanceOf(ArrayBuffer);

  const alone = new AbortController();
  const given = load(`plain:${tileOf(18)}`, alone);
  // Here the count drops from 1 to 0 and the fetch is aborted; the next load has to start a new
  // one.
  alone.abort();
  await expect(given).rejects.toThrow('no longer wanted');
  expect((await load(`plain:${tileOf(18)}`)).data).toBeInstanceOf(ArrayBuffer);
});

test('tiles are transformed, and a fallback stands in for those that can not be had', async () => {
  const rewrite = (url: string) => ({ modifiedUrl: url.replace(/^sized:/, ''), factor: 2 });
  registerCustomTileProtocol('sized', rewrite, (body, { factor }) => body.size * (factor as number), -1);
  const { data } = await load(`plain:${tileOf(16)}`);
  // The key includes the protocol, so the tile cached under "plain" isn't reused untransformed.
  expect(await load(`sized:${tileOf(16)}`)).toEqual({ data: 2 * (data as ArrayBuffer).byteLength });
  expect(await load(`sized:${servers.tiles}/nowhere`)).toEqual({ data: -1 });
  // Nothing is left after the scheme, so the fallback comes without a fetch.
  expect(await load('sized:')).toEqual({ data: -1 });
  await expect(load(`plain:${servers.tiles}/nowhere`)).rejects.toThrow('Failed to load tile image for url');
});
