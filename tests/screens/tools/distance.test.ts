/*
 * Measures paths on the map of a running app and checks how they are shown, stored, brought back
 * and handed to the route planner. Each test opens an app of its own; panning the map, or moving
 * the mouse over it on a desktop, moves the loose end of the path. Results are read from the
 * panel, the address and the ownRoutes list of the store. Callbacks given to page.evaluate run in
 * the browser, so they reach K there but get values of the test only as arguments.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { measureDistanceKm } from '../../../sandbox/maps/projection';
import { findBarriers } from '../../support/findBarriers';
import { openApp, waitUntilDrawn } from '../../support/openApp';

/**
 * A type without a value on this side: the object lives in the page, so K outside a callback that
 * runs there throws a ReferenceError.
 */
declare const K: typeof core;

const readDiscs = (page: Page) => page.locator('.distance-icon').allTextContents();

test('a phone measures legs under the dot and hands them to the planner', async () => {
  const app = await openApp('/#/distance?47.000,8.000,11', 'phone', (page) =>
    page.route('**/services/umisteni*', (route) => route.fulfill({ json: { ll: [40.7, -74] } })),
  );
  // Registered right after opening, so that the app is closed even if a later expectation fails.
  onTestFinished(app.close);
  const { page } = app;
  const button = (name: string) => page.locator('#plugin-distance').getByRole('button', { name });
  const readTable = () =>
    page
      .locator('#plugin-distance tbody tr')
      .evaluateAll((rows) => rows.map((row) => [...row.children].map((cell) => cell.textContent)));
  /** Yields the place under the dot afterwards. */
  const pan = (x: number, y: number) =>
    page.evaluate(
      (offset) => {
        // Without animation the pan is done when the call returns, so the next line reads the
        // final place and not one on the way.
        K.map.map.panBy(offset, { animate: false });
        return K.picker.pickerDot.getLatLon();
      },
      [x, y] as [number, number],
    );

  await button('Show coords').click();
  // One entry comes from the unit element, the other from the heading of the table's last column,
  // hence two of them.
  const readUnits = () => page.locator('#plugin-distance').locator('.unit, th:last-child').allTextContents();
  await expect.poll(readUnits).toEqual(['km', 'km']);
  // The country comes late.
  await page.evaluate(() => {
    K.store.set('defaultUnits', 'imperial');
    K.broadcast.emit('metricChanged');
  });
  await expect.poll(readUnits).toEqual(['mi', 'mi']);
  // The lengths below are in kilometres. In miles the 0.4 expected for the first leg would read
  // 0.3.
  await page.evaluate(() => K.metrics.distance.setMetric('km'));
  expect(await button('End measurement').isDisabled()).toBe(true);
  await button('Reset').click();
  await button('Show coords').click();
  const places = [await pan(0, 0)];
  // Fixes the place under the dot while the dot stays the loose end, so one waypoint and the dot
  // already make a leg.
  await button('Add waypoint').click();
  // Less than half a kilometre.
  places.push(await pan(8, 0));
  // At zoom 11 and 47° north a pixel is about 52 m wide, which makes the 8 px about 417 m.
  await expect.poll(() => page.locator('#plugin-distance output').textContent()).toBe('0.4');
  await expect.poll(() => button('End measurement').isEnabled()).toBe(true);
  for (const [x, y] of [
    [0, 900],
    [500, 0],
    [-2000, 0],
  ] as const) {
    await button('Add waypoint').click();
    // The disabled button tells that the click has taken effect. Panning earlier could fix the
    // waypoint at a wrong place.
    await expect.poll(() => button('Add waypoint').isDisabled()).toBe(true);
    places.push(await pan(x, y));
  }
  // The last fixed waypoint goes, not the end under the dot. Of the places 0 to 4 that is number
  // 3, so splice takes the last but one, and the final leg runs 500 - 2000 = -1500 px, straight
  // west of place 2.
  await button('Remove last').click();
  places.splice(-2, 1);
  await button('End measurement').click();
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2', '3', '4']);

  // Entry i leads from place i to place i + 1, so four places make three legs.
  const legs = places
    .slice(1)
    .map((to, i) => measureDistanceKm(places[i]!.lat, places[i]!.lon, to.lat, to.lon));
  const table = await readTable();
  expect(await findBarriers(page)).toEqual([]);
  // Each row holds the course to the place after it: east, south, west, and nothing for the last
  // row.
  expect(table.map((row) => row[3])).toEqual(['90°', '180°', '270°', '']);
  // Zero decimals accept a difference below 0.5 km, which leaves room for rounded cells.
  legs.forEach((km, i) => expect(Number(table[i]![4])).toBeCloseTo(km, 0));
  const write = (decimals: number) =>
    places.map(({ lat, lon }) => `${lat.toFixed(decimals)},${lon.toFixed(decimals)}`).join(';');
  await expect.poll(() => page.url()).toContain(`#/distance/${write(2)}`);

  await button('Hide coords').click();
  await button('VFR').click();
  await page.waitForSelector('#plugin-rplanner [data-view=vfr]');
  // To the pixel: the map changes its height by one, once after the start, which can move the dot meanwhile.
  const readRoute = () => /#\/route-planner\/vfr\/([^?]*)/.exec(page.url())?.[1]?.split(/[,;]/).map(Number);
  // Three decimals accept less than 0.0005°, while a pixel of height is about 0.00047° of latitude
  // here. Until the address fits the pattern, readRoute yields undefined and the poll goes on.
  await expect
    .poll(readRoute)
    .toEqual(places.flatMap(({ lat, lon }) => [expect.closeTo(lat, 3), expect.closeTo(lon, 3)]));
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2', '3', '4']);

  // What is removed in the tool, to which the planner leads back, is gone from the planner, too.
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));
  await button('Reset').click();
  await page.evaluate(() =>
    K.broadcast.emit('rqstOpen', 'rplanner', { lat: 47, lon: 8, source: 'contextmenu' }),
  );
  await page.locator('#plugin-rplanner.open').waitFor();
  // The single disc is the place just opened; a path still kept by the planner would show more.
  await expect.poll(() => readDiscs(page)).toEqual(['1']);
  expect(app.complaints).toEqual([]);
});

