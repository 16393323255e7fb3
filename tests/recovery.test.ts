/*
 * Breaks single answers of the servers, mostly by Playwright routes, and checks that the app says
 * so and recovers once they answer again. Routes that concern the start are laid before the page
 * loads, the others once the map is drawn; taking a route away stands for the servers' return. The
 * tests share the variable of the opened app, which is closed after each one, so they have to run
 * one after another.
 */
import type { Page, Route } from 'playwright';
import { afterEach, expect, inject, test } from 'vitest';
import type * as core from '../core/index';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';
import { holdRequests, waitLonger } from './support/holdRequests';
import { createUser, signedInAs } from './support/signIn';

declare const K: typeof core;

let app: OpenedApp;
afterEach(() => app.close());

/**
 * Keeps the lines that begin with an error's name, such as “TypeError: …” or “Error: …”; other
 * complaints are let pass.
 */
const listUncaught = () => app.complaints.filter((line) => /^\w*Error: /.test(line));
/**
 * What is passed in more wins over the default place, since it is spread last: lat 49.9 replaces
 * 50.1. It goes in as an argument because the function runs in the page, which cannot see the
 * test's variables.
 */
const openForecast = (page: Page, more = {}) =>
  page.evaluate((more) => K.broadcast.emit('rqstOpen', 'detail', { lat: 50.1, lon: 14.4, ...more }), more);

test('a first start ends at the position that the servers know', async () => {
  const answer = await fetch(`${inject('appUrl')}/sandbox/data-node/services/umisteni`);
  const [lat, lon] = ((await answer.json()) as { ll: unknown[] }).ll.map(Number) as [number, number];
  app = await openApp('/', 'phone', async (page) => {
    // The position comes when the map stands already.
    await page.route(/umisteni/, async (route) => {
      await page.waitForFunction(() => 'store' in K && /\boverlay-\w/.test(document.body.className));
      await route.continue();
    });
  });
  await waitUntilDrawn(app);
  // With one digit closeTo allows a difference of less than 0.05, so 50.04 passes for 50 and 50.06
  // does not.
  await expect
    .poll(() => app.page.evaluate(() => K.store.get('mapCoords')))
    .toMatchObject({ lat: expect.closeTo(lat, 1), lon: expect.closeTo(lon, 1), zoom: 5 });
});

test.each([
  ['refused', (route: Route) => route.fulfill({ status: 503 })],
  ['never answered', () => {}],
])('a start whose metadata are %s says so, and recovers with the overlay of its link', async (_, fail) => {
  app = await openApp('/#?waves,45,-20,5', 'phone', async (page) => {
    // The clock is replaced before the app's scripts run, so that runFor can later carry their
    // timers over 31 seconds without the wait. The second case hangs on it: its handler leaves the
    // request open, so nothing but passing time can end it.
    await page.clock.install();
    await page.route(/minifest\.json/, fail);
  });
  const { page } = app;
  await page.waitForFunction(() => 'store' in K);
  await page.clock.runFor(31_000);
  const message = page.getByText('Kovra keeps trying');
  await message.waitFor();
  await page.unroute(/minifest\.json/);
  await message.waitFor({ state: 'detached' });
  const read = () => [K.store.get('overlay'), K.store.get('product'), Boolean(K.store.get('calendar'))];
  await expect.poll(() => page.evaluate(read)).toEqual(['waves', 'ecmwfWaves', true]);
  expect(listUncaught()).toEqual([]);
});

test('an overlay that is chosen before the forecast has come holds', async () => {
  let release = () => {};
  app = await openApp('/#?temp,45,-20,5', 'phone', async (page) => {
    release = await holdRequests(page, /minifest\.json/);
  });
  const { page } = app;
  await page.waitForFunction(() => 'store' in K);
  // A line tells that the weather is on its way.
  await page.locator('.busy-line').waitFor();
  // Not awaited yet, since evaluate waits for the promise of the store: awaiting it here could
  // keep the release from ever being reached.
  const change = page.evaluate(() => K.store.set('overlay', 'rain'));
  release();
  await change;
  await page.locator('.busy-line').waitFor({ state: 'detached' });
  const read = () => [K.store.get('overlay'), K.store.get('calendar')?.productIdent];
  await expect.poll(() => page.evaluate(read)).toEqual(['rain', 'ecmwf']);
});

