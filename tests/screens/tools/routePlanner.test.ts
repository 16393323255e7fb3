/*
 * Drives the route planner in a real browser page and checks what a user would meet there: the
 * discs on the map, the chart, the address, the map's time and level, and the saved favourites.
 * Each test gets its page from one start helper, which also arranges its closing, and sends its
 * requests through the app's own broadcast, store and buttons. State is read from three places
 * that are updated at different moments: the DOM, the hash of the address and the data behind the
 * app. Most expectations therefore poll, and the single reads come after something that proves the
 * page has settled. Routes travel through the tests as strings of points joined by semicolons, so
 * a reversed or edited route can be worked out and compared as text.
 */
import { readFileSync } from 'node:fs';
import type { Page, Route } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { weatherAt } from '../../../sandbox/world/weatherAt';
import { serveOnFixedDay } from '../../stress/serveOnFixedDay';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp } from '../../support/openApp';
import { setFaults } from '../../support/setFaults';
import { createUser, signedInAs, type TestUser } from '../../support/signIn';
import { readCollection } from '../../support/userData';

/**
 * Exists for the type checker alone. The global lives in the browser, so it may be used only
 * inside callbacks that Playwright runs in the page; in the test process itself it would be
 * undefined.
 */
declare const K: typeof core;

/**
 * Latitude before longitude, with four decimals, because the tests compare these strings with the
 * address character by character. The numbers of points matter too: three here and two in the next
 * one.
 */
const alps = '47.5000,7.5000;46.5000,8.5000;45.5000,10.5000';
const sea = '45.0000,-12.0000;47.0000,-8.0000';
/**
 * Holds a lone waypoint and neither a route nor a track, so the planner has to turn it down
 * although it is proper GPX.
 */
const places = '<gpx><wpt lat="46" lon="8"/></gpx>';

async function start(...args: Parameters<typeof openApp>) {
  const app = await openApp(...args);
  // Registered here rather than at the end of a test, so that the app is closed also when an
  // expectation fails halfway.
  onTestFinished(app.close);
  return app;
}

/**
 * The result of the emit is thrown away, so this resolves before the planner has dealt with the
 * request. Whoever calls it must then wait for a chart, a text or an address.
 */
const open = (page: Page, params: unknown) =>
  page.evaluate((params) => void K.broadcast.emit('rqstOpen', 'rplanner', params), params);
/**
 * Asks for the view and for a table that isn't busy, so a chart that is still loading doesn't
 * count. A finished chart of the same view satisfies it at once; to prove that a new forecast has
 * come, a test must wait for the response as well.
 */
const waitForChart = (page: Page, view: string) =>
  page.waitForSelector(`.main-table[aria-busy=false] [data-view=${view}]`);
/**
 * A name given as a string matches any part of the label, whatever its case, so 'More' also finds
 * 'More options'. The click fails if two buttons fit.
 */
const press = (page: Page, name: string) =>
  page.locator('#plugin-rplanner').getByRole('button', { name }).click();
const readDiscs = (page: Page) => page.locator('.distance-icon').allTextContents();
/**
 * Cuts off what follows the question mark, such as the level and the position of the map, which
 * changes without the route being touched.
 */
const readPath = (page: Page) => page.evaluate(() => location.hash.split('?')[0]);
/**
 * Maps the id of each favourite to its route, or to false if it has none. Favourites of other
 * kinds thus stay in the comparison instead of vanishing from it.
 */
const readSaved = (page: Page) =>
  page.evaluate(async () => {
    const favourites = await K.userFavs.getAll();
    return Object.fromEntries(favourites.map((fav) => [fav.id, 'route' in fav && fav.route]));
  });

/**
 * Signs in within a page that is already running, without the form: the answer of the login
 * request goes straight to the app's own handler. Tests that need a user from the outset pass
 * signedInAs to start instead.
 */
const signIn = (page: Page, { email, password }: TestUser) =>
  page.evaluate(
    async (data) => {
      const answer = await K.http.post(`${K.servers.account}/api/login`, { data });
      await K.user.handleLoginResponse(answer as never, 'email');
    },
    { email, password },
  );

/** Once the map is at rest. */
async function findOnScreen(page: Page, lat: number, lng: number) {
  // While the map moves, a place has another pixel in each frame, and a click on the one just read
  // would land beside it.
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
  return page.evaluate(
    (place) => {
      // The point is relative to the container of the map, yet callers hand it to the mouse as a
      // position in the window. That holds as long as the map begins at the top left corner of the
      // page.
      const { x, y } = K.map.map.latLngToContainerPoint(place);
      return [x, y] as const;
    },
    { lat, lng },
  );
}

// Inserts, deletes and appends a point, exports the result, replaces it by another route and
// finally imports the export, which has to bring back the very same address.
test('a route is edited on the map, exported and imported again, and a wrong file costs nothing', async () => {
  const { page, complaints } = await start(`/#/route-planner/${alps}`, 'desktop');
  await waitForChart(page, 'elevation');
  // The two legs follow from the points. The first spans 1° of latitude, about 111.2 km, and 1° of
  // longitude, about 75.8 km at 47°, which makes 134.6 km. The second spans 1° and 2°, about 111.2
  // km and 154.5 km, hence 190.3 km.
  await expect
    .poll(() => page.locator('.segment-labels text').allTextContents())
    .toEqual(['134.6km', '190.3km']);

  // Halfway along the second leg, whose middle is 46.0, 9.5. A click on the line puts the new
  // point between its neighbours, not at the end. The pattern below accepts 45 as well as 46, as a
  // whole pixel may fall on either side of the parallel.
  await page.mouse.click(...(await findOnScreen(page, 46.004, 9.509)));
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2', '3', '4']);
  await expect.poll(() => readPath(page)).toMatch(/;46\.5000,8\.5000;4[56]\.\d+,9\.\d+;45\.5000,10\.5000$/);
  // The second of four goes, which leaves the first, the inserted one and the last. The export
  // further down relies on this order.
  await page.locator('.distance-icon').nth(1).hover();
  await page.locator('.waypoint-delete').nth(1).click();
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2', '3']);
  // Away from the line, so this point is appended; the pattern checks that it follows the former
  // last one.
  await page.mouse.click(...(await findOnScreen(page, 47, 11.5)));
  await expect.poll(() => readPath(page)).toMatch(/10\.5000;4[67]\.\d+,11\.\d+$/);
  const edited = await readPath(page);

  await press(page, 'More options');
  expect(await findBarriers(page)).toEqual([]);
  // The wait has to begin before the click, otherwise the download could start while nobody
  // listens for it.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Export GPX')]);
  expect(download.suggestedFilename()).toMatch(/^track-\w{3}-\d\d-\w{3}-\d{4}-\d{6}-GMT\.gpx$/);
  const gpx = readFileSync(await download.path());
  const [kml] = await Promise.all([page.waitForEvent('download'), press(page, 'Export KML')]);
  // A dot doesn't match a line break, so each part of the pattern is held to its own line. KML
  // puts longitude first, the reverse of the address: 47.5, 7.5 becomes 7.5,47.5,0. The closing
  // bracket after the fourth line proves that no further point follows.
  expect(readFileSync(await kml.path(), 'utf8')).toMatch(
    // In the order that the format demands.
    /<tessellate>1<.+\s+<altitudeMode>.+\s+<coordinates>7\.5,47\.5,0\n.+\n10\.5,45\.5,0\n.+,0</,
  );

  const choose = (buffer: Buffer) =>
    page.setInputFiles('#plugin-rplanner [type=file]', { name: 'route.gpx', mimeType: 'text/xml', buffer });
  await choose(Buffer.from('<html>no route'));
  await page.getByText('This file holds no GPX route').waitFor();
  // The three points that were left and the appended one: the rejected file has replaced nothing.
  expect(await readDiscs(page)).toHaveLength(4);

  // The first name looks like markup and must appear letter by letter. Parsed as an element, it
  // would leave the text of its disc empty.
  await open(page, [
    { lat: 47, lon: 7, name: '<img src=x>' },
    { lat: 46, lon: 9, name: 'LSZA' },
  ]);
  await expect.poll(() => readDiscs(page)).toEqual(['<img src=x>', 'LSZA']);
  // The map moves to the route, and a disc away from the pointer.
  await waitForChart(page, 'elevation');
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
  await page.locator('.distance-icon').first().hover();
  // One of two points is not a route any more, so the hint returns and the window with the details
  // closes. The import then starts from a planner without a chart.
  await page.locator('.waypoint-delete').first().click();
  await page.getByText('Click on the map to add').waitFor();
  await page.locator('#window-route-detail').waitFor({ state: 'detached' });
  await choose(gpx);
  await expect.poll(() => readPath(page)).toBe(edited);
  expect(complaints).toEqual([]);
});

