/*
 * Checks what greets the user at the start: the weather at home, pinned favourites, and the card
 * that may be an article, a live alert or a promotion. Most tests hand `openApp` a `prepare`
 * function that sets up accounts, clocks, routes and listeners, then act on the page and close it
 * themselves at the end. Many are about order: `holdRequests` keeps an answer or a piece of code
 * back until the function it returns is called, so a test decides what comes late. Expected
 * weather comes from the sandbox's `weatherAt`, and inner state is read through the page's `K`.
 */
import type { Page, Response, Route } from 'playwright';
import { expect, inject, test } from 'vitest';
import { weatherAt } from '../../../sandbox/world/weatherAt';
import { dragFinger } from '../../support/dragFinger';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { keepDry } from '../../support/keepDry';
import { openApp } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';
import { sleepUntil } from '../../support/sleepUntil';

/**
 * Used in casts of the page's global `K`. The casts are erased before a function is sent to the
 * browser and have no effect there.
 */
type Core = typeof import('@kovraCore');

/**
 * It has to be `var`: a global declared with `let` or `const` is no property of `globalThis`,
 * where the init script puts the function. It exists in the page, so the test calls it inside
 * `evaluate`.
 */
declare global {
  /** Answers the question for the position. */
  var allow: () => void;
}

const greeting = { greeting: true };
const thunderstorm = { type: 'storm', title: 'Storm', body: 'A thunderstorm is near' };

/**
 * Reads the kind from the first class of each tile, in the order of the document. A class put
 * before it in the markup would break these comparisons.
 */
const readKinds = (page: Page) =>
  page
    .locator('#plugin-startup-pin2hp li')
    .evaluateAll((tiles) => tiles.map(({ classList }) => classList[0]));

test('the greeting shows the weather at home and the pinned favourites, which a late card does not move', async () => {
  const user = await createUser('team.example');
  // Does nothing until `prepare` puts the real release in its place. The same pattern recurs in
  // the tests below.
  let sendCard = () => {};
  let answers: Promise<Response>[] = [];
  const prepare = async (page: Page) => {
    // The waits begin before the app asks, since an answer that has already come would not be
    // found. They are collected here and awaited after `openApp`.
    answers = [/fragment.*source=hp/, /pois\/v2\/airq\/\d+\?/].map((url) => page.waitForResponse(url));
    await signedInAs(user)(page);
    await keepDry(page);
    sendCard = await holdRequests(page, '**/startup/article*');
  };
  const { page, complaints, close } = await openApp('/', 'desktop', prepare, greeting);
  const [forecast, sensor] = await Promise.all(answers.map(async (answer) => (await answer).json()));
  const { temperature } = weatherAt({ lat: 46.948, lon: 7.447, ts: Date.now() });
  expect(Math.abs(forecast.now.temperature - temperature)).toBeLessThan(0.5);
  const shown = parseInt(await page.locator('.now .temperature').innerText());
  // The tile shows whole degrees, so 12.5 °C may stand there as 13. The hundredth above one half
  // allows for floating-point error.
  expect(Math.abs(shown - (forecast.now.temperature - 273.15))).toBeLessThan(0.51);
  await expect.poll(() => page.locator('#q').inputValue()).toContain('Bern');
  await expect.poll(() => page.locator('li.station').last().innerText()).toContain(String(sensor.aqi));

  const tiles = page.locator('#plugin-startup-pin2hp li');
  const findRow = () =>
    page.locator('#plugin-startup-pin2hp').evaluate(({ offsetTop }: HTMLElement) => offsetTop);
  // Measured while the card is still held. A card that pushed the row down on arrival would change
  // this number.
  const before = await findRow();
  sendCard();
  await page.locator('#plugin-startup-articles.open').waitFor();
  expect(await findRow()).toBe(before);
  expect(await findBarriers(page, '#search')).toEqual([]);
  await page.locator('#plugin-startup-articles a').press('Tab');

  await page.getByRole('button', { name: 'Arrange' }).click();
  // Dropping near the left edge of the first tile puts the second one before it, so the airport
  // comes to lead the row.
  await tiles.nth(1).dragTo(tiles.first(), { targetPosition: { x: 10, y: 40 } });
  await expect.poll(() => readKinds(page)).toEqual(['airport', 'fav', 'station', 'station', 'webcam']);
  await tiles.last().getByRole('button', { name: 'Unpin' }).click();
  await expect.poll(() => readKinds(page)).toEqual(['airport', 'fav', 'station', 'station']);
  await page.getByRole('button', { name: 'Done' }).click();
  await tiles.first().click();
  await page.locator('#plugin-airport.open').waitFor();
  await expect.poll(() => page.locator('.plugin-startup-element').count()).toBe(0);

  // Opening the airport has taken the greeting away; going home must bring it back with a forecast
  // that can be clicked.
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('back2home'));
  await page.locator('#plugin-startup-weather .forecast').click();
  await page.locator('#plugin-detail.open').waitFor();
  expect(complaints).toEqual([]);
  await close();
});

