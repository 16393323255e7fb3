/*
 * Checks what the map draws: names of cities with their temperatures, isolines, flight dangers and
 * the base maps. The tests change settings in the store of the page and then look for the effect
 * in one of three places: the DOM of the labels, the list of layers of the map engine, or the
 * pixels handed to the GPU. Weather and lines load after the setting has changed, so nearly all of
 * these checks wait or poll. Where a response is awaited, the wait starts before the change that
 * causes it.
 */
import { expect, test, vi } from 'vitest';
import type * as core from '../../core/index';
import { openApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

test('cities carry the temperature of the chosen time and open their forecast', async () => {
  const app = await openApp('/#?temp,50.000,10.000,6');
  const { page } = app;
  await waitUntilDrawn(app);
  const frankfurt = page.locator('.labels-layer [data-label="Frankfurt am Main"]');
  // As long as the attribute is missing, the matcher throws and `waitFor` tries again, for up to
  // 45 seconds.
  await vi.waitFor(async () => expect(await frankfurt.getAttribute('data-temp')).toMatch(/^-?\d+°$/), 45_000);

  const celsius = parseInt((await frankfurt.getAttribute('data-temp'))!);
  await page.evaluate(() => K.metrics.temp.setMetric('°F'));
  const readTemperature = async () => parseInt((await frankfurt.getAttribute('data-temp'))!);
  // Both labels are whole numbers. Half a degree Celsius lost in rounding is 0.9 °F, and the
  // second rounding adds up to 0.5, so an honest pair may differ by 1.4.
  await expect.poll(async () => Math.abs(celsius * 1.8 + 32 - (await readTemperature()))).toBeLessThan(2);
  // Days ahead the map has the weather of one hour for several, and so have the cities.
  const [before, after] = await page.evaluate(() => {
    // Two hours to either side still belong to the same step if steps are, for example, six hours
    // apart.
    const step = K.store.get('calendar')!.getStep(Date.now() + 9 * K.utils.tsDay);
    return [-2, 2].map((hours) => {
      K.store.set('timestamp', step + hours * K.utils.tsHour);
      return [...document.querySelectorAll<HTMLElement>('[data-temp]')].map(({ dataset }) => dataset.temp);
    });
  });
  expect(before).toEqual(after);
  // Two empty lists would be equal as well, so the comparison needs a fair number of labels to
  // mean something.
  expect(before!.length).toBeGreaterThan(10);
  // Under the colours of another temperature, theirs would pass for that one.
  for (const [overlay, count] of [
    ['wetbulbtemp', 0],
    ['temp', 1],
  ] as const) {
    await page.evaluate((overlay) => void K.store.set('overlay', overlay), overlay);
    // Counts the label only while it carries a temperature. With 0 the name itself may still be on
    // the map.
    await expect.poll(() => frankfurt.and(page.locator('[data-temp]')).count()).toBe(count);
  }

  await vi.waitFor(async () => {
    // `toJSON` turns each rectangle into a plain object, which can be passed from the page to the
    // test.
    const boxes = await page
      .locator('.labels-layer .tessera-grid-feature:not(.covered)')
      .evaluateAll((labels) => labels.map((label) => label.getBoundingClientRect().toJSON() as DOMRect));
    expect(boxes.length).toBeGreaterThan(10);
    const covers = (a: DOMRect, b: DOMRect) =>
      a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top;
    // Comparing with later labels only (`i < j`) takes each pair once and no label with itself.
    // The comparisons are strict, so boxes that merely touch do not count as covering.
    expect(boxes.filter((a, i) => boxes.some((b, j) => i < j && covers(a, b)))).toEqual([]);
  }, 45_000);

  // Not awaited here: the listener has to be in place before the click, and the promise is
  // fulfilled only by the event that the click sets off.
  const asked = page.evaluate(
    () => new Promise((done) => K.broadcast.once('rqstOpen', (ident, params) => done({ ident, params }))),
  );
  await frankfurt.click();
  expect(await asked).toMatchObject({
    ident: 'detail',
    params: { lat: expect.closeTo(50.1, 0), name: 'Frankfurt am Main', source: 'label' },
  });
  // The dot of the forecast lies on its place, and the name stands free below it.
  const readDistancePx = () =>
    frankfurt.evaluate((label) => {
      // The id of a label is its latitude and longitude, parted by a slash. The range measures the
      // text itself instead of the box of the label, and taking off the top of the map puts both
      // heights into the same frame. Positive means that the text begins below its place, negative
      // above it.
      const [lat, lon] = label.dataset.id!.split('/').map(Number) as [number, number];
      const text = document.createRange();
      text.selectNodeContents(label);
      const { top } = document.querySelector('#map-container')!.getBoundingClientRect();
      return text.getBoundingClientRect().top - top - K.map.map.latLngToContainerPoint([lat, lon]).y;
    });
  await expect.poll(readDistancePx).toBeGreaterThan(5);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'detail'));
  await expect.poll(readDistancePx).toBeLessThan(0);
  await app.close();
});