test('a route is planned by keys alone; a mark on the map shows where, until the mouse takes over', async () => {
  const { page, complaints } = await start('/#/route-planner', 'desktop');
  await page.getByText('Click on the map to add').waitFor();
  const map = page.locator('#tessera-map canvas');
  // The mark is hidden by its opacity, so being in the document says nothing. One that is still
  // fading counts as not marked.
  const isMarked = () =>
    page.locator('#picker-dot').evaluate((mark) => getComputedStyle(mark).opacity === '1');
  // Takes the last part of the path, which is the list of points only while the route is no
  // favourite; otherwise the id would stand there.
  const readPlaces = async () => (await readPath(page))!.split('/').pop()!.split(';');
  // A key may set the map moving, and the next one acts on where it has come to rest. Without the
  // pause, points would be set at places that depend on timing.
  const strike = async (...keys: string[]) => {
    for (const key of keys) {
      await page.keyboard.press(key);
      await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
    }
  };
  expect(await isMarked()).toBe(false);
  // Walks backwards through the page until the canvas has the focus, which proves that it can be
  // reached without a mouse. If it could not, only the time limit of the test would end the loop.
  while (!(await map.evaluate((canvas) => canvas.matches(':focus')))) await page.keyboard.press('Shift+Tab');
  await expect.poll(isMarked).toBe(true);
  // Each Enter sets a point at the mark and the arrows move the map beneath it: one step right and
  // one up before the second point, another step right before the third.
  await strike('Enter', 'ArrowRight', 'ArrowUp', 'Enter', 'ArrowRight', 'Enter');
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2', '3']);
  await waitForChart(page, 'elevation');
  // The address follows in a moment.
  await expect.poll(readPlaces).toHaveLength(3);
  const places = await readPlaces();
  // Each lies east of the one before.
  const longitudes = places.map((place) => Number(place.split(',')[1]));
  // The set drops duplicates, so two points of equal longitude fail here just like two in the
  // wrong order.
  expect(longitudes).toEqual([...new Set(longitudes)].sort((a, b) => a - b));

  const waypoint = (index: number) => page.locator('.distance-icon').nth(index);
  await waypoint(1).focus();
  // With the focus on a disc, the arrow moves that point instead of the map, and the points on
  // either side must keep their places.
  await strike('ArrowDown');
  await expect.poll(async () => (await readPlaces())[1]).not.toBe(places[1]);
  const moved = await readPlaces();
  expect([moved[0], moved[2]]).toEqual([places[0], places[2]]);
  await strike('Delete');
  await expect.poll(readPlaces).toEqual([places[0], places[2]]);
  // The third point has become the second and takes over the focus, so that the next key still
  // acts on a waypoint.
  expect(await waypoint(1).evaluate((disc) => disc.matches(':focus'))).toBe(true);

  await map.focus();
  await expect.poll(isMarked).toBe(true);
  await page.mouse.move(700, 200);
  // The button goes down in one place and up 50 pixels lower, which makes it a drag of the map and
  // not a click that would add a point.
  await page.mouse.down();
  await expect.poll(isMarked).toBe(false);
  await page.mouse.move(700, 250);
  await page.mouse.up();
  // As after a click on a hit of the search.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await map.focus();
  // After the use of the mouse, focus alone must not bring the mark back, unlike at the start,
  // where the keyboard led there.
  expect(await isMarked()).toBe(false);
  expect(complaints).toEqual([]);
});

// Keeps each forecast request waiting until the test answers it, which makes visible what the
// planner asks for and when.
test('only the last of several changes is asked for, also when the request before them fails', async () => {
  const held: Route[] = [];
  // The handler has to be in place before the app loads, as the first request goes out with the
  // route in the address. It only stores the request and settles nothing, so each one hangs until
  // the test deals with it by its index.
  const { page } = await start(`/#/route-planner/boat/${sea}`, 'desktop', (page) =>
    page.route('**/rplanner/v1/forecast/**', (route) => void held.push(route)),
  );
  const readAsked = () => held.map((route) => /forecast\/(\w+)/.exec(route.request().url())![1]);
  await expect.poll(readAsked, { timeout: 60_000 }).toEqual(['boat']);
  // Both clicks fall into the time in which the first request is pending. The timeout between them
  // lets the page handle the first change on its own, so that there really are two.
  await page.evaluate(async () => {
    for (const index of [2, 4]) {
      document.querySelectorAll<HTMLElement>('#plugin-rplanner .switch__item')[index]!.click();
      await new Promise((done) => setTimeout(done));
    }
  });
  // Only now may another request go out, and it is for the second choice. The view that was chosen
  // in between doesn't turn up in the list at all.
  await held[0]!.fulfill({ status: 500 });
  await expect.poll(readAsked).toEqual(['boat', 'airgram']);

  // Succeeds as far as HTTP is concerned but holds no forecast. The planner has to show this as a
  // failure as well, and offer to try again.
  await held[1]!.fulfill({ json: { data: {} } });
  await page.getByText('Some error occured').waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.locator('#plugin-rplanner .load-failure button').click();
  await expect.poll(readAsked).toEqual(['boat', 'airgram', 'airgram']);
  // The third request is the first to reach the server, so the chart comes from a real answer.
  await held[2]!.continue();
  await waitForChart(page, 'airgram');
});

