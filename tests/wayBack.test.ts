import type { Locator, Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../core/index';
import { serveOnFixedDay } from './stress/serveOnFixedDay';
import { dragFinger } from './support/dragFinger';
import { holdRequests, waitLonger } from './support/holdRequests';
import { chooseInStarMenu } from './support/chooseInStarMenu';
import { openApp, waitUntilDrawn } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';
import { sleepUntil } from './support/sleepUntil';

declare const K: typeof core;

/** In Zurich a warning is in force, whatever the weather there. */
async function start(...[path, screen, prepare]: Parameters<typeof openApp>) {
  const now = Date.now();
  const warning = { severity: 'S', type: 'W', event: 'Gale', start: now, end: now + 8.64e7 };
  const app = await openApp(path, screen, async (page) => {
    await page.route(/\/capalerts\/47\.377(?!.*detailed)/, (route) => route.fulfill({ json: [warning] }));
    await prepare?.(page);
  });
  onTestFinished(app.close);
  return app;
}

const waitFor = (page: Page, ident: string) => page.locator(`#plugin-${ident}.open`).waitFor();
const close = (page: Page, ident: string) => page.locator(`#plugin-${ident}.open > .closing-x`).click();
const pressBack = (page: Page) => page.evaluate(() => K.mobileUtils.onAndroidBackButton());
const readPath = (page: Page) => page.evaluate(() => location.hash.split('?')[0]);
const readTime = (page: Page) => page.evaluate(() => K.store.get('timestamp'));
const readSearchBox = (page: Page) => page.locator('#search input').inputValue();
const ask = (page: Page, ident: string, params?: object) =>
  page.evaluate(([ident, params]) => void K.broadcast.emit('rqstOpen', ident, params), [
    ident as 'detail',
    params,
  ] as const);

/**
 * A point right of and below another one, between the marks, which open something. So do the names of towns, which move
 * and come later: there are none from now on.
 */
const findBareMap = (page: Page, [left, top]: [number, number]) =>
  page.evaluate(
    ([left, top]) => {
      K.cityLabels.disable();
      const places = Array.from({ length: 200 }, (_, i): [number, number] => [
        left + 20 * (i % 20),
        top + 20 * Math.floor(i / 20),
      ]);
      return places.find(([x, y]) => document.elementFromPoint(x, y)?.matches('canvas'))!;
    },
    [left, top] as const,
  );

const forecast = '#/47.377/8.542';

/** The forecast of Zurich with its warnings. Its menus, which close when they are left alone, stay open. */
async function openForecast(screen: 'phone' | 'desktop') {
  const { page, complaints } = await start(`/${forecast}?wind,47.3,8.5,7`, screen, (page) =>
    page.addInitScript(waitLonger, [5000, 10_000]),
  );
  await page.locator('#plugin-detail .nearby button').first().waitFor();
  await expect.poll(() => readSearchBox(page)).toContain('Zürich');
  return { page, complaints };
}

const expectForecast = async (page: Page) => {
  await waitFor(page, 'detail');
  await expect.poll(() => readPath(page)).toBe(forecast);
  await expect.poll(() => readSearchBox(page)).toContain('Zürich');
};

test('on a phone every way out of a screen leads to the one before it, as it was', async () => {
  const { page, complaints } = await openForecast('phone');
  const ways: Record<string, () => Promise<unknown>> = {
    cross: () => close(page, 'cap-alerts-detail'),
    arrow: () => page.locator('#plugin-cap-alerts-detail .plugin__title').click(),
    button: () => pressBack(page),
  };
  for (const leave of Object.values(ways)) {
    await page.locator('#plugin-detail .nearby').getByRole('button', { name: 'Weather warnings' }).click();
    await waitFor(page, 'cap-alerts-detail');
    await leave();
    await expectForecast(page);
  }

  await ask(page, 'airport', { id: 'LSZH' });
  await waitFor(page, 'airport');
  const nearest = page.locator('#plugin-airport').getByText('Nearest METARs');
  await nearest.scrollIntoViewIfNeeded();
  await ask(page, 'station', { id: 'ad-LSZH' });
  await waitFor(page, 'station');
  await close(page, 'station');
  const isInSight = () =>
    nearest.evaluate((heading) => {
      const { top } = heading.getBoundingClientRect();
      return top > 0 && top < innerHeight;
    });
  await expect.poll(isInSight).toBe(true);

  // The page before it is still scrolled.
  await page.getByRole('tab', { name: 'Webcams' }).tap();
  const webcams = page.getByRole('tabpanel', { name: 'Webcams' });
  const readScroll = () => webcams.evaluate(({ scrollTop }) => scrollTop);
  await expect
    .poll(async () => {
      await webcams.evaluate((list) => (list.scrollTop = 200));
      return readScroll();
    })
    .toBe(200);
  // A station is found again in its view and at its hour, too.
  const fiveHoursAgo = Date.now() - 5 * 3_600_000;
  await ask(page, 'station', { id: 'ad-LSZH', view: 'compare', moveToTimestamp: fiveHoursAgo });
  const age = page.locator('#plugin-station.open .station__how-old').first();
  await expect.poll(() => age.innerText()).toMatch(/^[45]h/);
  // So is the map, which a webcam moves.
  const readMap = () => page.evaluate(() => String(K.map.map.getCenter()));
  await page.evaluate(() => K.map.map.panBy([30, 30], { animate: false }));
  const leftMap = await readMap();
  await ask(page, 'webcams-detail', { id: 94891 });
  await waitFor(page, 'webcams-detail');
  await expect.poll(readMap).not.toBe(leftMap);
  await close(page, 'webcams-detail');
  await expect.poll(readMap).toBe(leftMap);
  await expect.poll(() => age.innerText()).toMatch(/^[45]h/);
  await expect.poll(() => readPath(page)).toBe('#/station/ad-LSZH/compare');
  await close(page, 'station');
  await expect.poll(readScroll).toBe(200);

  // An hour that is chosen in a forecast holds for the next place, so that the two can be compared.
  const readChosenTime = () => page.evaluate(() => K.getChosenTime());
  const mark = page.locator('#plugin-detail.open .time-mark');
  const findMarked = () =>
    mark.evaluate((element) => {
      const { offsetLeft, offsetWidth } = element as HTMLElement;
      return offsetLeft / offsetWidth;
    });
  await ask(page, 'detail', { lat: 46, lon: 9 });
  const column = page.locator('#plugin-detail.open [data-column="12"]').first();
  // A click would bring it into view first, and may choose what stands in the middle meanwhile.
  await column.evaluate((cell) => {
    const { left, width } = cell.getBoundingClientRect();
    cell.closest('.main-table__data-table')!.scrollLeft += left + width / 2 - innerWidth / 2;
  });
  await expect.poll(readChosenTime).toBeGreaterThan(Date.now());
  await expect.poll(findMarked).toBe(12);
  const chosen = await readChosenTime();
  await pressBack(page);
  await waitFor(page, 'airport');
  await ask(page, 'detail', { lat: 45, lon: 10 });
  await expect.poll(findMarked).toBe(12);
  await pressBack(page);
  await waitFor(page, 'airport');
  expect(await readChosenTime()).toBe(chosen);
  await pressBack(page);
  await expectForecast(page);
  await pressBack(page);
  await expect.poll(() => readPath(page)).toBe('#');
  await expect.poll(() => readSearchBox(page)).toBe('');
  expect(complaints).toEqual([]);
});

test('the way back brings no day that has gone, and no model without data where the map is', async () => {
  const [evening, morning] = ['2026-01-19T20:00Z', '2026-01-20T08:00Z'].map(Date.parse) as [number, number];
  const day = await serveOnFixedDay(new Date(evening).toISOString());
  onTestFinished(() => day.stop());
  const app = await openApp('/#?50.0,12.0,7', 'desktop', (page) => page.clock.setFixedTime(evening), {
    context: { baseURL: day.url },
  });
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(() => K.store.set('product', 'iconD2'));
  await ask(page, 'webcams');
  await waitFor(page, 'webcams');
  const denver = { lat: 39.7, lon: -105 };
  await ask(page, 'detail', denver);
  await waitFor(page, 'detail');
  await page.evaluate((place) => K.map.centerMap(place), denver);
  await page.waitForFunction(() => K.store.get('product') !== 'iconD2');

  await fetch(`${day.url}/sandbox/control`, { method: 'POST', body: JSON.stringify({ clock: morning }) });
  await sleepUntil(page, morning);
  await expect.poll(() => readTime(page)).toBe(morning);
  await close(page, 'detail');
  await waitFor(page, 'webcams');
  const readMap = () => page.evaluate(() => [K.store.get('timestamp'), K.store.get('product')]);
  expect(await readMap()).toEqual([morning, 'ecmwf']);

  // Under a radar, which has a time of its own, the hour waits for the next forecast.
  const chosen = morning + 30 * 3_600_000;
  await page.evaluate((ts) => K.store.set('timestamp', ts), chosen);
  await ask(page, 'detail', denver);
  await waitFor(page, 'detail');
  await page.evaluate(() => K.store.set('overlay', 'radar'));
  const isPlayed = () =>
    page.evaluate(
      () => K.plugins['radar-plus'].isOpen && K.store.get('timestamp') === K.store.get('radsatTimestamp'),
    );
  await expect.poll(isPlayed).toBe(true);
  await close(page, 'detail');
  await waitFor(page, 'webcams');
  expect(await isPlayed()).toBe(true);
  await page.evaluate(() => K.store.set('overlay', 'wind'));
  expect(await readTime(page)).toBe(chosen);
  await app.close();
});

test('nobody is led back to what another user had open', async () => {
  const app = await openApp('/#?47.3,8.5,7', 'desktop', signedInAs(await createUser()));
  const { page } = app;
  await waitUntilDrawn(app);
  await ask(page, 'webcams');
  await waitFor(page, 'webcams');
  await ask(page, 'detail', { lat: 47, lon: 8 });
  await waitFor(page, 'detail');
  const signInAnother = async () =>
    page.evaluate(
      async ({ email, password }) => {
        const answer = await K.http.post(`${K.servers.account}/api/login`, { data: { email, password } });
        await K.user.handleLoginResponse(answer as never, 'email');
      },
      await createUser(),
    );
  await signInAnother();
  // Whoever asks for it gets it.
  await ask(page, 'webcams');
  await waitFor(page, 'webcams');
  await close(page, 'webcams');
  await waitFor(page, 'detail');
  await close(page, 'detail');
  await page.locator('#plugin-detail').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.webcams.isOpenOrOpening)).toBe(false);

  await ask(page, 'alerts-edit', { action: 'new', lat: 47, lon: 8, name: 'My hut' });
  await waitFor(page, 'alerts-edit');
  // The session has ended by itself.
  const session = '**/account/api/info*';
  await page.route(session, (route) => route.fulfill({ json: { auth: false, userInfo: {} } }));
  await page.evaluate(() => K.user.checkAuth({ auth: false }, false));
  await page.reload();
  await waitUntilDrawn(app);
  await waitFor(page, 'alerts-edit');
  await page.unroute(session);
  await ask(page, 'login');
  await waitFor(page, 'login');
  await signInAnother();
  await page.locator('#plugin-login').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins['alerts-edit'].isOpenOrOpening)).toBe(false);
  await app.close();
});

