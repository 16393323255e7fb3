/*
 * Puts the app in a real browser through lost, refused and silent connections, and checks that it
 * notices and catches up. Some tests cut the whole context off, others let route handlers abort,
 * refuse or ignore single requests. A handler has to stand before the requests it should catch are
 * sent, and a wait for an answer has to begin before the handler is removed. loseFirst holds the
 * shared recipe: it fails the first request for an address, lets the later ones through and tells
 * when all have come.
 */
import type { Page, Route } from 'playwright';
import { expect, test } from 'vitest';
import { openApp } from './support/openApp';
import { openCore } from './support/openCore';

test('the app notices that the servers are away and back, and loses nothing meanwhile', async () => {
  const { page, close } = await openCore();
  const context = page.context();
  // Online needs both signs, the value in the store and a body without the offline class. While
  // one of them lags behind, the poll for true goes on.
  const isOnline = () =>
    page.evaluate(() => {
      const isMarked = document.body.classList.contains('connection-is-offline');
      return core.store.get('connection') && !isMarked;
    });
  const username = `user${crypto.randomUUID()}`;
  // The name goes in as an argument because the function runs in the browser and can't see this
  // test's variables. Its random part keeps repeated runs from registering the same user twice.
  await page.evaluate(async (username) => {
    const data = {
      username,
      email: `${username}@example.com`,
      password: 'Password1',
      passwordConfirm: 'Password1',
    };
    const answer = await core.http.post(`${core.servers.account}/api/register`, { data });
    await core.user.handleLoginResponse(answer as never, 'email');
  }, username);

  await context.setOffline(true);
  const offline = await page.evaluate(async () => {
    // Turns success and failure alike into a plain value, so that one failed request doesn't
    // reject the Promise.all below and hide the others.
    const status = (request: Promise<unknown>) =>
      request.then(
        () => 'answered',
        (error: unknown) => core.errors.getHttpErrStatus(error),
      );
    const path = '/services/umisteni?again';
    // Both requests for the same path are under way together, and each must fail for itself. The
    // path is asked for once more at the end, where 200 shows that the failure wasn't kept.
    const both = [status(core.http.get(path)), status(core.http.get(path))];
    // Changed while offline; the server must tell this value once the connection is back.
    core.store.set('pickerMobileTimeout', '12');
    const add = core.userFavs.add({ type: 'fav', title: 'Home', lat: 1, lon: 2 });
    const texts = core.trans.loadLangFile('favs').catch(() => 'no texts');
    return [...(await Promise.all(both)), await status(add), await texts];
  });
  expect(offline).toEqual([0, 0, 0, 'no texts']);
  await expect.poll(isOnline).toBe(false);

  await context.setOffline(false);
  await expect.poll(isOnline).toBe(true);
  const readSetting = () =>
    page.evaluate(async () => {
      const { data } = await core.http.get<{ data?: Record<string, unknown> }>('/users/settings?storeTs=0', {
        cache: false,
      });
      return data.data?.settings_pickerMobileTimeout;
    });
  await expect.poll(readSetting).toBe('12');
  expect(await page.evaluate(async () => (await core.http.get('/services/umisteni?again')).status)).toBe(200);
  // The same texts failed to load a moment ago, so this also proves that a failed load can be
  // repeated.
  const text = page.evaluate(async () => {
    await core.trans.loadLangFile('favs');
    return core.trans.t.FAVS_RENAME;
  });
  expect(await text).toBe('Rename');
  await close();
});