test('a planner left open follows the runs of its model, and keeps the chart while that fails', async () => {
  const hourMs = 3_600_000;
  // The handlers below read both variables at each request, so a test step changes what the server
  // seems to say by assigning to them.
  let newerBy = 0;
  let isFailing = false;
  const { page } = await start(`/#/route-planner/boat/${sea}`, 'phone', async (page) => {
    // Must precede the scripts of the app, so that the timers they set are the ones that the test
    // can move on.
    await page.clock.install();
    await page.route(/ecmwf-hres\/minifest\.json/, async (route) => {
      const minifest = (await (await route.fetch()).json()) as { ref: string };
      // Shifts the time of the model's run and leaves the rest of the answer as it was: with
      // newerBy at 6, a run six hours younger seems to have come out.
      const ref = new Date(Date.parse(minifest.ref) + newerBy * hourMs).toISOString();
      await route.fulfill({ json: { ...minifest, ref } });
    });
    await page.route(/rplanner\/v1\/forecast/, (route) =>
      isFailing ? route.fulfill({ status: 503 }) : route.fallback(),
    );
  });
  await waitForChart(page, 'boat');
  const leaveFor = async (hours: number) => {
    // Moves the date without firing timers, as for a device that was asleep. What happens next is
    // thus the effect of the change of visibility that follows, not of a timer.
    await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + hours * hourMs);
    await page.evaluate(() => {
      for (const isSeen of [false, true]) K.store.set('visibility', isSeen);
    });
  };
  await page.getByRole('checkbox', { name: 'Speed' }).check();
  const passage = page.locator('.passage span');
  const shownHour = await passage.innerText();
  const outdated = page.locator('.main-table').getByText('Outdated');
  const passMinute = () => page.clock.fastForward(60_000);
  // Both are set before the return: the planner learns of a newer run and can't get its forecast.
  // It must keep the old chart, mark it as outdated and leave the hour of passage alone.
  isFailing = true;
  newerBy = 6;
  await leaveFor(2);
  await outdated.waitFor();
  await waitForChart(page, 'boat');
  expect(await passage.innerText()).toBe(shownHour);

  isFailing = false;
  // Listening starts before the clock moves, as the renewed request may be answered during the
  // minute that is skipped. Unlike the shift of the date above, this does fire the timers that are
  // due.
  const renewal = page.waitForResponse(/rplanner\/v1\/forecast/);
  await passMinute();
  await renewal;
  await outdated.waitFor({ state: 'detached' });
  await waitForChart(page, 'boat');

  // Two ways out of an error: the minute after which the planner tries again by itself, and a
  // return to the page, for which no time has to pass. The view changes each time, so there is no
  // earlier chart to keep and the error itself is shown.
  for (const [view, goOn] of [
    ['airgram', passMinute],
    ['vfr', () => leaveFor(0)],
  ] as const) {
    isFailing = true;
    await open(page, { view, coords: sea });
    await page.locator('.main-table').getByText('Some error occured').waitFor();
    isFailing = false;
    await goOn();
    await waitForChart(page, view);
  }
});