test('on a phone a path is back below the dot from which it leads to one side', async () => {
  const app = await openApp('/#?47.000,8.000,9', 'phone');
  onTestFinished(app.close);
  const { page } = app;
  await waitUntilDrawn(app);
  const tool = page.locator('#plugin-distance');
  const readLength = () => tool.locator('output').textContent();
  // Taps the same spot of the screen each time, so the place depends on how the map has been moved
  // before.
  const measure = async () => {
    await page.touchscreen.tap(195, 300);
    await page.getByTestId('distance-planning-button').tap();
    await tool.locator('output').waitFor();
  };
  await measure();
  await page.evaluate(() => K.map.map.panBy([160, 0], { animate: false }));
  await page.getByRole('button', { name: 'End measurement' }).click();
  await expect.poll(() => page.evaluate(() => K.store.get('ownRoutes').length)).toBe(1);
  const length = await readLength();
  await tool.locator('.close').tap();
  await tool.waitFor({ state: 'detached' });
  await measure();
  // A new measurement would begin at 0.0, as it does further below, so an equal length means that
  // the old path is back.
  await expect.poll(readLength).toBe(length);

  // A place that is many times further away than the path is long has nothing to do with it.
  await tool.locator('.close').tap();
  await tool.waitFor({ state: 'detached' });
  // Four zoom levels make a pixel 16 times as wide. The 100 px of the next pan thus equal 1,600 px
  // at the former zoom, ten times the 160 px of the path.
  await page.evaluate(() => K.map.map.setZoom(K.map.map.getZoom() - 4, { animate: false }));
  await page.evaluate(() => K.map.map.panBy([0, -100], { animate: false }));
  await measure();
  await expect.poll(readLength).toBe('0.0');
});

