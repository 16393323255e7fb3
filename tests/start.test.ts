/*
 * Starts the app under many conditions and watches what it shows and which requests it sends. A
 * callback given to `openApp` prepares the page with init scripts, routes and listeners, which
 * must be in place before the first request. The tests on poor lines note requests by kind and
 * compare the order in which the kinds first appear. The last test starts the app twice and
 * compares the second round of requests with what the browser has stored.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page, Request } from 'playwright';
import { describe, expect, test } from 'vitest';
import { holdRequests, waitLonger } from './support/holdRequests';
import { openApp, screens } from './support/openApp';

/**
 * The app has its own names for the screens: a phone counts as "mobile", which gives the document
 * the id "device-mobile".
 */
const deviceOf = { phone: 'mobile', tablet: 'tablet', desktop: 'desktop' } as const;

describe('the page', () => {
  test.each(Object.keys(screens) as (keyof typeof screens)[])(
    'opens on a %s without a complaint',
    async (screen) => {
      const { page, complaints, close } = await openApp('/', screen);
      await expect.poll(() => page.title()).toMatch(/^Kovra: /);
      const device = deviceOf[screen];
      expect(await page.evaluate(() => [K.detectedDevice, document.documentElement.id])).toEqual([
        device,
        `device-${device}`,
      ]);
      // The same class is expected on all screens, the phone included: it does not follow from the
      // detected device.
      await page.waitForFunction(() => document.body.classList.contains('platform-desktop'));
      expect(complaints).toEqual([]);
      expect(await page.getByRole('alert').count()).toBe(0);
      await close();
    },
  );

  // An explicit setting wins over the browser's language. With "auto" the region is dropped where
  // needed, so "pt-BR" becomes "pt" while "zh-TW" stays whole, and the unsupported "eo" falls back
  // to English.
  test.each([
    ['pt-BR', 'auto', 'pt'],
    ['zh-TW', 'auto', 'zh-TW'],
    ['de-CH', 'ta', 'ta'],
    ['de-CH', 'en', 'en'],
    ['eo', 'auto', 'en'],
  ])('in a browser for %s with the setting %s asks once for the texts of %s', async (locale, lang, used) => {
    const asked: string[] = [];
    const prepare = async (page: Page) => {
      // Requests for anything but a language file add an empty string, which is filtered out
      // before the comparison.
      page.on('request', (request) => asked.push(/\/lang\/([\w-]+)\.js/.exec(request.url())?.[1] ?? ''));
      // Settings are stored as JSON, hence the double quotes inside the single ones. The init
      // script runs before the page's own scripts, so the first start already finds the value.
      await page.addInitScript(`localStorage.setItem('settings_lang', '"${lang}"')`);
    };
    const { page, close } = await openApp('/', 'phone', prepare, { context: { locale } });
    await page.waitForFunction((used) => document.documentElement.lang === used && 'store' in K, used);
    // The list is compared as it stands, without removing duplicates, so asking twice for the same
    // language would fail. English must cause no request at all.
    expect(asked.filter(Boolean)).toEqual(used === 'en' ? [] : [used]);
    await close();
  });

  // Replaces the core by a one-line script that sets nothing up, as if the engine could not cope
  // with the real one.
  const breakCore = (page: Page) =>
    page.route('**/core.js', (route) =>
      route.fulfill({ contentType: 'text/javascript', body: 'new syntax' }),
    );

  // The first two rows are recognised by their user agent: iOS 15.6 is below 16, Chrome 101 below
  // 102. The last keeps the browser's own user agent and relies on the broken core instead.
  test.each([
    {
      userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 15_6 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
      locale: 'fr-FR',
      sentence: /^Votre iOS ne prend pas en charge Kovra \(iOS 16\+\)\. .*\.$/,
    },
    {
      userAgent: 'Mozilla/5.0 (Linux; Android 9; wv) Version/4.0 Chrome/101.0.4951.61 Mobile Safari/537.36',
      locale: 'en-GB',
      sentence: /^Your Android does not support Kovra \(Chrome 102\+\)\. .* Android System WebView /,
    },
    {
      locale: 'de-DE',
      sentence: /^browser unterstützt Kovra /,
      prepare: breakCore,
    },
  ])('tells users of an engine that is too old: $sentence', async ({ sentence, prepare, ...context }) => {
    // What remains of the row, the locale and perhaps a user agent, becomes the browser context.
    // `prepare` is undefined for the first two rows.
    const { page, close } = await openApp('/', 'phone', prepare, { context });
    await page.getByRole('alert').getByText(sentence).click();
    await page.getByRole('alert').waitFor({ state: 'detached' });
    await close();
  });
});

/** The core takes so long that the app takes the line for a poor one. */
const slowDown = (page: Page) =>
  page.route('**/core.js', async (route) => {
    await wait(3500);
    await route.continue();
  });
/** How long such a line is left to the weather, and then to the screens. */
const turnsMs = [4000, 5000];
const weatherTiles = /\/wm_grid_257\//;
const baseMapTiles = /\/tiles\/\d+\/\d+\/\d+\.png/;
const screenFiles = /\/chunks\/start-/;

/**
 * Three kinds of requests share one name, because their order among themselves does not matter.
 */
