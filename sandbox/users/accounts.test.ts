/*
 * Tests the account side of the sandbox over real HTTP. One server with one sandbox serves the
 * whole run, so what a test stores is still there for the next. Each test therefore registers
 * names of its own. `register` gives the token for queries and the hash for headers, and `send`
 * carries out most of the requests.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSandbox, serverOptions } from '../server/createSandbox';

let server: Server;
let address: string;

beforeAll(async () => {
  const { handle } = createSandbox();
  server = createServer(serverOptions, (request, response) =>
    handle(request, response, () => response.end()),
  );
  // Port 0 lets the system choose a free one, which is known only once the server listens; the
  // address is therefore read after this line.
  await new Promise<void>((done) => server.listen(0, done));
  address = `http://localhost:${(server.address() as AddressInfo).port}/sandbox`;
});
afterAll(() => {
  // `fetch` keeps connections open for reuse, and closing the server waits for connections still
  // in use, so they are cut first.
  server.closeAllConnections();
  server.close();
});

interface SignIn {
  userInfo: { token: string; auth: boolean; userInfo: Record<string, unknown> };
  authHash: string;
}

/**
 * Answers with parsed data only if the response says that it is JSON, otherwise with the text. A
 * 204 therefore has '' as its data, which `read` in the settings test relies on.
 */
