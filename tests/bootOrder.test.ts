/*
 * Checks in which order the app starts. Each test opens the page with `holdStart`, installs a
 * recorder in the page's global `steps`, and then sets off the start itself by importing the page
 * script. Recording has to be in place before that import, or early steps would be missed.
 */
import { expect, test } from 'vitest';
import { openApp } from './support/openApp';
import { holdStart } from './support/openCore';

declare global {
  var steps: string[];
}

test.each([
  ['phone', ['mobile-ui', 'search-input'], 'picker-mobile'],
  ['desktop', ['rhpane-top', 'rhbottom', 'search-input'], 'picker'],
] as const)('on a %s the start goes in its order', async (screen, baseUi, picker) => {
  const { page, close } = await openApp('/#/favs?50.1,14.4,7,p:metars,m:e2vagyv', screen, holdStart);
  // Runs as text inside the page, where the module name can be resolved. An open request is
  // recorded under what it opens, other events under their own name.
  await page.evaluate(`import('@kovraCore').then(({ broadcast }) => {
    globalThis.steps = [];
    broadcast.listenAll((name, first) => steps.push(name === 'rqstOpen' ? first : name));
    // Subscribed before all others, so it hears the event last.
    broadcast.on('dependenciesResolved', () => steps.push('store' in K ? 'published too early' : 'started'));
    return import(document.querySelector('script[src*="page.js"]').src);
  })`);
  // The picker is the last of the expected steps, so the list is complete once it appears.
  await page.waitForFunction((ident) => steps.includes(ident), picker);
  const shown = [
    ...baseUi,
    'started',
    'dependenciesResolved',
    'favs',
    'tessera-paramsChanged',
    'poi-libs',
    picker,
  ];
  // Other events are dropped, so new ones do not matter, but an expected step that is missing,
  // repeated or out of place fails.
  expect((await page.evaluate(() => steps)).filter((step) => (shown as string[]).includes(step))).toEqual(
    shown,
  );
  expect(await page.evaluate(() => 'store' in K)).toBe(true);
  await close();
});

test('a first start asks for the weather before the base map, also when it moves to where the user is', async () => {
  const { page, close } = await openApp('/', 'phone', holdStart);
  // Waits for the requests prepared earlier before wrapping `fetch`, so the list holds what is
  // asked for from then on.
  await page.evaluate(`Promise.all(Object.values(K.preparedFetchRequests)).then(() => {
    globalThis.steps = [];
    const { fetch } = globalThis;
    globalThis.fetch = (address, ...more) => {
      steps.push(String(address));
      return fetch(address, ...more);
    };
    // Whoever reads the weather's tiles fetches them, too.
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (order, ...more) {
      if (order.tile) steps.push(order.tile.address);
      postMessage.call(this, order, ...more);
    };
    return import(document.querySelector('script[src*="page.js"]').src);
  })`);
  const isBaseMap = /\/?tiles\/\d+\/\d+\/\d+\.png/;
  await expect.poll(async () => (await page.evaluate(() => steps)).join('\n')).toMatch(isBaseMap);
  // Keeps addresses with three numbers in a row, as tiles have; the first of them must belong to
  // the weather.
  const tiles = (await page.evaluate(() => steps)).filter((step) => /\/\d+\/\d+\/\d+[./]/.test(step));
  expect(tiles[0]).toContain('/wm_grid_257/');
  // There the start is closer than where no place is known.
  await page.waitForFunction(() => document.body.classList.contains('zoom5'));
  await close();
});