test('a station that is gone back to is in sight, wherever the map was or is', async () => {
  const { page } = await start('/', 'phone');
  await page.waitForFunction(() => 'map' in K && K.map.map);
  await page.evaluate(() => void K.map.map.setView([20, 8], 5, { animate: false }));
  const letGo = await holdRequests(page, /obs\/measurement/);
  await ask(page, 'station', { id: 'ad-LSZH', source: 'search' });
  await waitFor(page, 'station');
  await ask(page, 'info');
  await waitFor(page, 'info');
  await close(page, 'info');
  await waitFor(page, 'station');
  letGo();
  const waitForSight = (place: [number, number]) =>
    expect.poll(() => page.evaluate((place) => K.map.map.getBounds().contains(place), place)).toBe(true);
  await waitForSight([47.46, 8.55]);

  await ask(page, 'station', { id: 'ad-KJFK' });
  await waitForSight([40.64, -73.78]);
  // The user has touched the map meanwhile.
  await page.dispatchEvent('#map-container', 'wheel');
  await ask(page, 'station', { id: 'ad-LSZH' });
  await waitForSight([47.46, 8.55]);
});

test('a touch of the map behind a half-open sheet opens nothing unseen and leaves the way back', async () => {
  const { page, complaints } = await openForecast('phone');
  await ask(page, 'airport', { id: 'LSZH' });
  await waitFor(page, 'airport');
  await page.getByRole('button', { name: 'Show on map' }).click();
  await page.locator('#plugin-airport.open-half').waitFor();
  const [x, y] = await findBareMap(page, [30, 60]);
  await page.touchscreen.tap(x, y);
  await dragFinger(page, [x, y], [x + 60, y + 60]);
  expect(await page.evaluate(() => K.plugins['picker-mobile'].isOpenOrOpening)).toBe(false);
  await pressBack(page);
  await expectForecast(page);
  expect(complaints).toEqual([]);
});

