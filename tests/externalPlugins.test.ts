/*
 * Takes plugins from the test server's gallery through their whole life in the app: installing,
 * opening, updating, withdrawal, reloads and a session that ends. Most steps go through the app's
 * own broadcast and externalPlugins in the page, while the results are read from the screen, the
 * address or the browser's database. The gallery's entry and the signed-in user carry over from
 * step to step within a test, so the steps can't be reordered. Held or rewritten requests create
 * the awkward moments.
 */
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { expect, inject, test } from 'vitest';
import { holdRequests, waitLonger } from './support/holdRequests';
import { openApp, waitUntilDrawn } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';

type Core = typeof import('@kovraCore');

const name = 'kovra-plugin-daylight';
const gallery = '/sandbox/gallery';

const publish = (entry: object) =>
  fetch(`${inject('appUrl')}${gallery}/${name}`, { method: 'PUT', body: JSON.stringify(entry) });

test('a plugin from outside is installed, opened, updated and withdrawn', async () => {
  // The installed version opens when the gallery stays silent for so long.
  const app = await openApp('/#?wind,50.0,14.0,5', 'tablet', (page) => page.addInitScript(waitLonger, 5000));
  const { page } = app;
  await waitUntilDrawn(app);

  // A refusal is turned into its message, so the caller can check success and failure alike by the
  // value returned.
  const install = (url: string, source: string) =>
    page.evaluate(
      ([url, source]) =>
        (K as unknown as typeof import('@kovraCore')).externalPlugins
          .installExternalPlugin(url, source as 'gallery')
          .catch((failure: { msg: string }) => failure.msg),
      [url, source] as const,
    );
  const address = `${gallery}/${name}/plugin.min.js`;
  expect(await install(address, 'gallery')).toBe('Log in to install the plugin');
  // A link to a plugin waits for this.
  const load = () => (K as unknown as typeof import('@kovraCore')).externalPlugins.loadExternalPlugins();
  expect(await page.evaluate(load)).toEqual([]);

  // The refusal above needed a visitor without an account. From here on a user is signed in, and
  // the next attempts get as far as the checks of the address.
  await page.evaluate(async () => {
    const { http, servers, user } = K as unknown as typeof import('@kovraCore');
    const username = `user${crypto.randomUUID()}`;
    const data = {
      username,
      email: `${username}@example.com`,
      password: 'Password1',
      passwordConfirm: 'Password1',
    };
    const answer = await http.post(`${servers.account}/api/register`, { data });
    await user.handleLoginResponse(answer as never, 'email');
  });
  expect(await install('http://elsewhere.example/plugin.js', 'url')).toContain('HTTPS only');
  expect(await install(address, 'gallery')).toMatchObject({ name, version: '1.0.0', installedBy: 'gallery' });

  const ask = (event: 'rqstOpen' | 'rqstClose') =>
    page.evaluate(
      ([event, name]) => (K as unknown as typeof import('@kovraCore')).broadcast.emit(event, name as never),
      [event, name] as const,
    );
  const text = page.getByText('Daylight today');
  await ask('rqstOpen');
  await text.waitFor();
  await page.keyboard.press('Escape');
  await text.waitFor({ state: 'detached' });

  // The gallery now offers a newer version than the installed 1.0.0, which makes the next opening
  // ask about an update.
  await publish({ version: '2.0.0' });
  // Its author has forgotten to count on in the module itself, and the title.
  await page.route('**/plugin.min.js?version=*', async (route) => {
    // The new file still calls itself 1.0.0 and has no title. The version that is stored must
    // therefore come from the gallery, and the menu needs a name of its own for the plugin.
    const response = await route.fetch();
    return route.fulfill({
      response,
      body: (await response.text()).replace('2.0.0', '1.0.0').replace('title:', 'name2:'),
    });
  });
  // Whoever taps again before the gallery has answered is asked once.
  for (const _ of ['first', 'second']) await ask('rqstOpen');
  // A Playwright locator refuses to click when it matches more than one element, so a second
  // question on the screen would fail the test here.
  const yes = page.locator('#button-update-yes');
  await yes.click();
  await text.waitFor();
  await yes.waitFor({ state: 'detached' });
  const readVersion = () =>
    page.evaluate(
      async (name) =>
        (await (K as unknown as typeof import('@kovraCore')).idbInstances.installedPluginsIdb.get(name))
          ?.version,
      name,
    );
  await expect.poll(readVersion).toBe('2.0.0');

  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'menu'));
  // The general name stands in for the title that the rewritten module lacks.
  await page.getByRole('button', { name: 'External plugin', exact: true }).waitFor();

  // Nobody comes back to one that is removed.
  const isBack = await page.evaluate(async (name) => {
    // The plugin was open before the menu. It is removed while the menu covers it, and closing the
    // menu must then not bring it back.
    const { broadcast, externalPlugins, plugins } = K as unknown as Core;
    await externalPlugins.removeExternalPlugin(name as never);
    broadcast.emit('rqstClose', 'menu');
    await Promise.resolve();
    return plugins[name as 'menu'].isOpenOrOpening;
  }, name);
  expect(isBack).toBe(false);
  // Installed once more, since the withdrawal below needs a plugin that is there.
  await install(address, 'gallery');

  await publish({ status: 'unpublished' });
  await ask('rqstOpen');
  await page.getByText('was unpublished by the author').waitFor();
  // Withdrawal also deletes the stored copy, so nothing is left to open without the gallery.
  await expect.poll(readVersion).toBeUndefined();
  expect(await text.count()).toBe(0);
  await app.close();
});

