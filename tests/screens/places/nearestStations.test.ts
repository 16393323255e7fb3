/*
 * Opens the list of stations near a forecast in a running page and checks where it leads, on a
 * phone and on a desktop. Both tests emit rqstOpen for a place and click the nearest-stations
 * button in the forecast; the first goes on to layout, sort order and a change of place, the
 * second serves a malformed station. The opened apps gather in one shared array, which a hook
 * closes after the last test, so a failed expectation leaves no page behind.
 */
import { afterAll, expect, test } from 'vitest';
import type * as core from '../../../core/index';
import { openApp, type OpenedApp, waitUntilDrawn } from '../../support/openApp';

declare const K: typeof core;

const apps: OpenedApp[] = [];
afterAll(() => Promise.all(apps.map((app) => app.close())));

const list = '#plugin-nearest-stations';

test.each(['phone', 'desktop'] as const)(
  'the stations near a forecast are a tap away and on the screen: %s',
  async (screen) => {
    const app = await openApp('/#?wind,46.948,7.447,8', screen);
    apps.push(app);
    const { page } = app;
    await waitUntilDrawn(app);
    await page.evaluate(() => K.broadcast.emit('rqstOpen', 'detail', { lat: 46.948, lon: 7.447 }));
    if (screen === 'desktop') {
      for (const ident of ['nearest-webcams', 'nearest-stations']) {
        await page.click(`[data-plugin="${ident}"] > button`);
        await page.waitForSelector(`#plugin-${ident}.open`);
        await page.keyboard.press('Escape');
        await page.waitForSelector(`#plugin-${ident}`, { state: 'detached' });
        // Escape has to close the small pane alone: without the forecast behind it, the next round
        // would find no button to click.
        expect(await page.evaluate(() => K.plugins.detail.isOpen)).toBe(true);
      }
    }
    await page.click('[data-plugin="nearest-stations"] > button');
    await page.waitForFunction(
      (list) => document.querySelectorAll(`${list}.open .observation`).length > 6,
      list,
    );
    // Polled, as the pane may still be moving; all four edges have to lie within the viewport.
    await expect
      .poll(async () => {
        const { x, y, width, height } = (await page.locator(list).boundingBox())!;
        const screen = page.viewportSize()!;
        return x >= 0 && y >= 0 && x + width <= screen.width && y + height <= screen.height;
      })
      .toBe(true);

    await page.click(`${list} [aria-pressed="false"]`);
    await expect.poll(() => page.evaluate(() => K.store.get('stationsSort'))).toBe('distance');
    const place = { lat: 50.08, lon: 14.43 };
    await page.evaluate((place) => K.broadcast.emit('rqstOpen', 'detail', place), place);
    await page.waitForSelector(list, { state: 'detached' });
    expect(app.complaints).toEqual([]);
  },
);

test('a station without a sensible position is listed and can be pointed at', async () => {
  const app = await openApp('/', 'desktop');
  apps.push(app);
  const { page, complaints } = app;
  // Just lat is unusable here, a text instead of a number.
  const station = { id: 'ad-LSZB', name: 'Bern', type: 'ad', lat: 'north', lon: 7.5, diff: 3, temp: 280 };
  await page.route(/\/pois\/v2\/stations\//, (route) => route.fulfill({ json: [station] }));
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'detail', { lat: 46.948, lon: 7.447 }));
  await page.click('[data-plugin="nearest-stations"] > button');
  await page.hover(`${list}.open .observation`);
  await page.locator(`${list} .observation:hover`).waitFor();
  expect(complaints).toEqual([]);
});
