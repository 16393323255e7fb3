/*
 * Makes code, styles and texts of the app fail, hang or arrive late, and checks that it says so,
 * stays usable and fetches them once they can be had. Routes on the page do the harm, and lifting
 * a route mends it. Where the moment matters, a route waits for a promise whose resolver the test
 * keeps, so the test decides when the answer comes. Failures are read from the app's list of
 * complaints, which grows until a test empties it.
 */
import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import type * as core from '../core/index';
import { holdRequests } from './support/holdRequests';
import { keepDry } from './support/keepDry';
import { openApp, waitUntilDrawn } from './support/openApp';

declare const K: typeof core;

const code = '**/plugins/delete-info-*.js';
/** Of a network that answers everything with it. */
const signInPage = { contentType: 'text/html', body: '<html>Sign in to this network</html>' };

test('a line tells that a screen is on its way; one whose code did not arrive says so, and comes on request', async () => {
  const app = await openApp();
  const { page } = app;
  await waitUntilDrawn(app);
  const ask = () => page.evaluate(() => K.broadcast.emit('rqstOpen', 'delete-info'));
  let giveUp = () => {};
  // The executor runs at once, so giveUp already holds the real resolver when the route is set up;
  // the empty function before it only satisfies the type checker.
  const givenUp = new Promise<void>((done) => (giveUp = done));
  // The answer arrives with status 200 but holds HTML, so the request itself succeeds and the
  // failure shows only when the body is taken for code.
  await page.route(code, (route) => givenUp.then(() => route.fulfill(signInPage)));
  await ask();
  await page.locator('.busy-line').waitFor();
  giveUp();
  await page.locator('.busy-line').waitFor({ state: 'detached' });
  await expect.poll(() => app.complaints.join()).toContain('Failed to load plugin: delete-info');
  expect(await page.locator('#plugin-delete-info').count()).toBe(0);
  // Lifted before the tap, so that the retry meets the real code.
  await page.unroute(code);
  await page.getByRole('button', { name: 'Retry' }).tap();
  await page.locator('#plugin-delete-info.open').waitFor();
  await app.close();
});

test('what a lost line keeps back of a page that is loaded again is there after the next time', async () => {
  const app = await openApp('/', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  const waitForLoss = (ident: string) =>
    expect.poll(() => app.complaints.join()).toContain(`Failed to load plugin: ${ident}`);
  async function reload() {
    // Without this, a complaint from an earlier load would satisfy waitForLoss at once.
    app.complaints.length = 0;
    await page.reload();
  }

  const editorCode = '**/plugins/alerts-edit-*.js';
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'alerts-edit', { action: 'new', lat: 47, lon: 8 }));
  const editor = page.locator('#plugin-alerts-edit.open');
  await editor.getByRole('button', { name: 'Next' }).tap();
  const type = editor.getByRole('group', { name: 'Type', exact: true });
  await type.waitFor();
  // The open editor already has its code, so the abort is felt only by the page that loads next.
  await page.route(editorCode, (route) => route.abort());
  await reload();
  await waitForLoss('alerts-edit');
  await page.unroute(editorCode);
  // This load follows one in which the editor failed to come. That its type step shows again
  // proves that the failed start did not discard the editor's state.
  await reload();
  await type.waitFor();

  // Whoever goes on to another screen before it has come is led back to it.
  let deliver = () => {};
  const isDelivered = new Promise<void>((done) => (deliver = done));
  await page.route(editorCode, (route) => isDelivered.then(() => route.continue()));
  await reload();
  await waitUntilDrawn(app);
  // Settings opens while the editor's code is still held. Only then is the code delivered, and
  // closing settings has to bring the editor up.
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'settings'));
  const settings = page.locator('#plugin-settings.open');
  await settings.waitFor();
  deliver();
  await settings.locator('> .closing-x').tap();
  await type.waitFor();
  await page.unroute(editorCode);

  // A screen that has never been there comes, too.
  await page.route(code, (route) => route.abort());
  // Going straight to an address that differs only in its hash would not load the page again; the
  // blank page in between forces a full start.
  await page.goto('about:blank');
  await page.goto(new URL('/#/delete-info', inject('appUrl')).href);
  await waitForLoss('delete-info');
  await page.unroute(code);
  await reload();
  await page.locator('#plugin-delete-info.open').waitFor();
  await app.close();
});

