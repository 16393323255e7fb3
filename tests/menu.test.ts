/*
 * Drives a phone's menu as a user would, once per language: it searches for a layer by its
 * translated name, taps the first hit, then checks the store's overlay, the pressed mark and the
 * room left beside the menu.
 */
import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn } from './openApp';

test.each([
  ['en', 'Rain', 'rain'],
  ['de', 'Regen', 'rainAccu'],
])('in %s a layer is found by its name and shown beside the menu', async (language, name, overlay) => {
  // The language has to be in the storage before the app's own scripts run, hence an init script.
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', (page) =>
    page.addInitScript(
      (language) => localStorage.setItem('settings_lang', JSON.stringify(language)),
      language,
    ),
  );
  const { page } = app;
  await waitUntilDrawn(app);
  await page.tap('[data-ref="mobileHamburgerMenu"]');
  await page.locator('#plugin-menu.open').waitFor();

  await page.getByRole('tab').last().tap();
  await page.getByRole('searchbox').fill(name);
  await page.locator('#plugin-menu [data-ident]').first().tap();
  await page.waitForFunction(
    (overlay) => (K as unknown as typeof import('@kovraCore')).store.get('overlay') === overlay,
    overlay,
  );
  expect(await page.locator(`#plugin-menu [data-ident="${overlay}"]`).getAttribute('aria-pressed')).toBe(
    'true',
  );
  const menu = await page.locator('#plugin-menu').boundingBox();
  // The tap at x = 30 further down needs this strip of map.
  expect(menu!.x).toBeGreaterThan(90);

  // A tap on the map beside it closes the menu.
  await page.touchscreen.tap(30, 400);
  await page.locator('#plugin-menu.open').waitFor({ state: 'detached' });
  expect(app.complaints).toEqual([]);
  await app.close();
});
