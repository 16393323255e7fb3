/*
 * Works the controls around the map in a running app: the columns of a desktop, the context menu,
 * the choice of base map, sharing, the embedded view and the credits. Tests act by mouse, by keys
 * or directly through `K`, then read the outcome from the store with `expectSetting` or from the
 * DOM. Both are polled in most places, because a setting or a pane follows its trigger with a
 * delay. `findBarriers` is called at moments when new parts have just appeared, so its place in
 * the sequence matters. Each test opens an app of its own and closes it at the end.
 */
import type { Page } from 'playwright';
import type { StoreKey } from '@kovraCore';
import { expect, test } from 'vitest';
import { findBarriers } from '../support/findBarriers';
import { holdRequests } from '../support/holdRequests';
import { openApp, waitUntilDrawn } from '../support/openApp';

type Core = typeof import('@kovraCore');

const start = '/#?wind,50.0,14.0,5';
/**
 * Hands back the poll itself, so the caller adds the matcher and awaits the whole. The key travels
 * as an argument because the function is run in the page, which can't see variables of the test.
 */
const expectSetting = (page: Page, key: StoreKey) =>
  expect.poll(() => page.evaluate((key) => (K as unknown as Core).store.get(key) as unknown, key));
const setView = (page: Page, lon: number, zoom: number) =>
  page.evaluate(
    ([lon, zoom]) => void (K as unknown as Core).map.map.setView([46.6, lon!], zoom),
    [lon, zoom],
  );

