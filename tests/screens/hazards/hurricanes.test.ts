/*
 * Opens the hurricane tracker on sample storms whose times are moved to the present, and follows a
 * selected storm through the map, the pane and the address bar. One helper stubs the storm routes
 * and opens the app; the first test then changes time, model, unit, zoom and map library, while
 * the second makes chosen requests fail and recover. The second test and the route handler share a
 * set of failing ids, so changing the set changes the next answer. Icons, labels and points are
 * DOM elements, but the cone is recognised by a layer of the map engine.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { describeStorm, listStorms } from '../../../sandbox/hazards/storms';
import { findBarriers } from '../../support/findBarriers';
import { openApp, waitUntilDrawn, type screens } from '../../support/openApp';

declare const K: typeof core;

const errorText = 'Unable to retrieve data from our server';

/** The sample storms under ids of the test's choice, so that every hour has a storm with all three models. */
async function openTracker(path: string, screen: keyof typeof screens, failing = new Set<string>()) {
  const now = Date.now();
  // The samples are always computed for this one moment, which makes them the same at each run.
  // Month 11 is December.
  const then = Date.UTC(2026, 11, 26, 12);
  // Some days ahead a forecast has each third hour only.
  const stepMs = 3 * 3_600_000;
  // Both terms are multiples of three hours, so moved times stay on the three-hour grid. At 14:20
  // UTC the present is rounded down to 12:00, and a sample time equal to `then` becomes 12:00
  // today.
  const shift = Math.floor(now / stepMs) * stepMs - then;
  const list = listStorms(then);
  const [strongest, second] = list.storms as [(typeof list.storms)[0], (typeof list.storms)[0]];
  // Changed before the app opens, because the handler sends this same list. The markup must later
  // show as plain text.
  second.name = '<img src=x>';
  const app = await openApp(path.replace('<id>', strongest.id), screen, (page) =>
    page.route(/\/tc\/v2\/storms(\/[\d-]+)?\?/, (route) => {
      const id = /storms\/([\d-]+)/.exec(route.request().url())?.[1];
      if (failing.has(id ?? 'list')) return route.fulfill({ json: 'rubbish' });
      // The replacer moves the value of each key ending in `time` while the body is written. Such
      // values must be readable as dates, since `toISOString` throws on an invalid one.
      const body = JSON.stringify(id ? describeStorm(id, then) : list, (key, value) =>
        /time$/.test(key) ? new Date(Date.parse(value) + shift).toISOString() : value,
      );
      return route.fulfill({ body, contentType: 'application/json' });
    }),
  );
  onTestFinished(app.close);
  await waitUntilDrawn(app);
  await app.page.evaluate(() => K.store.set('particlesAnim', 'off'));
  return { ...app, list, strongest, second };
}

/**
 * Polls the order of the engine's layers, as no DOM element shows the cone. The returned promise
 * has to be awaited.
 */
const expectCone = (page: Page, isThere: boolean) =>
  expect
    .poll(() =>
      page.evaluate(() => K.map.map.engineMap.getLayersOrder().some((id) => id.includes('canvas_layer'))),
    )
    .toBe(isThere);
const count = (page: Page, selector: string) => expect.poll(() => page.locator(selector).count());