// The planner lends its flight level to the map while a flight view is open. The test follows the
// level that the user had before, 850h in the address, through all that could overwrite it.
test('a flight takes the map to its level and gives it back', async () => {
  const { page, complaints } = await start(
    `/#/route-planner/ifr/${sea};52,8?850h,48.0,-5.0,5`,
    'desktop',
    (page) => page.clock.install(),
  );
  await waitForChart(page, 'ifr');
  const line = page.locator('#plugin-rplanner [aria-orientation=vertical]');
  // The level of the map, then the altitude of the flight in metres. FL280 is 28,000 ft, and
  // 28,000 × 0.3048 gives 8534.
  const readLevels = () => page.evaluate(() => [K.store.get('level'), K.store.get('rplannerIFRLevel')]);
  const readFlightLevel = () => line.getAttribute('aria-valuetext');
  await expect.poll(readFlightLevel).toBe('FL280');
  await expect.poll(readLevels).toEqual(['300h', 8534]);
  const readBoxes = (selector: string) =>
    page.locator(`#plugin-rplanner ${selector}`).evaluateAll((texts) =>
      texts.map((text) => {
        const { left, right } = text.getBoundingClientRect();
        return [left, right] as const;
      }),
    );
  const winds = (await readBoxes('[data-row^=headwind] text')).flat();
  const altitudes = await readBoxes('.levels text');
  // Without any label the loop below would pass without having checked a thing.
  expect(altitudes.length).toBeGreaterThan(0);
  for (const [left, right] of altitudes) {
    // Each label of an altitude has to lie wholly to the left or wholly to the right of all the
    // figures for wind, so that none covers another.
    expect(right < Math.min(...winds) || left > Math.max(...winds)).toBe(true);
  }

  // The pane slides in, and the position of the line is only worth measuring once the animations
  // have ended.
  await page
    .locator('#plugin-rplanner.open')
    .evaluate((pane) => Promise.all(pane.getAnimations().map(({ finished }) => finished)));
  await line.hover();
  const { x, y, width } = (await line.boundingBox())!;
  await page.mouse.down();
  // Far above the line, so the flight rises to 15,000 m. That is 49,213 ft, which reads FL490, and
  // the map takes the level 150h.
  await page.mouse.move(x + width / 2, y - 300, { steps: 2 });
  await page.mouse.up();
  await expect.poll(readFlightLevel).toBe('FL490');
  await expect.poll(readLevels).toEqual(['150h', 15_000]);
  // The tie works in the other direction, too: a level chosen on the map moves the flight, here to
  // 5500 m.
  await page.evaluate(() => void K.store.set('level', '500h'));
  await expect.poll(readLevels).toEqual(['500h', 5500]);
  // A newer run of the same model leaves the ground's wind, too.
  const passSettling = () => page.clock.runFor(1000);
  await passSettling();
  await page.evaluate(async () => {
    await K.store.set('level', 'surface');
    // The value stays the same, and forceChange makes the store announce it regardless, as happens
    // when the model has a newer run.
    await K.store.set('product', K.store.get('product'), { forceChange: true });
  });
  await passSettling();
  expect(await readLevels()).toEqual(['surface', 5500]);
  // Neither does a finger that scrolls the chart from its line take it away.
  await line.hover();
  const { x: lineX, y: lineY, width: lineWidth, height: lineHeight } = (await line.boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(lineX + lineWidth / 2 + 15, lineY + lineHeight / 2 + 1);
  // A browser sends this event when it takes a touch over for scrolling. The short way that the
  // pointer has gone until then must not count as a drag of the line.
  await line.dispatchEvent('pointercancel');
  await page.mouse.up();
  await passSettling();
  expect(await readLevels()).toEqual(['surface', 5500]);

  // Above the chart there is no flight: neither the line nor the map stays there.
  await press(page, 'VFR');
  await waitForChart(page, 'vfr');
  await page.evaluate(() => void K.store.set('level', '150h'));
  await expect.poll(readFlightLevel).not.toBe('FL60 / 6,000ft');
  const ceiling = Number(await line.getAttribute('aria-valuemax'));
  const getAltitude = () => page.evaluate(() => K.rootScope.levelsData[K.store.get('level')][2]);
  // The map knows only certain levels, so the one that fits the flight best may lie somewhat above
  // the ceiling; 150h at about 15,000 m would be far beyond.
  await expect.poll(getAltitude).toBeLessThan(ceiling + 1500);
  await press(page, 'IFR');
  await waitForChart(page, 'ifr');
  // The visit to VFR has left the altitude of the IFR flight untouched, and the map returns to it.
  await expect.poll(readLevels).toEqual(['500h', 5500]);

  // With the speed on, the map shows the time at which the place under the pointer is passed.
  const readTime = () => page.evaluate(() => K.store.get('timestamp'));
  const departure = await readTime();
  await page.locator('#plugin-rplanner').getByRole('checkbox').click();
  // The right edge of the window, where the chart shows the end of the route. With 0 as the
  // precision, a difference of less than half an hour is accepted: anything between 2.7 and 3.7
  // hours after departure.
  await page.mouse.move(1439, y);
  await expect.poll(async () => ((await readTime()) - departure) / 3_600_000).toBeCloseTo(3.2, 0);
  const handle = page.locator('#plugin-rplanner').getByRole('slider', { name: 'Time' }).first();
  // The pointer moves only the time of the map. The departure must stay, or each movement would
  // shift the whole trip.
  await expect.poll(() => handle.getAttribute('aria-valuenow')).toBe(String(departure));
  // Who can't see the bar hears the day, too.
  await expect.poll(() => handle.getAttribute('aria-valuetext')).toMatch(/^Start: \w{3} \d+ - \d/);
  await page.locator('#plugin-rplanner').getByRole('checkbox').click();
  await expect.poll(readTime).toBe(departure);

  // A reload must not make the flight's level the user's own.
  await expect.poll(() => page.evaluate(() => location.hash)).toContain('?850h,');
  await press(page, 'Boat');
  // A boat has no flight level, so the map gets back the level the user had before, while the
  // flight remembers its own 5500 m for the next time.
  await expect.poll(readLevels).toEqual(['850h', 5500]);

  // Nor may an overlay with a band of levels, which finds the flight's when it comes.
  await press(page, 'IFR');
  await expect.poll(readLevels).toEqual(['500h', 5500]);
  const show = (overlay: 'flightDangers' | 'wind') =>
    page.evaluate((overlay) => K.store.set('overlay', overlay).then(() => {}), overlay);
  // This overlay brings a slider with two handles, whose upper one the test waits for. The planner
  // closes while it is shown, and after the change back to wind the level must be the user's 850h,
  // not the flight's 500h.
  await show('flightDangers');
  await page.waitForSelector('.noUi-handle-upper', { state: 'attached' });
  await page.locator('#plugin-rplanner > .closing-x').click();
  await show('wind');
  await page.waitForSelector('.noUi-handle-upper', { state: 'detached' });
  await expect.poll(readLevels).toEqual(['850h', 5500]);
  expect(complaints).toEqual([]);
});

test('a phone shows the weather of the sample world, and only the user changes a saved route', async () => {
  const { page, complaints } = await start('/', 'phone', signedInAs(await createUser()));
  // The store may not be there yet when the page is first asked, and get would then throw. The
  // first condition makes the wait go on instead.
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  const [a, b] = await page.evaluate(
    async (routes) => {
      const ids: string[] = [];
      // Added one after the other, so that the ids come in the order of the routes: the first
      // belongs to the one over the Alps, the second to the one at sea.
      for (const route of routes)
        ids.push((await K.userFavs.add({ type: 'route', title: route, lat: 1, lon: 1, route }))!);
      return ids as [string, string];
    },
    [`vfr/${alps}`, `elevation/${sea}`],
  );
  const saved = await readSaved(page);
  await open(page, { view: 'vfr', coords: alps, id: a });
  await waitForChart(page, 'vfr');
  // Not awaited yet: the wait must begin before the planner is opened, while the answer itself is
  // read further down.
  const answer = page.waitForResponse(/forecast\/boat/);
  await open(page, { view: 'elevation', coords: sea, id: b });
  await waitForChart(page, 'boat');
  // The phone shows the second route as a boat trip although it was saved with the view
  // 'elevation'. Opening it must not write that back.
  expect(await readSaved(page)).toEqual(saved);

  // The first column is computed anew with the function that makes the sample weather, for the
  // first point of the route, the first time in the answer and the run of the model in use.
  const [ts] = (await (await answer).json()).timestamps;
  const refTs = await page.evaluate(async () => (await K.products.ecmwf.getCalendar())!.refTimeTs);
  const { temperature, windSpeed } = weatherAt({
    lat: 45,
    lon: -12,
    ts,
    model: { directory: 'forecast/ecmwf-hres', refTs },
  });
  const readFirst = async (row: string) =>
    parseFloat((await page.locator(`[data-row=${row}] text`).first().textContent())!);
  const unit = await page.evaluate(() => K.metrics.temp.metric);
  const celsius = unit === '°F' ? ((await readFirst('temp')) - 32) / 1.8 : await readFirst('temp');
  // The chart may show Fahrenheit, while the sample world counts in kelvin, so both sides are
  // brought to Celsius. The margin leaves room for figures that are rounded to whole numbers. For
  // the wind, 1.944 turns metres per second into knots.
  expect(Math.abs(celsius - (temperature - 273.15))).toBeLessThan(0.6);
  expect(Math.abs((await readFirst('wind')) - windSpeed * 1.944)).toBeLessThan(0.6);

  // The first tap chooses the whole number.
  await page.getByLabel('Speed').last().tap();
  await page.keyboard.type('5');
  await expect.poll(() => page.getByLabel('Speed').last().inputValue()).toBe('5');

  await press(page, 'More');
  expect(await findBarriers(page)).toEqual([]);
  await press(page, 'Reverse route');
  const reversed = sea.split(';').reverse().join(';');
  // The view is the phone's choice.
  await expect.poll(() => readSaved(page)).toEqual({ ...saved, [b]: `elevation/${reversed}` });
  await press(page, 'Remove from your favorites');
  await expect.poll(() => readSaved(page)).toEqual({ [a]: saved[a] });
  await expect.poll(() => readPath(page)).not.toMatch(/\/id:/);
  await press(page, 'Save route to favorites');
  await expect.poll(() => readPath(page)).toMatch(/\/id:/);
  const kept = await readSaved(page);
  // A new favourite takes the view on the screen, 'boat', whereas the change above kept the saved
  // 'elevation'.
  expect(Object.values(kept).sort()).toEqual([`boat/${reversed}`, saved[a]]);

  // Whoever has gone home from a screen that covered the planner begins another trip.
  await press(page, 'More');
  await page.evaluate(() => void K.broadcast.emit('rqstOpen', 'sounding', { lat: 46, lon: 8 }));
  await page.locator('#plugin-sounding.open').waitFor();
  await page.evaluate(() => K.broadcast.emit('back2home'));
  await page.locator('#plugin-sounding').waitFor({ state: 'detached' });
  await open(page, { lat: 47, lon: 8, source: 'contextmenu' });
  await waitForChart(page, 'boat');
  await press(page, 'More');
  await press(page, 'Reverse route');
  // The new trip has taken over the points but not the id. Reversing them a second time gives the
  // original order, and the favourite keeps the reversed one.
  await expect.poll(() => readPath(page)).toBe(`#/route-planner/boat/${sea}`);
  expect(await readSaved(page)).toEqual(kept);
  expect(complaints).toEqual([]);
});

// Tells apart three ways in which a route meets a favourite: opened by its id, just saved, or
// merely passing through the same places. Only the first two may write to it.
test('a drawn route outlasts a new start, and only who opens a saved one, or has just saved it, changes it', async () => {
  const { page } = await start('/#?47.0,8.0,7', 'desktop', signedInAs(await createUser()));
  await open(page, { lat: 47, lon: 8, source: 'contextmenu' });
  await page.locator('#plugin-rplanner.open').waitFor();
  // The context menu has set the first point; this click adds the second, which makes it a route
  // with a chart.
  await page.mouse.click(900, 300);
  await waitForChart(page, 'elevation');
  await expect.poll(() => readPath(page)).toMatch(/;/);
  const drawn = await readPath(page);
  await page.evaluate(() => K.broadcast.emit('back2home', true));
  await expect.poll(() => readPath(page)).not.toBe(drawn);
  // A file of places brings none.
  await open(page, { import: true, content: places });
  await page.getByText('Click on the map to add').waitFor();
  await page.locator('#plugin-rplanner > .closing-x').click();
  await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
  // Between the drawing and this reload, an import without a route has emptied the planner. The
  // drawn route must come back all the same when the planner is opened without parameters.
  await page.reload();
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  await open(page, undefined);
  await waitForChart(page, 'elevation');
  await expect.poll(() => readPath(page)).toBe(drawn);

  // The next trip begins with a copy.
  await press(page, 'More options');
  await press(page, 'Save route to favorites');
  await expect.poll(() => readPath(page)).toMatch(/\/id:/);
  await press(page, 'More options');
  const [own] = Object.entries(await readSaved(page));
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));
  await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
  await open(page, undefined);
  await waitForChart(page, 'elevation');
  // Equal to the address before saving, hence without an id. The button still offers removal
  // because the places are those of the favourite; once reversed they differ, and saving is
  // offered again.
  await expect.poll(() => readPath(page)).toBe(drawn);
  await press(page, 'More options');
  await page.getByRole('button', { name: 'Remove from your favorites' }).waitFor();
  await press(page, 'Reverse route');
  await page.getByRole('button', { name: 'Save route to favorites' }).waitFor();
  expect(Object.entries(await readSaved(page))).toEqual([own]);
  await press(page, 'More options');

  const id = await page.evaluate(
    (route) => K.userFavs.add({ type: 'route', title: 'Crossing', lat: 45, lon: -12, route }),
    `boat/${sea}`,
  );
  const saved = await readSaved(page);
  // The id belongs to the route at sea, but the points are those over the Alps. They win, and the
  // tie to the favourite is not made, so reversing them leaves it alone. With matching points,
  // further down, the id does appear.
  await open(page, { view: 'boat', coords: alps, id });
  await waitForChart(page, 'boat');
  await press(page, 'More options');
  await press(page, 'Reverse route');
  await expect.poll(() => readPath(page)).toContain(alps.split(';').reverse().join(';'));
  expect(await readSaved(page)).toEqual(saved);
  await open(page, { view: 'boat', coords: sea, id });
  await expect.poll(() => readPath(page)).toMatch(/\/id:/);

  // The same places from somebody else stay apart from it, also when the favourites change.
  await open(page, { view: 'boat', coords: sea });
  await expect.poll(() => readPath(page)).not.toMatch(/\/id:/);
  // Any change of the favourites makes the planner compare again, which is the moment at which
  // equal places could be mistaken for the saved route.
  await page.evaluate(() => K.userFavs.add({ type: 'fav', title: 'Harbour', lat: 47, lon: -8 }));
  await press(page, 'Reverse route');
  await expect.poll(() => readPath(page)).toContain(sea.split(';').reverse().join(';'));
  // Compares only what was there before, as the list now holds the new favourite as well.
  expect(await readSaved(page)).toMatchObject(saved);
});