test('a map that was opened or moved while the servers were away fills when they are back', async () => {
  const servers = '**/sandbox/**';
  const cutOff = (page: Page) => page.route(servers, (route) => route.abort());
  const { page, close } = await openApp('/#?temp,50.000,14.000,5,p:precip', 'phone', cutOff);
  // On an early page the store may not exist yet. Undefined equals neither true nor false, so the
  // wait goes on instead of ending too soon.
  const waitForConnection = (wanted: boolean) =>
    page.waitForFunction(
      (wanted) => (K.store as typeof import('@kovraCore').store | undefined)?.get('connection') === wanted,
      wanted,
    );
  const weather = () =>
    page.waitForResponse((response) => response.ok() && response.url().includes('/weather-images/'));

  await waitForConnection(false);
  // The wait for a picture starts before the route is removed, or a fast answer could slip by
  // unheard.
  await Promise.all([weather(), page.unroute(servers)]);
  await page.getByText('Prague').waitFor();
  await page.waitForSelector('.pois-precip .poi-point');
  await waitForConnection(true);

  await cutOff(page);
  await page.evaluate(() => {
    const { map } = K as unknown as typeof import('@kovraCore');
    map.map.setView([-25, 133], 5, { animate: false });
  });
  await waitForConnection(false);
  // The points of the old place must be gone first. Otherwise the wait for a point further down
  // would be met by one that was there all the time.
  await expect.poll(() => page.locator('.pois-precip .poi-point').count()).toBe(0);
  await Promise.all([weather(), page.unroute(servers)]);
  await page.getByText('Darwin').waitFor();
  await page.waitForSelector('.pois-precip .poi-point');
  await close();
});

const mapRequests = /\/(?:weather-images\/.*\.(?:jpg|png|webp)|labels|citytile)/;
const signInPage = { contentType: 'text/html', body: '<html></html>' };

/** Each address is answered only when it is asked for again; waits until all are. */
async function loseFirst(page: Page, requests: RegExp, lose: (route: Route) => Promise<void>) {
  const lost = new Set<string>();
  const answered = new Set<string>();
  await page.route(requests, async (route) => {
    // Some requests are counted in their query.
    const url = route.request().url().split('?')[0]!;
    // Without its query an address counts once: after a request for /labels?a=1 was lost, one for
    // /labels?a=2 passes as its repetition.
    if (!lost.has(url)) {
      lost.add(url);
      return lose(route);
    }
    await route.fallback();
    answered.add(url);
  });
  // An address is lost before it can be answered, so equal sizes mean that the same addresses are
  // in both sets. With three lost and two answered the wait goes on. The check for more than zero
  // keeps it from ending before the first request.
  return () =>
    expect.poll(() => lost.size > 0 && answered.size === lost.size, { timeout: 60_000 }).toBe(true);
}

// The first entry of a row only completes the title. In the last row the answer has status 200 and
// a page of HTML in place of a tile, so the status alone doesn't give the failure away.
test.each([
  ['lost when the network changes', mapRequests, (route: Route) => route.abort('connectionreset')],
  ['refused by a busy server', mapRequests, (route: Route) => route.fulfill({ status: 503 })],
  ["answered with a network's own page", /\/citytile/, (route: Route) => route.fulfill(signInPage)],
])('a map whose requests are %s has no holes', async (_, requests, lose) => {
  // The routes must be set while the app is being opened, and the page is first at hand in the
  // callback. This variable carries the waiting function out of it.
  let waitForAnswers = () => Promise.resolve();
  const { page, close } = await openApp('/#?temp,50.000,14.000,5', 'phone', async (page) => {
    waitForAnswers = await loseFirst(page, requests, lose);
  });
  await page.locator('[data-label="Prague"][data-temp]').waitFor();
  await waitForAnswers();
  await close();
});