test('each station is a step, and one that was seen before is gone back to', async () => {
  const { page } = await openForecast('phone');
  const open = async (id: string) => {
    await ask(page, 'station', { id });
    await expect.poll(() => readPath(page)).toBe(`#/station/${id}`);
  };
  for (const id of ['ad-LSZH', 'wmo-110393', 'ad-LSZH', 'wmo-110393']) await open(id);
  await close(page, 'station');
  await expect.poll(() => readPath(page)).toBe('#/station/ad-LSZH');
  await pressBack(page);
  await expectForecast(page);

  await open('ad-LSZH');
  // As a tap on a marker does.
  await page.evaluate(() => {
    const options = { bubbles: true };
    const map = document.querySelector('#map-container')!;
    map.dispatchEvent(new PointerEvent('pointerdown', options));
    map.dispatchEvent(new MouseEvent('click', options));
  });
  await open('wmo-110393');
  await close(page, 'station');
  await page.locator('#plugin-station').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.detail.isOpenOrOpening)).toBe(false);
});

test.each(['phone', 'desktop'] as const)(
  'on a %s a screen stays until the one that takes its place has loaded, or for good',
  async (screen) => {
    const { page } = await openForecast(screen);
    const isForecastOpen = () => page.evaluate(() => K.plugins.detail.isOpen);
    let lose = () => {};
    const isLost = new Promise<void>((done) => (lose = done));
    const code = '**/plugins/settings-*.js';
    await page.route(code, (route) => isLost.then(() => route.abort()));
    await ask(page, 'settings');
    await page.locator('.busy-line').waitFor();
    expect(await isForecastOpen()).toBe(true);
    lose();
    const message = page.locator('.top-message').getByText('This could not be loaded.');
    await message.waitFor();
    expect(await isForecastOpen()).toBe(true);

    // Word of the one is none of the next one.
    await ask(page, 'info');
    await waitFor(page, 'info');
    await message.waitFor({ state: 'detached' });
    await close(page, 'info');
    await expectForecast(page);
  },
);