test('changes reach a saved route after whatever comes between, also of a page that closes at once', async () => {
  const user = await createUser();
  const { page, complaints } = await start('/#?46.0,-10.0,6', 'desktop', signedInAs(user));
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  const id = await page.evaluate(
    async (route) => (await K.userFavs.add({ type: 'route', title: 'Crossing', lat: 45, lon: -12, route }))!,
    `boat/${sea}`,
  );
  // Asks the account and not the copy in the page, so it works while the browser is elsewhere, and
  // proves that a change has really arrived.
  const readAccount = async () => (await readCollection(user, 'favs')).map(({ route }) => route);
  // The order of points that the page should have now. The helper below turns it round before it
  // presses the button, so the two must not be used apart.
  let route = sea;
  /** Yields once the page has it. */
  const reverse = async () => {
    route = route.split(';').reverse().join(';');
    await press(page, 'Reverse route');
    await expect.poll(() => readPath(page)).toBe(`#/route-planner/boat/${route}/id:${id}`);
  };
  const expectSaved = async () => {
    await reverse();
    await expect.poll(readAccount).toEqual([`boat/${route}`]);
  };
  await open(page, { view: 'boat', coords: sea, id });
  await waitForChart(page, 'boat');
  await press(page, 'More options');
  await expectSaved();

  // With a route on the screen, this request neither adds its point nor cuts the tie to the
  // favourite: the next reversal has to give the same points and the same id.
  await open(page, { lat: 47, lon: 8, source: 'contextmenu' });
  await expectSaved();

  await page.setInputFiles('#plugin-rplanner [type=file]', {
    name: 'a.gpx',
    mimeType: 'text/xml',
    buffer: Buffer.from(places),
  });
  await page.getByText('This file holds no GPX route').waitFor();
  await page.locator('#window-route-detail').waitFor({ state: 'detached' });
  await press(page, 'More options');
  // The rejected file must not have cut the tie either. Nor may the reload that comes next, after
  // which the id in the address is what restores it.
  await expectSaved();

  await page.reload();
  await waitForChart(page, 'boat');
  await press(page, 'More options');
  await page.getByRole('button', { name: 'Remove from your favorites' }).waitFor();
  await expectSaved();

  await setFaults(page, [{ fault: 'slow', role: 'data-node', path: '/users/v1/data/favs' }]);
  // An odd number of turns, so that the route ends up different from what the account has. After
  // an even number, the checks below could not tell whether anything was saved.
  for (let change = 0; change < 3; change++) await reverse();
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));
  // The card has the newest points at once.
  const card = await page.evaluate(() => K.userFavs.getAll().then(([fav]) => 'route' in fav! && fav.route));
  expect(card).toBe(`boat/${route}`);
  await page.goto('about:blank');
  // The slow answer has kept the change from the account when the page goes away. This makes sure
  // that the later success is due to the next start of the app.
  expect(await readAccount()).not.toEqual([`boat/${route}`]);
  // The app starts without the planner being opened, so the change has to be sent by what was kept
  // in the browser.
  await page.goto(`${inject('appUrl')}/desktop.html`);
  await page.waitForFunction(() => 'store' in K);
  await setFaults(page, []);
  await expect.poll(readAccount).toEqual([`boat/${route}`]);
  expect(complaints).toEqual([]);
});