test('favourites that come late stand below the card, which stays where it is', async () => {
  const user = await createUser('team.example');
  let sendFavourites = () => {};
  const prepare = async (page: Page) => {
    await signedInAs(user)(page);
    await keepDry(page);
    // Here the favourites are held and the card comes first, the reverse of the test above.
    sendFavourites = await holdRequests(page, '**/data/favs*');
  };
  const { page, close } = await openApp('/', 'desktop', prepare, greeting);
  const readTop = (selector: string) =>
    page.locator(selector).evaluate((element) => element.getBoundingClientRect().top);
  await page.locator('#plugin-startup-articles.open').waitFor();
  // The card's position before the favourites arrive is the measure for both checks below: the
  // card keeps it, and the row of tiles starts further down.
  const before = await readTop('#plugin-startup-articles');
  sendFavourites();
  await page.locator('#plugin-startup-pin2hp li').first().waitFor();
  expect(await readTop('#plugin-startup-articles')).toBe(before);
  expect(await readTop('#plugin-startup-pin2hp')).toBeGreaterThan(before);
  await close();
});

// Playwright reads these as hours, minutes and seconds, or minutes and seconds. From 23:50,
// `20:00` leads to 00:10 of the next day and `50:00:00` to 01:50 three dates later.
test.each([
  ['for days', '50:00:00'],
  ['over midnight', '20:00'],
])('a start screen that has stood %s is that of today', async (_, pause) => {
  const user = await createUser('team.example');
  const prepare = async (page: Page) => {
    // The page gets its fake clock before the app loads, so that the app's timers run on it. Ten
    // minutes before midnight even the short pause changes the date.
    await page.clock.install({ time: new Date().setHours(23, 50, 0, 0) });
    await signedInAs(user)(page);
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  await page.locator('#plugin-startup-weather .now').waitFor();
  // The servers' clock is another one, so the report may be of any age.
  await page.locator('#plugin-startup-pin2hp .airport .age').getByText(/\S/).waitFor();
  // Weather, live alerts, favourites and the airport's report must all be asked for again. The
  // waits start before the clock jumps, or quick requests would be missed.
  const renewals = [/fragment.*source=hp/, /live-alerts/, /fragment.*favs-on-top/, /metar/].map((url) =>
    page.waitForRequest(url),
  );
  // Until the answer is there nothing of the day before is shown as the present.
  const answer = await holdRequests(page, /fragment/);
  // Jumps ahead and fires each due timer at most once, much as when a sleeping device wakes up.
  await page.clock.fastForward(pause);
  await page.locator('#plugin-startup-weather .now').waitFor({ state: 'detached' });
  answer();
  await page.locator('#plugin-startup-weather .now').waitFor();
  await Promise.all(renewals);
  await close();
});

test('weather that nobody can renew stays with its age, and is missed aloud where there is none', async () => {
  // A fixed morning hour keeps the 91 minutes of this test within one day, so that no change of
  // date renews the weather.
  const morning = new Date().setHours(9, 0, 0, 0);
  const minuteMs = 60_000;
  let isFailing = true;
  const prepare = async (page: Page) => {
    await page.clock.install({ time: morning });
    // The handler reads `isFailing` anew for each request, so the test can switch the failure on
    // and off without touching the route.
    await page.route(/fragment.*source=hp/, (route) =>
      isFailing ? route.fulfill({ status: 503 }) : route.fallback(),
    );
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  const weather = page.locator('#plugin-startup-weather');
  // The request fails again after this tap. Once `isFailing` is off, the weather has to appear
  // without another tap.
  await weather.getByRole('button', { name: 'Retry' }).tap();
  await weather.getByText('This could not be loaded').waitFor();
  isFailing = false;
  await weather.locator('.now').waitFor();

  isFailing = true;
  // After 90 minutes without an answer the old weather stays and its age reads `1h`, in whole
  // hours. A minute later a request succeeds and the age disappears.
  await sleepUntil(page, morning + 90 * minuteMs);
  await weather.locator('.now .age').getByText('1h').waitFor();
  isFailing = false;
  await sleepUntil(page, morning + 91 * minuteMs);
  await weather.locator('.now .age').waitFor({ state: 'detached' });
  await weather.locator('.now').waitFor();
  await close();
});

test('from the card to the article with its embeds and claps; a card that is swiped away makes room for the next', async () => {
  const user = await createUser();
  // Collects the address of every request from `prepare` on. `count` searches it, so a count of
  // zero means that nothing was asked for since the start.
  const asked: string[] = [];
  const prepare = async (page: Page) => {
    await signedInAs(user)(page);
    await keepDry(page);
    await installFakeHost(page, 'android', {
      'Geolocation.getCurrentPosition': { yield: { coords: { latitude: 46.948, longitude: 7.447 } } },
    });
    // Midnight would bring another article.
    let article: Promise<unknown> | undefined;
    // `??=` keeps the promise of the first answer, so later requests, even one made before that
    // answer is there, get the same article.
    await page.route('**/startup/article*', async (route) =>
      route.fulfill({ json: await (article ??= route.fetch().then((answer) => answer.json())) }),
    );
    // An answer that does not tell the new count.
    await page.route('**/upvote*', async (route) =>
      route.fulfill({ response: await route.fetch(), json: {} }),
    );
    page.on('request', (request) => asked.push(request.url()));
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  const count = (pattern: RegExp) => asked.filter((url) => pattern.test(url)).length;
  const card = page.locator('#plugin-startup-articles.open a');
  const address = (await card.getAttribute('href'))!;
  const id = /\d+$/.exec(address)![0];

  // Fails one request, so the article opens with an error and loads after `Retry`.
  await page.route('**/detail*', (route) => route.abort(), { times: 1 });
  await card.tap();
  await page.getByRole('button', { name: 'Retry' }).tap();
  const accept = page.getByRole('button', { name: 'Accept cookies' });
  await accept.last().scrollIntoViewIfNeeded();
  // Before consent nothing may be asked of the outside services whose content the article embeds.
  expect(count(/video-network\/embed|widgets\.js/)).toBe(0);
  expect(await findBarriers(page, '#plugin-articles')).toEqual([]);
  // Consent counts for one embed. The last one loads, while the video above it must still have
  // made no request.
  await accept.last().tap();
  await page.frameLocator('.post-frame').getByText('Sample network').waitFor();
  // The widget's script may run in the frame but must not stand in the article's own document.
  expect(await page.locator('script[src*="widgets.js"]').count()).toBe(0);
  expect(count(/video-network\/embed/)).toBe(0);
  // Without `last()` Playwright insists on a single match, so this also shows that the button of
  // the accepted embed is gone.
  await accept.tap();
  await page.frameLocator('.embed-container iframe').locator('video').waitFor();

  const clap = page.locator('.interactions [aria-pressed]');
  const claps = Number(await clap.innerText());
  // Both clicks happen in one turn of the page, before any answer can come. Together they must
  // count as one clap and, as checked further down, one request. The stubbed answer is empty, so
  // the new number cannot come from the server.
  await clap.evaluate((button: HTMLElement) => [button.click(), button.click()]);
  await expect.poll(() => clap.innerText()).toBe(String(claps + 1));
  // Without an id the pane shows the list in place of the reader.
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'articles'));
  await page.locator('#plugin-articles:not(:has(.reader)) .article-list h2').first().waitFor();
  expect(await findBarriers(page, '#plugin-articles')).toEqual([]);
  // Opened again, the article must still know that it was clapped for.
  await page.evaluate(
    (id) => (K as unknown as Core).broadcast.emit('rqstOpen', 'articles', { id }),
    address.split('/').at(-1),
  );
  await expect.poll(() => clap.getAttribute('aria-pressed')).toBe('true');
  expect(count(/upvote/)).toBe(1);
  await expect.poll(() => page.url()).toContain(`${inject('appUrl')}/#/articles/${id}?`);

  await page.evaluate(() => (K as unknown as Core).broadcast.emit('back2home'));
  await page.locator('#plugin-articles').waitFor({ state: 'detached' });
  await card.waitFor();
  const { y, height } = (await card.boundingBox())!;
  // Swipes the card 200 px to the left at half its height.
  await dragFinger(page, [240, y + height / 2], [40, y + height / 2], 100);
  // Runs in the page, so the id has to be passed as an argument; the `id` of the test is out of
  // its reach there.
  const readCounter = (id: string) => (K as unknown as Core).promo.getCounter(`article-${id}`);
  await expect.poll(() => page.evaluate(readCounter, id)).toMatchObject({ displayed: 1000 });
  const readHints = () => (K as unknown as Core).promo.getCounter('articleDeleteButtonPromo');
  await expect.poll(() => page.evaluate(readHints)).toMatchObject({ displayed: 1 });
  await expect.poll(() => readHostCalls(page, 'Haptics.impact')).toEqual([{ style: 'LIGHT' }]);

  // With the first article swiped away, the next greeting has to show a different card.
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('back2home'));
  // Until it has opened, the card takes no tap.
  await page.locator('.plugin-startup-element.open').getByText('Follow every tropical storm').tap();
  await page.locator('#plugin-hurricanes.open').waitFor();
  await close();
});