test('back and the home button call off what is still loading, which later takes nothing away', async () => {
  const { page } = await openForecast('phone');
  let deliver = () => {};
  const isDelivered = new Promise<void>((done) => (deliver = done));
  await page.route('**/plugins/{settings,station}-*.js', async (route) => {
    await isDelivered;
    await route.continue();
  });
  await ask(page, 'settings');
  await pressBack(page);
  const isSettingsComing = () => page.evaluate(() => K.plugins.settings.isOpenOrOpening);
  expect(await isSettingsComing()).toBe(false);
  await expectForecast(page);
  await ask(page, 'settings');
  await page.evaluate(() => K.broadcast.emit('back2home'));
  expect(await isSettingsComing()).toBe(false);

  await ask(page, 'station', { id: 'ad-LSZH' });
  await page.locator('#search input').click();
  await waitFor(page, 'search');
  deliver();
  await page.waitForFunction(() => K.plugins.station.isOpen);
  expect(await page.evaluate(() => K.plugins.search.isOpen)).toBe(true);
});

test('what waits for an answer does not open over what the user has gone on to', async () => {
  const signIn = signedInAs(await createUser('team.example'));
  let answer = () => {};
  const isAnswered = new Promise<void>((done) => (answer = done));
  const { page } = await start(`/${forecast}?wind,47.3,8.5,7`, 'phone', async (page) => {
    await signIn(page);
    await page.addInitScript(waitLonger);
    await page.route(/\/v1\/organizations(\?|$)/, (route) => isAnswered.then(() => route.continue()));
  });
  await expect.poll(() => readSearchBox(page)).toContain('Zürich');
  const addAlert = () => chooseInStarMenu(page, (target) => target.tap(), 'Add dashboard alert');
  await addAlert();
  await ask(page, 'info');
  await waitFor(page, 'info');
  answer();
  await page.locator('.org-logo').waitFor({ state: 'attached' });
  expect(await page.evaluate(() => K.plugins['alerts-edit'].isOpenOrOpening)).toBe(false);
  await close(page, 'info');
  await expectForecast(page);
  await addAlert();
  await waitFor(page, 'alerts-edit');
});

