/*
 * Drives the app in a browser to check the sounding and radiosonde panes on a phone and on a
 * desktop. The tests share `app`: each assigns it from `openApp`, and the `afterEach` hook closes
 * it. Panes are opened, and the time and units set, through the page's own `K`, while fingers,
 * mouse and keys act on what is drawn. Expected values come from the sandbox's `weatherAt` or from
 * text read earlier in the same test. Answers are held, failed or emptied to bring about the
 * orders of events in which old data could pass for new.
 */
import type { Page } from 'playwright';
import { afterEach, expect, test } from 'vitest';
import type * as core from '../../../core/index';
import { weatherAt } from '../../../sandbox/world/weatherAt';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';
import { sleepUntil } from '../../support/sleepUntil';

/**
 * Exists in the browser page, not in the test process. Functions handed to `evaluate` are sent
 * there as source, so they can use `K` but nothing from the test's own scope except their
 * arguments.
 */
declare const K: typeof core;

let app: OpenedApp;
afterEach(() => app.close());

const hourMs = 3_600_000;
const threeHoursMs = 3 * hourMs;
const curve = '.curve.temperature';
/**
 * `void` keeps `evaluate` from handing back what `emit` returns, so this resolves before the pane
 * is ready, and callers wait for the element they need. The two values travel as one tuple because
 * `evaluate` takes a single argument.
 */
const open = (page: Page, ident: 'sounding' | 'radiosonde', params: Record<string, unknown>) =>
  page.evaluate(([ident, params]) => void K.broadcast.emit('rqstOpen', ident, params), [
    ident,
    params,
  ] as const);
const stepTime = (page: Page, hours: number) =>
  page.evaluate((ms) => void K.store.set('timestamp', K.store.get('timestamp') + ms), hours * hourMs);
/**
 * Takes the number out of the transform, so `translate(0,0) scale(1)` gives 1. Without a `scale`
 * in the attribute it throws instead of returning `NaN`.
 */
const readZoom = async (page: Page) =>
  Number(/scale\((.+)\)/.exec((await page.locator('.chartArea').getAttribute('transform'))!)![1]);

/** Where the plot is once the pane has come to rest. */
async function findPlot(page: Page) {
  const plot = page.locator('.sounding-chart .overlay');
  await page.waitForSelector('.open .sounding-chart');
  // A trial click does Playwright's checks, among them that the element has stopped moving,
  // without clicking. Measured before that, the box would be one from the middle of the pane's
  // animation.
  await plot.click({ trial: true });
  return (await plot.boundingBox())!;
}

/** The labels at the pointer's height that lie on one another or reach out of the diagram. */
const listHiddenLabels = (page: Page) =>
  page.locator('.readout :is(.box, b)').evaluateAll((labels) => {
    const chart = document.querySelector('.sounding-chart')!.getBoundingClientRect();
    const boxes = labels.map((label) => label.getBoundingClientRect());
    // The comparisons are strict, so labels that merely touch pass: with one box from 0 to 10 and
    // the next from 10 to 20, `10 < 10` fails. A box is told from the others by identity, hence
    // the one shared `boxes` array.
    const isHidden = (box: DOMRect) =>
      box.left < chart.left ||
      box.right > chart.right ||
      box.top < chart.top ||
      box.bottom > chart.bottom ||
      boxes.some(
        (other) =>
          other !== box &&
          other.left < box.right &&
          other.right > box.left &&
          other.top < box.bottom &&
          other.bottom > box.top,
      );
    return labels.filter((_, index) => isHidden(boxes[index]!)).map((label) => label.textContent);
  });

/**
 * Returns a live array that the listener goes on filling, so later length checks see later
 * requests. Requests made before the listener is attached are missed, which is why the first test
 * calls this while opening the app.
 */
function listSoundingRequests(page: Page): string[] {
  const urls: string[] = [];
  page.on('request', (request) => /include=[^&]*sounding/.test(request.url()) && urls.push(request.url()));
  return urls;
}