const withWeather = 'screens, names, moving wind';
// The plain address asks for weather, which therefore comes first. The second address asks for the
// outdoor map, which then takes that place.
test.each([
  ['/', ['weather', withWeather, 'base map']],
  ['/#?topoMap,47.000,8.000,8', ['outdoor map', withWeather]],
])('at %s a poor line brings first what was asked for: %s', async (address, order) => {
  const steps: string[] = [];
  const { close } = await openApp(address, 'phone', async (page) => {
    await page.addInitScript(waitLonger, turnsMs);
    const note = (request: Request, name: string, pattern: RegExp) => {
      if (pattern.test(request.url())) steps.push(name);
    };
    // Weather counts once a tile has arrived, the others as soon as they are asked for. So
    // "weather" in first place means that the rest waited for a tile, not merely for its request.
    page.on('requestfinished', (request) => note(request, 'weather', weatherTiles));
    page.on('request', (request) => {
      note(request, 'base map', baseMapTiles);
      note(request, 'outdoor map', /\/outdoor\//);
      note(request, withWeather, /\/chunks\/start-|\/labels\/|\/gl-particles-/);
    });
    await slowDown(page);
  });
  // A set keeps the order of first appearance: "weather, weather, base map" becomes "weather, base
  // map".
  await expect.poll(() => [...new Set(steps)]).toEqual(order);
  await close();
});

test.each([
  ['phone', 'mobile-ui', 'Menu', '.mobile-calendar'],
  ['tablet', 'mobile-ui', 'Menu', '.mobile-calendar'],
  ['desktop', 'rhbottom', 'Zoom in', '[data-plugin="rhbottom"] .model'],
] as const)(
  "a %s's buttons stay where they are when the weather comes late",
  async (screen, plugin, name, late) => {
    // The real function arrives only while `openApp` prepares the page; until then the placeholder
    // keeps the variable callable.
    let release = () => {};
    const { page, close } = await openApp('/', screen, async (page) => {
      release = await holdRequests(page, /minifest\.json/);
    });
    const button = page.locator(`[data-plugin="${plugin}"]`).getByRole('button', { name });
    const place = await button.boundingBox();
    // Shows that the late part is not there yet. Otherwise the two positions would both be taken
    // after its arrival and prove nothing.
    expect(await page.locator(late).count()).toBe(0);
    release();
    await page.locator(late).first().waitFor();
    // Compares position and size, so a button that grows or shrinks fails too.
    expect(await button.boundingBox()).toEqual(place);
    await close();
  },
);

test('a poor line that brings neither weather nor screens goes on to the rest after a while', async () => {
  const asked = new Set<string>();
  const { page, close } = await openApp('/', 'phone', async (page) => {
    await page.addInitScript(waitLonger, turnsMs);
    await slowDown(page);
    // These handlers note the request but neither answer nor continue it, so it stays pending for
    // good. That is how the line brings nothing.
    for (const [name, files] of Object.entries({ weather: weatherTiles, screens: screenFiles }))
      await page.route(files, () => void asked.add(name));
    page.on('request', (request) => baseMapTiles.test(request.url()) && asked.add('base map'));
  });
  await expect.poll(() => [...asked]).toEqual(['weather']);
  // Each poll ends the waits anew, so that one which began after an earlier call is ended as well.
  // Sorting makes the result independent of the order in which the requests came.
  const endTurns = async () => {
    await page.evaluate(() => endWaits());
    return [...asked].sort();
  };
  await expect.poll(endTurns).toEqual(['base map', 'screens', 'weather']);
  await close();
});

test('the next start asks for no weather that the server lets the device keep', async () => {
  const { page, close } = await openApp('/#?temp,50.000,14.000,5');
  const asked = new Set<string>();
  const askedAgain: string[] = [];
  let kept: string[] = [];
  // Addresses are noted without their query, whereas a stored key may still carry one, so the key
  // only has to begin with the address.
  const isKept = (address: string) => kept.some((url) => url.startsWith(address));
  let isSecond = false;
  page.on('requestfinished', (request) => {
    const [address = ''] = request.url().split('?');
    if (!address.includes('/wm_grid_257/')) return;
    // The first start only collects addresses. The second notes just those that are already
    // stored, so weather the device doesn't keep may be asked for again.
    if (!isSecond) asked.add(address);
    else if (isKept(address)) askedAgain.push(address);
  });
  const waitForWeather = () =>
    page.waitForFunction(() => {
      const { renderers, store } = K as unknown as typeof import('@kovraCore');
      return renderers?.tileLayer.isOpen && !store.get('tileLayerLoaderPresent');
    });
  const readKept = () =>
    page.evaluate(async () => {
      // Turns a database request into a promise. No `await` stands between opening the transaction
      // below and `getAllKeys`, because an idle transaction closes by itself.
      const settle = <Value>(request: IDBRequest<Value>) =>
        new Promise<Value>((done) => (request.onsuccess = () => done(request.result)));
      const store = (await settle(indexedDB.open('pictures')))
        .transaction('pictures')
        .objectStore('pictures');
      return (await settle(store.getAllKeys())) as string[];
    });
  await waitForWeather();
  // Storing may lag behind the download, so the keys are read until they cover all addresses. The
  // check on the size matters because `every` is true for an empty list.
  await expect
    .poll(async () => {
      kept = await readKept();
      return asked.size > 0 && [...asked].every(isKept);
    })
    .toBe(true);
  // Set before the reload, so that even the first requests of the new start count as the second
  // round.
  isSecond = true;
  await page.reload();
  await waitForWeather();
  expect(askedAgain).toEqual([]);
  await close();
});