test('only where a newer version has taken the place of its code does a screen come with a new start', async () => {
  const app = await openApp();
  const { page } = app;
  await waitUntilDrawn(app);
  await page.route(code, (route) => route.fulfill({ status: 404 }));
  const ask = () => page.evaluate(() => K.broadcast.emit('rqstOpen', 'delete-info'));
  const retry = page.getByRole('button', { name: 'Retry' });
  await ask();
  await retry.waitFor();

  // Without a network nothing would come in the app's place.
  const probe = '**/favicon.ico?probe';
  let lose = () => {};
  const isLost = new Promise<void>((done) => (lose = done));
  await page.route(probe, (route) => isLost.then(() => route.abort()));
  // The listener is added after the first load, so the count begins at zero and rises only with a
  // new document.
  let restarts = 0;
  page.on('domcontentloaded', () => restarts++);
  await retry.tap();
  // A tap that ends after the loss would tell of it once more.
  await page.locator('.busy-line').waitFor({ state: 'detached' });
  lose();
  const word = page.getByText('You are offline');
  await word.waitFor();
  expect(restarts).toBe(0);
  // Each further tap is answered, too.
  await page.locator('.top-message.open > .closing-x').tap();
  // The old message has to be gone first, or the next wait would be met by it and not by the
  // answer to the new request.
  await word.waitFor({ state: 'detached' });
  await ask();
  await word.waitFor();
  await page.unroute(probe);
  await page.locator('.top-message.bg-ok').waitFor();

  await ask();
  // The button that follows looks the same to a locator. Holding on to this very element lets the
  // test see it vanish, so that the wait after it can only find the new one.
  const former = (await retry.elementHandle())!;
  await retry.tap();
  await former.waitForElementState('hidden');
  await retry.waitFor();
  // The network is back but the page still carries the same build, so the retry fails again
  // without a new start.
  expect(restarts).toBe(0);

  // Serves the real page with only its build mark exchanged: data-build="abc1" would become
  // data-build="newer". This difference is all that separates the next retry from the one before,
  // and it has to cause exactly one restart.
  await page.route(new URL('/', page.url()).href, async (route) => {
    const answer = await route.fetch();
    const body = (await answer.text()).replace(/data-build="\w+"/, 'data-build="newer"');
    await route.fulfill({ response: answer, body });
  });
  await retry.tap();
  await expect.poll(() => restarts).toBe(1);
  await app.close();
});

test('the controls of a start without a network come with the network', async () => {
  const servers = /\/(plugins|chunks|sandbox)\//;
  const app = await openApp('/', 'phone', (page) =>
    page.route(servers, (route) => route.abort('internetdisconnected')),
  );
  const { page } = app;
  await page.getByText('You are offline').or(page.getByText('Kovra keeps trying')).first().waitFor();
  await expect.poll(() => app.complaints.join()).toContain('Failed to load plugin: search-input');
  await page.unroute(servers);
  // Each id matches one element at most, so a second match exists only when both controls are
  // there.
  await page.locator('#plugin-mobile-ui, #plugin-search-input').nth(1).waitFor();
  await app.close();
});