async function send(method: string, path: string, body?: unknown, accept = 'application/json') {
  const response = await fetch(`${address}${path}`, {
    method,
    headers: { accept },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  const text = await response.text();
  const isJson = response.headers.get('content-type')?.includes('json');
  return { status: response.status, data: isJson ? JSON.parse(text) : text };
}

async function register(username: string): Promise<SignIn> {
  // The sign-in test repeats this pattern by hand as "ada-Secret1", so the two must change
  // together.
  const password = `${username}-Secret1`;
  const { data } = await send('POST', '/account/api/register', {
    email: `${username}@example.org`,
    username,
    password,
    passwordConfirm: password,
  });
  return data;
}

test('an account can be made, left and entered again, and a session is known by its hash only', async () => {
  const { userInfo, authHash } = await register('ada');
  expect(userInfo.auth).toBe(true);
  // Equal dates mark an account that has not been entered again since it was made.
  expect(userInfo.userInfo.joindate).toBe(userInfo.userInfo.logindate);

  // The hash travels inside the Accept header, after "token/", and not in the query as `token2`
  // does.
  const info = await send('GET', '/account/api/info?country=us', undefined, `text/plain token/${authHash}`);
  expect(info.data).toMatchObject({
    auth: true,
    userInfo: { username: 'ada', requiresCookieConsent: false },
  });
  const stranger = await send('GET', '/account/api/info?country=de', undefined, 'text/plain token/guessed');
  expect(stranger.data).toEqual({ auth: false, userInfo: { requiresCookieConsent: true } });

  await send('GET', `/account/api/logout?token2=${userInfo.token}`);
  expect((await send('GET', `/data-node/users/v1/data/favs?token2=${userInfo.token}`)).status).toBe(401);

  const wrong = await send('POST', '/account/api/login', { email: 'ada@example.org', password: 'guess' });
  expect(wrong).toMatchObject({ status: 401, data: { message: expect.stringContaining('password') } });
  // The capital letter is deliberate: addresses are compared without regard to case.
  const right = await send('POST', '/account/api/login', {
    email: 'Ada@example.org',
    password: 'ada-Secret1',
  });
  // Holds even if both happen in the same millisecond, because `reopen` puts the sign-in at least
  // 1 ms after the joining.
  expect(right.data.userInfo.userInfo.logindate).not.toBe(right.data.userInfo.userInfo.joindate);
});

test('collections keep what their owner writes, tell what changed, and show it to nobody else', async () => {
  const [owner, other] = [await register('bea'), await register('cyd')];
  // The query is already begun here, so further parameters are added with "&".
  const path = (rest = '', who = owner) =>
    `/data-node/users/v1/data/favs${rest}?token2=${who.userInfo.token}`;

  expect((await send('GET', `${path()}&storeTs=0`)).status).toBe(204);
  const made = await send('POST', path(), { title: 'Home' });
  expect(made.data.value).toEqual({ id: made.data.id, title: 'Home' });
  // The id contains a slash, which must stay encoded in the path to count as part of one segment.
  await send('PUT', path('/a%2Fb'), { id: 'a/b', title: 'Work' });

  const { data } = await send('GET', path());
  expect(data.map((item: { id: string }) => item.id)).toEqual([made.data.id, 'a/b']);
  const newest = Math.max(...data.map((item: { updated: number }) => item.updated));
  // Asking with the time of the newest item means that nothing is new, hence 204 without a body.
  expect((await send('GET', `${path()}&storeTs=${newest}`)).status).toBe(204);

  expect((await send('DELETE', path('/a%2Fb'))).status).toBe(204);
  expect((await send('DELETE', path('/a%2Fb'))).status).toBe(404);
  // The same time as before now gets an answer, although the remaining item is unchanged: the
  // removal has moved the collection's own time on.
  expect((await send('GET', `${path()}&storeTs=${newest}`)).data).toHaveLength(1);
  // The other account asks for the same collection and finds its own, which is empty.
  expect((await send('GET', path('', other))).status).toBe(204);
  expect((await send('GET', '/data-node/users/v1/data/favs?token2=pending')).status).toBe(401);
});

test('for each setting the newer change wins', async () => {
  const { userInfo } = await register('dan');
  const path = `/data-node/users/settings?token2=${userInfo.token}`;
  const write = (value: string, time: number) =>
    send('POST', path, {
      version: 4,
      data: { settings_overlay: value, settings_overlay_ts: time },
      storeTs: time,
    });
  const read = async (storeTs: number) =>
    (await send('GET', `${path}&storeTs=${storeTs}`)).data as { data: unknown; storeTs: number } | '';
  await write('rain', 200);
  const first = await read(0);
  // Arrives later but carries the older time, 100 against 200, so the value must stay "rain".
  await write('wind', 100);
  const second = await read(first ? first.storeTs : NaN);
  // Also proves that the losing write moved `storeTs` on: otherwise the second read would be empty
  // and the comparison would fail. That way a client with an outdated value gets the winning one
  // back.
  expect(second && second.data).toEqual({ settings_overlay: 'rain', settings_overlay_ts: 200 });
  expect(await read(second ? second.storeTs : NaN)).toBeFalsy();
});

test('page hits and error reports can be read back', async () => {
  // Calls `fetch` directly because the address is all that matters here: the code 7 is in the path
  // and `dp` in the query.
  await fetch(`${address}/data-node/ruzevor/ga/7?dp=plugin/menu&fv=true`, { method: 'HEAD' });
  await send('POST', '/data-node/ruzevor/errors', { msg: 'It broke' });
  // Arrays have to match in length, so no other test here may report a hit; extra fields within
  // the entry are allowed.
  expect((await send('GET', '/data-node/ruzevor/ga')).data).toMatchObject([{ code: '7', dp: 'plugin/menu' }]);
  expect((await send('GET', '/data-node/ruzevor/errors')).data).toEqual([{ msg: 'It broke' }]);
});

test("a provider's result makes an account once, and opens none that has a password", async () => {
  const signIn = (email: string) =>
    send('POST', '/account/auth/google/app', { user: { result: { profile: { email } } } });
  // The calls are awaited one after the other, so the second meets the account that the first has
  // made.
  const [first, second] = [await signIn('eve@example.org'), await signIn('eve@example.org')];
  expect(second.data.userInfo.userInfo.id).toBe(first.data.userInfo.userInfo.id);
  await register('fay');
  // The address belongs to an account with a password, so the provider's word must not open it.
  expect((await signIn('fay@example.org')).status).toBe(403);
});

test('the profile shows a name as text, and to its owner only', async () => {
  const { authHash } = await register('<i>gus');
  expect((await send('GET', `/account/profile?authHash=${authHash}`)).data).not.toContain('<i>');
  expect((await send('GET', '/account/profile?authHash=guessed')).status).toBe(401);
});