test('a saved route has what each device has changed, and tells whoever sees it change while they drag', async () => {
  const user = await createUser();
  const { page, complaints } = await start('/#?46.5,8.5,7', 'desktop', signedInAs(user));
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  const id = await page.evaluate(
    async (route) =>
      (await K.userFavs.add({ type: 'route', title: 'Crossing', lat: 47.5, lon: 7.5, route }))!,
    `boat/${alps}`,
  );
  await open(page, { view: 'boat', coords: alps, id });
  await waitForChart(page, 'boat');
  const readRoute = async () => (await readCollection(user, 'favs')).map(({ route }) => String(route));
  const readPoints = (route = '') => route.replace('boat/', '').split(';');
  // Plays another device: reads the favourite from the account, changes its points and writes it
  // back with a newer time. The request goes out beside the page, which learns nothing of it until
  // it asks.
  const changeElsewhere = async (change: (points: string[]) => string[]) => {
    const [favourite] = await readCollection(user, 'favs');
    const route = `boat/${change(readPoints(String(favourite!.route))).join(';')}`;
    await page.request.put(
      `${inject('appUrl')}/sandbox/data-node/users/v1/data/favs/${id}?token2=${user.token}`,
      { data: { ...favourite, route, updated: Date.now() } },
    );
  };
  // Seizes a disc a little inside its corner and drags it sideways, 32 pixels for a distance of
  // 40. The button stays down, so the caller has to release it, or can let something happen during
  // the drag.
  const take = async (index: number, by: number) => {
    const { x, y } = (await page.locator('.distance-icon').nth(index).boundingBox())!;
    await page.mouse.move(x + 8, y + 8);
    await page.mouse.down();
    await page.mouse.move(x + by, y + 8);
  };
  const banner = page.getByRole('status').filter({ hasText: 'Crossing: Updated' });
  const moved = '46.2500,8.2500';

  await changeElsewhere((points) => points.with(1, moved));
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
  // The held requests time the meeting of both changes. The last point is dropped and its saving
  // waits; the first is then being dragged when the release lets the page learn of the middle one.
  const release = await holdRequests(page, /users\/v1\/data\/favs/);
  await take(2, 40);
  await page.mouse.up();
  await take(0, 30);
  release();
  await banner.waitFor();
  await page.mouse.up();
  await expect.poll(async () => readPoints((await readRoute())[0])[0]).not.toBe(alps.split(';')[0]);
  const merged = readPoints((await readRoute())[0]);
  // Each point has the change of the one who moved it: the outer two from this page, the middle
  // one from elsewhere. Had a device written its whole route over the other's, one of these would
  // be back at its old place.
  expect(merged).toEqual([expect.any(String), moved, expect.any(String)]);
  expect(merged[2]).not.toBe(alps.split(';')[2]);
  await expect.poll(() => readPath(page)).toBe(`#/route-planner/boat/${merged.join(';')}/id:${id}`);

  await banner.getByRole('button').click();
  await banner.waitFor({ state: 'detached' });
  await changeElsewhere((points) => points.slice(1));
  // Leaving and returning makes the page look at the account again, as it isn't told of changes by
  // others.
  await page.evaluate(() => {
    for (const isSeen of [false, true]) void K.store.set('visibility', isSeen);
  });
  await banner.waitFor();
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2']);
  expect(complaints).toEqual([]);
});

test('a trip departs in the present, also at each return, or as its user has chosen, also for others', async () => {
  // The test's own copy of the time. Each step has to add to it what it skips on the server's
  // clock, or the comparisons drift apart.
  let now = Date.parse('2026-01-20T08:00Z');
  const day = await serveOnFixedDay(new Date(now).toISOString());
  onTestFinished(day.stop);
  const context = { baseURL: day.url };
  const { page } = await start(`/#/route-planner/boat/${sea}`, 'desktop', day.stopClockOf, { context });
  const readDeparture = async (from: Page) => {
    const slider = from.locator('#plugin-rplanner').getByRole('slider', { name: 'Time' }).first();
    return Number(await slider.getAttribute('aria-valuenow'));
  };
  const readMapTime = () => page.evaluate(() => K.store.get('timestamp'));
  const readTimes = async () => [await readDeparture(page), await readMapTime()];
  await expect.poll(readTimes).toEqual([now, now]);
  for (const minutes of [20, 300]) {
    now += minutes * 60_000;
    await day.skip(minutes * 60_000);
    // The new page must start at the time to which the server has moved on, so its clock is set
    // before the reload.
    await day.stopClockOf(page);
    await page.reload();
    await waitForChart(page, 'boat');
    await expect.poll(readTimes).toEqual([now, now]);
  }
  const comeBackAfter = async (hours: number) => {
    const see = (isSeen: boolean) =>
      page.evaluate((isSeen) => void K.store.set('visibility', isSeen), isSeen);
    await see(false);
    now += hours * 3_600_000;
    await day.skip(hours * 3_600_000);
    await see(true);
  };
  await comeBackAfter(2);
  await expect.poll(readTimes).toEqual([now, now]);

  // The map shows the weather of a place on the way, at another hour.
  const chosen = Date.parse('2026-01-20T18:00Z');
  await page.evaluate((ts) => K.store.set('timestamp', ts, { UIident: 'map' }), chosen);
  await page.getByRole('checkbox', { name: 'Speed' }).check();
  await waitForChart(page, 'boat');
  await page.locator('.main-table [data-view=boat]').hover();
  // The pointer on the chart has moved the map more than an hour past the departure. The link made
  // now must nevertheless carry the departure.
  await expect.poll(readMapTime).toBeGreaterThan(chosen + 3_600_000);
  const link = await page.evaluate(() => K.location.getURL());
  // Puts the path of the link behind the root of this test's own server, whatever stood before it.
  const others = await start(link.replace(/^.*(?=\/route-planner)/, '/#'), 'desktop', day.stopClockOf, {
    context,
  });
  await expect.poll(() => readDeparture(others.page)).toBe(chosen);

  // It holds until they have arrived.
  await comeBackAfter(6);
  await waitForChart(page, 'boat');
  expect(await readDeparture(page)).toBe(chosen);
  await comeBackAfter(40);
  await expect.poll(() => readDeparture(page)).toBe(now);
});

