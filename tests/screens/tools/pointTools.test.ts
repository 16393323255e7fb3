/*
 * Checks the tools that start from one point of the map: the lines and labels of sun and moon, and
 * the wind trajectories. Tests open a tool by message or by the context menu, then change the
 * place, a setting, the clock or the answers of the server, and poll the page until the labels
 * follow. Requests are held, altered or refused by route handlers, which lets a test choose the
 * order and content of what the app receives. All tests share the variable app, so they have to
 * run one after the other.
 */
import type { Page } from 'playwright';
import { afterEach, expect, inject, test } from 'vitest';
import type * as core from '../../../core/index';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';
import { sleepUntil } from '../../support/sleepUntil';

declare const K: typeof core;

const hourMs = 3_600_000;

/**
 * Each test assigns its own app here, since the hook below closes whichever one the variable
 * holds.
 */
let app: OpenedApp;
afterEach(() => app.close());

/**
 * Returns as soon as the message is sent, so callers have to wait for what they want to read. The
 * void keeps the result of emit from being passed back to the test.
 */
const openSky = (page: Page, lat: number, lon: number) =>
  page.evaluate((place) => void K.broadcast.emit('rqstOpen', 'sun-moon', place), { lat, lon });

/**
 * Reads the first time in the text, so 05:27Z gives 5 * 60 + 27 = 327. It throws when there is
 * none.
 */
const toMinutes = (text: string) => {
  const [, hours, minutes] = /(\d+):(\d+)/.exec(text)!;
  return Number(hours) * 60 + Number(minutes);
};