test.each([
  ['overlay', 'waves'],
  ['product', 'gfs'],
] as const)(
  'the %s that is chosen while the start keeps failing is there with the servers',
  async (key, wish) => {
    const metadata = /minifest\.json/;
    app = await openApp('/#?temp,45,-20,5', 'phone', (page) =>
      page.route(metadata, (route) => route.fulfill({ status: 503 })),
    );
    const { page } = app;
    const message = page.getByText('Kovra keeps trying');
    await message.waitFor();
    // A rejection is swallowed in the page, as the wish may fail while the servers do; what counts
    // is the value in the store once they are back.
    await page.evaluate(([key, wish]) => K.store.set(key, wish).catch(() => {}), [key, wish] as const);
    await page.unroute(metadata);
    await message.waitFor({ state: 'detached' });
    await expect.poll(() => page.evaluate((key) => K.store.get(key), key)).toBe(wish);
    expect(listUncaught()).toEqual([]);
  },
);

test('a device that can draw no map says why', async () => {
  app = await openApp('/', 'phone', (page) =>
    page.addInitScript(() => {
      const { getContext } = HTMLCanvasElement.prototype;
      // Any kind with “webgl” in its name, so “webgl2” too, gets null, which is how a browser says
      // that it has no such context. Others, such as “2d”, still reach the real method, with the
      // canvas as its this.
      HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, kind: string) {
        return kind.includes('webgl') ? null : getContext.call(this, kind);
      } as typeof getContext;
    }),
  );
  await app.page.getByText('Failed to initialize WebGL').waitFor();
});