test('an installed plugin opens from the menu while the account is still asked for it, and after its session has ended', async () => {
  const user = await createUser();
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', signedInAs(user));
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(
    (url) => (K as unknown as Core).externalPlugins.installExternalPlugin(url, 'gallery'),
    `${gallery}/kovra-plugin-locator/plugin.min.js`,
  );

  const installed = '**/users/v1/data/plugins*';
  // Holds back the account's answer about installed plugins until the returned function is called.
  const answer = await holdRequests(page, installed);
  const openFromMenu = async () => {
    await waitUntilDrawn(app);
    await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'menu'));
    await page
      .locator('#plugin-menu.open')
      .getByRole('button', { name: 'Grid locator', exact: true })
      .click();
  };
  // The wait is set up before the reload, so that the request can't be missed. The menu is then
  // used while the answer is still held back.
  await Promise.all([page.waitForRequest(installed), page.reload()]);
  await openFromMenu();
  answer();
  await page.locator('#plugin-kovra-plugin-locator.open').waitFor();
  // Without a session this leads to the gallery.
  await page.waitForURL(/plugin\/locator/);

  // The account now answers that nobody is signed in, as it does after a session has ended.
  await page.route('**/api/info*', (route) => route.fulfill({ json: { auth: false, userInfo: {} } }));
  await page.reload();
  // The first reload lets the app learn that the user is gone; only then does the second one start
  // without a user.
  await page.waitForFunction(() => 'store' in K && !(K as unknown as Core).store.get('user'));
  await page.reload();
  await openFromMenu();
  await page.locator('#plugin-login.open').waitFor();
  await page.evaluate(
    async ({ email, password }) => {
      const { http, servers, user } = K as unknown as Core;
      const answer = await http.post(`${servers.account}/api/login`, { data: { email, password } });
      await user.handleLoginResponse(answer as never, 'email');
    },
    { email: user.email, password: user.password },
  );
  // Nobody asks for the plugin again: the wish from the menu must outlast the sign-in and be
  // fulfilled after it.
  await page.locator('#plugin-kovra-plugin-locator.open').waitFor();
  await app.close();
});

