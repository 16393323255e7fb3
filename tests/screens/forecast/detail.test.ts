/*
 * Drives the app in a real browser through Playwright and checks its forecast panel, the map
 * beside it and their shared store against what the server answers. Tests on a phone share a
 * single page, opened before them, so what one leaves behind (display, model, layer, settings) is
 * there for the next. Tests on a desktop, with a moved clock or with changing screen sizes open an
 * app of their own and close it. A typical path emits `rqstOpen` in the page, catches the server's
 * answer, waits until the table shows it, then scrolls or taps and polls the store, the address or
 * the layout.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import type { Locator, Page, Response } from 'playwright';
import type { Fault } from '../../../sandbox/server/faults';
import { serveOnFixedDay } from '../../stress/serveOnFixedDay';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';
import { setFaults as setFaultsOf } from '../../support/setFaults';

/**
 * Only the type is taken, so the app's core is not loaded into the test process. Inside `evaluate`
 * the page's global `K` is cast to it.
 */
type Core = typeof import('@kovraCore');
interface Forecast {
  /**
   * Parallel arrays with one entry per column of the table: index 12 of all three tells of the
   * same column. `ts` is in milliseconds and is compared with the store's `timestamp`,
   * `temperature` is in kelvin.
   */
  data: { ts: number[]; hour: number[]; temperature: number[] };
}

/** Lets requests of the phone that the tests share fail. */
const setFaults = (...faults: Fault[]) => setFaultsOf(phone.page, faults);
// Without arguments the list of faults is empty, so a fault that a test sets ends with that test,
// also when it fails. `phone` is declared further down, which works because these functions run
// only after `beforeAll` has filled it.
afterEach(() => setFaults());

/**
 * Has to be called before the place is opened: `waitForResponse` sees only answers that come after
 * the call. `place` is compared as plain text with the address, so it must be written just as the
 * app writes it there.
 */
const waitForForecast = ({ page }: OpenedApp, place: string) =>
  page.waitForResponse((answer) => answer.url().includes('/forecast/point/') && answer.url().includes(place));

/**
 * Takes the cells from left to right, so an index here is a column index. `parseInt` drops what
 * follows the number, such as a degree sign, and makes NaN of a cell without one, which equals
 * nothing in a comparison.
 */
const readRow = ({ page }: OpenedApp, row: string) =>
  page
    .locator(`#plugin-detail .tr--${row} :is(td, [scope='col'])`)
    .evaluateAll((cells) => cells.map((cell) => parseInt(cell.textContent)));

/**
 * Passes once the table shows this very forecast. It reckons in °C, so whoever switches the unit
 * on the shared phone must switch it back.
 */
async function expectTable(app: OpenedApp, { data }: Forecast) {
  const celsius = data.temperature.map((kelvin) => Math.round(kelvin - 273.15) + 0);
  await expect
    .poll(async () => {
      const cells = await readRow(app, 'temp');
      // The minimum of 40 cells matters, since `every` is true for an empty row and a table not
      // yet drawn would pass. The table may show fewer columns than the server sent, so only the
      // columns that are there are compared.
      return cells.length > 40 && cells.every((cell, column) => cell === celsius[column]);
    })
    .toBe(true);
  // Read once, without polling: when the temperatures fit, the hours have to fit as well.
  const hours = await readRow(app, 'hour');
  expect(hours).toEqual(data.hour.slice(0, hours.length));
}

/**
 * Only emits the request and returns without waiting for the forecast. The coordinates go in as an
 * argument because the function runs in the page, where variables of the test don't exist.
 */