test('the columns of a desktop switch layer, level, markers, model and unit, and are arranged', async () => {
  // An init script runs before the scripts of the page, so the app already finds these three
  // favourites when it starts.
  const app = await openApp(start, 'desktop', (page) =>
    page.addInitScript(() => localStorage.setItem('settings_favOverlaysDesktop', '["temp","rain","wind"]')),
  );
  const { page } = app;
  await waitUntilDrawn(app);
  const [top, bottom] = [page.locator('#plugin-rhpane-top'), page.locator('#plugin-rhbottom')];
  const shortcut = (ident: string) => top.locator(`[data-ident="${ident}"]`);

  await shortcut('temp').waitFor();
  await page.keyboard.press('PageUp');
  await expectSetting(page, 'level').toBe('100m');
  expect(await top.getByRole('slider').count()).toBe(0);
  await page.keyboard.press('PageDown');
  // The arrow walks through the favourites in their order: from wind, the third, one step up leads
  // to rain, the second.
  await page.keyboard.press('ArrowUp');
  await expectSetting(page, 'overlay').toBe('rain');
  await top.getByRole('button', { name: 'Altitude', disabled: true }).waitFor();
  await shortcut('temp').click();
  await bottom.getByText('°C').click();
  await bottom.getByText('°F').waitFor();

  const gfs = bottom.getByRole('button', { name: /^GFS/ });
  // Holding these requests keeps the change to waves under way while the model is clicked. The
  // click must count for the layer that is coming, hence `gfsWaves`; without the hold the change
  // might be over before the click.
  const release = await holdRequests(page, /ecmwf-wam/);
  await page.evaluate(() => void (K as unknown as Core).store.set('overlay', 'waves'));
  await gfs.click();
  await expectSetting(page, 'overlay').toBe('waves');
  await expectSetting(page, 'product').toBe('gfsWaves');
  release();
  await shortcut('temp').click();
  await expectSetting(page, 'overlay').toBe('temp');

  // The same button as above now gives `gfs`, because the layer is temperature again.
  await gfs.click();
  await expectSetting(page, 'product').toBe('gfs');
  await bottom.getByRole('button', { name: /\d+ more/ }).click();
  await bottom.getByRole('button', { name: /^ICON-D2/ }).waitFor();

  await expectSetting(page, 'favPois').toEqual(['cams', 'cities', 'stations', 'metars', 'empty']);
  await bottom.getByLabel('Weather stations').click();
  // The tool for stations offers values of its own, and choosing one writes that value into
  // `pois`, here `temp`.
  await bottom.getByLabel('Reported temp.').click();
  await expectSetting(page, 'pois').toBe('temp');
  await bottom.getByRole('checkbox', { name: 'WMO' }).click();
  await expectSetting(page, 'displayWMOStations').toBe(false);
  expect(await findBarriers(page, '.rhpane')).toEqual([]);

  // The screen that a tool opens by keys gives the focus back to it.
  const about = bottom.getByLabel('About these data');
  await page.keyboard.press('Shift');
  await about.press('Enter');
  // Escape may be pressed only once the focus has reached the screen; before that, the key would
  // still go to the tool.
  await page.locator('#plugin-info:focus').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => about.evaluate((button) => button.matches(':focus'))).toBe(true);

  // Starts one step above the farthest view: a single click leads from 4 to 3, where the button
  // has to be disabled.
  await setView(page, 8, 4);
  await bottom.getByLabel('Zoom out').click();
  await bottom.getByRole('button', { name: 'Zoom out', disabled: true }).waitFor();
  await expectSetting(page, 'mapCoords').toMatchObject({ zoom: 3 });

  await page.setViewportSize({ width: 1080, height: 900 });
  await top.getByRole('button', { name: 'Menu' }).click();
  await page.locator('.search-input-icons').waitFor({ state: 'hidden' });
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.getByRole('button', { name: /Arrange/ }).click();
  expect(await findBarriers(page, '#plugin-menu')).toEqual([]);
  // The list starts as temp, rain, wind. Gust, dragged in from the menu onto temp, takes the place
  // before it without replacing it, and once rain is deleted gust, temp and wind remain.
  await shortcut('wind').dragTo(shortcut('rain'));
  await page.locator('#plugin-menu [data-ident="gust"]').dragTo(shortcut('temp'));
  await shortcut('rain').getByLabel('Delete').click();
  await expectSetting(page, 'favOverlaysDesktop').toEqual(['gust', 'temp', 'wind']);
  // Keys and screen readers can't drag.
  const tile = (ident: string) => page.locator(`#plugin-menu [data-ident="${ident}"]`);
  // A real mouse click on a tile changes nothing, so gust stays. Enter adds clouds at the end, and
  // a bare click event, which comes without a pointer, removes temp: gust, temp, wind becomes
  // gust, wind, clouds.
  await tile('gust').click();
  await tile('clouds').press('Enter');
  await tile('temp').dispatchEvent('click');
  await expectSetting(page, 'favOverlaysDesktop').toEqual(['gust', 'wind', 'clouds']);
  await top.getByRole('button', { name: 'Menu' }).click();
  await page.locator('#plugin-menu').waitFor({ state: 'detached' });
  await top.getByText('More layers...').waitFor();
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('the chosen layer shows also where users have colours of their own', async () => {
  const app = await openApp(start, 'desktop', undefined, { context: { forcedColors: 'active' } });
  const { page } = app;
  await waitUntilDrawn(app);
  const column = page.locator('#plugin-rhpane-top');
  // With forced colours the browser replaces the backgrounds and text colours of the page, so the
  // outline has to tell the chosen layer from the others. The address starts with wind.
  const readLook = (name: string) =>
    column.getByRole('button', { name }).evaluate((button) => getComputedStyle(button).outlineStyle);
  expect([await readLook('Wind'), await readLook('Temperature')]).toEqual(['solid', 'none']);
  await app.close();
});

test('a name makes way for the logo where that one comes to rest', async () => {
  const app = await openApp('/#?wind,36.8,-1.1,5', 'desktop');
  const { page } = app;
  // The selector leaves out covered names, so its count is 1 while the name can be read and 0
  // while it makes way.
  const name = page.locator('.city-1[data-temp]:not(.covered)', { hasText: 'Prague' });
  const logo = page.locator('#home-logo');
  await name.waitFor();
  const [from, to] = [(await logo.boundingBox())!, (await name.boundingBox())!];
  // The logo is shifted sideways only. If the two stood at different heights, it would pass the
  // name without touching it and the loop below would prove nothing.
  expect(Math.abs(from.y - to.y), 'the name stands beside the logo').toBeLessThan(20);
  // The way from the middle of the logo to the middle of the name, negative if the name stands
  // further left. `left` later grows by twice this way, because the middle of a free space moves
  // by half of what its left edge moves: 200 pixels more shift it by 100.
  const wayPx = to.x + to.width / 2 - from.x - from.width / 2;
  const leftPx = await logo.evaluate((logo) => parseFloat(getComputedStyle(logo).left));
  // A pane on the left moves the middle of what is free like this. The first times names that still come might do.
  for (const [px, count] of [
    [leftPx + 2 * wayPx, 0],
    [leftPx, 1],
    [leftPx + 2 * wayPx, 0],
    [leftPx, 1],
  ] as const) {
    await logo.evaluate((logo, px) => (logo.style.left = `${px}px`), px);
    await expect.poll(() => name.count()).toBe(count);
  }
  await app.close();
});

test('a right click offers the tools of its point, a near view the base maps, the bar a link', async () => {
  const app = await openApp(start, 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  const menu = page.locator('#plugin-contextmenu');

  await setView(page, 179, 5);
  await page.mouse.click(300, 300, { button: 'right' });
  await menu.getByText(/E1\d\d°/).waitFor();
  // Beyond the date line, and too low for the menu to stand below.
  await page.mouse.click(1000, 780, { button: 'right' });
  // At zoom 5 a pixel is about 0.044° wide (360° over 8192 pixels). The click lies 280 pixels
  // right of the middle, which makes 179° + 12.3° = 191.3°, to be shown as W168 and not as a
  // longitude above 180.
  await menu.getByText(/W16\d°/).waitFor();
  await page.locator('#plugin-contextmenu.open').waitFor();
  await expect.poll(() => menu.boundingBox().then((box) => box!.y + box!.height)).toBeLessThan(780);
  expect(await findBarriers(page)).toEqual([]);
  const marker = (await page.locator('.icon-dot').boundingBox())!;
  // The dot must stand where the click was, not a whole world further left or right, although the
  // longitude has been wrapped.
  expect(Math.abs(marker.x + marker.width / 2 - 1000)).toBeLessThan(3);

  await setView(page, 8, 12);
  await menu.waitFor({ state: 'detached' });
  expect(await page.locator('.icon-dot').count()).toBe(0);
  await page.getByRole('button', { name: 'Aerial' }).click();
  await page.locator('body[data-map="sat"]').waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await setView(page, 8, 6);
  await page.locator('#plugin-map-selector').waitFor({ state: 'detached' });

  // This is the middle of the window, so the forecast has to get the coordinates given to
  // `setView`; `closeTo` with one digit allows less than 0.05° of difference.
  await page.mouse.click(720, 450, { button: 'right' });
  await menu.getByRole('button', { name: 'Forecast for this location' }).click();
  await expectSetting(page, 'detailLocation').toMatchObject({
    lat: expect.closeTo(46.6, 1),
    lon: expect.closeTo(8, 1),
    source: 'contextmenu',
  });

  // The longitude may come out slightly below 8, for example as 7.99, so the pattern accepts both
  // digits.
  await page.waitForURL(/#\/46\.\d+\/[78]\.\d+/);
  // The test itself reads the clipboard further down, and the browser refuses that without this
  // permission.
  await page.context().grantPermissions(['clipboard-read']);
  await page.locator('#plugin-search-input').getByLabel('Share').click();
  await page.getByRole('button', { name: 'Copy link' }).click();
  expect(await findBarriers(page)).toEqual([]);
  await expect
    .poll(() => page.evaluate(() => navigator.clipboard.readText()))
    .toMatch(/web-site\/46\.\d+\/[78]\.\d+/);

  await page.evaluate(() => {
    const { broadcast } = K as unknown as Core;
    for (const ident of ['share', 'detail'] as const) broadcast.emit('rqstClose', ident);
    broadcast.emit('rqstOpen', 'embed-ui');
  });
  await setView(page, 8, 6);
  await page.locator('#embed-zoom').getByLabel('Zoom in').click();
  await expectSetting(page, 'mapCoords').toMatchObject({ zoom: 7 });
  // A double click counts as two presses of the button: 7 + 2 = 9.
  await page.locator('#embed-zoom').getByLabel('Zoom in').dblclick();
  await expectSetting(page, 'mapCoords').toMatchObject({ zoom: 9 });
  // One press too many at the nearest view, and one back.
  await setView(page, 8, 14);
  // The presses follow one another without a pause. From 14 they lead to 15 and 16, the third
  // finds no nearer view, and the one back ends at 15. If the surplus press were counted, the
  // result would be 16.
  await page.evaluate(() => {
    const { broadcast } = K as unknown as Core;
    for (const press of ['zoomIn', 'zoomIn', 'zoomIn', 'zoomOut'] as const) broadcast.emit(press);
  });
  await expectSetting(page, 'mapCoords').toMatchObject({ zoom: 15 });
  await setView(page, 8, 9);
  await page.locator('#legend-mobile').getByText('kt').waitFor();
  await page.locator('#mobile-ovr-select').click();
  await page.locator('#embed-zoom').waitFor({ state: 'hidden' });
  expect(app.complaints).toEqual([]);
  await app.close();
});

test("a model that can't be had leaves the map its own, with the credit for it", async () => {
  const app = await openApp('/', 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(() => (K as unknown as Core).store.set('product', 'ukv'));
  const credit = page.locator('[data-ref="bottomMessages"] > *');
  // The first model has to be in place with its credit before the route below makes requests for
  // metadata fail.
  await credit.first().waitFor({ state: 'attached' });
  await page.route('**/metadata/**', (route) => route.fulfill({ status: 404 }));
  const shown = await page.evaluate(async () => {
    const { store } = K as unknown as Core;
    // A rejected change would end the evaluation before the product is read, so the rejection is
    // swallowed and the product that remains is returned.
    await store.set('product', 'iconD2').catch(() => {});
    return store.get('product');
  });
  // The count of 1 means that the credit has neither vanished nor been doubled by the failed
  // change.
  expect([shown, await credit.count()]).toEqual(['ukv', 1]);
  await app.close();
});
