/*
 * Drives the phone's menu by touch and compares the app's store with what the screen shows. The
 * first test goes from the level slider through the layer search to the webcams and the links with
 * the menu open throughout, and closes it at the end by a tap beside it. The second closes it with
 * a swipe and notes which pointer event ends the touch. The third holds back answers so that a
 * model is chosen before the chosen layer has arrived.
 */
import { expect, test } from 'vitest';
import type { Page } from 'playwright';
import { dragFinger } from '../support/dragFinger';
import { findBarriers } from '../support/findBarriers';
import { holdRequests } from '../support/holdRequests';
import { openApp, waitUntilDrawn } from '../support/openApp';

type Core = typeof import('@kovraCore');

/** A finger takes hold of the element's middle and moves to the right. */
async function drag(page: Page, selector: string, distancePx: number) {
  const element = page.locator(selector);
  // Waits until the menu stands still.
  await element.tap({ trial: true });
  const { x, y, width, height } = (await element.boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  // The protocol wants the points that still touch the screen, so the end sends an empty list.
  // Only a missing movedPx means that; the 0 of the start is a real point, the element's middle.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', movedPx?: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: movedPx === undefined ? [] : [{ x: x + width / 2 + movedPx, y: y + height / 2 }],
    });
  await touch('touchStart', 0);
  // Ten even steps: a distance of 250 goes through 25, 50 and so on up to 250, each sent after the
  // one before has been taken.
  for (let step = 1; step <= 10; step++) await touch('touchMove', (distancePx * step) / 10);
  // It rests before it lifts: after a fling the browser takes the next tap as the wish to stop it.
  await page.waitForTimeout(200);
  await touch('touchEnd');
}

test.each([
  ['en', 'Rain', 'rain'],
  ['de', 'Regen', 'rainAccu'],
])('in %s a layer is found by its name and shown beside the menu', async (language, name, overlay) => {
  // An init script runs before the page's own scripts, so the language is in place when the app
  // starts. It is stored as JSON, hence with quotes around it.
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
  expect(await findBarriers(page)).toEqual([]);

  // Far enough to the right to close the menu, were it no slider.
  await drag(page, '#plugin-menu [role="slider"]', 250);
  // The level has reached the last one available, so the drag moved the slider and not the menu.
  await page.waitForFunction(() => {
    const { store } = K as unknown as Core;
    return store.get('level') === store.get('availLevels').at(-1);
  });

  await page.getByRole('tab').last().tap();
  await page.getByRole('searchbox').fill(name);
  await page.locator('#plugin-menu [data-ident]').first().tap();
  await page.waitForFunction((overlay) => (K as unknown as Core).store.get('overlay') === overlay, overlay);
  await page.locator(`#plugin-menu [data-ident="${overlay}"][aria-pressed="true"]`).waitFor();
  const menu = await page.locator('#plugin-menu').boundingBox();
  // More than 90 pixels at the left stay free for the map, which the taps beside the menu need
  // further down.
  expect(menu!.x).toBeGreaterThan(90);

  await page.locator('#plugin-menu').getByRole('button', { name: 'Webcams', exact: true }).tap();
  await page.locator('.pois-cams .poi-point').first().waitFor({ state: 'attached' });

  // Every link has a page of its own, and none only leads back into the app.
  const links = await page
    .locator('#plugin-menu a[target]')
    .evaluateAll((all) => all.map((link) => (link as HTMLAnchorElement).href));
  expect(links.length).toBeGreaterThan(10);
  for (const link of links) {
    const { status, url } = await fetch(link);
    // The link is part of the comparison so that a failure names it. As fetch follows redirects,
    // the path is that of the page where the link ends.
    expect([link, status, new URL(url).pathname]).toEqual([link, 200, expect.stringMatching(/^\/sandbox\//)]);
  }

  // A tap anywhere on the map beside it closes the menu, whatever stands there.
  const hits = await page.evaluate(
    (edge) =>
      [1, edge / 2, edge - 2].flatMap((x) =>
        [1, innerHeight / 2, innerHeight - 2].map((y) => document.elementFromPoint(x, y)?.className),
      ),
    menu!.x,
  );
  // Three columns by three rows make nine points; with the menu's edge at 100 the columns are 1,
  // 50 and 98. Each must hit the closing layer first.
  expect(hits).toEqual(Array(9).fill('closing-x'));
  await page.touchscreen.tap(menu!.x - 5, 400);
  await page.locator('#plugin-menu.open').waitFor({ state: 'detached' });
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('the browser leaves the finger that closes the menu to the page, and takes no step back', async () => {
  const app = await openApp('/', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.tap('[data-ref="mobileHamburgerMenu"]');
  const tile = page.locator('#plugin-menu').getByText('Weather radar');
  await tile.tap({ trial: true });
  const { x, y } = (await tile.boundingBox())!;
  // Only the first of the two events is kept, by ??=. A pointercancel would mean that the browser
  // had taken the gesture for itself.
  await page.evaluate(() => {
    for (const type of ['pointerup', 'pointercancel'])
      addEventListener(type, () => (document.body.dataset.finger ??= type), true);
  });
  await dragFinger(page, [x + 20, y + 20], [x + 240, y + 20]);
  await page.locator('#plugin-menu').waitFor({ state: 'detached' });
  expect(await page.locator('body').getAttribute('data-finger')).toBe('pointerup');
  await app.close();
});

test('a model that is chosen while a layer is on its way is for that layer', async () => {
  const app = await openApp('/', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.tap('[data-ref="mobileHamburgerMenu"]');
  // Waits from before the tap, so the request can't slip by. It has been sent, though its answer
  // is held, by the time the model is tapped.
  const asked = page.waitForRequest(/ecmwf-wam.*minifest/);
  const releaseTimes = await holdRequests(page, /(ecmwf-wam|gfs-wave).*minifest/);
  const waves = page.locator('#plugin-menu [data-ident="waves"]').first();
  await waves.tap();
  await asked;
  const model = page.locator('#plugin-menu').getByRole('button', { name: /^GFS/ });
  await model.tap();
  await expect.poll(() => model.getAttribute('aria-pressed')).toBe('true');
  expect(await waves.getAttribute('aria-pressed')).toBe('true');
  releaseTimes();
  const readShown = () =>
    page.evaluate(() => {
      const { store } = K as unknown as Core;
      return [store.get('overlay'), store.get('product')];
    });
  // With the answers released, the model must be the one for waves, and the layer's late arrival
  // must not replace it.
  await expect.poll(readShown).toEqual(['waves', 'gfsWaves']);
  await app.close();
});