test('what lies over the weather comes by itself after a moment in which its servers were busy', async () => {
  const { page, close } = await openApp('/#?temp,50.000,14.000,7');
  await page.waitForFunction(() => /\boverlay-\w/.test(document.body.className));
  const showAfterRefusal = async (
    key: 'isolinesOn' | 'pois' | 'displayAirspaces',
    value: unknown,
    requests: RegExp,
  ) => {
    // The route comes before the change in the store, since that change sets off the requests
    // which are to be refused.
    const waitForAnswers = await loseFirst(page, requests, (route) => route.fulfill({ status: 503 }));
    await page.evaluate(([key, value]) => (K as unknown as typeof core).store.set(key, value as never), [
      key,
      value,
    ] as const);
    await waitForAnswers();
  };
  // Begins with the airspaces off, so that turning them on further down is a real change.
  await page.evaluate(() => (K as unknown as typeof core).store.set('displayAirspaces', false));
  await showAfterRefusal('isolinesOn', true, /wm_isolines/);
  await showAfterRefusal('pois', 'metars', /metars\/tiles/);
  await showAfterRefusal('displayAirspaces', true, /airspaces\/tiles/);
  await showAfterRefusal('pois', 'firespots', /wm_vector/);
  // After each move the pictures of webcams are renewed.
  await page.evaluate(
    () => void setInterval(() => (K as unknown as typeof core).map.map.fire('moveend'), 500),
  );
  // The returned waiting function isn't needed here: the pictures themselves show whether a second
  // request has succeeded.
  await loseFirst(page, /image-url/, (route) => route.fulfill({ status: 503 }));
  await page.evaluate(() => (K as unknown as typeof core).store.set('pois', 'cams'));
  const havePictures = () =>
    page.evaluate(() => {
      // An image that failed or hasn't loaded has a natural width of 0. The length is checked too,
      // because every() is true for an empty list.
      const pictures = document.querySelectorAll<HTMLImageElement>('.webcams-thumbnail:not(.covered) img');
      return pictures.length > 0 && [...pictures].every(({ naturalWidth }) => naturalWidth > 0);
    });
  await expect.poll(havePictures).toBe(true);
  await close();
});

test('one lost question for the connection does not mean that the app is offline', async () => {
  const { page, close } = await openCore();
  let questions = 0;
  // The counter is 0 at the first question, which is cut off, and above 0 from then on, so the
  // repetition reaches the server.
  await page.route(/favicon\.ico/, (route) =>
    questions++ ? route.continue() : route.abort('connectionreset'),
  );
  const heard = await page.evaluate(async () => {
    const values: boolean[] = [];
    core.store.on('connection', (isOnline) => values.push(isOnline));
    await core.connection.testNetworkConnection();
    return values;
  });
  // Nothing was heard of a change, and exactly two questions were sent: the lost one and its
  // repetition.
  expect([heard, questions]).toEqual([[], 2]);
  await close();
});

// A 404 still proves that a server is there to answer, while 503 counts as away.
test.each([
  [404, true],
  [503, false],
])('a server that answers the question for the connection with %i is there: %s', async (status, isThere) => {
  const { page, close } = await openCore();
  await page.route(/favicon\.ico/, (route) => route.fulfill({ ...signInPage, status }));
  const isOnline = await page.evaluate(async () => {
    await core.connection.testNetworkConnection();
    return core.store.get('connection');
  });
  expect(isOnline).toBe(isThere);
  await close();
});

test('a server that never answers the question for the connection is away, too, until it answers', async () => {
  const { page, close } = await openCore();
  const isOnline = () => page.evaluate(() => core.store.get('connection'));
  // From here on the page's timers run only as the test moves the clock. It has to be installed
  // before the question is asked, so that a time limit set for it follows this clock.
  await page.clock.install();
  const question = /favicon\.ico/;
  // A handler that neither answers nor aborts leaves the request hanging.
  await page.route(question, () => {});
  await Promise.all([
    page.waitForRequest(question),
    page.evaluate(() => void core.connection.testNetworkConnection()),
  ]);
  await page.clock.runFor(60_000);
  await expect.poll(isOnline).toBe(false);

  // The test doesn't call testNetworkConnection again. The app has to repeat the question by
  // itself within the minute that the clock moves on.
  await page.unroute(question);
  await page.clock.runFor(60_000);
  await expect.poll(isOnline).toBe(true);
  await close();
});