test('a path is back after the app has gone home, and out of the way elsewhere once it is put away', async () => {
  const app = await openApp('/#?47.000,8.000,8');
  onTestFinished(app.close);
  const { page } = app;
  await waitUntilDrawn(app);
  const tool = page.locator('#plugin-distance');
  const readLength = () => tool.locator('output').textContent();
  const openAt = (lat: number, lon: number) =>
    page.evaluate((place) => K.broadcast.emit('rqstOpen', 'distance', { ...place, source: 'picker' }), {
      lat,
      lon,
    });
  /** Goes there first. */
  const measureFrom = async (lat: number, lon: number) => {
    await page.evaluate((place) => K.map.centerMap({ ...place, zoom: 8 }), { lat, lon });
    await openAt(lat, lon);
    await tool.locator('output').waitFor();
    await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
  };
  await openAt(47, 8);
  await tool.locator('output').waitFor();
  await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
  await tool.getByRole('button', { name: 'End measurement' }).click();
  const length = await readLength();
  // With a length of 0.0 the comparisons below would also hold for an empty measurement.
  expect(length).not.toBe('0.0');
  await page.waitForFunction(() => K.store.get('ownRoutes').length);

  await page.evaluate(() => K.broadcast.emit('back2home', true));
  await tool.waitFor({ state: 'detached' });
  // This is thousands of kilometres from the path, which comes back all the same, because going
  // home and not the close button has ended the tool.
  await openAt(10, 20);
  await expect.poll(readLength).toBe(length);
  await tool.locator('.close').click();
  await tool.waitFor({ state: 'detached' });
  // Put away by the close button, the path still returns at its own start, whereas the measurement
  // at 10, 20 below begins a new one.
  await openAt(47, 8);
  await expect.poll(readLength).toBe(length);
  await tool.locator('.close').click();
  await tool.waitFor({ state: 'detached' });
  await measureFrom(10, 20);
  // The semicolon after the first place shows that another one follows.
  await expect.poll(() => page.url()).toContain('#/distance/10.00,20.00;');

  // The planner goes on with the path, and is closed with it.
  await tool.locator('.close').click();
  await tool.waitFor({ state: 'detached' });
  const planner = page.locator('#plugin-rplanner');
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'rplanner'));
  await planner.locator('.main-table').waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));
  await planner.waitFor({ state: 'detached' });
  await measureFrom(47, 8);
  await expect.poll(() => page.url()).toContain('#/distance/47.00,8.00;');

  // What only the planner has had is there, too, and outlasts a new measurement.
  await tool.locator('.close').click();
  await tool.waitFor({ state: 'detached' });
  // Runs 0.1° to the north, which is about 11 km.
  const planned = {
    key: 'a',
    coords: '30.0000,30.0000;30.1000,30.0000',
    from: 'link',
    view: 'vfr',
    isChanged: true,
  } as const;
  await page.evaluate((route) => K.store.set('ownRoutes', [...K.store.get('ownRoutes'), route]), planned);
  await page.evaluate(() => K.map.centerMap({ lat: 30, lon: 30, zoom: 5 }));
  // About 211 km beyond the northern end of a route of 11 km, so the route is not taken up and the
  // length is zero.
  await openAt(32, 30);
  await expect.poll(readLength).toBe('0.0');
  await tool.locator('.close').click();
  await tool.waitFor({ state: 'detached' });
  await page.evaluate(() => K.map.centerMap({ lat: 30, lon: 30, zoom: 8 }));
  await openAt(30, 30);
  await expect.poll(() => page.url()).toContain('#/distance/30.00,30.00;');
  const listViews = () => page.evaluate(() => K.store.get('ownRoutes').map(({ view }) => view));
  const views = await listViews();
  // Editing a planned route adds an entry without a view at the front of the list and leaves the
  // former entries in their order.
  await tool.getByRole('button', { name: 'Edit' }).click();
  await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
  // The planner goes on with its own.
  await expect.poll(listViews).toEqual([undefined, ...views]);
  await tool.getByRole('button', { name: 'Reset' }).click();
  await expect.poll(readLength).toBe('0.0');
  expect(await page.evaluate(() => K.store.get('ownRoutes'))).toContainEqual(planned);
  expect(app.complaints).toEqual([]);
});

test('a desktop draws a line to the pointer until Escape or a click', async () => {
  const app = await openApp('/#?0.000,4.000,6', 'desktop');
  onTestFinished(app.close);
  const { page } = app;
  await waitUntilDrawn(app);
  // Kept as functions, so that each ending happens in its own round, after the line has been
  // opened anew.
  const endings = [
    () => page.keyboard.press('Escape'),
    () => page.mouse.click(600, 450),
    () => page.mouse.click(600, 450, { button: 'right' }),
  ];
  for (const end of endings) {
    await page.evaluate(() => void K.broadcast.emit('rqstOpen', 'distance-desktop', { lat: 0, lon: -6 }));
    await page.waitForSelector('.distance-icon');
    await page.mouse.move(720, 450, { steps: 2 });
    // Ten degrees of the equator.
    await expect.poll(() => page.locator('.segment-labels').textContent()).toBe('1,111.9 km (600.4 NM)');
    await end();
    // The selector covers both icon and line, so neither may be left.
    await page.waitForSelector('.distance-icon, .distance-rplanner-line', { state: 'detached' });
    // The click that ends the line must not also open the picker or, with the right button, the
    // context menu.
    expect(
      await page.evaluate(() => [K.plugins.picker.isOpenOrOpening, K.plugins.contextmenu.isOpenOrOpening]),
    ).toEqual([false, false]);
  }
  expect(app.complaints).toEqual([]);
});

test('a low window of a desktop has the pen under the cross', async () => {
  const low = { context: { viewport: { width: 1280, height: 500 } } };
  const app = await openApp('/#/distance?0.000,4.000,6', 'desktop', undefined, low);
  onTestFinished(app.close);
  const findMiddle = async (selector: string) => {
    const { x, y, width, height } = (await app.page.locator(selector).last().boundingBox())!;
    return [x + width / 2, y + height / 2].map(Math.round);
  };
  await app.page.waitForSelector('.distance-display-picker-dot .distance-icon');
  // The icon's middle is read once, and the dot's is polled until it is the same to the pixel.
  await expect.poll(() => findMiddle('#picker-dot')).toEqual(await findMiddle('.distance-icon'));
});
