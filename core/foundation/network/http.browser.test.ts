/*
 * Runs the request functions in a browser against a sandbox data node and checks what callers get:
 * addresses, kept answers, errors and aborts. The tests share one answer cache, one store and the
 * browser's list of loaded resources, so several add a query of their own to start from an address
 * that nothing has kept. Server trouble is arranged through `setFaults`; foreign pages and rubbish
 * come from a spied `fetch`. Whether an answer came from the cache is judged by counting the
 * addresses that the browser lists.
 */
import * as v from 'valibot';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { accountNow } from './accountClock';
import * as authParams from './authParams';
import { HttpError } from './errors';
import * as http from './http';
import { servers } from './servers';
import { fillAfter } from '../utils/opening';
import * as sessionTracking from '../user/sessionTracking';
import { store } from '../settings/store';
import { setFaults } from '../../../tests/support/sandboxUser';

const place = '/metadata/v1.0/forecast/ecmwf-hres/minifest.json';

/** Addresses that the page has asked for since the last call. */
function takeRequests(): URL[] {
  // Clearing the list makes each call count only from the one before it.
  const entries = performance.getEntriesByType('resource').map(({ name }) => new URL(name));
  performance.clearResourceTimings();
  return entries.filter(({ pathname }) => pathname.startsWith('/sandbox/data-node'));
}

beforeAll(() => {
  localStorage.clear();
  sessionTracking.init();
  authParams.init();
  // Ties the cache to `userToken`; without this the change of user below would be answered from
  // what is kept.
  http.init();
});

beforeEach(async () => {
  await setFaults();
  takeRequests();
});