test("the sun rises as the point forecast says, by the clock of the newest place's zone", async () => {
  app = await openApp('/#?35.7,139.7,6', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  // Needed by toMinutes, which does not look at AM or PM: 5:10 PM would count as 310 instead of
  // 1,030.
  await page.evaluate(() => void K.store.set('hourFormat', '24h'));

  const release = await holdRequests(page, '**/timezone/35.700/100.000*');
  // The wait is set up before the tool opens, as a request sent earlier would be missed. The
  // second place is opened only after the first one's lookup is under way, so that an outdated
  // answer is pending.
  const asked = page.waitForRequest(/timezone\/35\.700\/100/);
  await openSky(page, 35.7, 100);
  await asked;
  await openSky(page, 35.7, 139.7);

  const url = `${inject('appUrl')}/sandbox/data-node/forecast/point/ecmwf/v3.0/35.7/139.7?include=celestial&days=1`;
  const { celestial } = await (await fetch(url)).json();
  const readError = async () =>
    Math.abs(
      toMinutes(await page.locator('.sun-moon-stage.sunrise').innerText()) - toMinutes(celestial.sunrise),
    );
  await expect.poll(readError).toBeLessThanOrEqual(3);

  const measureRoom = () =>
    page.evaluate(() => {
      // Offsets ignore CSS transforms, so left plus width is how far a label reaches from the
      // point along its line, even if that line is turned.
      const labels = [...document.querySelectorAll<HTMLElement>('.sun-moon-stage')];
      const reach = Math.max(...labels.map((label) => label.offsetLeft + label.offsetWidth));
      const point = document.querySelector('.point-handle')!.getBoundingClientRect();
      const buttons = [...document.querySelectorAll('#plugin-mobile-ui .round')].map((button) =>
        button.getBoundingClientRect(),
      );
      // Measured to the upper left corner of each button from the spot 7 px inside the handle's
      // corner, where the drag below starts, too. A nearest corner at 150 px and a reach of 120 px
      // leave 30.
      const gaps = buttons.map(({ left, top }) => Math.hypot(left - point.x - 7, top - point.y - 7));
      return Math.min(...gaps) - reach;
    });
  // Whatever their direction, the labels do not lie under the map's buttons.
  await expect.poll(measureRoom).toBeGreaterThan(0);

  // The held answer for the older place arrives only now. The zone and the sunrise checked after
  // it must still be those of the newer place.
  const late = page.waitForEvent('requestfinished', (request) => request.url().includes('35.700/100.000'));
  release();
  await late;
  expect(await findBarriers(page, '#plugin-sun-moon')).toEqual([]);
  await page.getByRole('button', { name: 'Path' }).click();
  await page.locator('.path-chart .now').getByText('GMT+9').waitFor();
  await expect.poll(readError).toBeLessThanOrEqual(3);
  expect(await findBarriers(page, '#plugin-sun-moon')).toEqual([]);

  // At this zoom 91 px are 2°, and so far west the sun rises eight minutes later.
  const handle = page.locator('.point-handle');
  const sunrise = page.locator('.sun-moon-stage.sunrise');
  // A trial tap only waits until the handle is visible, at rest and uncovered, so that the boxes
  // read next are final.
  await handle.tap({ trial: true });
  const [from, label] = [(await handle.boundingBox())!, (await sunrise.boundingBox())!];
  const before = toMinutes(await sunrise.innerText());
  // A pixel is 360° / (256 * 64), about 0.022°, so 91 px are 2°, and at four minutes a degree the
  // sunrise moves by eight. The place stays in the same zone, which keeps the two clock times
  // comparable.
  await dragFinger(page, [from.x + 7, from.y + 7], [from.x + 7 - 91, from.y + 7]);
  await expect.poll(async () => Math.abs(toMinutes(await sunrise.innerText()) - before - 8)).toBeLessThan(2);
  // A precision of -1 accepts a difference below 5 px.
  await expect.poll(async () => (await sunrise.boundingBox())!.x).toBeCloseTo(label.x - 91, -1);
  // Read here because the test itself makes a lookup fail in the next step.
  expect(app.complaints).toEqual([]);

  // Without the zone of a new place its times are those of no other.
  const lookups = '**/timezone/33.500/**';
  await page.route(lookups, (route) => route.fulfill({ status: 500 }));
  await openSky(page, 33.5, -112);
  await expect.poll(() => sunrise.innerText()).toMatch(/\dZ$/);
  const inUtc = toMinutes(await sunrise.innerText());
  // From now on the lookup gets through. Nothing is reopened, so the app has to ask again by
  // itself before the zone can show.
  await page.unroute(lookups);
  await page.locator('.path-chart .now').getByText('GMT-7').waitFor();
  // Local time plus seven hours is UTC: a sunrise at 6:00 would have read 13:00Z, and 360 + 420 -
  // 780 is 0.
  await expect
    .poll(async () => Math.abs(toMinutes(await sunrise.innerText()) + 7 * 60 - inUtc))
    .toBeLessThan(2);
});

/** The labels of sun and moon that lie off the screen or under a control. */
const countHidden = (page: Page, controls: string) =>
  page.evaluate((controls) => {
    // Controls that are not displayed or have their visibility set to hidden cover nothing and are
    // left out. Labels that merely touch the edge of a box do not count as covered.
    const boxes = [...document.querySelectorAll(controls)]
      .filter((control) => control.checkVisibility({ visibilityProperty: true }))
      .map((control) => control.getBoundingClientRect());
    return [...document.querySelectorAll('.sun-moon-stage')]
      .map((label) => label.getBoundingClientRect())
      .filter(
        ({ left, right, top, bottom }) =>
          left < 0 ||
          right > innerWidth ||
          boxes.some((box) => left < box.right && right > box.left && top < box.bottom && bottom > box.top),
      ).length;
  }, controls);

test('on the smallest phones also long labels of sun and moon lie on the screen, beside all buttons', async () => {
  const context = { viewport: { width: 320, height: 568 }, locale: 'it-IT' };
  // The point opened below lies 6° east of the middle, about 137 px at this zoom, while half the
  // screen is 160 px wide.
  app = await openApp('/#?47.000,8.000,5', 'phone', undefined, { context });
  const { page } = app;
  await waitUntilDrawn(app);
  // Near the right edge.
  await openSky(page, 47, 14);
  // Before the first label exists the count is zero as well, and the check would pass with nothing
  // drawn.
  await page.locator('.sun-moon-stage').first().waitFor();
  await expect.poll(() => countHidden(page, '#plugin-mobile-ui button')).toBe(0);
});

test('a label of sun and moon begins where its line ends, also in a language that runs to the left', async () => {
  app = await openApp('/#?47.000,8.000,5', 'desktop', undefined, { context: { locale: 'ar' } });
  const { page } = app;
  await waitUntilDrawn(app);
  // Under the panel.
  await openSky(page, 40, 34);
  await page.locator('.sun-moon-stage').first().waitFor();
  await expect.poll(() => countHidden(page, '#plugin-sun-moon')).toBe(0);
  const gaps = await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('.sun-moon-stage')].map(({ offsetLeft, parentElement }) =>
      Math.round(offsetLeft - parseFloat(parentElement!.style.getPropertyValue('--length'))),
    ),
  );
  // Every label starts 6 px beyond the length of its line. A set of one value also fails if there
  // are no labels at all.
  expect(new Set(gaps)).toEqual(new Set([6]));
});