test('a question for the position that nobody answers holds up neither the greeting nor the way home', async () => {
  const prepare = async (page: Page) => {
    await keepDry(page);
    await page.addInitScript(() => {
      // Stands in for a browser whose question is still open: the callback is kept in `allow`, and
      // nothing is answered until the test calls it. An init script runs before the app's own
      // code, so the app already meets this version.
      navigator.geolocation.getCurrentPosition = (onFound) =>
        (globalThis.allow = () =>
          onFound({ coords: { latitude: 50.08, longitude: 14.42 } } as GeolocationPosition));
    });
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  const place = page.locator('#q');
  await page.locator('#plugin-startup-weather .now').waitFor();
  await expect.poll(() => place.inputValue()).toContain('Bern');
  // Rounded to whole degrees, so home at 46.948, 7.447 reads as 47, 7 and the later position as
  // 50, 14.
  const readPlace = () =>
    page.evaluate(() => {
      const { lat, lng } = (K as unknown as Core).map.map.getCenter();
      return [lat, lng].map(Math.round);
    });
  // Moves the map far from home without animation, so that the `Home` button has a visible effect.
  await page.evaluate(() => (K as unknown as Core).map.map.setView([20, 20], 5, { animate: false }));
  await page.getByRole('button', { name: 'Home' }).tap();
  await expect.poll(readPlace).toEqual([47, 7]);
  const card = page.locator('#plugin-startup-articles.open');
  // Marks this very element. A card that was removed and drawn again would lack the attribute,
  // even if it looked the same.
  await card.evaluate((element) => element.setAttribute('data-seen', ''));
  await page.evaluate(() => allow());
  await expect.poll(readPlace).toEqual([50, 14]);
  await expect.poll(() => place.inputValue()).toContain('Prague');
  // What the user may be reading stays.
  await page.locator('#plugin-startup-weather .now').waitFor();
  expect(await card.getAttribute('data-seen')).toBe('');

  // So it does until live alerts can take its place, whose code may be long on its way.
  await page.route('**/live-alerts/**', (route) => route.fulfill({ json: { alerts: [thunderstorm] } }));
  // The wait shows that the alert's code has been asked for, so the check of the card below falls
  // into the time in which that code is on its way.
  const askedForCode = page.waitForRequest(/startup-live-alerts.*js/);
  const sendCode = await holdRequests(page, /startup-live-alerts.*js/);
  // `void` keeps `evaluate` from waiting for the promise, which may depend on the code that is
  // held until `sendCode`.
  await page.evaluate(() => {
    void (K as unknown as Core).startup.showStartupElements({ lat: 40, lon: 10 }, true);
  });
  await askedForCode;
  expect(await card.getAttribute('data-seen')).toBe('');
  sendCode();
  await page.locator('#plugin-startup-live-alerts').getByText(thunderstorm.body).waitFor();
  await card.waitFor({ state: 'detached' });
  await close();
});

test('a live alert comes though the article that was asked for before it has come late, which counts as not shown', async () => {
  // One release for each step: the alerts' answer, the code of the article and the code of the
  // alert.
  let [sendAnswer, sendArticle, sendCard] = Array.from({ length: 3 }, () => () => {});
  const prepare = async (page: Page) => {
    await page.route('**/live-alerts/**', (route) => route.fulfill({ json: { alerts: [thunderstorm] } }));
    sendAnswer = await holdRequests(page, '**/live-alerts/**');
    sendArticle = await holdRequests(page, /startup-articles.*js/);
    sendCard = await holdRequests(page, /startup-live-alerts.*js/);
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  // Each wait makes sure that one step has begun before the next is let go. The article's code is
  // loading when the alert is answered, and it arrives while the alert's own code is still held.
  await page.waitForFunction(() => (K as unknown as Core).plugins['startup-articles'].loading);
  sendAnswer!();
  await page.waitForFunction(() => (K as unknown as Core).plugins['startup-live-alerts'].loading);
  sendArticle!();
  await page.waitForFunction(() => (K as unknown as Core).plugins['startup-articles'].isLoaded);
  // The article's code is loaded by now, yet the alert has already won the place, so nothing of
  // the article may be drawn.
  expect(await page.locator('#plugin-startup-articles').count()).toBe(0);
  sendCard!();
  await page.locator('#plugin-startup-live-alerts').getByText(thunderstorm.body).waitFor();
  const readShown = () => (K as unknown as Core).idbInstances.seenPromosIdb.getAll();
  // An article that was not shown must not be recorded as seen either; otherwise it could be
  // passed over later.
  expect(JSON.stringify(await page.evaluate(readShown))).not.toContain('article-');
  await close();
});

test('the notice of a new version gives way to no live alert where the device turns out to be', async () => {
  // Dated 60 days back. A later test gives no date and expects no notice, so this field is needed
  // here.
  const released = { majorVersion: 99, releasedAt: new Date(Date.now() - 60 * 86_400_000) };
  const prepare = async (page: Page) => {
    await page.route('**/last-major*', (route) => route.fulfill({ json: released }));
    await page.route('**/live-alerts/**', (route) => route.fulfill({ json: { alerts: [thunderstorm] } }));
  };
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  await page.locator('#plugin-startup-promos.open').waitFor();
  // Runs as one piece in the page, so that no round trip to the test comes between the alert's
  // answer and the look at the plugin's state.
  const isReplaced = await page.evaluate(async () => {
    const { fetch, plugins, startup, utils } = K as unknown as Core;
    const place = { lat: 40, lon: 10 };
    await startup.showStartupElements(place, true);
    // Joins the greeting's own request, which goes on with the answer in the same turn.
    await fetch.getLiveAlerts(place);
    await utils.wait(0);
    return plugins['startup-live-alerts'].isOpenOrOpening;
  });
  expect(isReplaced).toBe(false);
  await close();
});

test('a first greeting waits for a place that is known, and keeps asking for its name, warnings and live alerts', async () => {
  const refused = new Set<string>();
  // Answers 503 the first time an address is asked and lets it through afterwards. The query is
  // cut off, so a repeated request with other parameters still counts as the same address.
  const refuseOnce = (route: Route) => {
    const [address = ''] = route.request().url().split('?');
    if (refused.has(address)) return route.fallback();
    refused.add(address);
    return route.fulfill({ status: 503 });
  };
  // Begins now and lasts for two and a half hours, so it is in force during the test.
  const warning = {
    ...{ id: 1, severity: 'E', type: 'W', event: 'Hurricane', start: Date.now(), end: Date.now() + 9e6 },
    startLocal: { weekday: 'MON', hour: 6 },
    endLocal: { weekday: 'MON', hour: 18 },
  };
  const forecasts: string[] = [];
  const prepare = async (page: Page) => {
    // Adds one entry for each request for the home forecast and nothing for others, as a failed
    // match spreads an empty list.
    page.on('request', (request) => forecasts.push(...(/fragment.*source=hp/.exec(request.url()) ?? [])));
    await page.route('**/capalerts/**', (route) => route.fulfill({ json: [warning] }));
    await page.route('**/live-alerts/**', (route) => route.fulfill({ json: { alerts: [thunderstorm] } }));
    // Playwright asks the route registered last first. `refuseOnce` therefore stands after the two
    // routes with answers, and its `fallback` leads on to them.
    await page.route(/umisteni|reverse|capalerts|live-alerts\//, refuseOnce);
    // Whether the app is old may stay unknown.
    await holdRequests(page, '**/last-major*');
  };
  // Without permissions the device tells no position, so the place has to come from the server,
  // whose first answer is refused as well.
  const refusedPosition = { ...greeting, context: { permissions: [] } };
  const { page, close } = await openApp('/', 'phone', prepare, refusedPosition);
  await page.locator('#plugin-startup-weather .cap-lines').getByText('Hurricane').first().waitFor();
  await expect.poll(() => page.locator('#q').inputValue()).toContain('Bern');
  await page.locator('#plugin-startup-live-alerts').getByText(thunderstorm.body).waitFor();
  // One address each for the position, its name, the warnings and the live alerts, all refused
  // once and asked again.
  expect(refused.size).toBe(4);
  // Exactly one request for the weather: none went out for a provisional place while the position
  // was still unknown.
  expect(forecasts).toHaveLength(1);
  await close();
});

test('warnings that nobody can tell of are not passed over in silence', async () => {
  const prepare = (page: Page) => page.route('**/capalerts/**', (route) => route.fulfill({ status: 503 }));
  const { page, close } = await openApp('/', 'phone', prepare, greeting);
  await page.getByRole('img', { name: 'The warnings could not be loaded' }).waitFor();
  // The failure is lifted without any action by the user, so the notice goes away only if the app
  // asks again by itself.
  await page.unroute('**/capalerts/**');
  await page.getByRole('img', { name: 'The warnings could not be loaded' }).waitFor({ state: 'detached' });
  await close();
});

test('the map of a first start goes where the device is once the user allows it', async () => {
  // The device is at latitude 50, while the map is expected to begin at 47. The two differ so that
  // the move can be seen.
  const state = { firstRun: true, context: { geolocation: { latitude: 50.08, longitude: 14.42 } } };
  const { page, close } = await openApp('/', 'phone', undefined, state);
  await page.getByRole('button', { name: 'Set units' }).tap();
  const readLatitude = () => page.evaluate(() => Math.round((K as unknown as Core).map.map.getCenter().lat));
  // Checked before `Continue`: up to that step the map must not have gone to the device.
  await expect.poll(readLatitude).toBe(47);
  await page.getByRole('button', { name: 'Continue', exact: true }).tap();
  await expect.poll(readLatitude).toBe(50);
  await close();
});

test('nobody hears of a new version that nobody dates', async () => {
  const { page, close } = await openApp('/', 'phone', (page) =>
    page.route('**/last-major*', (route) => route.fulfill({ json: { majorVersion: 99 } })),
  );
  // `startupUtils` is added to `K` while the app runs, so calling it right after opening could be
  // too early.
  await page.waitForFunction(() => 'startupUtils' in K);
  const tell = () => (K as unknown as Core).startupUtils.openObsoleteApp();
  expect(await page.evaluate(tell)).toBe(false);
  await close();
});

test('an article that opens by itself takes the place of nothing that the user has come for or begun', async () => {
  const { page, close } = await openApp('/#/50.08/14.42?launchedBy:notification-alert', 'phone', keepDry);
  await page.locator('#plugin-detail.open').waitFor();
  // Each call makes a new id, so no article counts as seen already. The cases then differ in what
  // the user has done, and the boolean tells whether the article opened.
  const isOpened = () =>
    page.evaluate(() => {
      const { startupUtils, store } = K as unknown as Core;
      store.set('sessionCounter', 5);
      const data = { id: crypto.randomUUID(), importance: 'whatsNew' };
      return startupUtils.openWhatsNewArticle(Promise.resolve({ data }) as never);
    });
  const goHome = () => page.evaluate(() => (K as unknown as Core).broadcast.emit('back2home'));
  // The app was started with a place in its address and shows the detail pane, which the article
  // must not replace.
  expect(await isOpened()).toBe(false);

  await goHome();
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'login'));
  await page.locator('#plugin-login.open').waitFor();
  expect(await isOpened()).toBe(false);

  // Some taps leave the greeting in place.
  await goHome();
  // Sends the press without the click that would follow, so the greeting stays open but the user
  // has begun something.
  await page.getByRole('button', { name: 'Home' }).dispatchEvent('pointerdown');
  expect(await isOpened()).toBe(false);

  await goHome();
  // The counterpart to the refusals above: on an untouched greeting the same kind of article does
  // open, so the article's data was not what held it back.
  expect(await isOpened()).toBe(true);
  await page.locator('#plugin-articles.open').waitFor();
  await close();
});

test('who goes on while the device looks for its position is not taken home', async () => {
  const { page, close } = await openApp('/', 'phone', async (page) => {
    // The servers tell no position either, until they are let.
    await page.route('**/services/umisteni*', (route) => route.fulfill({ status: 500 }));
  });
  // Waits until the app has put the class of an overlay on the body, so that the map is moved
  // after the start and not during it.
  await page.waitForFunction(() => /\boverlay-\w/.test(document.body.className));
  const moves = await page.evaluate(async () => {
    const { broadcast, map, store } = K as unknown as Core;
    const readPlace = () => {
      const { lat, lng } = map.map.getCenter();
      return [lat, lng].map(Math.round);
    };
    // Gives the map 800 ms to carry out a move, so that a wrong one would show in the next
    // reading.
    const comeToRest = () => new Promise((done) => setTimeout(done, 800));
    // The map is moved before the place becomes known. The `newLocation` that follows must leave
    // it where it is.
    map.map.setView([20, 20], 5, { animate: false });
    broadcast.emit('newLocation', { lat: 50, lon: 14, ts: 0, source: 'api', name: '' });
    await comeToRest();
    const places = [readPlace()];

    store.set('startUp', 'gps');
    let find = () => {};
    // Keeps the latest callback in `find`, so that the position comes when the test says so.
    navigator.geolocation.getCurrentPosition = (onFound) =>
      (find = () => onFound({ coords: { latitude: 50, longitude: 14 } } as GeolocationPosition));
    broadcast.emit('back2home');
    // Pressing on the map while the position is still being sought counts as going on, and the
    // answer released next must not take the map home.
    map.map.getContainer().dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    find();
    await comeToRest();
    places.push(readPlace());

    // Who goes home meanwhile after all, to a place of their own, stays there.
    store.set('gpsLocation', null);
    broadcast.emit('back2home');
    map.map.getContainer().dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    store.set('startUp', 'location');
    store.set('homeLocation', { lat: 30, lon: 30 });
    broadcast.emit('back2home');
    // Waits for the journey to the chosen home to end. The position still outstanding is released
    // after that and must not draw the map away to 50, 14.
    while (readPlace().join() !== '30,30') await comeToRest();
    find();
    await comeToRest();
    return [...places, readPlace()];
  });
  expect(moves).toEqual([
    [20, 20],
    [20, 20],
    [30, 30],
  ]);

  // Elsewhere than at the last start, too, the map starts at the zoom that the user has chosen.
  const zooms = await page.evaluate(() => {
    const { map, startup, store } = K as unknown as Core;
    // Both rounds begin at zoom 8, so the second result shows that without a chosen zoom the map
    // goes to 5 and does not simply keep the present one. The zoom is read in the same turn,
    // before the promise settles.
    return ([8, null] as const).map((zoom) => {
      store.set('startUpZoom', zoom);
      map.map.setView([20, 20], 8, { animate: false });
      startup.unsetShouldBeHidden();
      void startup.showStartupElements({ lat: 50, lon: 14 });
      return map.map.getZoom();
    });
  });
  expect(zooms).toEqual([8, 5]);
  await close();
});