test('a link selects a storm, whose track follows model, time, unit and zoom', async () => {
  const { page, complaints, list, strongest, second } = await openTracker('/#/hurricanes/<id>', 'desktop');
  const card = page.locator('.storm-card.selected');
  await card.locator('.storm-stats').waitFor();
  // The factor turns metres per second into knots: 50 m/s reads as 97 kt.
  expect(await card.innerText()).toContain(`${Math.round(strongest.windSpeed * 1.94384)} kt`);
  await expect.poll(() => page.title()).toBe(`Kovra: ${strongest.name} - Hurricane tracker`);
  await count(page, '.storm-icon').toBe(list.storms.length);
  // Were the name parsed as markup, it would become an image and be missing from the text.
  await expect.poll(() => page.locator('.storm-name').allTextContents()).toContain(second.name);
  await expectCone(page, true);

  const icon = page.locator(`.storm-icon[title="${strongest.name}"]`);
  // Returns the centre of the element on the page, and fails if the element is not visible.
  const locate = async (locator: typeof icon) => {
    const { x, y, width, height } = (await locator.boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  const point = page.locator('.storm-point--forecast').nth(2);
  const goal = await locate(point);
  // Dispatched straight to the element, so that nothing lying over the point can catch the click.
  await point.dispatchEvent('click');
  // A precision of -0.6 allows just under 2 pixels (half of 10 to the power 0.6). The icon must
  // have moved onto the clicked point.
  await expect.poll(() => locate(icon)).toEqual(goal.map((value) => expect.closeTo(value, -0.6)));
  // The title's part after ` - ` is the hour, which the time slider has to show as well.
  const hour = (await point.getAttribute('title'))!.split(' - ')[1]!;
  await expect
    .poll(() => page.getByRole('slider', { name: 'Time' }).getAttribute('aria-valuetext'))
    .toContain(hour);

  const readTurning = () =>
    icon.evaluate((element) => element.firstElementChild!.getAnimations()[0]?.playState);
  await expect.poll(readTurning).toBe('running');
  // The map is moved and the state read in one call. With a second call to the page the movement
  // could be over, and the animation running again.
  const whileMoving = await icon.evaluate((element) => {
    K.map.map.panBy([1, 0], { animate: false });
    return element.firstElementChild!.getAnimations()[0]?.playState;
  });
  expect(whileMoving).toBe('paused');
  await expect.poll(readTurning).toBe('running');

  await card.getByText('WeatherNext').click();
  // A precision of -1 allows 5 pixels, so the other model must put the icon at least that far off
  // along one axis.
  await expect.poll(() => locate(icon)).not.toEqual(goal.map((value) => expect.closeTo(value, -1)));
  await card.getByText('©').hover();
  await card.getByText('experimental modelling only').waitFor();
  expect(await findBarriers(page, '#plugin-hurricanes, .storm-icon, .storm-point')).toEqual([]);

  // A handle stays with this very node, where a locator would find a replacement. It is still
  // connected after the change of unit, so the points were not built anew.
  const kept = (await point.elementHandle())!;
  await page.evaluate(() => K.store.set('metric_wind', 'km/h'));
  await page.locator('.storm-label--latest', { hasText: 'km/h' }).waitFor();
  expect(await kept.evaluate((element) => element.isConnected)).toBe(true);
  // Labels and points are absent at zoom 4 and return at zoom 5.
  await page.evaluate(() => void K.map.map.setZoom(4, { animate: false }));
  await count(page, '.storm-label, .storm-point').toBe(0);
  await page.evaluate(() => void K.map.map.setZoom(5, { animate: false }));
  await count(page, '.storm-label').toBeGreaterThan(5);

  // The globe draws the storms itself; back on the flat map they are there again.
  await page.evaluate(() => K.store.set('mapLibrary', 'globe'));
  await count(page, '.storm-icon').toBe(0);
  await page.evaluate(() => K.store.set('mapLibrary', 'tessera'));
  await count(page, '.storm-label').toBeGreaterThan(5);

  // A storm without any point costs only itself, and the cone goes with the storm that is gone.
  await page.evaluate(() => {
    // Storm `a` has no history, no forecast and no last observation, so it has no position at all.
    // Storm `b` has one point, which is enough, hence the single complaint at the end.
    const storm = { availableModels: [], forecast: {}, lastObservation: null, title: 'Lone' };
    const history = [{ lat: 10, lon: 170, pressure: null, radius: null, speed: 20, ts: 0, type: 1 }];
    K.broadcast.emit('hurricanesData', {
      a: { ...storm, id: 'a', history: [] },
      b: { ...storm, id: 'b', history },
    });
    K.broadcast.emit('hurricanesSelection', null, null);
  });
  await expectCone(page, false);
  expect(complaints).toEqual([expect.stringContaining("storm a can't be shown")]);
});

test('what has failed says so and is asked for again', async () => {
  const failing = new Set(['list']);
  const { page, complaints, strongest, second } = await openTracker('/#/hurricanes/<id>', 'phone', failing);
  const pane = page.locator('#plugin-hurricanes');
  await pane.getByText(errorText).waitFor();
  // The list recovers while the storm named in the link starts to fail, so the error moves from
  // the pane as a whole to that storm's details.
  failing.clear();
  failing.add(strongest.id);
  await pane.locator('.load-failure button').click();
  await pane.locator('.storm-detail').getByText(errorText).waitFor();
  await expectCone(page, false);

  // As the search does it, while another storm is selected.
  await page.evaluate((id) => K.broadcast.emit('rqstOpen', 'hurricanes', { id }), second.id);
  await pane.locator('.storm-stats').waitFor();
  await page.waitForURL(new RegExp(`#/hurricanes/${second.id}`));

  failing.clear();
  // Selecting the failed storm again must ask the server again, now with success.
  await page.locator(`.storm-icon[title="${strongest.name}"]`).dispatchEvent('click');
  await pane.locator('.storm-heading', { hasText: strongest.name }).waitFor();
  await expect.poll(() => pane.locator('.switch__item.selected').innerText()).toBe('ECMWF');
  await expectCone(page, true);

  expect(await findBarriers(page, '#plugin-hurricanes')).toEqual([]);

  // Under another screen it asks again for what it lacks once the app is back online.
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'favs'));
  await page.waitForURL(/#\/favs/);
  // The connection drops and returns in the same call that reads the address, so a jump back to
  // the tracker made at that moment would show.
  const readAddress = () => {
    for (const isOnline of [false, true]) K.store.set('connection', isOnline);
    return K.location.getURL();
  };
  expect(await page.evaluate(readAddress)).toContain('/favs');
  // Closing the other screen brings back the tracker with the storm that was selected.
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'favs'));
  await page.waitForURL(new RegExp(`#/hurricanes/${strongest.id}`));

  await pane.locator('.closing-x').click();
  // Closing the pane takes everything the tracker drew off the map, the cone included.
  await count(page, '.storm-icon, .storm-label, .storm-point').toBe(0);
  await expectCone(page, false);
  expect(complaints).toEqual([]);
});
