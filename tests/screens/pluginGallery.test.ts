/*
 * Checks how plugins get into the app by its two ways, the gallery and the developer mode, with a
 * signed-in user in a real browser. Routes stand in for the servers: one alters the gallery's
 * list, the other serves a plugin whose text the test changes between taps. The tests then follow
 * a plugin from its installation to what it shows, and in the gallery also to its stored record
 * and its removal. Both close the app themselves as their last step.
 */
import { expect, inject, test } from 'vitest';
import { findBarriers } from '../support/findBarriers';
import { openApp } from '../support/openApp';
import { createUser, signedInAs } from '../support/signIn';

/**
 * `K` is cast to this type inside the functions that run in the page.
 */
type Core = typeof import('@kovraCore');

test('the gallery fails, is tried again, filters what authors wrote, and installs, opens and removes a plugin', async () => {
  const signIn = signedInAs(await createUser());
  const { page, close } = await openApp('/#/plugins?52.37,4.9,6', 'desktop', async (page) => {
    await signIn(page);
    await page.route('**/plugins/list*', async (route) => {
      // Asked in the page at each request, so the answer turns good exactly when the flag is set.
      // A page that cannot be evaluated just then counts as down.
      const isDown = await page.evaluate(() => !document.body.dataset.isRetried).catch(() => true);
      if (isDown) return route.fulfill({ status: 500 });
      // The real list is fetched and only altered, so the other entries are what the server sends.
      const list = (await (await route.fetch()).json()) as { name: string; url: string }[];
      // Carries markup and a script address in fields that authors fill in, and a plugin address
      // outside the gallery.
      const hostile = {
        name: 'kovra-plugin-hostile',
        status: 'published',
        title: 'Hostile',
        url: 'https://elsewhere.example/hostile',
        description: '<img src=x onerror="window.hacked=1"><a href="javascript:alert(1)">Tap</a>',
        homepage: 'javascript:alert(1)',
      };
      // Another test withdraws the plugin of the daylight.
      return route.fulfill({ json: [...list.filter(({ name }) => !name.includes('daylight')), hostile] });
    });
  });
  const pane = page.locator('#plugin-external-plugins');
  // The list is back with the click and no sooner: the pane also asks by itself when the stored plugins have loaded.
  await page.waitForFunction(() => {
    // Flag and click happen in one uninterrupted step, the flag first, because the request that
    // the click causes must already find it. Until the button exists the function returns false
    // and is run again.
    const retry = document.querySelector<HTMLElement>('#plugin-external-plugins [role="alert"] button');
    if (!retry) return false;
    document.body.dataset.isRetried = 'true';
    retry.click();
    return true;
  });
  const readTitles = async () => (await pane.locator('h2').allInnerTexts()).map((title) => title.trim());
  await expect.poll(readTitles).toEqual(['Beaufort scale', 'Grid locator', 'Sailing hours', 'Hostile']);

  const hostile = pane.locator('li', { hasText: 'Hostile' });
  await hostile.locator('.picture').click();
  await hostile.getByRole('button', { name: 'Install plugin' }).click();
  // The plugin's address lies elsewhere, so it is refused with this message. The next line shows
  // that neither a picture nor a link came out of its description or homepage.
  await hostile.getByText('Plugins are installed from the gallery').waitFor();
  expect(await hostile.locator('img, [href]').count()).toBe(0);

  const card = pane.locator('li', { hasText: 'Grid locator' });
  await card.locator('.picture').click();
  await card.getByText('only from sources you trust').waitFor();
  await card.getByRole('button', { name: 'Install plugin' }).click();
  // The installed plugin moves to the front, and the rest keep their order.
  await expect.poll(readTitles).toEqual(['Grid locator', 'Beaufort scale', 'Sailing hours', 'Hostile']);
  // Without `exact`, longer sentences that contain the word would match as well.
  await card.getByText('installed', { exact: true }).waitFor();
  await card.getByText('added to the main menu').waitFor();
  expect(await findBarriers(page, '#plugin-external-plugins')).toEqual([]);
  // Reads the stored records directly, so that the test does not rely on what the card claims.
  const readRecords = () =>
    page.evaluate(() => (K as unknown as Core).idbInstances.installedPluginsIdb.getAll());
  // Just these two fields are compared, but the array must hold exactly one record.
  await expect.poll(readRecords).toMatchObject([{ name: 'kovra-plugin-locator', installedBy: 'gallery' }]);

  await card.getByRole('button', { name: 'Open plugin' }).click();
  // The Maidenhead locator of the map's centre in the address: longitude 4.9 and latitude 52.37
  // lie in field JO, square 22, subsquare ki.
  await page.getByText('JO22ki').waitFor();
  await card.getByRole('button', { name: 'Uninstall plugin' }).click();
  // Removing a plugin that is open has to close it too.
  await page.getByText('JO22ki').waitFor({ state: 'detached' });
  // `exact` is needed, since "Uninstall plugin" contains the same words and would match at once.
  await card.getByRole('button', { name: 'Install plugin', exact: true }).waitFor();
  await expect.poll(readRecords).toEqual([]);
  await close();
});