test('a trip goes on over midnight, a newer run and a dropped page until it arrives, each place at its own hour', async () => {
  const day = await serveOnFixedDay('2026-01-20T17:10Z');
  onTestFinished(day.stop);
  const context = { baseURL: day.url, timezoneId: 'UTC' };
  const coords = '45.0000,-12.0000;47.0000,-9.4000';
  const { page, complaints } = await start(`/#/route-planner/boat/${coords}`, 'phone', day.stopClockOf, {
    context,
  });
  await page.getByRole('checkbox', { name: 'Speed' }).check();
  await waitForChart(page, 'boat');
  const timecode = page.locator('#plugin-rplanner .timecode');
  // Reads just the number at the beginning, which is the hour.
  const readDeparture = async () => parseFloat(await timecode.innerText());
  const strip = page.locator('#plugin-rplanner').getByRole('slider', { name: 'Time' });
  // One step takes the departure from 17:10 to the next full hour.
  await strip.press('ArrowRight');
  const departure = 18;
  await expect.poll(readDeparture).toBe(departure);
  await expect.poll(() => page.evaluate(() => location.hash)).toContain('2026-01-20-18');

  const readColumns = () => page.locator('.main-table [data-row=temp] text').allTextContents();
  /** The trip arrives at half past seven. */
  const readArrival = (refTime: string) => {
    const model = { directory: 'forecast/ecmwf-hres', refTs: Date.parse(refTime) };
    const { temperature } = weatherAt({ lat: 47, lon: -9.4, ts: Date.parse('2026-01-21T07:00Z'), model });
    return page.evaluate((kelvin) => K.metrics.temp.convertValue(kelvin).replace(/[^\d-]/g, ''), temperature);
  };
  const see = (isSeen: boolean) => page.evaluate((isSeen) => void K.store.set('visibility', isSeen), isSeen);
  const comeBackAfter = async (hours: number) => {
    await see(false);
    await day.skip(hours * 3_600_000);
    await see(true);
  };
  // Now 01:10 on the following day. The trip is under way, so its departure stays on the day
  // before.
  await comeBackAfter(8);
  await waitForChart(page, 'boat');
  expect(await readDeparture()).toBe(departure);
  await expect.poll(() => timecode.innerText()).toContain('Tue 20');
  // It shows nothing before today.
  const notice = page.getByText('Map is not in sync');
  await notice.waitFor();
  await page.locator('.main-table .scroller').evaluate((table) => (table.scrollLeft = 450));
  const readPassage = () => page.locator('.passage').innerText();
  await expect.poll(readPassage).toMatch(/^Wed 21 - \d:\d\d$/);
  const readMapTime = () =>
    page.evaluate(() => new Date(K.store.get('timestamp')).toISOString().slice(12, 16));
  // The table may still be on its way there.
  await expect.poll(async () => (await readPassage()).endsWith(await readMapTime())).toBe(true);
  await notice.waitFor({ state: 'detached' });

  // What lies behind stays as it was forecast.
  const behind = (await readColumns()).slice(0, 5);
  const renewal = page.waitForResponse(/rplanner\/v1\/forecast/);
  // Now 07:10, shortly before the arrival. The newer run replaces the columns ahead, and the first
  // five must keep the values they had.
  await comeBackAfter(6);
  await renewal;
  await waitForChart(page, 'boat');
  const arrival = Number(await readArrival('2026-01-21T00:00Z'));
  await expect.poll(async () => parseInt((await readColumns()).at(-1)!)).toBe(arrival);
  expect((await readColumns()).slice(0, 5)).toEqual(behind);
  const ahead = (await readColumns()).slice(-5);

  // Applies to each load from here on and empties the storage of the session before the app reads
  // it, as for a tab that the browser has dropped. The trip must survive, but the hours behind it
  // have no data any more.
  await page.addInitScript(() => sessionStorage.clear());
  await day.stopClockOf(page);
  await page.reload();
  await waitForChart(page, 'boat');
  await expect.poll(readDeparture).toBe(departure);
  await page.locator('.main-table').getByText('No data').waitFor();
  await expect.poll(async () => (await readColumns()).slice(-5)).toEqual(ahead);

  // Now 10:10, after the arrival, so the planner departs in the present again.
  await comeBackAfter(3);
  await expect.poll(readDeparture).toBe(10);
  expect(complaints).toEqual([]);
});

// In both cases the user saves and goes on to another trip before the saving is done: once the
// answer is slow, once they first have to sign in.
test.each(['answer', 'sign-in'])(
  'the next trip leaves a saved route alone whose %s comes late',
  async (late) => {
    const user = await createUser();
    const isSignedIn = late === 'answer';
    const prepare = isSignedIn ? signedInAs(user) : undefined;
    const { page } = await start(`/#/route-planner/boat/${sea}`, 'desktop', prepare);
    await waitForChart(page, 'boat');
    const release = await holdRequests(page, /users\/v1\/data\/favs/);
    await press(page, 'More options');
    await press(page, 'Save route to favorites');
    // Signed in, there is no login screen, and the wait for it to be gone is over at once.
    for (const ident of ['login', 'rplanner']) {
      await page.evaluate((ident) => K.broadcast.emit('rqstClose', ident as 'login'), ident);
      await page.locator(`#plugin-${ident}`).waitFor({ state: 'detached' });
    }

    await open(page, { lat: 47, lon: 8, source: 'contextmenu' });
    await waitForChart(page, 'boat');
    if (isSignedIn) {
      release();
      await page.getByRole('button', { name: 'Remove from your favorites' }).waitFor();
    }
    await press(page, 'Reverse route');
    const reversed = sea.split(';').reverse().join(';');
    // No id: the late answer has made the places count as saved, but has not tied the new trip to
    // the favourite.
    await expect.poll(() => readPath(page)).toBe(`#/route-planner/boat/${reversed}`);
    if (!isSignedIn) {
      release();
      await signIn(page, user);
      // What the sign-in saves is the route as it was when the button was pressed, not the
      // reversed one that is on the screen by now.
      await expect.poll(async () => Object.values(await readSaved(page))).toEqual([`boat/${sea}`]);
    }
    await press(page, 'Save route to favorites');
    const readAccount = async () => (await readCollection(user, 'favs')).map(({ route }) => route).sort();
    await expect.poll(readAccount).toEqual([`boat/${sea}`, `boat/${reversed}`]);
  },
);

test('a saved route goes with its user, also as they have changed it since their session has ended', async () => {
  const [owner, next] = [await createUser(), await createUser()];
  const { page, complaints } = await start('/#?46.5,8.5,7', 'desktop', signedInAs(owner));
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  const id = await page.evaluate(
    async (route) => (await K.userFavs.add({ type: 'route', title: 'Pass', lat: 47.5, lon: 7.5, route }))!,
    `boat/${alps}`,
  );
  await open(page, { view: 'boat', coords: alps, id });
  await expect.poll(() => readPath(page)).toBe(`#/route-planner/boat/${alps}/id:${id}`);
  // Ends the session in the page without the user signing out. The planner keeps the id, so the
  // change that follows still belongs to the saved route.
  await page.evaluate(() => K.user.checkAuth({ auth: false }, false));
  await press(page, 'More options');
  await press(page, 'Reverse route');
  const changed = `#/route-planner/boat/${alps.split(';').reverse().join(';')}`;
  await expect.poll(() => readPath(page)).toBe(`${changed}/id:${id}`);

  // They may have changed it themselves.
  const message = page.getByText('Your change could not be saved.');
  // The message may appear while the sign-in is still going on, so both are awaited together.
  await Promise.all([message.waitFor(), signIn(page, next)]);
  await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
  await open(page, undefined);
  await page.getByText('Click on the map to add').waitFor();
  await signIn(page, owner);
  await open(page, undefined);
  // The owner gets back the points as they changed them, but without the id: an own route now, no
  // longer tied to the favourite.
  await expect.poll(() => readPath(page)).toBe(changed);
  expect(complaints).toEqual([]);
});

test('a route that was drawn signed out is theirs who sign in next, in either tool, and nobody else finds it', async () => {
  const [owner, next] = [await createUser(), await createUser()];
  const { page } = await start('/#/distance?47.0,8.0,9', 'phone');
  const tool = page.locator('#plugin-distance');
  await tool.locator('output').waitFor();
  // Moves the map on between the two points of the measurement, at once and without animation, so
  // that the second one lies somewhere else.
  await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
  await tool.getByRole('button', { name: 'End measurement' }).click();
  await page.waitForFunction(() => K.store.get('ownRoutes').length);

  // This sign-in makes the drawn route the owner's. When somebody else signs in after the session
  // has ended, the tool that shows it has to close.
  await signIn(page, owner);
  await page.evaluate(() => K.user.checkAuth({ auth: false }, false));
  await signIn(page, next);
  await tool.waitFor({ state: 'detached' });
  await signIn(page, owner);
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'distance'));
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2']);
  await tool.getByRole('button', { name: 'Boat' }).click();
  await waitForChart(page, 'boat');

  await signIn(page, next);
  await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.distance.isOpenOrOpening)).toBe(false);
  await open(page, undefined);
  await page.locator('#plugin-rplanner .hint').waitFor();
  // Read only after the hint has come, since an empty list before that could just mean that
  // nothing was drawn yet.
  expect(await readDiscs(page)).toEqual([]);
  await signIn(page, owner);
  await open(page, undefined);
  await expect.poll(() => readDiscs(page)).toEqual(['1', '2']);
});