test('no name stands twice where the base map has names of its own', async () => {
  const app = await openApp('/#?wind,46.600,7.910,11');
  const { page } = app;
  await waitUntilDrawn(app);
  const name = page.locator('.labels-layer [data-label="Lauterbrunnen"]');
  await name.waitFor();
  // At this zoom the app's own name has to go. The change to aerial pictures afterwards keeps the
  // zoom, so the name can return only because of the base map.
  await page.evaluate(() => K.map.map.setZoom(11.7));
  await name.waitFor({ state: 'hidden' });
  // Pictures from above have none.
  await page.evaluate(() => K.store.set('map', 'sat'));
  await name.waitFor();
  await app.close();
});

test('names make way for the sign that rises and sinks with the bar of times', async () => {
  const app = await openApp('/#?wind,46.948,7.447,5');
  const { page } = app;
  await waitUntilDrawn(app);
  const algiers = '.labels-layer [data-label="Algiers"]';
  // A covered name may be invisible, and by default the wait is for a visible element; `attached`
  // asks just for its presence.
  await page.waitForSelector(`${algiers}.covered`, { state: 'attached' });

  const { x, y, width, height } = (await page.locator('.mobile-calendar').boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  // Single touch events let the finger stay down between the moves. The name must become free
  // while the finger still holds the bar, and be covered again after it is lifted.
  const touch = (type: 'touchStart' | 'touchMove', movedPx: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: x + width / 2 - movedPx, y: y + height / 2 }],
    });
  await touch('touchStart', 0);
  for (let movedPx = 10; movedPx <= 60; movedPx += 10) await touch('touchMove', movedPx);
  await page.waitForSelector(`${algiers}:not(.covered)`);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.waitForSelector(`${algiers}.covered`, { state: 'attached' });
  await app.close();
});