test('developer mode runs the address of a link only after a tap, reloads it afresh and survives bad plugins', async () => {
  // A working plugin from the app's own server; most variants below differ from it by one replaced
  // text.
  const example = await (
    await fetch(`${inject('appUrl')}/sandbox/gallery/kovra-plugin-locator/plugin.min.js`)
  ).text();
  const signIn = signedInAs(await createUser());
  // The route reads this at each request, so assigning it decides what the next download brings.
  let source = example;
  let fetchCount = 0;
  const { page, close } = await openApp('/#/dev/laptop.example:9999/plugin.js', 'tablet', async (page) => {
    await signIn(page);
    await page.route('https://laptop.example:9999/**', (route) => {
      fetchCount++;
      // The page loads the plugin from another origin, which the browser only permits with this
      // header.
      return route.fulfill({
        body: source,
        contentType: 'text/javascript',
        headers: { 'access-control-allow-origin': '*' },
      });
    });
  });
  const printed: string[] = [];
  page.on('console', (message) => printed.push(message.text()));
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await tap('Accept');

  // The same link once more, now with the terms accepted.
  await page.evaluate(() => {
    // Opens the same address again and then causes one event of the map and one of the store. Both
    // should be printed once, although the mode was opened twice.
    const { broadcast, map, store } = K as unknown as Core;
    broadcast.emit('rqstOpen', 'developer-mode', { url: 'laptop.example:9999/plugin.js' });
    map.map.engineMap.fire('autopanstart');
    store.emit('userToken', store.get('userToken'));
  });
  await expect
    .poll(() => page.getByLabel('Address of the plugin').inputValue())
    .toBe('https://laptop.example:9999/plugin.js');
  // The whole line is compared, so it also proves that the token's value is not printed.
  await expect
    .poll(() => printed.filter((line) => line.includes('store: userToken')))
    .toEqual(['%cstore: userToken color:green']);
  // Needs no polling: this event came before that of the store, whose line has just been seen.
  expect(printed.filter((line) => line.includes('map: autopanstart'))).toHaveLength(1);
  await tap('Install & open plugin');
  await page.getByRole('heading', { name: 'Grid locator' }).waitFor();
  // Neither the link nor accepting the terms has loaded anything; the single download belongs to
  // this tap.
  expect(fetchCount).toBe(1);
  expect(await findBarriers(page, '#plugin-developer-mode')).toEqual([]);

  // Only the heading differs, so its new text proves that reloading fetched the file again.
  source = example.replace('>Grid locator<', '>Changed locator<');
  await tap('Reload plugin');
  const changed = page.getByRole('heading', { name: 'Changed locator' });
  await changed.waitFor();

  // Three failures at different stages: a name that is refused, code that throws while it loads,
  // and a constructor that throws. After each, the plugin opened before must still be visible.
  for (const [broken, message] of [
    [
      example.replace('kovra-plugin-locator', 'locator'),
      'Plugin name MUST be prefixed with kovra-plugin- string and can contain only lowercase letters, numbers and dashes',
    ],
    ['throw new Error("Out of coffee")', 'Out of coffee'],
    [
      `export const __pluginConfig = { name: 'kovra-plugin-bad', title: 'Bad', desktopUI: 'rhpane' };
       export default class { constructor() { throw new Error('No'); } $destroy() {} }`,
      'The plugin Bad could not be started.',
    ],
  ] as const) {
    source = broken;
    await tap('Install & open plugin');
    await page.getByText(message).waitFor();
    expect(await changed.isVisible()).toBe(true);
  }
  await close();
});