test('a route that was binned stays away, and what comes after it has none of its traits', async () => {
  const { page, complaints } = await start('/#?47.0,8.0,7', 'desktop');
  await page.waitForFunction(() => 'store' in K && K.store.get('calendar'));
  // Works for whole degrees only, as the expected address is made by adding four zeros to the
  // first latitude.
  const importRoute = async (...lats: number[]) => {
    const points = lats.map((lat) => `<rtept lat="${lat}" lon="8"/>`).join('');
    await open(page, { import: true, content: `<gpx><rte>${points}</rte></gpx>` });
    await expect.poll(() => readPath(page)).toContain(`${lats[0]}.0000,8.0000;`);
  };
  const close = async () => {
    await page.locator('#plugin-rplanner > .closing-x').click();
    await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
  };
  // Two routes in a row, so that there is an earlier one which could come back once the last has
  // been thrown away.
  for (const lat of [45, 46]) await importRoute(lat, lat + 1);

  const readSpeed = () => page.getByLabel('Speed').last().inputValue();
  await press(page, 'VFR');
  const ownSpeed = await readSpeed();
  await open(page, { speed: 7, coords: '47,8;48,9' });
  await expect.poll(readSpeed).not.toBe(ownSpeed);
  await press(page, 'Reset');
  // Neither a view nor points are left in the address after the reset.
  await expect.poll(() => readPath(page)).toBe('#/route-planner');
  // Each trip must begin with its single point. A second disc would mean that the binned route, or
  // the point of the trip before, had come along.
  for (const lat of [47, 48]) {
    await open(page, { lat, lon: 9, source: 'contextmenu' });
    await expect.poll(() => readDiscs(page)).toEqual(['1']);
    await expect.poll(() => readPath(page)).toContain(`/${lat}.0000,9.0000`);
    await close();
  }
  expect(complaints).toEqual([]);
});

test('a phone comes back to the edited route from the screens that covered it, unless the user has left it', async () => {
  const { page, complaints } = await start(`/#/route-planner/ifr/${alps}`, 'phone');
  await waitForChart(page, 'ifr');
  await press(page, 'More');
  await press(page, 'Reverse route');
  await press(page, 'More');
  const edited = `#/route-planner/ifr/${alps.split(';').reverse().join(';')}`;
  await expect.poll(() => readPath(page)).toBe(edited);
  // Returns the time it has set, counted from the start of the calendar, so that the caller can
  // compare the map with it later.
  const moveTime = (hours: number) =>
    page.evaluate((hours) => {
      const time = K.store.get('calendar')!.start + hours * 3_600_000;
      K.store.set('timestamp', time, { UIident: 'map' });
      return time;
    }, hours);
  // Covers the planner with another screen, moves the time there and closes it again; the planner
  // must return with the same route.
  const moveTimeElsewhere = async (hours: number) => {
    await page.locator('#search input').click();
    await page.locator('#plugin-search').waitFor();
    await page.evaluate(() => void K.broadcast.emit('rqstOpen', 'sounding', { lat: 46, lon: 8 }));
    await page.locator('#plugin-sounding.open').waitFor();
    const time = await moveTime(hours);
    await page.locator('#plugin-sounding .closing-x').click();
    await waitForChart(page, 'ifr');
    await expect.poll(() => readPath(page)).toBe(edited);
    return time;
  };
  const readMapTime = () => page.evaluate(() => K.store.get('timestamp'));
  // Nobody has chosen a departure yet.
  const elsewhere = await moveTimeElsewhere(60);
  await expect.poll(readMapTime).toBe(elsewhere);
  const departure = await moveTime(40);
  await moveTimeElsewhere(80);
  // The 40 hours were set with the planner open and so became the departure. The 80 hours set
  // elsewhere give way to it on return, while the 60 before stayed, as there was nothing to return
  // to.
  await expect.poll(readMapTime).toBe(departure);

  // The listener is sent to the page before the leaving begins. The timeout in it lets the other
  // listeners of the same event run first, so whatever would open the planner again has done so by
  // the time the test looks.
  const waitUntilClosed = (ident: string, leave: () => Promise<unknown>) => {
    const closed = page.evaluate(
      (ident) =>
        new Promise<void>((done) => {
          K.broadcast.on('pluginClosed', (name) => void (name === ident && setTimeout(done)));
        }),
      ident,
    );
    return Promise.all([closed, leave()]);
  };
  const isPlannerOpen = () => page.evaluate(() => K.plugins.rplanner.isOpenOrOpening);
  await page.locator('#search input').click();
  await page.locator('#plugin-search.open').waitFor();
  await waitUntilClosed('search', () => page.evaluate(() => K.broadcast.emit('back2home')));
  expect(await isPlannerOpen()).toBe(false);

  await open(page, { view: 'ifr', coords: sea });
  await waitForChart(page, 'ifr');
  await waitUntilClosed('rplanner', () => page.locator('#plugin-rplanner > .closing-x').click());
  expect(await isPlannerOpen()).toBe(false);
  expect(await page.evaluate(() => K.plugins.distance.isOpenOrOpening)).toBe(false);

  // One that came from elsewhere can be had from there again; a drawn one is not gone with the planner.
  const tool = page.locator('#plugin-distance');
  const planFlight = async (name: string) => {
    await tool.getByRole('button', { name }).click();
    await waitForChart(page, name.toLowerCase());
  };
  const closePlanner = () =>
    waitUntilClosed('rplanner', () => page.locator('#plugin-rplanner > .closing-x').click());
  await page.evaluate((coords) => K.broadcast.emit('rqstOpen', 'distance', { coords }), alps);
  await planFlight('VFR');
  await closePlanner();
  // The points came with the request, so the tool has nothing of the user's own to go back to and
  // stays closed.
  expect(await tool.count()).toBe(0);

  // The tool goes on with what was drawn last, in the planner.
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'distance'));
  await tool.getByRole('button', { name: 'Reset' }).click();
  await tool.getByRole('button', { name: 'Add waypoint' }).click();
  await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
  await tool.getByRole('button', { name: 'End measurement' }).click();
  const length = await tool.locator('output').textContent();
  await planFlight('VFR');
  await closePlanner();
  // Here the route was drawn in the tool, so closing the planner leads back to it, with the length
  // unchanged. Going home, as at the end, leaves both behind.
  await expect.poll(() => tool.locator('output').textContent()).toBe(length);
  await planFlight('IFR');
  await waitUntilClosed('rplanner', () => page.evaluate(() => K.broadcast.emit('back2home')));
  expect(await tool.count()).toBe(0);
  expect(complaints).toEqual([]);
});