describe('http', () => {
  test('tells the back end, and nobody else, who asks', () => {
    const query = (url: string) => Object.fromEntries(new URL(url).searchParams);
    const first = query(http.getURL('/a'));
    expect(first).toMatchObject({ pr: '1', sc: '1', token2: 'pending' });
    expect(Number(query(http.getURL(`${servers.account}/api/info`)).poc)).toBe(Number(first.poc) + 1);

    store.set('userToken', 'secret');
    expect(query(http.getURL('/a?b=1'))).toMatchObject({ b: '1', pr: '0', token2: 'secret' });
    // The first two merely begin like the data node's address and the third has it behind another
    // host, so a plain prefix check would give the token away.
    const outsiders = [
      `${servers.dataNode}.example.com/a`,
      `${servers.dataNode}-copy/a`,
      servers.dataNode.replace('://', '://me@example.com/'),
      `${servers.tiles}/a`,
      '/img/icons7/1.png',
      'v/51/lang/de.js',
    ];
    for (const url of outsiders) expect(http.getURL(url)).toBe(url);
    expect(authParams.addTileAuthParams(`${servers.weatherImages}.other.tld/a`)).not.toContain('secret');
    expect(authParams.addTileAuthParams(`${servers.weatherImages}/a`)).toMatch(/\?pr=0&sc=1&token2=secret/);
    store.remove('userToken');
  });

  test('the account’s clock is set only by answers that no browser may have kept', async () => {
    const readLeadMinutes = () => Math.round((Date.now() - accountNow()) / 60_000);
    onTestFinished(async () => {
      // The real clock has to be back first: the uncached answer that follows then sets the
      // learned time right for later tests.
      vi.useRealTimers();
      await http.get(place, { cache: 'no-store' });
    });
    // Only `Date` is faked, so timeouts go on while the device seems an hour ahead.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
    // `false` passes by the module's own cache, yet the browser may still answer from its own, so
    // nothing is learned and the lead stays 0.
    await http.get(place, { cache: false });
    expect(readLeadMinutes()).toBe(0);
    await http.get(place, { cache: 'no-store' });
    expect(readLeadMinutes()).toBe(60);
  });

  test('sends equal requests once and answers from its cache with separate data', async () => {
    const [one, two] = await Promise.all([http.get<object>(place), http.get<object>(place)]);
    expect(two).toEqual(one);
    const three = await http.get<object>(place);
    expect(three).toEqual(one);
    expect(three.data).not.toBe(one.data);
    expect(takeRequests()).toHaveLength(1);

    // Three requests: one passes by the cache, one has a key of its own as `binary`, and one finds
    // the cache emptied by the new token.
    await http.get(place, { cache: false });
    await http.get(place, { binary: true });
    store.set('userToken', 'another user');
    await http.get(place);
    expect(takeRequests()).toHaveLength(3);
  });

  test('what is known already lets a window move in first; what the server sends does not wait', async () => {
    await http.get(place);
    let move = () => {};
    fillAfter(new Promise<void>((moves) => (move = moves)));
    const came: string[] = [];
    const known = http.get(place).then(() => came.push('known'));
    // Nothing is kept for this address, so it skips the wait for the window; if it did wait,
    // `move` would never be reached.
    await http.get(`${place}?other`).then(() => came.push('new'));
    move();
    await known;
    expect(came).toEqual(['new', 'known']);
  });

  test('keeps no failure, and says what it was', async () => {
    const path = `${place}?x=1`;
    await setFaults({ fault: 500, times: 1 });
    const error = await http.get(path).catch((reason: unknown) => reason);
    expect(error).toBeInstanceOf(HttpError);
    expect(error).toMatchObject({ status: 500, message: `Request failed for URL ${path}` });
    expect((await http.get(path)).status).toBe(200);

    // The status line arrives before the body breaks off, so the error carries 200 and not 0.
    await setFaults({ fault: 'truncated', times: 1 });
    await expect(http.get(`${place}?x=2`)).rejects.toMatchObject({ status: 200 });
  });

  test('rubbish that one caller took unread is asked for again by the next who reads it', async () => {
    const path = `${place}?x=5`;
    const network = vi.spyOn(window, 'fetch').mockResolvedValueOnce(Response.json({}));
    onTestFinished(() => network.mockRestore());
    expect((await http.get(path)).data).toEqual({});
    const shape = v.object({ ref: v.string() });
    // The kept `{}` doesn't fit the shape, so the entry is dropped and the request repeated; the
    // mock was good for one call, and this one reaches the server.
    expect((await http.get(path, { shape })).data).toHaveProperty('ref');
  });

  test("a network's sign-in page is no data, and says that the servers are away", async () => {
    const { fetch } = window;
    // A body can be read only once, so each call needs a new response.
    const page = () =>
      new Response('<!doctype html><title>Sign in', { headers: { 'content-type': 'text/html' } });
    const network = vi.spyOn(window, 'fetch').mockImplementation(() => Promise.resolve(page()));
    onTestFinished(() => network.mockRestore());
    for (const request of [http.get(`${place}?x=4`), http.get(place, { cache: false }), http.post(place)])
      await expect(request).rejects.toMatchObject({ status: 200 });
    expect((await http.get('https://maker.example/plugin')).data).toContain('Sign in');
    // The connection is tested without the failed request waiting for it, hence the polling.
    await expect.poll(() => store.get('connection')).toBe(false);

    network.mockImplementation(fetch);
    await expect.poll(() => store.get('connection')).toBe(true);
    expect((await http.get(`${place}?x=4`)).data).toHaveProperty('ref');
  });

  test("one caller's abort does not stop the others", async () => {
    await setFaults({ fault: 'slow', delayMs: 100, times: 1 });
    const controller = new AbortController();
    const path = `${place}?x=3`;
    const aborted = http.get(path, { abortSignal: controller.signal });
    const other = http.get(path);
    // This ends the shared request; `other` sees an abort that was not its own and sends a new
    // one.
    controller.abort();
    await expect(aborted).rejects.toMatchObject({ status: 0 });
    const late = new AbortController();
    // Joins the request that `other` now owns, so the late abort rejects this caller alone.
    const joined = http.get(path, { abortSignal: late.signal });
    late.abort();
    expect((await other).status).toBe(200);
    await expect(joined).rejects.toMatchObject({ status: 0 });
  });

  test('escapes an address once', async () => {
    // The outcome doesn't matter, only the address: `%2F` must not become `%252F`, while the bare
    // space still turns into `%20`.
    await http.del(`/users/v1/data/notams/${encodeURIComponent('A1/24 é')}?q=a b`).catch(() => {});
    expect(takeRequests()[0]!.href).toContain('/notams/A1%2F24%20%C3%A9?q=a%20b&');
  });
});