const open = ({ page }: OpenedApp, lat: number, lon: number) =>
  page.evaluate(
    (point) => (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', { ...point, source: 'search' }),
    { lat, lon },
  );

const readHash = ({ page }: OpenedApp) => page.evaluate(() => location.hash);

test('a link opens the forecast on a desktop, as the server gives it', async () => {
  let answer: Promise<Response> | undefined;
  const app = await openApp('/#/50.081/14.441/gfs', 'desktop', async (page) => {
    // The wait begins in the callback that `openApp` is given, as the link asks for the forecast
    // while the page loads. Begun after `openApp` had returned, it could miss the answer.
    answer = page.waitForResponse((response) => response.url().includes('/forecast/point/gfs/v3.0/'));
  });
  const forecast = (await (await answer!).json()) as Forecast;
  await expectTable(app, forecast);
  const measureFromMiddle = () =>
    app.page.evaluate(() => {
      const { top } = document.querySelector('#plugin-detail')!.getBoundingClientRect();
      // The middle of the part of the map that the panel leaves free is at half the height of the
      // panel's top. With the top at 400 px the place has to lie at 200 px.
      return Math.abs((K as unknown as Core).map.map.latLngToContainerPoint([50.081, 14.441]).y - top / 2);
    });
  await expect.poll(measureFromMiddle).toBeLessThan(2);
  await expect.poll(() => app.page.title()).toMatch(/Prague weather forecast$/);
  await app.page.locator('#plugin-detail .nearby button').first().waitFor();

  // The bar above the table takes the map to the column below the mouse, whose hours end at its time, also beside its knob.
  for (const column of [20.8, 21.2]) {
    // Columns are 30 px wide here. The first click, at 20.8 × 30 = 624 px, lies in column 20, and
    // the slice from 19 to 21 yields `ts[19]` and `ts[20]`, between which the time may fall. The
    // second, at 636 px, lies in column 21, only 12 px further on, where the knob has just come to
    // stand.
    const [start, end] = forecast.data.ts.slice(Math.floor(column) - 1, Math.floor(column) + 1);
    await app.page.locator('#plugin-detail .bar .line').click({ position: { x: column * 30, y: 30 } });
    await expect
      .poll(() => app.page.evaluate(() => (K as unknown as Core).store.get('timestamp')))
      .toSatisfy((time: number) => time > start! && time <= end! + 3 * 3_600_000);
  }

  // Escape closes what the mouse has opened over the forecast, and leaves the forecast.
  const press = (name: RegExp) => app.page.getByRole('button', { name }).first().click();
  await press(/^Source/);
  // Each turn opens another panel over the forecast, and one press of Escape has to remove just
  // that one. The count of zero asks that it has left the document, not merely lost its `open`
  // class.
  for (const [name, over] of [
    [/^Compare forecasts/, '#plugin-multimodel'],
    [/^Share/, '#plugin-share'],
  ] as const) {
    await press(name);
    await app.page.locator(`${over}.open`).waitFor();
    await app.page.keyboard.press('Escape');
    await expect.poll(() => app.page.locator(over).count()).toBe(0);
  }
  // After two presses of Escape the forecast itself must still be open.
  expect(await app.page.locator('#plugin-detail.open').count()).toBe(1);

  // The map goes to the place that is chosen just as the forecast of the one before comes.
  await app.page.evaluate(() => {
    const { broadcast } = K as unknown as Core;
    const open = (lat: number, lon: number) =>
      broadcast.emit('rqstOpen', 'detail', { lat, lon, source: 'search' });
    const table = document.querySelector('#plugin-detail .main-table__data-table')!;
    const readTemperatures = () => table.querySelector('.tr--temp')?.textContent;
    const former = readTemperatures();
    // The second place has to be chosen at the very moment the first one's table appears, which a
    // round trip through the test would miss. The observer therefore sits in the page and runs
    // right after the change to the table.
    const observer = new MutationObserver(() => {
      // Other changes to the table, which leave the temperatures as they were, must not set off
      // the second opening.
      if (readTemperatures() === former) return;
      // Disconnected before the next opening, since the table of the second place would otherwise
      // call it again.
      observer.disconnect();
      open(60.171, 24.942);
    });
    observer.observe(table, { childList: true, characterData: true, subtree: true });
    open(41.901, 12.501);
  });
  // Tells the two places apart: the first lies at 41.9 degrees, the second at 60.2. A map that
  // stayed with the first or went back to it would remain below 55.
  await expect
    .poll(() => app.page.evaluate(() => (K as unknown as Core).map.map.getCenter().lat))
    .toBeGreaterThan(55);
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('on a desktop the forecast opens with the chosen hour in sight, and its comparison follows a click on the map', async () => {
  const app = await openApp('/#?wind,50,14,5', 'desktop');
  await waitUntilDrawn(app);
  await app.page.evaluate(() => {
    const { broadcast, store } = K as unknown as Core;
    // Set before the forecast opens, so the table has to start out scrolled 6.5 days ahead instead
    // of at its beginning.
    store.set('timestamp', Date.now() + 6.5 * 24 * 3_600_000);
    broadcast.emit('rqstOpen', 'detail', { lat: 50.081, lon: 14.441 });
  });
  const handle = app.page.locator('#plugin-detail .bar [role="slider"]');
  // While the handle has no box yet the value is undefined, the comparison throws and the poll
  // tries again.
  await expect.poll(async () => (await handle.boundingBox())?.x).toBeLessThan(1200);

  // The address of the comparison goes with the place that is clicked above it.
  const press = (name: RegExp) => app.page.getByRole('button', { name }).first().click();
  await press(/^Source/);
  await press(/^Compare forecasts/);
  await app.page.locator('#plugin-multimodel.open').waitFor();
  // The part before the question mark is compared below. What follows it may change without
  // another place having been chosen, and would let the test pass too early.
  const linked = await readHash(app);
  await app.page.mouse.click(500, 20);
  await expect.poll(() => readHash(app)).not.toContain(linked.split('?')[0]);
  // The address has to name another place and yet remain that of the comparison.
  expect(await readHash(app)).toContain('/multimodel/');
  await app.close();
});

/**
 * One page for the phone tests. Its screen is 390 px wide, on which the numbers 195 and 390 below
 * rest, and a test that changes its size, layer, settings or media has to put them back.
 */
let phone: OpenedApp;
let startTitle: string;
beforeAll(async () => {
  phone = await openApp();
  await waitUntilDrawn(phone);
  // Read before a forecast has been opened; a later test expects this title again after closing.
  startTitle = await phone.page.title();
});
afterAll(() => phone.close());

/** Opens a place and yields what the server says about it. */
async function openPlace(lat: number, lon: number): Promise<Forecast> {
  // The wait is started but not awaited before `open`, as its answer comes only once the place has
  // been asked for. The numbers are printed without trailing zeros: 50.083 and 14.443 make
  // `/50.083/14.443`.
  const answer = waitForForecast(phone, `/${lat}/${lon}`);
  await open(phone, lat, lon);
  const forecast = (await (await answer).json()) as Forecast;
  // Callers may scroll or tap as soon as this returns, because the table already shows the new
  // place and not the one before.
  await expectTable(phone, forecast);
  return forecast;
}

const pane = () => phone.page.locator('#plugin-detail');

/** How far the middle of an element is from that of the screen. */
async function measureDistance(element: Locator): Promise<number> {
  const { x, width } = (await element.boundingBox())!;
  // 195 is half the width of the phone's screen. An element without a box makes the line above
  // throw, which a surrounding `expect.poll` takes as a reason to try again.
  return Math.abs(x + width / 2 - 195);
}

/** Chooses in the panel above the bar, which stays open. */
async function choose(name: string, role: 'radio' | 'checkbox' | 'button' = 'radio') {
  const opener = pane().getByRole('button', { name: 'Display as' });
  // The opener is a toggle. As the panel stays open after a choice, a second tap would close it
  // and leave nothing to choose from.
  if ((await opener.getAttribute('aria-expanded')) !== 'true') await opener.tap();
  // The name also matches as part of a longer one, so several controls may fit, and the first is
  // taken.
  await pane().getByRole(role, { name }).first().tap();
}

test("scrolling the table on a phone moves the map's time and narrows the legend", async () => {
  const { data } = await openPlace(50.083, 14.443);
  const scrollTo = (left: number) =>
    pane()
      .locator('.main-table__data-table')
      .evaluate(async (element, to) => {
        element.scrollLeft = to;
        // Scroll events and what the app does on them come with the frames of the browser. Four of
        // them let each step take effect before the next one, which the order of the steps below
        // depends on.
        for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
      }, left);

  // On a phone a column is 34 px wide, the legend takes the first 125 px and the middle of the
  // screen is at 195 px. Scrolled by 340 px, the middle lies (340 + 195 - 125) / 34 = 12.06
  // columns in, so column 12 has to give the time. The same sum returns in later tests.
  await scrollTo(340);
  // The column under the middle of the screen.
  await expect
    .poll(() => phone.page.evaluate(() => (K as unknown as Core).store.get('timestamp')))
    .toBe(data.ts[Math.floor((340 + 195 - 125) / 34)]);
  // Pairs of scroll position and number of narrow legends. The legend narrows only beyond 75 px
  // and widens only below it, so at 75 px it keeps the state it had: wide on the way there, narrow
  // on the way back. Without that gap it could flicker at the threshold.
  const steps = [
    [74, 0],
    [75, 0],
    [76, 1],
    [75, 1],
    [74, 0],
  ] as const;
  for (const [left, count] of steps) {
    await scrollTo(left);
    await expect
      .poll(() => pane().locator('.legend.narrow').count(), { message: `at ${left} px` })
      .toBe(count);
  }

  // What stands at the end of the table shows whole.
  await scrollTo(100_000);
  // The browser cuts 100,000 px down to the furthest possible position. There the block must begin
  // at the left edge and have the full 390 px, with no legend taking room from it.
  await expect.poll(() => pane().locator('.about').boundingBox()).toMatchObject({ x: 0, width: 390 });
});

test("the frame stands on the hour that the map shows, also beyond the ends of the layer's forecast", async () => {
  const { page } = phone;
  // `void` discards what `set` returns, so `evaluate` does not wait until the new layer has
  // settled; the tests poll for that themselves. The cast is needed because the two keys take
  // values of different types.
  const setStore = (key: 'overlay' | 'detailSyncTimeWithMap2', value: string | boolean) =>
    page.evaluate(([key, value]) => void (K as unknown as Core).store.set(key, value as never), [
      key,
      value,
    ] as const);
  const { data } = await openPlace(50.084, 14.444);
  const table = pane().locator('.main-table__data-table');
  // Compares the column that the mark stands on with the hour that the map can show. The mark's
  // `left` divided by 34 gives the column. The map's hour is the store's time, but no later than
  // the end of the layer's calendar.
  const readTimes = async () => {
    const left = await table.locator('.time-mark').evaluate(({ style }) => parseFloat(style.left));
    const onMap = await page.evaluate(() => {
      const { store } = K as unknown as Core;
      return Math.min(store.get('timestamp'), store.get('calendar')!.end);
    });
    return { hoursOff: Math.abs(data.ts[Math.round(left / 34)]! - onMap) / 3_600_000, onMap };
  };
  // The second argument of `closeTo` is a number of decimals, not a tolerance. 0.4 allows a
  // difference of 10^-0.4 / 2, about 0.2 hours or 12 minutes.
  const isOnMap = { hoursOff: expect.closeTo(0, 0.4) };

  // Air quality ends days before the table.
  await setStore('overlay', 'pm2p5');
  // A layer that comes moves the time into its forecast.
  await expect.poll(() => page.evaluate(() => (K as unknown as Core).store.get('overlay'))).toBe('pm2p5');
  // (1350 + 195 - 125) / 34 = 41.8, so column 41, a time beyond the end of the air quality layer.
  const selected = data.ts[Math.floor((1350 + 195 - 125) / 34)]!;
  await table.evaluate((element) => (element.scrollLeft = 1350));
  await expect.poll(() => page.evaluate(() => (K as unknown as Core).store.get('timestamp'))).toBe(selected);
  await expect.poll(readTimes).toMatchObject(isOnMap);
  // Shows that the case really arises: the store keeps the selected time while the map stops
  // earlier, at the end of its calendar.
  expect((await readTimes()).onMap).toBeLessThan(selected);
  await setStore('overlay', 'wind');
  // With a layer that reaches further the map shows the selected time again, which proves that the
  // shorter layer has not overwritten it.
  await expect.poll(readTimes).toMatchObject({ ...isOnMap, onMap: selected });

  // A run that has begun only after the chosen hour. The app soon puts the known one back.
  const { beginning, marked } = await page.evaluate(async (chosen) => {
    const { store } = K as unknown as Core;
    const calendar = store.get('calendar')!;
    const timestamps = calendar.timestamps.filter((ts) => ts > chosen + 20 * 3_600_000);
    // The new object inherits everything from the app's calendar and only covers its `timestamps`,
    // so the original stays unchanged for the rest of the app.
    store.set('calendar', Object.assign(Object.create(calendar), { timestamps }));
    // Lets the app react to the new calendar. The mark is read in this same call, since a further
    // trip to the page could come after the known calendar is back.
    await new Promise((done) => setTimeout(done));
    const mark = document.querySelector<HTMLElement>('#plugin-detail .time-mark')!;
    return { beginning: timestamps[0]!, marked: Math.round(parseFloat(mark.style.left) / 34) };
  }, selected);
  // The mark should stand on the column nearest to the beginning of the run. With steps of three
  // hours that is at most half a step, 1.5 hours, away.
  expect(Math.abs(data.ts[marked]! - beginning)).toBeLessThanOrEqual(1.5 * 3_600_000);

  // Switched on again, the map comes to the table.
  await setStore('detailSyncTimeWithMap2', false);
  await table.evaluate((element) => (element.scrollLeft = 680));
  // While table and map go separate ways there is no shared hour to mark, so the mark has to
  // vanish.
  await pane().locator('.time-mark').waitFor({ state: 'detached' });
  // (680 + 195 - 125) / 34 = 22.06, so column 22. The map learns of it only when the setting is
  // switched on again.
  const next = data.ts[Math.floor((680 + 195 - 125) / 34)]!;
  // The end of the scrolling chooses the column.
  await expect.poll(() => pane().locator('.overview').count()).toBe(1);
  await setStore('detailSyncTimeWithMap2', true);
  await expect.poll(readTimes).toMatchObject({ ...isOnMap, onMap: next });
});

test('a finger that scrolls while the next forecast comes still chooses the time', async () => {
  await openPlace(50.101, 14.461);
  // Yields the function that lets the held answer through. Until it is called the forecast stays
  // on its way, however fast the server is.
  const answer = await holdRequests(phone.page, /forecast\/point\/.*50\.102/);
  // Left running without `await`: it begins once the table gets the class `disabled` and ends only
  // when the next forecast has come, which needs the steps below.
  const scroll = phone.page.evaluate(async () => {
    const table = document.querySelector<HTMLElement>('#plugin-detail .main-table__data-table')!;
    const hasStarted = () => table.classList.contains('disabled');
    while (!hasStarted()) await new Promise(requestAnimationFrame);
    for (let frame = 0; hasStarted(); frame++) {
      // Alternates between 500 and 501 px because setting the same position again causes no scroll
      // event. Thus there is movement in each frame, as under a finger.
      table.scrollLeft = 500 + (frame % 2);
      await new Promise(requestAnimationFrame);
    }
  });
  const table = pane().locator('.main-table__data-table');
  // The answer is released only after the scrolling has been seen, so the new forecast surely
  // arrives in the middle of it.
  const answerOnceScrolled = async () => {
    await expect.poll(() => table.evaluate(({ scrollLeft }) => scrollLeft)).toBeOneOf([500, 501]);
    answer();
  };
  // These depend on one another: the opening waits for the answer, the answer for the scrolling,
  // and the scrolling for the end of the loading. Awaited one by one they would never finish. At
  // 500 px as at 501 px the sum gives 16.8, so either position means column 16.
  const [{ data }] = await Promise.all([openPlace(50.102, 14.462), answerOnceScrolled(), scroll]);
  await expect
    .poll(() => phone.page.evaluate(() => (K as unknown as Core).store.get('timestamp')))
    .toBe(data.ts[Math.floor((500 + 195 - 125) / 34)]);
});

test('a forecast opens where its selected time is in view', async () => {
  const { data } = await openPlace(50.088, 14.448);
  const readTime = () => phone.page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  const select = async (left: number) => {
    await pane()
      .locator('.main-table__data-table')
      .evaluate((element, to) => (element.scrollLeft = to), left);
    const time = data.ts[Math.floor((left + 195 - 125) / 34)]!;
    await expect.poll(readTime).toBe(time);
    return time;
  };
  // First to column 19, as (600 + 70) / 34 = 19.7, then back to column 7, as (185 + 70) / 34 =
  // 7.5. Each step waits for its time to reach the store, so the second time comes from a scroll
  // of its own.
  await select(600);
  const time = await select(185);
  await phone.page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'detail'));
  // The forecast has to be gone from the document, so that the next one really opens anew and does
  // not just change its place.
  await pane().waitFor({ state: 'detached' });

  await openPlace(50.089, 14.449);
  await expect.poll(() => measureDistance(pane().locator('.time-mark'))).toBeLessThan(2);
  // Nobody taps before it has moved in.
  await pane().evaluate((node) => Promise.all(node.getAnimations().map(({ finished }) => finished)));
  expect(await readTime()).toBe(time);

  // Its rows keep their names until somebody touches it, also while another unit is chosen beside them.
  const legend = pane().locator('.legend');
  await expect.poll(() => legend.boundingBox()).toMatchObject({ x: 0, width: 125 });
  const unit = legend.getByRole('button', { name: /^Temperature/ });
  // Ends with °C, as the shared phone keeps the unit and `expectTable` compares in that one.
  for (const name of ['°F', '°C']) {
    await unit.tap();
    await expect.poll(() => unit.textContent()).toContain(name);
  }
  // Neither opening the table at its place nor redrawing it in another unit may count as scrolling
  // by the user.
  expect(await readTime()).toBe(time);
  expect(await legend.count()).toBe(1);
  // Sends the bare event without a tap or a scroll, so the legend can only have narrowed because
  // of the touch, and the time must stay.
  await pane().locator('.tr--temp').dispatchEvent('pointerdown');
  await pane().locator('.legend.narrow').waitFor();
  expect(await readTime()).toBe(time);
});

test('a forecast that stays open for days frames the chosen time and, once that has gone, the present', async () => {
  // By this the table of a day is told from that of the day before.
  let celsius = 0;
  const prepare = async (page: Page) => {
    // The clock is replaced before the app loads, so that its timers and its `Date` follow the
    // jumps further down.
    await page.clock.install();
    await page.route(/forecast\/point\/.*50\.089/, async (route) => {
      const response = await route.fetch();
      const forecast = (await response.json()) as Forecast;
      // Fills the server's own answer with one temperature throughout. `celsius` is read when the
      // request passes, so it has to be changed before the jump in time that causes the next
      // request.
      forecast.data.temperature.fill(celsius + 273.15);
      await route.fulfill({ response, json: forecast });
    });
  };
  // An hour goes with the device's day, which is to be that of the table.
  const context = { timezoneId: 'Europe/Prague' };
  const { page, close } = await openApp('/#/50.089/14.449', 'phone', prepare, { context });
  const table = page.locator('#plugin-detail .main-table__data-table');
  await table.locator('.time-mark').waitFor();
  /** Day and hour, in the frame and on the map. */
  const read = () =>
    table.evaluate((element) => {
      // From the mark's position to its column, at 34 px each. Day, hour and time are read in one
      // call, so they belong to the same state of the table.
      const column = Math.round(
        parseFloat(element.querySelector<HTMLElement>('.time-mark')!.style.left) / 34,
      );
      // A day's heading spans several columns. Repeating its number once for each of them gives a
      // list with one entry per column: a cell that spans 8 columns yields 8 entries, and
      // `days[column]` is the day above the mark.
      const days = [...element.querySelectorAll<HTMLTableCellElement>('.days th')].flatMap((cell) =>
        Array<number>(cell.colSpan).fill(Number(/\d+/.exec(cell.textContent)?.[0])),
      );
      const hour = Number(element.querySelectorAll('.tr--hour [scope=col]')[column]?.textContent);
      const time = (K as unknown as Core).store.get('timestamp');
      // Puts the map's time into the same form as the table, day and hour in Prague. With `h23`
      // midnight is 0 and not 24, and without the literal parts the 22nd at 14 h reads `22,14`, as
      // the joined pair from the table does.
      const format = new Intl.DateTimeFormat('en', {
        timeZone: 'Europe/Prague',
        day: 'numeric',
        hour: 'numeric',
        hourCycle: 'h23',
      });
      const onMap = format.formatToParts(time).filter(({ type }) => type !== 'literal');
      return {
        isSame: onMap.map(({ value }) => Number(value)).join() === [days[column], hour].join(),
        time,
        isPresent: Math.abs(time - Date.now()) < 3 * 3_600_000,
        celsius: parseInt(element.querySelector('.tr--temp td')!.textContent),
      };
    });
  const start = (await read()).time;
  await table.evaluate((element) => (element.scrollLeft = 340));
  await expect.poll(async () => (await read()).time).toBeGreaterThan(start);
  const { time } = await read();

  // Changed before the clock, so a table that shows 1 degree was surely fetched after the jump.
  // After one day the chosen hour is still to come and must be kept to the millisecond.
  celsius = 1;
  await page.clock.fastForward('24:00:00');
  await expect.poll(read).toMatchObject({ celsius, isSame: true, time });
  celsius = 2;
  // Its day may be the day after tomorrow.
  await page.clock.fastForward('48:00:00');
  // Three days after the start the chosen hour has passed, and the time has to go to the present
  // instead of staying with it.
  await expect.poll(read).toMatchObject({ celsius, isPresent: true });
  // From now on nobody has chosen an hour.
  const { time: present } = await read();
  await page.clock.fastForward('02:00:00');
  // Two hours later the time has moved by more than one hour, as it now follows the clock.
  await expect.poll(async () => (await read()).time - present).toBeGreaterThan(3_600_000);
  await close();
});

test('a forecast moves on with whoever comes back to it, unless they have chosen an hour still to come', async () => {
  const day = await serveOnFixedDay('2026-01-22T07:24Z');
  // Registered at once, so the server is stopped also when an expectation below fails.
  onTestFinished(() => day.stop());
  const { page, close } = await openApp('/#/50.089/14.449', 'phone', day.stopClockOf, {
    context: { baseURL: day.url },
  });
  const table = page.locator('#plugin-detail .main-table__data-table');
  const readHour = () =>
    table.evaluate((element) => {
      const left = parseFloat(element.querySelector<HTMLElement>('.time-mark')!.style.left);
      return element.querySelectorAll('.tr--hour [scope=col]')[Math.round(left / 34)]?.textContent;
    });
  // Hides the app, lets the hours pass and shows it again. The order matters: the time passes
  // unseen, so it is the return that has to bring the forecast up to date.
  const comeBackAfter = async (hours: number) => {
    const see = (isSeen: boolean) =>
      page.evaluate((isSeen) => void (K as unknown as Core).store.set('visibility', isSeen), isSeen);
    await see(false);
    await day.skip(hours * 3_600_000);
    await see(true);
  };
  await table.locator('.time-mark').waitFor();
  // The columns are three hours apart and in the time of Prague, in winter one hour ahead of UTC.
  // 7:24 UTC is 8:24 there, which is nearer to 7 than to 10. Six hours later it is 14:24, nearer
  // to 13 than to 16.
  await expect.poll(readHour).toBe('7');
  await comeBackAfter(6);
  await expect.poll(readHour).toBe('13');

  await table.locator('.tr--hour [scope=col]').getByText('19', { exact: true }).first().tap();
  await expect.poll(readHour).toBe('19');
  // Now it is 16:24 in Prague, and the 19 that was tapped is still to come, so it has to stay.
  await comeBackAfter(2);
  await expect.poll(() => page.evaluate(() => (K as unknown as Core).getChosenTime())).toBeGreaterThan(0);
  expect(await readHour()).toBe('19');
  await comeBackAfter(5);
  // Five hours more make it 21:24. The chosen 19 has passed, and the nearest column is 22.
  await expect.poll(readHour).toBe('22');
  await close();
});

test('a warning without sense costs only itself', async () => {
  const now = Date.now();
  const warning = { severity: 'S', type: 'W', event: 'Gale', start: now, end: now + 24 * 3_600_000 };
  // The pattern covers latitudes that begin with 50.09 and remains on the shared page after this
  // test. The `null` in the answer is the senseless entry, and the good warning behind it must
  // still be shown.
  await phone.page.route(/\/capalerts\/50\.09/, (route) => route.fulfill({ json: [null, warning] }));
  // The phone has been in use by earlier tests, so only complaints that come from here on are
  // counted.
  const noted = phone.complaints.length;
  await openPlace(50.092, 14.452);
  await pane().getByText('Gale').first().waitFor();
  expect(phone.complaints.slice(noted)).toEqual([]);
});

test('short warnings one after the other have their names side by side', async () => {
  const hour = 3_600_000;
  // Three warnings of one hour each, starting 6, 8 and 10 hours from now, so there is an hour
  // between them. That is less than one three-hour column, and their names could overlap.
  const warnings = ['M', 'S', 'E'].map((severity, i) => {
    const start = Date.now() + (2 * i + 6) * hour;
    return { severity, type: 'W', event: 'Gale', start, end: start + hour };
  });
  // The test before has a route for the same addresses. Playwright asks the newest one first, so
  // this answer wins.
  await phone.page.route(/\/capalerts\/50\.09/, (route) => route.fulfill({ json: warnings }));
  await openPlace(50.094, 14.454);
  const labels = pane().locator('.cap-alerts .label');
  // The distance from the right edge of one label to the left edge of the next. `slice(1)` shifts
  // the index, so `boxes[i]` is the label before `box`. Overlap would be negative, and `closeTo(0,
  // 0)` allows less than half a pixel either way.
  const readGaps = async () => {
    const boxes = await Promise.all((await labels.all()).map((label) => label.boundingBox()));
    return boxes.slice(1).map((box, i) => box!.x - boxes[i]!.x - boxes[i]!.width);
  };
  await expect.poll(readGaps).toEqual([expect.closeTo(0, 0), expect.closeTo(0, 0)]);
  // Their line above the table is seen over the days that the table shows, too.
  const [line, frame] = await Promise.all(
    ['.overview .warnings', '.overview .handle'].map((part) => pane().locator(part).boundingBox()),
  );
  // The frame has to begin at or below the lower edge of the warnings' line, or it would cover
  // that line over the days in view.
  expect(frame!.y).toBeGreaterThanOrEqual(line!.y + line!.height);
});

test('warnings that could not be loaded do not pass for none, and come with another try', async () => {
  // A second call adds a newer route, which comes before the older one. That is how the failure
  // turns into an answer without the first route being removed.
  const answerWith = (answer: object) =>
    phone.page.route(/\/capalerts\/50\.10/, (route) => route.fulfill(answer));
  await answerWith({ status: 503 });
  await openPlace(50.104, 14.464);
  const retry = pane().locator('.cap-alerts').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  const start = Date.now();
  // The answer is exchanged before the tap, so the second try already finds it. 8.64e7 ms are 24
  // hours.
  await answerWith({ json: [{ severity: 'S', type: 'W', event: 'Gale', start, end: start + 8.64e7 }] });
  await retry.tap();
  await pane().getByText('Gale').first().waitFor();
  await retry.waitFor({ state: 'detached' });
});

test('warnings that are late keep nobody from the forecast, and move none of its rows', async () => {
  const start = Date.now();
  const warnings = [{ severity: 'S', type: 'W', event: 'Gale', start, end: start + 8.64e7 }];
  const address = /\/capalerts\/50\.11/;
  await phone.page.route(address, (route) => route.fulfill({ json: warnings }));
  const send = await holdRequests(phone.page, address);
  // Returns with the table drawn although the warnings are still held back, which proves that the
  // forecast does not wait for them.
  await openPlace(50.112, 14.472);
  const isAwaited = pane().locator('.main-table__data-table:not(.disabled) .cap-alerts').getByRole('status');
  await isAwaited.waitFor();
  // Waits until the forecast stands still.
  await pane().locator('> .closing-x').click({ trial: true });
  // The trial click above goes through Playwright's checks, a stable position among them, without
  // pressing anything. The height noted here has to be the same once the warnings have replaced
  // the waiting sign.
  const { y } = (await pane().locator('.tr--temp').boundingBox())!;
  send();
  await pane().getByText('Gale').first().waitFor();
  expect(await pane().locator('.tr--temp').boundingBox()).toMatchObject({ y });
});

test('of a forecast that fails the place, the name and the time are the chosen ones, and Retry mends it', async () => {
  const { page } = phone;
  const { data } = await openPlace(50.113, 14.473);
  const table = pane().locator('.main-table__data-table');
  await table.evaluate((element) => (element.scrollLeft = 1400));
  const readTime = () => page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  // (1400 + 195 - 125) / 34 = 43.2, so column 43. It is far to the right, so a table that shrinks
  // because of the failure cannot keep its scroll position by chance.
  const time = data.ts[Math.floor((1400 + 195 - 125) / 34)]!;
  await expect.poll(readTime).toBe(time);
  await pane().getByText('About location').waitFor();

  // Only the place opened next fails. The one before has fully loaded, down to its text about the
  // location, so that text disappearing below really means something.
  await setFaults({ fault: 500, path: '/49.195/16.608' });
  await page.evaluate(() => {
    const brno = { lat: 49.195, lon: 16.608, name: 'Brno', source: 'label' };
    (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', brno);
  });
  const retry = pane().getByRole('alert').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await expect.poll(() => page.getByRole('combobox').inputValue()).toBe('Brno');
  await expect.poll(() => pane().getByText('About location').count()).toBe(0);
  // The table before was scrolled by 1400 px. The button must lie wholly within the 390 px of the
  // screen and not somewhere along the wide table.
  const isInSight = async () => {
    const { x, width } = (await retry.boundingBox())!;
    return x > 0 && x + width < 390;
  };
  await expect.poll(isInSight).toBe(true);
  const measureError = () =>
    page.evaluate(() => {
      const map = document.querySelector('#tessera-map')!.getBoundingClientRect();
      const dot = document.querySelector('.icon-dot')!.getBoundingClientRect();
      const place = (K as unknown as Core).map.map.latLngToContainerPoint([49.195, 16.608]);
      // The dot's box counts from the corner of the window, the map's point from the corner of the
      // map, so the map's corner is subtracted. What is left is the straight distance between the
      // centre of the dot and the place.
      return Math.hypot(dot.x + dot.width / 2 - map.x - place.x, dot.y + dot.height / 2 - map.y - place.y);
    });
  await expect.poll(measureError).toBeLessThan(3);

  // The fault has to be lifted before the tap, or the second try would fail as well.
  await setFaults();
  await retry.tap();
  await expect.poll(() => readRow(phone, 'hour').then(({ length }) => length)).toBeGreaterThan(40);
  await retry.waitFor({ state: 'detached' });
  await expect.poll(() => measureDistance(pane().locator('.time-mark'))).toBeLessThan(20);
  // What a table that has shrunk and grown would do to the time, it does within this time.
  await page.waitForTimeout(300);
  // Read once after the pause. A poll would accept the right time at its first look and miss a
  // later change.
  expect(await readTime()).toBe(time);
});

test('the name of the place before does not stay while the new one keeps it waiting', async () => {
  const { page } = phone;
  await page.evaluate(() => {
    const gate = { lat: 50.114, lon: 14.474, name: 'Gate', source: 'label' };
    (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', gate);
  });
  const readName = () => page.getByRole('combobox').inputValue();
  await expect.poll(readName).toBe('Gate');
  // Holds back the request for the name of the second place, so the moment in which only its
  // coordinates are known lasts long enough to be seen.
  const sendName = await holdRequests(page, /\/reverse\/v3\/48\.857/);
  await open(phone, 48.857, 2.352);
  // `open` passes no name. Until one arrives the field shows the coordinates with two decimals:
  // 48.857 and 2.352 become 48.86 and 2.35, and the former name must be gone.
  await expect.poll(readName).toBe('48.86, 2.35');
  sendName();
  await expect.poll(readName).toContain('Paris');
});

test('the name of a city stands out for as long as its forecast shows', async () => {
  const { page } = phone;
  const id = (await page.locator('.labels-layer [data-id*="/"]').first().getAttribute('data-id'))!;
  // The id of such a label is itself a pair of coordinates parted by a slash, which is why the
  // selector asks for one. Split, it says where the label lies.
  const [lat, lon] = id.split('/').map(Number);
  await page.evaluate(
    (label) => (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', { ...label, source: 'label' }),
    { id, lat, lon },
  );
  const readMarked = () =>
    page.locator('.labels-layer .selected').evaluateAll((names) => names.map(({ dataset }) => dataset.id));
  await expect.poll(readMarked).toEqual([id]);
  await open(phone, 50.096, 14.456);
  // Opening another place has to take the mark from the city's name.
  await expect.poll(readMarked).toEqual([]);
});

test('a place stays in view above its forecast when the phone is turned', async () => {
  await open(phone, 41.389, 2.159);
  /** How far the dot, under which the place lies, is from the pane. */
  const measureRoom = () =>
    phone.page.evaluate(() => {
      // Both tops are measured from the window, so their difference is the room between the dot
      // and the panel. It would be negative with the dot behind the panel.
      const top = (selector: string) => document.querySelector(selector)!.getBoundingClientRect().top;
      return top('#plugin-detail') - top('#picker-dot');
    });
  await phone.page.locator('#plugin-detail .tr--temp td').first().waitFor();
  for (const [width, height] of [
    [844, 390],
    [390, 844],
  ] as const) {
    // First lying, then upright. The second size is also the one the other tests count on, so this
    // order must be kept.
    await phone.page.setViewportSize({ width, height });
    await expect.poll(measureRoom).toBeGreaterThan(30);
  }
});

test.each([
  { screen: 'phone', sizes: ['390x844', '375x812', '320x568', '844x390'], opener: 'Display as', others: [] },
  { screen: 'desktop', sizes: ['1366x768', '1366x600'], opener: 'Source', others: ['Menu', 'Login'] },
] as const)(
  'on a $screen the highest forecast leaves the place, its star and the cross in sight',
  async ({ screen, sizes, opener, others }) => {
    // An app of its own, so the changing sizes leave the shared phone alone. The airgram stands
    // here for the highest forecast.
    const { page, complaints, close } = await openApp('/#/50.084/14.444/airgram', screen);
    await page.locator('#plugin-detail .forecast-table').waitFor();
    await page.locator('#plugin-detail').getByRole('button', { name: opener }).click();
    const controls = [
      page.getByRole('combobox'),
      page.locator('#plugin-detail > .closing-x'),
      ...['Add to Favorites', ...others].map((name) => page.getByRole('button', { name, exact: true })),
    ];
    /** Whether all of it can be pressed. */
    const isFree = (control: Locator) =>
      control.evaluate((element) => {
        const { left, right, top, bottom } = element.getBoundingClientRect();
        const middle = [(left + right) / 2, (top + bottom) / 2] as const;
        // Three points on the vertical middle line: the centre and 3 px inside the upper and the
        // lower edge. A control that is partly covered or sticks out of the screen fails at one of
        // them, as `elementFromPoint` then yields another element or null. `contains` also accepts
        // what lies within the control, such as an icon.
        const points = [middle, [middle[0], top + 3], [middle[0], bottom - 3]] as const;
        return points.every(([x, y]) => element.contains(document.elementFromPoint(x, y)));
      });
    for (const size of sizes) {
      const [width, height] = size.split('x').map(Number) as [number, number];
      await page.setViewportSize({ width, height });
      // Any of the controls may still be moving after the change of size, so each is polled, and
      // the message names the control and the size that failed.
      for (const control of controls)
        await expect.poll(() => isFree(control), { message: `${control} at ${size}` }).toBe(true);
    }
    expect(complaints).toEqual([]);
    await close();
  },
);

test('the newest of two places shows, and a forecast closed while it loads leaves nothing behind', async () => {
  const { page } = phone;
  // The path covers 48.201 and 48.202, the two places that are to be overtaken or closed. Four
  // seconds leave time to act while their answers are on the way.
  await setFaults({ fault: 'slow', path: '/forecast/point/*/48.20', delayMs: 4000 });

  const overtaken = waitForForecast(phone, '/48.201/16.301');
  const isAsked = page.waitForRequest(/forecast\/point\/.*48\.201/);
  await open(phone, 48.201, 16.301);
  // The first request has to have left before the second place is chosen. Otherwise the app might
  // never send it, and there would be no late answer to test.
  await isAsked;
  const forecast = await openPlace(60.171, 24.941);
  // `finished` resolves when the whole answer has arrived. Only after that and a short pause does
  // the unchanged table prove that the late forecast was ignored.
  await (await overtaken).finished();
  await page.waitForTimeout(500);
  await expectTable(phone, forecast);
  await expect.poll(() => readHash(phone)).toContain('/60.171/24.941');

  const late = waitForForecast(phone, '/48.202/16.302');
  const isAskedAgain = page.waitForRequest(/forecast\/point\/.*48\.202/);
  await open(phone, 48.202, 16.302);
  await isAskedAgain;
  // Closed after the request has left and long before its answer, the case in which a late answer
  // could bring back the panel, the dot or the title.
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'detail'));
  await (await late).finished();
  // What a late answer would do, it does within this time.
  await page.waitForTimeout(1000);
  await expect.poll(() => page.locator('#plugin-detail, .icon-dot').count()).toBe(0);
  await expect.poll(() => page.title()).toBe(startTitle);
  const readLeft = () =>
    page.evaluate(() => {
      const { store } = K as unknown as Core;
      return [store.get('searchInputValue'), store.get('searchInputLoading'), store.get('detailLocation')];
    });
  // In this order: the search field is empty, it shows no loading, and no place is remembered.
  await expect.poll(readLeft).toEqual(['', false, null]);
});

test('a place that is chosen right after the map was dragged stays', async () => {
  const { page } = phone;
  await openPlace(50.097, 14.457);
  await page.evaluate(() => {
    const { broadcast, map, store } = K as unknown as Core;
    store.set('changeDetailOnMapDrag', true);
    map.map.fire('dragstart');
    map.map.fire('dragend');
    // Emitted in the same call as the end of the drag, so it surely comes before the dragged map's
    // place is taken. Separate calls would leave that to chance.
    broadcast.emit('rqstOpen', 'detail', { lat: 50.098, lon: 14.458, name: 'Gate', source: 'search' });
  });
  // The place of a dragged map is taken a second later.
  await page.waitForTimeout(1200);
  const place = await page.evaluate(() => {
    const { store } = K as unknown as Core;
    // Switched off before the expectation, so the setting does not reach later tests even if this
    // one fails.
    store.set('changeDetailOnMapDrag', false);
    return store.get('detailLocation');
  });
  expect(place).toMatchObject({ name: 'Gate' });
});

test('the answer for a place that the finger leaves does not take the map back to it', async () => {
  const { page } = phone;
  await openPlace(50.107, 14.467);
  await page.evaluate(() => (K as unknown as Core).store.set('changeDetailOnMapDrag', true));
  // Opening a place also moves and zooms the map. Only with the table loaded, zoom 9 reached and a
  // place known is the map at rest enough to be dragged.
  const isSettled = () =>
    page.evaluate(() => {
      const { map, store } = K as unknown as Core;
      const isLoading = document.querySelector('#plugin-detail .main-table__data-table.disabled');
      return !isLoading && map.map.getZoom() >= 9 && store.get('detailLocation') !== null;
    });
  await expect.poll(isSettled).toBe(true);
  const drag = (event: 'dragstart' | 'dragend') =>
    page.evaluate((name) => {
      const { map } = (K as unknown as Core).map;
      map.fire(name);
      // Fires the map's own event, then shifts the map by 200 px without animation, so its
      // position is final when the call returns. The end of a drag moves nothing.
      if (name === 'dragstart') map.panBy([0, 200], { animate: false });
    }, event);
  const readLatitudes = () =>
    page.evaluate(() => {
      const { picker, store } = K as unknown as Core;
      // First the latitude of the dot, which goes with the map, then that of the place whose
      // forecast is shown. They differ while a drag goes on.
      return [picker.pickerDot.getLatLon().lat, store.get('detailLocation')!.lat];
    });

  await setFaults({ fault: 'slow', path: '/forecast/point/', delayMs: 1500 });
  // Both waits start before the drag, as the request may leave at any moment after its end.
  const isAsked = page.waitForRequest(/forecast\/point/);
  const answer = page.waitForResponse(/forecast\/point/);
  await drag('dragstart');
  await drag('dragend');
  await isAsked;
  // The finger takes the map again while the answer for the previous position is still under way.
  // The latitude read next is the one that this answer must not change.
  await drag('dragstart');
  const [dragged] = await readLatitudes();
  await (await answer).finished();
  // What a late answer would do, it does within this time.
  await page.waitForTimeout(500);
  // Six decimals allow less than 0.0000005 degrees, so practically no movement of the map.
  expect((await readLatitudes())[0]).toBeCloseTo(dragged!, 6);
  // Nor does another view of that place.
  await choose('Meteogram');
  await pane().locator('.tr--rainClouds').waitFor();
  await expect.poll(isSettled).toBe(true);
  expect((await readLatitudes())[0]).toBeCloseTo(dragged!, 6);
  await drag('dragend');
  // Only after the finger lets go does the forecast follow. Two decimals allow less than 0.005
  // degrees, wide enough for a rounded position.
  await expect.poll(async () => (await readLatitudes())[1]).toBeCloseTo(dragged!, 2);
  await page.evaluate(() => (K as unknown as Core).store.set('changeDetailOnMapDrag', false));
  await choose('Basic');
  await pane().locator('.tr--feelTemp').waitFor();
});

test('more days, chosen on the strip, leave the time as it is', async () => {
  const { page } = phone;
  // Without animations the table is at its place at once. It is set back at the end, as the page
  // is shared.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openPlace(50.108, 14.468);
  const readTime = () => page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  const time = await readTime();
  // Where it stands: it moves out after a while.
  const click = (button: Element) => {
    const { left: clientX } = button.getBoundingClientRect();
    // The event is sent straight to the button with its left edge as the position. An ordinary
    // click would first wait for the button to stand still.
    button.dispatchEvent(new MouseEvent('click', { clientX, bubbles: true }));
  };
  await pane().locator('.overview button').evaluate(click);
  // More than 60 columns mean that the further days have come. The time has to outlast this growth
  // of the table.
  await expect.poll(() => readRow(phone, 'hour').then(({ length }) => length)).toBeGreaterThan(60);
  expect(await readTime()).toBe(time);
  await pane().getByRole('button', { name: '7 days forecast' }).evaluate(click);
  await expect.poll(() => readRow(phone, 'hour').then(({ length }) => length)).toBeLessThan(60);
  await page.emulateMedia({ reducedMotion: null });
});

test('who comes from a tide or a surf spot sees the tides, whatever the last place showed', async () => {
  const { page } = phone;
  await openPlace(50.109, 14.469);
  // Closed first, so the spot opens a new forecast. The display comes with the request, and the
  // tides have to show although the last place had another display.
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'detail'));
  await pane().waitFor({ state: 'detached' });
  await page.evaluate(() => {
    const spot = { lat: 48.65, lon: -2, source: 'picker-mobile', display: 'waves' };
    (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', spot);
  });
  await pane().locator('.tr--tides svg').waitFor();
  // The display outlasts the place, so it is put back for the tests that follow.
  await choose('Basic');
  await pane().locator('.tr--feelTemp').waitFor();
});

test('where no tides are known the forecast says so, and tells of a failure where they come without heights', async () => {
  const { page } = phone;
  // An answer with hours and types but no heights: well formed, yet not enough to draw the tides.
  // It must lead to an error with Retry and not to the text for places without tides.
  await page.route('**/tides/v1.0/tides/48.653/**', (route) =>
    route.fulfill({
      json: { data: { hours: [Date.now(), Date.now() + 3_600_000], types: ['High', 'Low'] } },
    }),
  );
  const openWaves = (lat: number, lon: number) =>
    page.evaluate(
      (place) => {
        const asked = { ...place, source: 'alerts-page', product: 'ecmwfWaves' };
        (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', asked);
      },
      { lat, lon },
    );
  const tides = pane().locator('.tr--tides');
  await openWaves(48.653, -2);
  await tides.getByRole('button', { name: 'Retry' }).waitFor();
  // The address of the tides is written with three decimals, so 45 appears as 45.000. Holding it
  // back makes the waiting sign last until it has been seen.
  const sendTides = await holdRequests(page, '**/tides/v1.0/tides/45.000/**');
  await openWaves(45, -25);
  await tides.getByRole('status').waitFor();
  sendTides();
  await tides.getByText('We do not provide tide forecast').waitFor();
  await choose('Basic');
  await pane().locator('.tr--feelTemp').waitFor();
});

test('the selected time stays under the middle of the screen where the columns get wider', async () => {
  await openPlace(50.111, 14.471);
  const table = pane().locator('.main-table__data-table');
  // Two days ahead: at night the air quality is known for few more.
  await table.evaluate((element) => (element.scrollLeft = 500));
  const readMiddle = () =>
    pane()
      .locator('.time-mark')
      .evaluate((mark) => {
        // Where it is going to stand, not where it is on its way.
        mark.style.transition = 'none';
        const { left, width } = mark.getBoundingClientRect();
        return left + width / 2;
      });
  await expect.poll(async () => Math.abs((await readMiddle()) - 195)).toBeLessThan(20);
  await choose('Pollen & Air Quality');
  await pane().locator('.tr--airq').first().waitFor();
  // The other display has wider columns, so a table that kept its scroll position would carry the
  // mark away from 195 px. The slightly larger tolerance allows for those wider columns.
  await expect.poll(async () => Math.abs((await readMiddle()) - 195)).toBeLessThan(25);
  await choose('Basic');
  await pane().locator('.tr--feelTemp').waitFor();
});

test('a tap on a day above the frame of those in view goes there', async () => {
  await openPlace(50.103, 14.463);
  // The table must have come to its opening position first. Read earlier, `before` might be
  // smaller than that position and the last step would pass without any effect of the tap.
  await expect.poll(() => measureDistance(pane().locator('.time-mark'))).toBeLessThan(20);
  const readPlace = () =>
    pane()
      .locator('.main-table__data-table')
      .evaluate(({ scrollLeft }) => scrollLeft);
  const before = await readPlace();
  const frame = (await pane().locator('.overview .handle').boundingBox())!;
  // The point is 5 px inside the right edge of the frame and 8 px above it, on a day and not on
  // the handle.
  await phone.page.touchscreen.tap(frame.x + frame.width - 5, frame.y - 8);
  await expect.poll(readPlace).toBeGreaterThan(before);
});

test('model, step and display change at a tap, and a model that does not reach the place gives way', async () => {
  await openPlace(50.084, 14.444);
  await choose('ECMWF');
  await expect.poll(() => readHash(phone)).toContain('/50.084/14.444/ecmwf');
  // The address changes before the forecast has come. While the table is `disabled` it still
  // belongs to the former model.
  await expect.poll(() => pane().locator('.main-table__data-table.disabled').count()).toBe(0);

  // The very first scroll after the change moves the time.
  const readTime = () => phone.page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  const [table, timeBefore] = [pane().locator('.main-table__data-table'), await readTime()];
  await table.evaluate((element) => (element.scrollLeft += 400));
  await expect.poll(readTime).toBeGreaterThan(timeBefore);

  // The server is asked for a place that the model does not know.
  await phone.page.route('**/forecast/point/iconD2/**', (route) =>
    route.continue({ url: route.request().url().replace('/50.084/', '/-50.084/') }),
  );
  // It is told for a few seconds only.
  await Promise.all([phone.page.getByText(/ICON-D2.* is unavailable/).waitFor(), choose('ICON-D2')]);
  // The route above turns 50.084 into -50.084 in the request, so the server refuses the place
  // itself. The message is awaited before the tap is made, because it vanishes soon. Afterwards
  // the forecast has to be back at the model that was chosen before.
  await expect.poll(() => readHash(phone)).toContain('/50.084/14.444/ecmwf');

  // Waits for the answer with steps of one hour, and starts before the tap that asks for it.
  const hourly = phone.page.waitForResponse(/forecast\/point\/ecmwf.*step=1/);
  await choose('1h forecast', 'checkbox');
  await expectTable(phone, (await (await hourly).json()) as Forecast);
  // Hours 0 and 1 side by side show that the table really has columns of one hour.
  expect((await readRow(phone, 'hour')).slice(0, 2)).toEqual([0, 1]);

  await choose('Meteogram');
  await pane().locator('.tr--rainClouds').waitFor();
  await expect.poll(() => readHash(phone)).toContain('/50.084/14.444/ecmwf/meteogram');
});

test('a model that the map still waits for does not come once the table is back at the one before', async () => {
  const { page } = phone;
  const readProduct = () => page.evaluate(() => (K as unknown as Core).store.get('product'));
  // Returns when the address names the model and the table has loaded it. The model of the map may
  // still be on its way then, which is what this test needs.
  const chooseModel = async (name: string) => {
    await choose(name);
    await expect.poll(() => readHash(phone)).toContain(`/${name.toLowerCase()}`);
    await expect.poll(() => pane().locator('.main-table__data-table.disabled').count()).toBe(0);
  };
  await page.evaluate(() => (K as unknown as Core).store.set('overlay', 'waves'));
  await open(phone, 50.086, 14.446);
  await choose('Basic');
  await chooseModel('ECMWF');
  await expect.poll(readProduct).toBe('ecmwfWaves');

  const metadata = /gfs-wave\/minifest/;
  // Holds back the metadata of the waves model that belongs to GFS, so the map cannot finish its
  // change while the table is already done.
  const answer = await holdRequests(page, metadata);
  const asked = page.waitForRequest(metadata);
  await chooseModel('GFS');
  await asked;
  await chooseModel('ECMWF');
  // Released only after the table is back at ECMWF, so the map's late change would now be the
  // wrong one.
  answer();
  // `evaluate` waits for the promise, so the calendar is there and a late change has had its
  // chance. The product is then read once, since a poll would be content with the first right
  // value.
  await page.evaluate(() => (K as unknown as Core).products.gfsWaves.getCalendar());
  expect(await readProduct()).toBe('ecmwfWaves');
  await page.unroute(metadata);
  await page.evaluate(() => (K as unknown as Core).store.set('overlay', 'wind'));
});

/** Opens a forecast whose model is not that of the map; yields what lets the layer come that was chosen before. */
async function openWhileLayerComes(overlay: 'currents' | 'fwi', metadata: RegExp, lat: number) {
  const { page } = phone;
  // A model other than that of the forecast opened below, so the opening has a reason to change
  // the map's model while the layer is still missing.
  await page.evaluate(() => (K as unknown as Core).store.set('product', 'icon'));
  const asked = page.waitForRequest(metadata);
  const answer = await holdRequests(page, metadata);
  await page.evaluate(
    (overlay) => void (K as unknown as Core).store.set('overlay', overlay).catch(() => {}),
    overlay,
  );
  await asked;
  await open(phone, lat, 14.449);
  await expect.poll(() => readHash(phone)).toContain(`/${lat}/14.449`);
  // The table has loaded although the layer has not come, so callers decide what happens while the
  // map is still waiting.
  await expect.poll(() => pane().locator('.main-table__data-table:not(.disabled)').count()).toBe(1);
  return answer;
}

test('a layer on its way comes also when a forecast opens whose model is not that of the map', async () => {
  const { page } = phone;
  const answer = await openWhileLayerComes('currents', /cmems\/minifest/, 50.087);
  // Only now may the layer come, and the opened forecast must not have cancelled it.
  answer();
  await expect.poll(() => page.evaluate(() => (K as unknown as Core).store.get('overlay'))).toBe('currents');
  await page.evaluate(() => (K as unknown as Core).store.set('overlay', 'wind'));
});

test('the forecast leaves the map the model that was chosen there while a layer was on its way', async () => {
  const answer = await openWhileLayerComes('fwi', /firerisk-hourly\/minifest/, 50.088);
  const product = await phone.page.evaluate(async () => {
    const { store } = K as unknown as Core;
    await store.set('product', 'gfs');
    // Waits until layer and model have both come to rest, and so catches a forecast that would put
    // its own model over the chosen one. The layer's metadata is still held at this point.
    await store.whenSettled('overlay', 'product');
    return store.get('product');
  });
  expect(product).toBe('gfs');
  // Sets the held request free, so it does not hang on in the shared page.
  answer();
});

test('all models that reach the place are compared, by their winds and table by table', async () => {
  const { page } = phone;
  await open(phone, 50.085, 14.445);
  await choose('Wind');
  const winds = pane().locator('.tr--windCombined');
  // Each with a full row of its own.
  await expect
    .poll(() => winds.evaluateAll((rows) => rows.filter((row) => row.childElementCount > 10).length))
    .toBeGreaterThan(4);
  await expect.poll(() => page.locator('.ww-marker').count()).toBe(1);

  const readTime = () => page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  const readHourAt = (screen: Locator, x: number) =>
    screen.locator('.tr--hour [scope=col]').evaluateAll((cells, left) => {
      // The first cell whose right edge lies beyond `x` is the one under it, since the cells run
      // from left to right.
      const isThere = (cell: Element) => cell.getBoundingClientRect().right > left;
      return cells.find(isThere)?.textContent;
    }, x);
  const timeBefore = await readTime();
  await pane()
    .locator('.main-table__data-table')
    .evaluate((element) => (element.scrollLeft = 800));
  await expect.poll(readTime).not.toBe(timeBefore);
  // In the forecast the chosen column lies under the middle of the whole screen, at 195 px. In the
  // comparison the legend keeps its 125 px, so the middle of the room beside it is (125 + 390) / 2
  // = 257.5 px, where the same hour is looked for.
  const chosenHour = await readHourAt(pane(), 195);

  await choose('Compare forecasts', 'button');
  const comparison = page.locator('#plugin-multimodel');
  await comparison.locator('.forecast-table').nth(3).waitFor();
  // It opens at the chosen time, in the middle of the room beside the names of its rows.
  await expect.poll(() => readHourAt(comparison, (125 + 390) / 2)).toBe(chosenHour);
  // More days leave it there, and the rows their names.
  await comparison.getByRole('button', { name: '15 days' }).tap();
  await expect
    .poll(() => comparison.locator('.tr--hour').first().locator('[scope=col]').count())
    .toBeGreaterThan(60);
  await expect.poll(() => readHourAt(comparison, (125 + 390) / 2)).toBe(chosenHour);
  await expect.poll(() => comparison.locator('.legend').first().boundingBox()).toMatchObject({ x: 0 });
  const models = comparison.locator('h3');
  // Pinning the last model has to bring it to the top, and unpinning has to send it back to the
  // end, so its name is the measure of both.
  const last = (await models.last().textContent())!.trim();
  await comparison.getByRole('button', { name: 'Pin to top' }).last().tap();
  await expect.poll(async () => (await models.first().textContent())!.trim()).toBe(last);
  const unpin = comparison.getByRole('button', { name: 'Unpin from top' });
  await page.keyboard.press('Shift');
  await unpin.press('Enter');
  await expect.poll(() => models.last().textContent()).toContain(last);
  // The section moves when it is unpinned, and the focus has to move with its button, or whoever
  // uses the keyboard would lose their place.
  await comparison.locator('section:last-of-type button[aria-pressed]:focus').waitFor();

  await comparison.getByRole('checkbox', { name: '1h forecast' }).tap();
  const readHours = () =>
    comparison
      .locator('.tr--hour')
      .evaluateAll((rows) =>
        rows.map((row) => [...row.querySelectorAll('[scope=col]')].map((cell) => cell.textContent).join(' ')),
      );
  // The same hour stands in the same column of every model, also where their own steps get coarser.
  const listMisplaced = async () => {
    const hours = await readHours();
    // The longest row serves as the measure. The others must be its beginning, so `0 1 2 3` fits
    // `0 1 2 3 4`, while a row that leaves out an hour is listed as misplaced. The start with `0 1
    // ` makes sure that the steps of one hour have come.
    const longest = hours.reduce((a, b) => (b.length > a.length ? b : a), '');
    return hours.filter((own) => !own.startsWith('0 1 ') || !longest.startsWith(own));
  };
  await expect.poll(listMisplaced).toEqual([]);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'multimodel'));
  await expect.poll(() => comparison.count()).toBe(0);
  await expect.poll(() => readHash(phone)).toContain('/50.085/14.445');
});