test("on a phone a finger reads the world's air, two zoom, and the readout follows the time", async () => {
  let loads: string[] = [];
  app = await openApp(
    '/#/sounding/north/8?45,-20,6',
    'phone',
    async (page) => (loads = listSoundingRequests(page)),
  );
  const { page } = app;
  await page.getByText('No Data').waitFor();
  // `north/8` is no pair of coordinates, and the pane must say so without asking for a forecast.
  expect(loads).toEqual([]);

  await page.evaluate(() => void K.store.set('soundingProduct', 'iconD2'));
  await open(page, 'sounding', { lat: 45, lon: -20 });
  await page.getByText('ICON-D2 is not supported').waitFor();
  await page.getByRole('button', { name: 'Source:' }).click();
  await page.locator('#plugin-sounding').getByRole('button', { name: 'ECMWF', exact: true }).click();
  const { x, y, width, height } = await findPlot(page);
  // The two ends lie 4 px below the top and 2 px above the bottom of the plot, where labels at the
  // finger's height have the least room.
  for (const end of [y + 4, y + height - 2]) {
    await dragFinger(page, [x + 100, y + height / 2], [x + 150, end]);
    await expect.poll(() => page.locator('.readout :is(.box, b)').count()).toBe(4);
    expect(await listHiddenLabels(page)).toEqual([]);
  }
  await page.getByRole('checkbox', { name: 'skew-T diagram' }).click();
  expect(loads).toHaveLength(2);

  // The middle of the label 500 on the axis gives the height on screen at which the readout must
  // show about 500, here within 10.
  const tick = (await page.locator('.y.axis text', { hasText: '500' }).boundingBox())!;
  const at500 = tick.y + tick.height / 2;
  await dragFinger(page, [x + 100, y + 40], [x + 150, at500]);
  // One finger reads the diagram and must neither move nor zoom it.
  expect(await page.locator('.chartArea').getAttribute('transform')).toBe('translate(0,0) scale(1)');
  await expect
    .poll(async () => Math.abs(parseInt(await page.locator('.readout .pressure').innerText()) - 500))
    .toBeLessThan(10);
  // The run of the model goes into `weatherAt` as well, so that the expected temperature is that
  // of the same forecast and not of another run.
  const refTs = await page.evaluate(async () => (await K.products.ecmwf.getCalendar())!.refTimeTs);
  const model = { directory: 'forecast/ecmwf-hres', refTs };
  // At 10:30 UTC the last three-hour step is 09:00, so the two rounds read 12:00 and, 42 hours on,
  // 03:00. Any number added here must be a multiple of 3 to stay on a step.
  for (const hours of [3, 42]) {
    // At steps of the forecast: between them the air is blended, which a front is not.
    const ts = (Math.floor(Date.now() / threeHoursMs) * 3 + hours) * hourMs;
    await page.evaluate((ts) => void K.store.set('timestamp', ts), ts);
    const { temperature } = weatherAt({ lat: 45, lon: -20, ts, level: '500h', model });
    // The readout is in whole degrees Celsius and `weatherAt` in kelvins. The tolerance below has
    // to cover the rounding too.
    const readTemperature = async () => parseInt(await page.locator('.readout .temp').innerText()) + 273.15;
    await expect.poll(async () => Math.abs((await readTemperature()) - temperature)).toBeLessThan(1.7);
  }
  // Still two: going through the time reads what has been loaded and asks for nothing more.
  expect(loads).toHaveLength(2);

  expect(await findBarriers(page, '#plugin-sounding')).toEqual([]);

  // Playwright's `touchscreen` can only tap, so a pinch is sent as raw touch events over the
  // DevTools protocol.
  const fingers = await page.context().newCDPSession(page);
  // The gap is half the distance between the fingers, which grows from 16 to 240 px, or 15 times.
  // The zoom is expected to stop at 6.
  for (const [type, gap] of [
    ['touchStart', 8],
    ['touchMove', 40],
    ['touchMove', 120],
  ] as const) {
    // Each finger keeps its id, 0 or 1, through the three events; otherwise they would not be one
    // continuous gesture.
    const touchPoints = [-1, 1].map((side, id) => ({ id, x: x + width / 2 + side * gap, y: y + height / 2 }));
    await fingers.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect.poll(() => readZoom(page)).toBe(6);

  await page.evaluate(() => K.metrics.pressure.setMetric('inHg'));
  const areInches = async () => {
    const ticks = (await page.locator('.y.axis text').allTextContents()).map(Number);
    // Tells inches from hectopascals: 500 hPa is about 14.8 inHg, while a tick still reading 500
    // fails. `every` is true for an empty list, so the count guards against an axis not yet drawn.
    return ticks.length > 2 && ticks.every((inches) => inches > 4 && inches < 31);
  };
  await expect.poll(areInches).toBe(true);
  expect(await readZoom(page)).toBe(6);

  // Another place on the map resets the zoom and makes exactly one more request, for a point west
  // of the first.
  await page.touchscreen.tap(60, 120);
  await expect.poll(() => readZoom(page)).toBe(1);
  expect(loads.slice(2)).toEqual([expect.stringMatching(/ecmwf\/v3\.0\/4\d\.\d+\/-2[1-9]/)]);
  expect(app.complaints).toEqual([]);
});

test('on a desktop ascents and forecasts take turns, and neither is ever shown as the other', async () => {
  app = await openApp('/#/sounding/45.833/6.865', 'desktop');
  const { page } = app;
  await page.locator('.sounding-info .alarming').waitFor();

  // Keys read the diagram from the model's ground up.
  const reader = page.getByRole('slider', { name: 'Altitude' });
  const readHeight = async () => Number(await reader.getAttribute('aria-valuenow'));
  const ground = await readHeight();
  for (const key of ['ArrowUp', 'PageUp']) await reader.press(key);
  await page.locator('.readout .temp').waitFor();
  await expect.poll(async () => (await readHeight()) - ground).toBeGreaterThan(1500);

  // The answer for a place that the user has left comes last.
  const release = await holdRequests(page, '**/v3.0/45.000/-20.000*');
  // The request for this first place is held, so the second place opened below is answered before
  // it.
  await open(page, 'sounding', { lat: 45, lon: -20 });
  await open(page, 'sounding', { lat: 46.55, lon: 7.98 });
  await page.waitForSelector(curve);
  const elevation = page.getByRole('button', { name: /^elevation/ });
  const ofMountain = await elevation.innerText();
  // Set up before `release`, since an event that fires earlier would be missed.
  const late = page.waitForEvent('requestfinished', (request) =>
    request.url().includes('45.000/-20.000?days'),
  );
  release();
  await late;
  await page.getByRole('button', { name: 'Turin' }).hover();
  expect(await elevation.innerText()).toBe(ofMountain);

  await page.getByRole('button', { name: 'Turin' }).click();
  await page.locator('.balloon-track').waitFor({ state: 'attached' });
  await expect.poll(() => page.url()).toContain('/radiosonde/radiosonde-87840');
  const { x, y, height } = await findPlot(page);
  await page.mouse.move(x + 200, y + height / 2);
  await expect
    .poll(() => page.locator('.balloon-tooltip').innerText())
    .toMatch(/^\+\d+m \d+s\n\+[\d.]+\s?(km|mi)/);
  expect(await page.getByRole('link', { name: 'GeoJSON' }).getAttribute('rel')).toContain('noopener');
  expect(await findBarriers(page, '#plugin-radiosonde')).toEqual([]);

  // Sends the event straight to the button, without Playwright's checks for visibility and for
  // whatever may cover it.
  await page.getByRole('button', { name: 'Show the forecast instead' }).dispatchEvent('click');
  await elevation.waitFor();
  await page.waitForSelector(curve);
  await stepTime(page, 1);
  // The ascent's pane takes its track along when it has moved out.
  await expect.poll(() => page.locator('.balloon-track, .balloon-position, li.selected').count()).toBe(0);

  // Just the first answer is empty. The second click on Lyon gets the real one, and in between no
  // curve of the forecast may stand under the ascent's name.
  await page.route('**/radiosonde-87153/1/1*', (route) => route.fulfill({ json: {} }), { times: 1 });
  await page.getByRole('button', { name: 'Lyon' }).click();
  await page.getByText('No Data').waitFor();
  expect(await page.locator(curve).count()).toBe(0);
  await page.getByRole('button', { name: 'Lyon' }).click();
  await page.getByText('fm35/TAC').waitFor();

  await open(page, 'sounding', { lat: 46.55, lon: 7.98 });
  await expect.poll(() => elevation.innerText()).toBe(ofMountain);
  await expect.poll(() => page.locator('.balloon-track, li.selected').count()).toBe(0);

  // Beside so wide a pane a small window has no room for the logo beside the account's button.
  const logo = page.locator('#home-logo');
  // Seen first in the wide window, so that its disappearance is due to the narrower one.
  await logo.waitFor();
  await page.setViewportSize({ width: 1150, height: 800 });
  await logo.waitFor({ state: 'hidden' });
  // An element that is merely transparent would still take the focus, and the keyboard would reach
  // an invisible button.
  const canHaveFocus = () => logo.evaluate((button) => (button.focus(), button.matches(':focus')));
  await expect.poll(canHaveFocus).toBe(false);
  expect(app.complaints).toEqual([]);

  // The slash, question mark and equals sign must arrive as `%2F`, `%3F` and `%3D`, so that the id
  // stays one segment of the path and cannot lead to another address.
  const crafted = page.waitForRequest(/obs\/measurement/);
  await open(page, 'radiosonde', { id: '../x?y=1' });
  expect((await crafted).url()).toContain('/radiosonde/..%2Fx%3Fy%3D1/1/1');
});

test('the latest ascent grows old, and one of the past does not', async () => {
  app = await openApp('/#/radiosonde/radiosonde-111822', 'desktop');
  const { page } = app;
  const outdated = page.locator('#plugin-radiosonde').getByText('Outdated');
  const address = '**/radiosonde-111822/1/1*';
  await page.waitForSelector(curve);
  // From here on the ascent on screen cannot be renewed, so a day later it has to be marked as
  // outdated.
  await page.route(address, (route) => route.fulfill({ status: 503 }));
  const leaveForDay = async () => sleepUntil(page, (await page.evaluate(() => Date.now())) + 24 * hourMs);
  await leaveForDay();
  await outdated.waitFor();

  // The chosen ascent has to load, so the failure is lifted and put back once the curve is there.
  await page.unroute(address);
  await page.getByRole('combobox', { name: 'Ascents' }).selectOption({ index: 2 });
  await outdated.waitFor({ state: 'detached' });
  await page.waitForSelector(curve);
  await page.route(address, (route) => route.fulfill({ status: 503 }));
  const renewal = page.waitForResponse(address);
  await leaveForDay();
  await (await renewal).finished();
  // Absence can be checked too early. Two frames give the page time to draw what the failed
  // renewal may have changed.
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
  expect(await outdated.count()).toBe(0);
});

test('a screen that is closed before its answer comes gives title and address back', async () => {
  app = await openApp('/', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  const [start, ...left] = await page.evaluate(async () => {
    const rest = (ms: number) => new Promise((done) => setTimeout(done, ms));
    // Title and first part of the hash: `#/sounding/51/15` gives `/sounding`, and a hash without
    // such a part gives `undefined`.
    const readAddress = () => [document.title, /\/\w+/.exec(location.hash)?.[0]];
    const findPane = (ident: string) => document.getElementById(`plugin-${ident}`);
    const { data } = await K.fetch.getHurricanesList<{ storms: { id: string }[] }>();
    const { id } = data.storms[0]!;
    const addresses = [readAddress()];
    // Each round's replacement calls this original and not the replacement of the round before, so
    // the held requests do not pile up.
    const request = fetch;
    // The last three panes ask for the name of a place, each at its own latitude, so a request
    // left over from one cannot be taken for the next one's.
    for (const [ident, params, path] of [
      ['hurricanes', { id }, `/storms/${id}`],
      ['radiosonde', { id: 'radiosonde-111822' }, '/radiosonde-111822/'],
      ['sounding', { lat: 51, lon: 15 }, '/reverse/v3/51.000/'],
      ['multimodel', { lat: 52, lon: 15 }, '/reverse/v3/52.000/'],
      ['cap-alerts-detail', { lat: 53, lon: 15 }, '/reverse/v3/53.000/'],
    ] as const) {
      let answerNow = () => {};
      await new Promise<void>((isAsked) => {
        globalThis.fetch = async (...order) => {
          // The real answer is fetched first and then kept back. `answerNow` is set before
          // `isAsked` ends the outer wait, so the caller always has something to release.
          const answer = await request(...order);
          if (!String(order[0]).includes(path)) return answer;
          await new Promise<void>((resolve) => {
            answerNow = resolve;
            isAsked();
          });
          return answer;
        };
        K.broadcast.emit('rqstOpen', ident, params);
      });
      // The pane is closed before its answer is let go, which is the order under test.
      K.broadcast.emit('rqstClose', ident);
      answerNow();
      // The address follows when the pane has gone.
      while (findPane(ident)) await rest(50);
      // Leaves the late answer a second in which it could wrongly set the title or address.
      await rest(1000);
      addresses.push(readAddress());
    }
    return addresses;
  });
  expect(left).toEqual(left.map(() => start));
});
