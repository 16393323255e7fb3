/*
 * Tests what lies on the globe besides the weather: isolines, storms, favourites and warned areas.
 * Servers' answers are replaced by made-up shapes whose places are known, and the globe is turned
 * so that a shape lies at a known pixel, which is then read or clicked. Layers must also survive
 * the change between the two maps, and requests that fail or come late must not leave a false
 * picture.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { countLeftovers, watchLeftovers } from '../support/countLeftovers';
import { closeGlobe, getColorDistance, openGlobe, readPixels, turnGlobeTo } from '../support/globe';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { createUser, signedInAs } from '../support/signIn';

declare const K: typeof core;

const patient = { timeout: 90_000 };

async function start(prepare: (page: Page) => Promise<unknown>) {
  const app = await openApp('/#?0.000,-140.000,5', 'desktop', async (page) => {
    // The clicks below are counted from this size, whose middle is 650, 250.
    await page.setViewportSize({ width: 1300, height: 500 });
    await watchLeftovers(page);
    await prepare(page);
  });
  onTestFinished(app.close);
  await waitUntilDrawn(app);
  return app;
}

/**
 * Returns the poll unfinished, so that each caller adds its own limit: near the colour, or far
 * from it. The offsets are pixels from the middle.
 */
const expectColor = (page: Page, color: number[], right = 0, down = 0) =>
  expect.poll(async () => getColorDistance((await readPixels(page, right, down))[0]!, color), patient);

test('isolines, storms and favourites go to the globe and come back', async () => {
  const equator = {
    bbox: [0, 180, 0, -180],
    value: 101_500,
    points: Array.from({ length: 361 }, (_, lon) => [0, lon - 180]).flat(),
  };
  const none = { value: [], points: [] };
  const { page, complaints } = await start(async (page) => {
    await signedInAs(await createUser())(page);
    await page.route(/wm_isolines/, (route) =>
      route.fulfill({ json: { isoline: [equator], low: none, high: none } }),
    );
    await page.route(/stars6_5/, (route) => route.fulfill({ body: '' }));
  });
  await page.evaluate(async () => {
    K.store.set('isolinesOn', true);
    K.store.set('pois', 'cities');
    await K.userFavs.add({ type: 'fav', title: 'Buoy', lat: -30, lon: -100 });
    K.broadcast.emit('rqstOpen', 'hurricanes');
  });
  await page.locator('.storm-icon').first().waitFor({ state: 'attached' });
  const names = /labels\/v2\.1\/en\/4\/8\/5\.json/;
  await page.route(names, (route) => route.fulfill({ body: 'rubbish' }), { times: 1 });
  // Waits for two answers in turn, the spoilt first one and the repeat. It is set up before the
  // click so that the first isn't missed.
  const comeLater = page.waitForResponse(names).then(() => page.waitForResponse(names));
  await page.getByText('3D', { exact: true }).click();
  await page.waitForFunction(() => K.map.isGlobeActive());
  await openGlobe(page);
  await comeLater;
  // An app that ends on the globe begins with the user's own points.
  expect(await page.evaluate(() => K.store.get('pois', { forceGet: true }))).toBe('cities');
  await expect.poll(() => page.url()).not.toContain(',p:');

  await turnGlobeTo(page, { lat: 0, lon: -140 }, 1.7);
  // The globe stands in the middle of what the tracker's pane leaves.
  const getLineStrength = async () => {
    // With latitude 0 in the middle, the line runs through the pixel at height 0, and the one 3
    // lower lies beside it. The difference holds whatever the weather beneath.
    const [[line], [beside]] = [await readPixels(page, -200, 0), await readPixels(page, -200, 3)];
    return getColorDistance(line!, beside!);
  };
  await expect.poll(getLineStrength, patient).toBeGreaterThan(25);

  const storm = await page.evaluate(async () => {
    const { data } = await K.fetch.getHurricanesList<{ storms: (core.LatLon & { id: string })[] }>();
    return data.storms[0]!;
  });
  await turnGlobeTo(page, storm, 0.6);
  // 650 less the 200 by which the pane shifts the globe, so this is the storm it was turned to.
  await page.mouse.click(450, 250);
  await page.waitForURL(new RegExp(`hurricanes/${storm.id}`));
  await page.waitForFunction(() => getGlobe().control.scale === 2);

  await closeGlobe(page);
  await page.locator('.storm-icon').first().waitFor({ state: 'attached' });
  await expect
    .poll(() => page.evaluate(() => [K.renderers.isolines.isOpen, K.store.get('pois')]))
    .toEqual([true, 'cities']);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'hurricanes'));
  // The storms are closed first. With the globe gone too, nothing of either may stay on the GPU.
  await expect.poll(async () => (await countLeftovers(page)).gpuObjects).toBe(0);

  // A list that is still being fetched does not bring back favourites that have been switched off.
  await openGlobe(page);
  await turnGlobeTo(page, { lat: -30, lon: -100 }, 1.2);
  await expectColor(page, [255, 226, 156]).toBeLessThan(12);
  // Both happen in one call, so the favourites are switched off while the new list is on its way.
  await page.evaluate(() => {
    K.broadcast.emit('favChanged');
    K.store.set('pois', 'empty');
  });
  await expectColor(page, [255, 226, 156]).toBeGreaterThan(30);
  await page.evaluate(() => K.store.set('pois', 'favs'));
  await expectColor(page, [255, 226, 156]).toBeLessThan(12);
  // Two pixels beside the middle, where the favourite was drawn, so the click has to find it
  // without an exact hit.
  await page.mouse.click(652, 252);
  await page.waitForFunction(() => K.store.get('detailLocation')?.lon === -100);
  expect(complaints).toEqual([]);
});

test('a warned area keeps its hole, comes after its tile has failed, and follows the chosen day', async () => {
  const square = (from: number, to: number) => [
    [from, from],
    [to, from],
    [to, to],
    [from, to],
    [from, from],
  ];
  const tags = { severity: 'E', type: 'W', start: Date.now(), end: Date.now() + 5 * 86_400_000 };
  // The second ring is the hole. Both are centred at 2050, so the middle of the area lies inside
  // the hole.
  const area = { type: 3, tags, geometry: [square(200, 3900), square(1700, 2400)] };
  let failures = 1;
  const { page } = await start((page) =>
    page.route(/capalerts\/tiles\/4\/(1\/7|2\/7|9\/9)\?/, (route) =>
      route.fulfill({
        json: route.request().url().includes('4/1/7') && failures-- <= 0 ? { features: [area] } : 'rubbish',
      }),
    ),
  );
  await openGlobe(page);
  // The middle of tile 4/1/7: its column is 360 / 16 = 22.5° wide and runs from -157.5 to -135.
  await turnGlobeTo(page, { lat: 11.18, lon: -146.25 }, 0.95);
  await page.evaluate(() => K.store.set('overlay', 'capAlerts'));
  // 40 pixels to the right is past the hole and within the area, while the middle, checked next,
  // must stay grey.
  await expectColor(page, [165, 0, 0], 40).toBe(0);
  await expectColor(page, [128, 128, 128]).toBeLessThan(3);
  await page.evaluate(() => K.store.set('capDisplay', 'tomm'));
  await expectColor(page, [128, 128, 128], 40).toBeLessThan(3);

  // Silence would pass for no warning.
  await page.route(/capalerts\/[\d.-]+\/[\d.-]+\?/, (route) => route.fulfill({ status: 503 }));
  // The click asks the server about this one place, and the failed answer must be told in words.
  await page.mouse.click(650, 250);
  await page.getByText('The warnings could not be loaded').waitFor();
});
