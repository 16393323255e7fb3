/*
 * Sends single requests to the running server and checks the status or the headers it answers
 * with. Nearly all go through `ask`, which can set headers that `fetch` forbids, such as `host`,
 * and leaves redirects unfollowed. The cases cover foreign and malformed hosts, oversized bodies,
 * proxies, compression and caching.
 */
import { request } from 'node:http';
import { expect, inject, test } from 'vitest';

interface Wish {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

/** Unlike `fetch`, this sends any header. */
const ask = (path: string, { body, ...options }: Wish = {}) =>
  new Promise<{ status?: number; headers: Record<string, unknown> }>((done, fail) => {
    // The promise settles as soon as the head of the answer is there. The body is not needed, but
    // it must be drained with `resume`, or the response would never end. An error after that point
    // changes nothing, since the promise is settled.
    request(inject('appUrl') + path, options, (answer) => {
      answer.resume();
      done({ status: answer.statusCode, headers: answer.headers });
    })
      .on('error', fail)
      .end(body);
  });

/**
 * Spread into several rows below, which add only the method.
 */
const foreign = { headers: { origin: 'https://elsewhere.example' }, body: '{}' };

// A well-formed but foreign host gets 403, a malformed one 400. The range 5-1 ends before it
// starts, hence 416, while 1-5 is served as a part. The body "null" is valid JSON but no object.
// The last body is 99,999 letters plus two brackets and two quotes, 100,003 bytes in all.
test.each<[string, number, Wish]>([
  ['/', 403, { headers: { host: 'elsewhere.example' } }],
  ['/', 400, { headers: { host: `x'"<script>` } }],
  ['/sandbox/web-site/tutorials', 400, { headers: { 'x-forwarded-host': `x'"<script>` } }],
  ['/sandbox/control', 403, { ...foreign, method: 'POST' }],
  ['/sandbox/gallery/kovra-plugin-daylight', 403, { ...foreign, method: 'PUT' }],
  ['/sandbox/web-site/patch/v9/patch.js', 403, { ...foreign, method: 'PUT' }],
  ['/sandbox/control', 403, { headers: { 'x-forwarded-host': 'map.example' } }],
  // A proxy leaves out what its client has not told.
  ['/sandbox/control', 403, { headers: { 'x-forwarded-proto': 'https' } }],
  ['/img/favicon.ico', 416, { headers: { range: 'bytes=5-1' } }],
  ['/img/favicon.ico', 206, { headers: { range: 'bytes=1-5' } }],
  ['/sandbox/static-maps/imaker/map?c=1,5e13', 400, {}],
  [`/sandbox/web-site/50/14?name=${encodeURIComponent('Říčany')}`, 302, {}],
  ['/sandbox/account/api/register', 400, { method: 'POST', body: 'null' }],
  ['/sandbox/account/api/login', 413, { method: 'POST', body: '['.repeat(1_000_000) }],
  ['/sandbox/data-node/ruzevor/errors', 413, { method: 'POST', body: JSON.stringify(['x'.repeat(99_999)]) }],
])('%s is answered with %i', async (path, status, wish) => {
  expect((await ask(path, wish)).status).toBe(status);
});

test('behind proxies, the sample back end tells addresses that lead through them', async () => {
  // Each header lists two hops. The expected address uses the first of each, "map.example" and
  // "https", not the inner pair.
  const headers = { 'x-forwarded-host': 'map.example, inner.example', 'x-forwarded-proto': 'https, http' };
  const answer = await ask('/sandbox/web-site/tutorials', { headers });
  expect(answer.headers.location).toBe('https://map.example/sandbox/media/outside-page/tutorials');
});

test.each(['/', '/desktop.html'])('%s blocks what a released page blocks', async (path) => {
  expect((await ask(path)).headers['content-security-policy']).toContain("object-src 'none'");
});

test.each(['br', 'gzip'])('the page goes out compressed with %s', async (encoding) => {
  // Only one encoding is offered, so the answer can't pick another. Node neither adds this header
  // nor unpacks the body by itself.
  const { headers } = await ask('/', { headers: { 'accept-encoding': encoding } });
  expect(headers['content-encoding']).toBe(encoding);
});

test('browsers ask for nothing twice that can’t have changed', async () => {
  // Uses `fetch` because the text of the page is needed, which `ask` throws away. The path of the
  // core contains a changing part, so it is read from the page.
  const page = await (await fetch(inject('appUrl'))).text();
  const [core] = /\/v\/[^"]+\/core\.js/.exec(page)!;
  const lifetimes = ['/', core!, '/tiles/5/16/9.png', '/img/favicon.ico'].map(
    async (path) => (await ask(path)).headers['cache-control'],
  );
  // 31,536,000 seconds are 365 days and 86,400 are one day. The page itself must be checked again
  // on each visit, as it names the current core.
  const [forever, aDay] = ['public, max-age=31536000, immutable', 'public, max-age=86400'];
  expect(await Promise.all(lifetimes)).toEqual(['no-cache', forever, aDay, aDay]);
});