test('a search that is called off leads back, and what it finds begins anew', async () => {
  const { page } = await openForecast('phone');
  const box = page.locator('#search input');
  await box.click();
  await waitFor(page, 'search');
  await page.getByRole('button', { name: 'Cancel search' }).click();
  await expectForecast(page);

  // Also while it is still fading from the last time.
  await page.evaluate(async () => {
    const { broadcast } = K;
    broadcast.emit('rqstOpen', 'search');
    await Promise.resolve();
    broadcast.emit('rqstClose', 'search');
    await new Promise((done) => setTimeout(done, 100));
    broadcast.emit('rqstOpen', 'search');
  });
  await waitFor(page, 'search');
  expect(await page.evaluate(() => K.plugins.detail.isOpenOrOpening)).toBe(false);
  await box.fill('LSZB');
  await page.locator('#search-hits').getByText('LSZB').click();
  await waitFor(page, 'airport');
  await close(page, 'airport');
  await page.locator('#plugin-airport').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.detail.isOpenOrOpening)).toBe(false);
});

test('back closes a menu before the screen that it is in, and calls off what is to lie over that', async () => {
  const { page, complaints } = await openForecast('phone');
  const forecast = page.locator('#plugin-detail.open');
  const openSource = () => forecast.getByRole('button', { name: 'Display as' }).click();
  const menus: [open: () => Promise<unknown>, menu: Locator][] = [
    [() => page.getByRole('button', { name: 'Add to Favorites' }).click(), page.locator('.favourite-menu')],
    [openSource, forecast.getByText('Compare forecasts')],
  ];
  for (const close of [pressBack, (page: Page) => page.keyboard.press('Escape')]) {
    for (const [open, menu] of menus) {
      await open();
      await menu.waitFor();
      await close(page);
      await menu.waitFor({ state: 'detached' });
      expect(await forecast.isVisible()).toBe(true);
    }
  }

  const isComing = () => page.evaluate(() => K.plugins.multimodel.isOpenOrOpening);
  const release = await holdRequests(page, '**/plugins/multimodel-*.js');
  await openSource();
  await forecast.getByText('Compare forecasts').click();
  await page.locator('.busy-line').waitFor();
  await pressBack(page);
  expect(await isComing()).toBe(false);
  expect(await forecast.isVisible()).toBe(true);
  await ask(page, 'multimodel');
  expect(await isComing()).toBe(true);
  await close(page, 'detail');
  expect(await isComing()).toBe(false);
  await forecast.waitFor({ state: 'detached' });
  release();
  await page.evaluate(() => K.plugins.multimodel.load());
  expect(await page.evaluate(() => K.plugins.multimodel.isOpen)).toBe(false);
  expect(complaints).toEqual([]);
});