test('the winds of a model that fail cost no other one, and come at the next return', async () => {
  // The fault hits one model at this place only, so the other rows can load.
  await setFaults({ fault: 500, path: '/gfs/v3.0/50.086/14.446' });
  await open(phone, 50.086, 14.446);
  await choose('Wind');
  const failure = pane().getByText('Error loading wind data for this model');
  await failure.waitFor();
  /** How many models have their winds, and how many lack them. */
  const countRows = () =>
    pane()
      .locator('.tr--windCombined')
      .evaluateAll((rows) => {
        // The same measure as in the comparison of winds: more than 10 children make a full row.
        // The remaining rows count as lacking.
        const full = rows.filter((row) => row.childElementCount > 10).length;
        return { full, lacking: rows.length - full };
      });
  await expect.poll(countRows).toEqual({ full: expect.toSatisfy((count) => count > 2), lacking: 1 });

  // Goes out of sight and back within one call, which the app takes for a return.
  const comeBack = () =>
    phone.page.evaluate(() => {
      for (const isSeen of [false, true]) (K as unknown as Core).store.set('visibility', isSeen);
    });
  // Now all models fail at this place. Those that already have their winds must keep them, so the
  // number that lacks them may not rise above one.
  await setFaults({ fault: 500, path: '/50.086/14.446' });
  const another = phone.page.waitForResponse(/gfs\/v3\.0\/50\.086/);
  await comeBack();
  // The new try has to have been answered before the rows are counted, or the count would describe
  // the state before the return.
  await another;
  await failure.waitFor();
  expect(await countRows()).toMatchObject({ lacking: 1 });

  await setFaults();
  await comeBack();
  // With the faults lifted a return alone has to fill the missing row, without a tap.
  await expect.poll(countRows).toMatchObject({ lacking: 0 });
  await failure.waitFor({ state: 'detached' });
});