test.each([
  ['a page', { contentType: 'text/html', body: '<html>Sign in to this network</html>' }],
  ['an empty record', { json: {} }],
])('a forecast that was answered with %s is asked for again', async (_, rubbish) => {
  app = await openApp('/#?50,14,5');
  const { page } = app;
  await waitUntilDrawn(app);
  // Laid after the map is drawn, so the start keeps its real answers. The rubbish comes with
  // status 200, so the status alone does not give it away.
  await page.route(/\/point\//, (route) => route.fulfill(rubbish));
  await openForecast(page, { display: 'waves' });
  const retry = page.locator('#plugin-detail').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await page.unroute(/\/point\//);
  await retry.tap();
  await page.locator('#plugin-detail table').first().waitFor();
  expect(listUncaught()).toEqual([]);
});

test('a screen that could not load does so when the user returns to the app', async () => {
  app = await openApp('/#?50,14,5');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.route(/\/measurement\//, (route) => route.fulfill({ status: 503 }));
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'station', { id: 'ad-LSZH' }));
  const retry = page.locator('#plugin-station').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await page.unroute(/\/measurement\//);
  // Nobody taps Retry here: the event alone has to load the screen again.
  await page.evaluate(() => K.broadcast.emit('onResume'));
  await retry.waitFor({ state: 'detached' });
  await page.locator('#plugin-station canvas').first().waitFor();
});

test('what was lost beside a forecast comes with another try', async () => {
  // What is missing also comes by itself, at the next minute.
  app = await openApp('/#?50,-5,6', 'phone', (page) => page.addInitScript(waitLonger, [30_000, 60_000]));
  const { page } = app;
  await waitUntilDrawn(app);
  const fail = (route: Route) => route.fulfill({ status: 503 });
  const others = /\/(forecast\/point|pois\/v2\/stations)\//;
  await page.route(others, fail);
  // An answer that is still on its way at the tap fails as well.
  const webcams = /\/webcams\/v2\.0\/list.*nearby=49\.9/;
  // Listens before the forecast opens, or the request could pass unnoticed. Awaiting it later
  // makes sure that the tap on Retry falls while this request is still open.
  const isAskedForWebcams = page.waitForRequest(webcams);
  let loseWebcams = () => {};
  const areWebcamsLost = new Promise<void>((done) => (loseWebcams = done));
  // Only the first request is held and then lost; with times at 1, the one that a new try sends
  // goes through to the servers.
  await page.route(webcams, (route) => areWebcamsLost.then(() => fail(route)), { times: 1 });
  await page.route(/\/tides\//, fail);
  await openForecast(page, { lat: 49.9, lon: -5.5, source: 'url', display: 'waves' });
  const retry = page.locator('#plugin-detail').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await isAskedForWebcams;
  await page.unroute(others);
  await retry.tap();
  await page.locator('[data-plugin="nearest-stations"] > button').waitFor();
  // The old request fails only now, after the stations have come with the new try. Its late
  // failure must not keep the webcams away.
  loseWebcams();
  await page.locator('[data-plugin="nearest-webcams"] > button').waitFor();

  const retryTides = page.locator('#plugin-detail td').getByRole('button', { name: 'Retry' });
  await retryTides.waitFor();
  await page.unroute(/\/tides\//);
  await retryTides.tap();
  await page.locator('#plugin-detail td .high').first().waitFor({ state: 'attached' });
  expect(listUncaught()).toEqual([]);
});

test('misshapen lists of what is near cost only their own part', async () => {
  app = await openApp('/#?50,14,5');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.route(/\/airq\/50/, (route) => route.fulfill({ json: {} }));
  await page.route(/\/stations\/50/, async (route) => {
    // One real station, a null and the same station again: of these three entries the list has to
    // show one.
    const [station] = (await (await route.fetch()).json()) as unknown[];
    await route.fulfill({ json: [station, null, station] });
  });
  await openForecast(page);
  await page.locator('[data-plugin="nearest-stations"] > *').first().waitFor();
  await page.evaluate(() =>
    K.broadcast.emit('rqstOpen', 'nearest-stations', { lat: 50.1, lon: 14.4, includeAirq: true }),
  );
  await page.locator('#plugin-nearest-stations').getByRole('alert').waitFor();
  await expect.poll(() => page.locator('#plugin-nearest-stations .list > *').count()).toBe(1);
  expect(listUncaught()).toEqual([]);
});

test.each([
  ['a page', { contentType: 'text/html', body: '<html>Sign in to this network</html>' }],
  ['an empty record', { json: {} }],
])(
  '%s in place of the account’s answers ends no session and passes for no saved favourite',
  async (_, rubbish) => {
    app = await openApp('/#?50,14,5', 'phone', signedInAs(await createUser('team.example')));
    const { page } = app;
    await waitUntilDrawn(app);
    const countFavourites = () => page.evaluate(async () => (await K.userFavs.getAll()).length);
    await expect.poll(countFavourites).toBe(6);
    await page.route(/api\/info|data\/favs/, (route) => route.fulfill(rubbish));
    const outcomes = await page.evaluate(async () => {
      await K.user.reloadInfo();
      const wishes = [
        K.userFavs.add({ type: 'fav', title: 'Here', lat: 1, lon: 1 }),
        K.userFavs.remove('sample-0'),
      ];
      // allSettled keeps a rejected wish from ending evaluate, and gives the outcomes in the order
      // of the wishes: the addition, then the removal.
      return (await Promise.allSettled(wishes)).map(({ status }) => status);
    });
    // A deletion has no answer to speak of.
    const isPage = 'body' in rubbish;
    expect(outcomes).toEqual(['rejected', isPage ? 'rejected' : 'fulfilled']);
    // With the page both wishes fail and six favourites stay. With the empty record the addition
    // fails but the removal holds, which leaves five.
    expect(await countFavourites()).toBe(isPage ? 6 : 5);
  },
);