test('a tapped alert shows when it fires, not the view that was left at its place', async () => {
  const { page } = await openForecast('phone');
  await page.locator('#plugin-detail').getByRole('button', { name: 'Display as' }).click();
  await page.locator('#plugin-detail').getByRole('radio', { name: 'Wind' }).click();
  await expect.poll(() => readPath(page)).toBe(`${forecast}/wind`);
  await ask(page, 'settings');
  await waitFor(page, 'settings');
  const now = await readTime(page);
  const [timestamps, chosen] = [[now + 30 * 3_600_000], now + 40 * 3_600_000];
  const alert = { timestamps, moveToTimestamp: true, source: 'alerts-page' };
  await ask(page, 'detail', { lat: 47.377, lon: 8.542, ...alert });
  const table = page.locator('#plugin-detail').getByText('My Alerts').first();
  await table.waitFor();
  await expect.poll(() => readPath(page)).toBe(forecast);
  // Once the table has come to rest, the map has the full hour of its column.
  const readHoursOff = async () => {
    const time = await readTime(page);
    return time % 3_600_000 ? Infinity : Math.abs(time - timestamps[0]!) / 3_600_000;
  };
  await expect.poll(readHoursOff).toBeLessThan(3);
  // On a busy machine it may pause on its way, and tell the hour once more where it ends.
  const isAtRest = () =>
    page.evaluate(async () => {
      const table = document.querySelector('#plugin-detail .main-table__data-table')!;
      const { scrollLeft } = table;
      await new Promise((done) => setTimeout(done, 500));
      return table.scrollLeft === scrollLeft;
    });
  await expect.poll(isAtRest).toBe(true);

  // From then on the hour is the user's, also after a reload.
  await page.evaluate((ts) => K.store.set('timestamp', ts), chosen);
  await page.reload();
  await table.waitFor();
  await page.locator('#plugin-detail [data-column]').first().waitFor();
  expect(await readTime(page)).toBe(chosen);
});

test('warnings that the greeting has opened come back to the layer and place chosen since', async () => {
  const { page } = await start('/#?wind,50.0,14.0,7', 'desktop');
  const readMap = () => page.evaluate(() => [K.store.get('overlay'), K.map.map.getZoom()]);
  await ask(page, 'cap-alerts-detail', { lat: 47.377, lon: 8.542, source: 'hp' });
  await waitFor(page, 'cap-alerts-detail');
  await expect.poll(readMap).toEqual(['capAlerts', 5]);
  await ask(page, 'menu');
  await waitFor(page, 'menu');
  await page.evaluate(() => {
    K.map.centerMap({ lat: 60, lon: 20, zoom: 8 });
    return K.store.set('overlay', 'temp');
  });
  await expect.poll(readMap).toEqual(['temp', 8]);
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await waitFor(page, 'cap-alerts-detail');
  await page.locator('#plugin-menu').waitFor({ state: 'detached' });
  expect(await readMap()).toEqual(['temp', 8]);
});

test('whoever asks for a place gets it, also after a look beside it', async () => {
  const { page } = await openForecast('desktop');
  await page.mouse.click(...(await findBareMap(page, [500, 150])));
  await expect.poll(() => readPath(page)).not.toBe(forecast);
  await ask(page, 'favs');
  await waitFor(page, 'favs');
  await ask(page, 'detail', { lat: 47.377, lon: 8.542, name: 'Zürich', source: 'favs-page' });
  await expectForecast(page);
});