test('of what the start needs nothing that gets lost once stays away', async () => {
  const needed = /\/(page\.js|page-[\w-]+\.css|kovra-icons-.*|(start|startup-articles|poi-libs)-.*|de\.js)$/;
  const lost = new Set<string>();
  const lose = async (page: Page) => {
    await keepDry(page);
    // All that the screens beside the map share is lost once the last of them waits for it.
    const greeting = page.waitForRequest(/fragment.*source=hp/);
    await page.route(needed, async (route) => {
      const url = route.request().url();
      if (lost.has(url)) return route.continue();
      // Noted before the wait below, so that a second request for the same file, made while the
      // first is held, passes and is not lost as well. Each address thus fails once and is let
      // through from then on.
      lost.add(url);
      if (/start-.*js$/.test(url)) await greeting;
      return route.abort('connectionreset');
    });
  };
  const state = { greeting: true, context: { locale: 'de-DE' } };
  const app = await openApp('/', 'phone', lose, state);
  const { page } = app;
  await page.locator('#plugin-mobile-ui, #plugin-search-input').nth(1).waitFor();
  await page.getByRole('button', { name: 'Suchen' }).waitFor();
  await page.locator('#plugin-startup-weather .now').waitFor();
  await page.locator('#plugin-startup-articles').waitFor();
  await page.evaluate(() => K.store.set('pois', 'precip'));
  await page.waitForSelector('.pois-precip .poi-point');
  await page.locator('#plugin-mobile-calendar').waitFor();
  await page.waitForFunction(() => {
    // A fresh canvas is all zeroes, so a single other value among the 16 * 16 * 4 = 1024 bytes
    // shows that the letter left a mark.
    const context = document.createElement('canvas').getContext('2d')!;
    context.font = '16px kovra-icons';
    context.fillText('x', 0, 16);
    return context.getImageData(0, 0, 16, 16).data.some(Boolean);
  });
  const readSheets = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('link')]
        .filter(({ rel }) => rel === 'stylesheet')
        .map((link) => Boolean(link.sheet)),
    );
  await expect.poll(readSheets).not.toContain(false);
  // Guards the check above against passing idly: at least two style sheets must really have been
  // lost once.
  expect([...lost].filter((url) => url.endsWith('.css')).length).toBeGreaterThan(1);
  await app.close();
});

test('code may take long while other code comes', async () => {
  const app = await openApp('/', 'phone', async (page) => {
    await page.clock.install();
    // Whatever a test asks for counts as tapped, and would wait for the next frame.
    await page.addInitScript(() => Object.defineProperty(navigator, 'userActivation', { value: undefined }));
  });
  const { page } = app;
  await waitUntilDrawn(app);
  // From now on time passes only where the test says so, and no frames are drawn.
  await page.clock.pauseAt(Date.now() + 60_000);
  const load = (ident: 'cap-alerts-detail' | 'delete-info') =>
    page.evaluate(
      (ident) =>
        K.plugins[ident].load().then(
          () => 'there',
          () => 'given up',
        ),
      ident,
    );
  const passTime = () => page.clock.fastForward(16_000);

  const slow = '**/plugins/cap-alerts-detail-*.js';
  let release = () => {};
  const isReleased = new Promise<void>((done) => (release = done));
  await page.route(slow, (route) => isReleased.then(() => route.continue()));
  // The load is wrapped in an object so that Promise.all does not wait for it. Bare, it would hold
  // up the test here, since its code is released only further down.
  const [slowLoad] = await Promise.all([{ end: load('cap-alerts-detail') }, page.waitForRequest(slow)]);
  await passTime();
  expect(await load('delete-info')).toBe('there');
  // Makes 32 seconds in all, with the other code arriving half-way. The slow load must still be
  // alive after that.
  await passTime();
  release();
  expect(await slowLoad.end).toBe('there');
  await app.close();
});

test('English stands in for texts that stay away, and makes way for them on the screen that is open', async () => {
  const ofCore = '**/lang/de.js';
  let release = () => {};
  const keepAway = async (page: Page) => {
    // The texts of the core fail outright, while those in the folders below are held until release
    // is called, so both ways of staying away are covered.
    await page.route(ofCore, (route) => route.abort());
    release = await holdRequests(page, '**/lang/*/de.js');
  };
  const app = await openApp('/', 'phone', keepAway, { context: { locale: 'de-DE' } });
  const { page } = app;
  const find = (name: string) => page.getByRole('button', { name });
  await find('Search').waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'report-issue'));
  const form = page.locator('#plugin-report-issue textarea').first();
  await form.fill('Der Wind');
  await find('Send us error report').waitFor();
  await page.unroute(ofCore);
  release();
  // The abort is lifted and the held texts are released before this, so whatever the app asks for
  // on resuming can now arrive.
  await page.evaluate(() => K.broadcast.emit('onResume'));
  await find('Fehlerbericht senden').waitFor();
  expect(await form.inputValue()).toBe('Der Wind');
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'report-issue'));
  await find('Suchen').waitFor();
  await app.close();
});