test('a model of waves that does not reach the place gives way to another one of waves', async () => {
  const { page } = phone;
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'detail'));
  await pane().waitFor({ state: 'detached' });
  // Answers as a server does for a place outside the model's area, so the result does not depend
  // on the real borders of the model.
  await page.route('**/forecast/point/iconEuWaves/**', (route) =>
    route.fulfill({ status: 400, body: '{"error":"Out of model bounds"}' }),
  );
  await page.evaluate(() => {
    const sea = { lat: 48.651, lon: -2.001, source: 'alerts-page', product: 'iconEuWaves' };
    (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', sea);
  });
  // The replacement has to be a waves model too, and the display has to remain the one of waves.
  await expect.poll(() => readHash(phone)).toContain('/48.651/-2.001/ecmwfWaves/waves');
  await pane().locator('.tr--tides svg').waitFor();
});

test("an alert's forecast marks when it fires, and takes the map there", async () => {
  const { page } = phone;
  // The table goes there at once.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const threeHours = 3 * 3_600_000;
  // Gives a full three-hour step between 30 and 33 hours from now. If the present is 100.4 steps,
  // the sum is 110.4 and is rounded up to 111, which is 10.6 steps or 31.8 hours ahead. Being a
  // full step, it can be expected exactly as the time of a column.
  const firesAt = Math.ceil(Date.now() / threeHours + 10) * threeHours;
  const opening = { lat: 50.087, lon: 14.447, timestamps: [firesAt], moveToTimestamp: true };
  await page.evaluate(
    (params) =>
      (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', { ...params, source: 'alerts-page' }),
    opening,
  );
  await expect.poll(() => page.evaluate(() => (K as unknown as Core).store.get('timestamp'))).toBe(firesAt);
  const line = pane().locator('.tr--myAlerts div');
  await expect.poll(() => line.evaluate((element) => element.style.background)).toContain('rgb(157, 3, 0)');

  // The time that the user chooses then outlasts another view.
  const readTime = () => page.evaluate(() => (K as unknown as Core).store.get('timestamp'));
  const table = pane().locator('.main-table__data-table');
  // Ten columns of 34 px further on, so the user's time is clearly later than that of the alert.
  await table.evaluate((element) => (element.scrollLeft += 340));
  await expect.poll(readTime).toBeGreaterThan(firesAt);
  const chosen = await readTime();
  await choose('Meteogram');
  await pane().locator('.tr--rainClouds').waitFor();
  // The other view has to be loaded before the check, as a second jump to the alert would come
  // with it.
  await expect.poll(() => table.evaluate((element) => element.classList.contains('disabled'))).toBe(false);
  // What the alert would do once more, it does within this time.
  await page.waitForTimeout(300);
  // Read once after the pause, since the alert's request to move the map counts for the opening
  // only.
  expect(await readTime()).toBe(chosen);
});