test('a forecast that is gone back to has the name under which it is asked for', async () => {
  const { page } = await openForecast('phone');
  await ask(page, 'favs');
  await waitFor(page, 'favs');
  await ask(page, 'detail', { lat: 47.377, lon: 8.542, name: 'Our harbour', source: 'favs-page' });
  await expect.poll(() => readSearchBox(page)).toBe('Our harbour');
});

test('a measured path outlasts the search for its next place', async () => {
  const { page } = await start('/');
  const path = '#/distance/47.00,8.00;46.00,9.00';
  await ask(page, 'distance', { coords: '47,8;46,9' });
  await expect.poll(() => readPath(page)).toBe(path);
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await waitFor(page, 'search');
  await pressBack(page);
  await waitFor(page, 'distance');
  await expect.poll(() => readPath(page)).toBe(path);
});

test('on a desktop the menu is passed by, and a click on the map ends the way back', async () => {
  const { page, complaints } = await openForecast('desktop');
  const openSettings = async () => {
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await page.locator('#plugin-menu').getByText('Settings').click();
    await waitFor(page, 'settings');
    await page.locator('#plugin-menu').waitFor({ state: 'detached' });
  };
  await ask(page, 'station', { id: 'ad-LSZH' });
  await waitFor(page, 'station');
  // What comes back lifts nothing that moves out over it.
  const getLiftPx = () =>
    page.evaluate(async () => {
      K.broadcast.emit('rqstClose', 'station');
      await Promise.resolve();
      const { offsetTop, offsetHeight, parentElement } =
        document.querySelector<HTMLElement>('#plugin-station')!;
      return [K.plugins.detail.isOpen, parentElement!.offsetHeight - offsetTop - offsetHeight];
    });
  expect(await getLiftPx()).toEqual([true, 0]);
  await expectForecast(page);

  await openSettings();
  await page.locator('#plugin-settings .plugin__title').click();
  await waitFor(page, 'menu');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await expectForecast(page);

  await openSettings();
  // What the user chooses on the map beside the pane is theirs.
  await page.locator('#plugin-rhbottom').getByRole('button', { name: 'GFS' }).click();
  const time = await page.evaluate(() => {
    const time = K.store.get('calendar')!.start + 40 * 3_600_000;
    K.store.set('timestamp', time);
    return time;
  });
  await expect.poll(() => page.evaluate(() => K.store.get('product'))).toBe('gfs');
  await close(page, 'settings');
  await expectForecast(page);
  await page.locator('#plugin-detail .forecast-table').first().waitFor();
  expect(await readTime(page)).toBe(time);
  expect(await page.evaluate(() => K.store.get('product'))).toBe('gfs');

  // A hit begins anew also where the search lies beside the forecast.
  await page.locator('#search input').fill('KJFK');
  await page.locator('#search-hits').getByText('KJFK').click();
  await waitFor(page, 'airport');
  await close(page, 'airport');
  await page.locator('#plugin-airport').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.detail.isOpenOrOpening)).toBe(false);
  await ask(page, 'detail', { lat: 47.377, lon: 8.542 });
  await expectForecast(page);

  await openSettings();
  await page.mouse.click(...(await findBareMap(page, [300, 250])));
  await close(page, 'settings');
  await page.locator('#plugin-settings').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.detail.isOpenOrOpening)).toBe(false);

  // Whoever asks for the storms again still has the one that they had chosen, and closes them for good.
  const openTool = async (name: string, ident: string) => {
    await page.locator('#plugin-rhbottom').getByRole('button', { name }).click();
    await waitFor(page, ident);
  };
  await openTool('Hurricane tracker', 'hurricanes');
  await page.locator('.storm-card').last().getByRole('button').first().click();
  await expect.poll(() => readPath(page)).toContain('#/hurricanes/');
  const path = await readPath(page);
  await openTool('About these data', 'info');
  await openTool('Hurricane tracker', 'hurricanes');
  await expect.poll(() => readPath(page)).toBe(path);
  await close(page, 'hurricanes');
  await expect.poll(() => readPath(page)).toBe('#');
  expect(complaints).toEqual([]);
});