test('isolines, flight dangers and the outdoor map come and go with their settings', async () => {
  const app = await openApp('/#?pressure,50.000,10.000,5');
  const { page } = app;
  await waitUntilDrawn(app);
  // Finds a layer by a part of its id. With `isThere` set to false it waits until no such layer is
  // left.
  const hasLayer = (part: string, isThere = true) =>
    page.waitForFunction(
      ([part, isThere]) =>
        K.map.map.engineMap.getLayersOrder().some((id) => id.includes(part as string)) === isThere,
      [part, isThere] as const,
    );
  // The wait is set up before the setting changes, since a quick response could otherwise be
  // missed.
  const lines = page.waitForResponse(/wm_isolines.*pressure-surface\.json/);
  await page.evaluate(() => void K.store.set('isolinesOn', true));
  expect((await lines).status()).toBe(200);
  await hasLayer('_tessera_canvas_layer');
  await page.evaluate(() => void K.store.set('isolinesOn', false));
  await hasLayer('_tessera_canvas_layer', false);

  const icing = page.waitForResponse(/icing_max-850h-300h\.png/);
  await page.evaluate(() => void K.store.set('overlay', 'flightDangers'));
  expect((await icing).status()).toBe(200);
  await hasLayer('flightDangers');

  await page.evaluate(() => void K.store.set('overlay', 'topoMap'));
  await hasLayer('topoMap');
  await hasLayer('flightDangers', false);
  await page.evaluate(() => void K.store.set('overlay', 'wind'));
  await hasLayer('topoMap', false);
  await hasLayer('raster-basemap');
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('isolines go with an hour or a model that has none, and come back with the next', async () => {
  const app = await openApp('/#?gfs,temp,47.000,2.000,5');
  const { page } = app;
  await waitUntilDrawn(app);
  // Looks at each picture of the lines as the GPU gets it.
  await page.evaluate(() => {
    // Replacing the methods on the prototype also reaches contexts that exist already. The
    // original is called first, so the texture has its content when it is looked at.
    const { prototype } = WebGL2RenderingContext;
    for (const name of ['texImage2D', 'texSubImage2D'] as const) {
      const upload = prototype[name] as (...args: unknown[]) => void;
      prototype[name] = function (this: WebGL2RenderingContext, ...args: unknown[]) {
        upload.apply(this, args);
        // Lines arrive as a canvas in the last argument; uploads from other sources are passed
        // over.
        if (!(args.at(-1) instanceof HTMLCanvasElement)) return;
        // WebGL reads pixels from a framebuffer, not from a texture, so the texture is attached to
        // one of our own. The former framebuffer is bound again afterwards, or the app would go on
        // drawing into ours.
        const [former, own] = [this.getParameter(this.FRAMEBUFFER_BINDING), this.createFramebuffer()];
        this.bindFramebuffer(this.FRAMEBUFFER, own);
        const texture = this.getParameter(this.TEXTURE_BINDING_2D);
        this.framebufferTexture2D(this.FRAMEBUFFER, this.COLOR_ATTACHMENT0, this.TEXTURE_2D, texture, 0);
        const pixels = new Uint8Array(380 * 800 * 4);
        this.readPixels(0, 0, 380, 800, this.RGBA, this.UNSIGNED_BYTE, pixels);
        this.bindFramebuffer(this.FRAMEBUFFER, former);
        // An empty canvas consists of zeros, so a single byte other than zero means lines. The
        // answer goes to the body as `data-has-lines`, where a locator can wait for it.
        document.body.dataset.hasLines = String(pixels.some(Boolean));
      };
    }
    K.store.set('isolinesOn', true);
  });
  const waitForLines = (areThere: boolean) =>
    page.locator(`body[data-has-lines="${areThere}"]`).waitFor({ state: 'attached' });
  await waitForLines(true);
  await page.route(/wm_isolines/, (route) => route.fulfill({ status: 404 }));
  // Another hour makes the app ask for lines again. The 404 must clear the picture instead of
  // leaving the lines of the hour before.
  await page.evaluate(() => K.store.set('timestamp', Date.now() + 24 * 3_600_000));
  await waitForLines(false);
  await page.unroute(/wm_isolines/);
  await page.evaluate(() => K.store.set('timestamp', Date.now() + 12 * 3_600_000));
  await waitForLines(true);

  // This model has those of another one, whose calendar can't be had.
  await page.evaluate(() => {
    // The replaced method stays for as long as the page lives, so the lines have to come back
    // through another model, `gfs`.
    K.products.ecmwf.getCalendar = () => Promise.reject(new Error('No calendar'));
    void K.store.set('product', 'arome');
  });
  await waitForLines(false);
  await page.evaluate(() => void K.store.set('product', 'gfs'));
  await waitForLines(true);
  await app.close();
});