test('on a phone a plugin hears taps on the map while it is in sight, and comes back with what it showed', async () => {
  const app = await openApp('/#?wind,54.6,10.6,8', 'phone', signedInAs(await createUser()));
  const { page } = app;
  await waitUntilDrawn(app);
  const sailing = 'kovra-plugin-sailing';
  await page.evaluate(
    (url) => (K as unknown as Core).externalPlugins.installExternalPlugin(url, 'gallery'),
    `${gallery}/${sailing}/plugin.min.js`,
  );
  const request = (event: 'rqstOpen' | 'rqstClose', ident: string) =>
    page.evaluate(([event, ident]) => (K as unknown as Core).broadcast.emit(event, ident as never), [
      event,
      ident,
    ] as const);
  // Takes what lies between the hash and the question mark: "#/plugin/sailing/54.600/10.600?wind"
  // yields /plugin/sailing/54.600/10.600.
  const readPath = () => /#(.*)\?/.exec(page.url())?.[1];
  /** Yields who has heard it. */
  const tapMap = async (y: number) => {
    // Started but not awaited, because the listener has to stand before the tap that settles the
    // promise. The first name heard is the result.
    const hearing = page.evaluate(
      () =>
        new Promise<string>((done) => {
          const { singleclick } = (K as unknown as Core).singleclick;
          singleclick.listenAll((name) => {
            singleclick.listenAll();
            done(name);
          });
        }),
    );
    await page.touchscreen.tap(200, y);
    return hearing;
  };

  await request('rqstOpen', sailing);
  const panel = page.locator(`#plugin-${sailing}.open`);
  await panel.locator('p').first().waitFor();
  // With nothing chosen yet, the path holds the map's centre from the opening address, 54.6 and
  // 10.6, written with three decimals.
  await expect.poll(readPath).toBe('/plugin/sailing/54.600/10.600');
  expect(await tapMap(300)).toBe(sailing);
  await expect.poll(readPath).not.toBe('/plugin/sailing/54.600/10.600');
  // Keeps the place that was tapped. Every later return of the plugin is measured against it.
  const path = readPath();

  await request('rqstOpen', 'rplanner');
  await panel.waitFor({ state: 'hidden' });
  // While another plugin hides the panel, a tap belongs to the map's ordinary click and must not
  // move the hidden plugin's place.
  expect(await tapMap(200)).toBe('click');
  await request('rqstClose', 'rplanner');
  await panel.waitFor();
  await expect.poll(readPath).toBe(path);

  await page.reload();
  await panel.locator('p').first().waitFor();
  await expect.poll(readPath).toBe(path);

  // Also where the account has not told of it before the page is loaded once more.
  const installed = '**/users/v1/data/plugins*';
  const answer = await holdRequests(page, installed);
  // The second reload begins while the first page still waits for its answer, so the path has to
  // survive a load in which the account never told of the plugin.
  for (let reloads = 0; reloads < 2; reloads++) {
    await Promise.all([page.waitForRequest(installed), page.reload()]);
    await waitUntilDrawn(app);
  }
  answer();
  await panel.locator('p').first().waitFor();
  await expect.poll(readPath).toBe(path);
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('the first plugin of the guide shows its text on a phone, and its cross is in reach', async () => {
  const guide = await readFile(resolve(import.meta.dirname, '../docs/writing-a-plugin.md'), 'utf8');
  // Takes the first block of JavaScript in the guide, up to the nearest closing fence. Without
  // such a block the match is null and the test fails right here.
  const [, body] = /```js\n([^]*?)```/.exec(guide)!;
  const app = await openApp('/#?wind,54.6,10.6,8', 'phone', signedInAs(await createUser()));
  const { page } = app;
  await waitUntilDrawn(app);
  const address = `${gallery}/kovra-plugin-centre/plugin.min.js`;
  // The guide's own code is served in place of the gallery's file. The star at the end also lets
  // an address with a query match.
  await page.route(`**${address}*`, (route) => route.fulfill({ contentType: 'text/javascript', body }));
  await page.evaluate(async (url) => {
    const { broadcast, externalPlugins } = K as unknown as Core;
    const { name } = await externalPlugins.installExternalPlugin(url, 'gallery');
    broadcast.emit('rqstOpen', name as never);
  }, address);
  const panel = page.locator('#plugin-kovra-plugin-centre.open');
  await panel.getByText('54.6').waitFor();
  // The panel may still be sliding in. Its cross is measured only after the animations have ended,
  // or the tap would go to a place that it has left.
  await panel.evaluate((panel) => Promise.all(panel.getAnimations().map(({ finished }) => finished)));
  // A locator's own tap would scroll to it first.
  const cross = (await panel.locator('.closing-x').boundingBox())!;
  // Taps the middle of the cross: one that begins at 340 and is 40 wide is touched at 360.
  await page.touchscreen.tap(cross.x + cross.width / 2, cross.y + cross.height / 2);
  await panel.waitFor({ state: 'detached' });
  expect(app.complaints).toEqual([]);
  await app.close();
});