test('trajectories are drawn, told to be incomplete, and handed to the route planner', async () => {
  app = await openApp('/#?50.000,-20.000,5', 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  const readLabels = () => page.locator('.trajectory-label').allTextContents();
  // Set explicitly, as the expected labels are in metres.
  await page.evaluate(() => K.metrics.altitude.setMetric('m'));
  await page.mouse.click(720, 450, { button: 'right' });
  await page.locator('#plugin-contextmenu').getByText('Wind trajectories').click();
  await expect.poll(readLabels).toEqual(['Surface', '600m', '900m', '1,500m']);
  expect(await findBarriers(page, '#plugin-wind-trajectories')).toEqual([]);

  // A key moves the start by 20 px, which are 0.88° here.
  const moved = page.waitForResponse(/trajectory\/paths\?.*coords=[\d.]+(,|%2C)-19\.1/);
  // From -20° the start goes to about -19.12°, which the pattern above finds as -19.1.
  await page.getByRole('button', { name: 'Wind trajectories' }).press('ArrowRight');
  await moved;

  // The last dot lies at Cork, whose name must not keep the pointer from it.
  await page.route('**/trajectory/paths*', async (route) => {
    // The app asks for six hours and gets five. The paths end an hour early, which is why the
    // notice appears and the last dot says 5h.
    const response = await route.fetch({ url: route.request().url().replace('duration=6', 'duration=5') });
    const answer = (await response.json()) as { paths: { path: unknown[][] }[] };
    // Replaces latitude and longitude of the last point and leaves the rest of its values in
    // place.
    answer.paths.at(-1)!.path.at(-1)!.splice(0, 2, 51.898, -8.471);
    await route.fulfill({ response, json: answer });
  });
  await page.evaluate(() => void K.store.set('windTrajectoriesLevels', ['700h', '250h']));
  await page.getByText('Data for some altitude levels is missing').waitFor();
  await expect.poll(readLabels).toEqual(['3,000m', '10km']);
  await page.evaluate(() => K.metrics.altitude.setMetric('ft'));
  await expect.poll(readLabels).toEqual(['FL100', 'FL340']);

  const dot = page.locator('.trajectory-dot').last();
  // Playwright hovers only when the dot itself would receive the pointer, so a name lying over it
  // makes this step fail.
  await dot.hover();
  await expect
    .poll(() => page.locator('.trajectory-tooltip').textContent())
    .toMatch(/Time: 5h.+250hPa \(10km FL340\)/s);
  await dot.click();
  await page.waitForSelector('#plugin-rplanner.open');
  await page.locator('#plugin-wind-trajectories').waitFor({ state: 'hidden' });

  // What changes meanwhile is asked for once, when the planner has gone.
  const asked = page.waitForRequest(/trajectory\/paths/);
  // No request may follow while the planner is open. The wait above takes the first one that
  // matches, so finding duration=8 there proves that 7 was never asked for.
  await page.evaluate(() => void K.store.set('windTrajectoriesDuration', 7));
  await page.waitForSelector('.main-table[aria-busy=false]');
  expect(await readLabels()).toHaveLength(2);
  // Both steps share one call, so the duration is already 8 when the app gets to ask again.
  await page.evaluate(() => {
    K.broadcast.emit('rqstClose', 'rplanner');
    void K.store.set('windTrajectoriesDuration', 8);
  });
  expect((await asked).url()).toContain('duration=8');

  // The next flight is no faster or slower than the user's aircraft.
  await page.evaluate(() => {
    K.metrics.speed.setMetric('kt');
    K.broadcast.emit('rqstOpen', 'rplanner', { view: 'vfr', coords: '47,7;46,8' });
  });
  // The speed of the trajectory handed over before must not stay behind in this new route.
  const speed = page.getByRole('spinbutton', { name: 'True airspeed' });
  await expect.poll(() => speed.inputValue()).toBe('110');
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));

  await page.evaluate(() => void K.store.set('overlay', 'waves'));
  await page.getByText('not available on this layer').waitFor();
  await expect.poll(readLabels).toEqual([]);
  expect(app.complaints).toEqual([]);
});

test('trajectories that show follow a new run of the model, also when its server fails at first', async () => {
  // The route handlers read both variables at each request, so a later assignment changes the
  // answers without new handlers.
  let newerBy = 0;
  let isFailing = true;
  app = await openApp('/#?50.000,-20.000,5', 'desktop', async (page) => {
    // With a clock under the test's control, two hours can pass without waiting for them.
    await page.clock.install();
    await page.route(/ecmwf-hres\/minifest\.json/, async (route) => {
      const minifest = (await (await route.fetch()).json()) as { ref: string };
      // Shifts the model run by whole hours: with 6, a run of 00:00 becomes one of 06:00. At the
      // start the shift is 0.
      const ref = new Date(Date.parse(minifest.ref) + newerBy * hourMs).toISOString();
      await route.fulfill({ json: { ...minifest, ref } });
    });
  });
  const { page } = app;
  await waitUntilDrawn(app);
  const labels = page.locator('.trajectory-label');
  await page.evaluate(() => void K.broadcast.emit('rqstOpen', 'wind-trajectories', { lat: 50, lon: -20 }));
  await expect.poll(() => labels.count()).toBe(4);

  // Added after the first four labels are drawn, so the failure hits only later requests.
  await page.route('**/trajectory/paths*', async (route) => {
    if (isFailing) return route.fulfill({ status: 503 });
    const response = await route.fetch();
    const { paths } = (await response.json()) as { paths: unknown[] };
    // Keeping a single path makes the new answer distinguishable from the four labels of the old
    // one.
    await route.fulfill({ response, json: { paths: paths.slice(0, 1) } });
  });
  newerBy = 6;
  await sleepUntil(page, (await page.evaluate(() => Date.now())) + 2 * hourMs);
  const outdated = page.locator('#plugin-wind-trajectories').getByText('Outdated');
  await outdated.waitFor();
  // While the server fails, the old trajectories stay and are merely marked as outdated.
  expect(await labels.count()).toBe(4);
  isFailing = false;
  // The test triggers nothing here, so the app has to repeat the failed request on its own.
  await expect.poll(() => labels.count()).toBe(1);
  await outdated.waitFor({ state: 'detached' });
});
