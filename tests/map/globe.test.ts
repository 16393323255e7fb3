/*
 * Tests the globe in a real browser, from its opening out of the flat map to its closing, with
 * requests that are held, spoilt or counted on the way. Each test begins with start, which opens
 * the app over the Pacific and sees to its closing. What is drawn is judged by pixels, compared
 * with colours computed from the sample world, and the rest by the page's store, plugins and
 * addresses. Since loading and drawing take their time, checks poll until a state is reached, and
 * a state that must not change is checked after an event that could have changed it.
 */
import { createCanvas } from '@napi-rs/canvas';
import type { Page, Route } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { weatherAt } from '../../sandbox/world/weatherAt';
import { countLeftovers, watchLeftovers } from '../support/countLeftovers';
import { findBarriers } from '../support/findBarriers';
import { closeGlobe, getColorDistance, openGlobe, readPixels, turnGlobeTo } from '../support/globe';
import { holdRequests, waitLonger } from '../support/holdRequests';
import { openApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

/**
 * For checks that depend on tiles being loaded and drawn, which can take far longer than the
 * default time of a poll.
 */
const patient = { timeout: 90_000 };
/**
 * The colour expected where the globe has no data to show: in the gap of a late tile and on land
 * under the waves.
 */
const grey = [128, 128, 128];
/** What servers send for nothing. */
const singlePixel = createCanvas(1, 1).toBuffer('image/png');
/** Far from coasts and from lines of the map. */
const pacific = { lat: -20, lon: -120 };

/** A smaller screen spares the software GPU. */
async function start(screen: 'desktop' | 'phone', prepare?: (page: Page) => Promise<unknown>) {
  const app = await openApp(`/#?${pacific.lat}.000,${pacific.lon}.000,5`, screen, async (page) => {
    if (screen === 'desktop') await page.setViewportSize({ width: 780, height: 600 });
    await prepare?.(page);
  });
  // Registered before the wait, so that the app is closed even if it never gets drawn.
  onTestFinished(app.close);
  await waitUntilDrawn(app);
  return app;
}

/**
 * Waits for the store's promise but drops its result, so nothing has to be sent back from the
 * page.
 */
const setOverlay = (page: Page, ident: core.OverlayIdent) =>
  page.evaluate(async (ident) => void (await K.store.set('overlay', ident)), ident);

/** The sample world's temperature at the step of the forecast that is shown. */
async function getTemperature(page: Page, place: core.LatLon) {
  const path = await page.evaluate(() => K.store.get('calendar')!.ts2path(K.store.get('timestamp')));
  // The path begins with year, month, day and hour in ten digits. An hour of 06 becomes T06:00Z,
  // and the Z keeps the time zone of the machine out of it.
  const ts = Date.parse(path.replace(/(....)(..)(..)(..)/, '$1-$2-$3T$4:00Z'));
  return weatherAt({ ...place, ts }).temperature;
}

/** Waits until the middle of the screen has the colour of a temperature within a degree of the world's. */
async function expectTemperature(page: Page, place: core.LatLon) {
  // Makes 21 colours in steps of a tenth of a degree: step 0 is one below the expected
  // temperature, step 10 is exact and step 20 is one above.
  const colors = await page.evaluate(
    (kelvin) => Array.from({ length: 21 }, (_, step) => K.colors.temp.RGBA(kelvin - 1 + step / 10)),
    await getTemperature(page, place),
  );
  const getDistance = async () => {
    const [pixel] = await readPixels(page, -1, 8);
    // The nearest of the colours counts, so a small difference from interpolation passes while
    // another overlay's colours should not.
    return Math.min(...colors.map((color) => getColorDistance(pixel!, color)));
  };
  await expect.poll(getDistance, patient).toBeLessThan(8);
}

test('the globe takes over from the flat map, agrees with it, and hands back', async () => {
  const { page, complaints } = await start('desktop', watchLeftovers);
  const flag = page.locator('.picker-flag .value');
  const bubble = page.locator('.globe-picker b');
  await setOverlay(page, 'temp');
  await page.evaluate((place) => K.broadcast.emit('rqstOpen', 'picker', place), pacific);
  await flag.getByText('°C').waitFor();
  // Kept from the flat map, to be compared with the globe's own reading at the same place.
  const flat = parseFloat(await flag.innerText());

  const tiles: string[] = [];
  // Notes each tile as level and file, so that wm_grid_257/2/0/1/temp-x becomes "2 temp". Other
  // requests leave an empty string, which no count matches.
  page.on('request', (request) =>
    tiles.push(/wm_grid_257\/(\d)\/.*\/(\w+)-/.exec(request.url())?.slice(1).join(' ') ?? ''),
  );
  const countTiles = (kind: string) => tiles.filter((tile) => tile === kind).length;

  // While its code is on its way, the button calls it off, and so does a layer that it can't show.
  const releaseCode = await holdRequests(page, /globe.*\.js/);
  const switchMap = () => page.getByRole('button', { name: /2D \/ 3D/ }).click();
  const isComing = () => page.evaluate(() => K.plugins.globe.isOpenOrOpening);
  await switchMap();
  expect(await isComing()).toBe(true);
  await setOverlay(page, 'topoMap');
  expect(await isComing()).toBe(false);
  await setOverlay(page, 'temp');
  // The first press asks for the globe and the second calls it off, all before its code has come.
  await switchMap();
  await switchMap();
  releaseCode();
  // Only once the code has loaded and nothing is pending does it mean something that the globe is
  // still closed. Checked sooner, a late opening would go unnoticed.
  await page.waitForFunction(() => K.plugins.globe.isLoaded && !K.plugins.globe.isPending);
  expect(await isComing()).toBe(false);

  await openGlobe(page);
  await expectTemperature(page, pacific);
  // While the bubble holds no number, parseFloat gives NaN, which fails the comparison, and the
  // poll goes on.
  await expect.poll(async () => Math.abs(parseFloat(await bubble.innerText()) - flat)).toBeLessThanOrEqual(1);
  await flag.waitFor({ state: 'detached' });
  await expect
    .poll(() => page.evaluate(() => [K.renderers.tileLayer.isOpen, K.renderers.particles.isOpen]))
    .toEqual([false, false]);
  // Level 2 has 4 by 4 tiles, so 16 are the whole world, each fetched once. No wind tiles may
  // come, as no particles are on.
  await expect.poll(() => [countTiles('2 temp'), countTiles('2 wind')]).toEqual([16, 0]);

  // Of two quick changes the second one stays; the land is grey where the sea has its waves.
  await page.evaluate(() => K.store.set('overlay', 'rh').then(() => K.store.set('overlay', 'waves')));
  await page.locator('.globe-picker').getByText('Period').waitFor();
  for (const land of [
    { lat: -25, lon: 133 },
    { lat: -84, lon: 60 },
  ]) {
    // The last argument sets how near the globe is: here the whole coarse level will do, while the
    // 6 used further down brings tiles of level 3 or 4.
    await turnGlobeTo(page, land, 0.95);
    await expect
      .poll(async () => getColorDistance((await readPixels(page))[0]!, grey), patient)
      .toBeLessThan(3);
  }
  await turnGlobeTo(page, pacific, 0.95);
  // The counterpart to the land: without it, a globe that is grey all over would pass.
  await expect
    .poll(async () => getColorDistance((await readPixels(page))[0]!, grey), patient)
    .toBeGreaterThan(20);
  // One that has been behind the globe is gone.
  await bubble.waitFor({ state: 'detached' });

  await setOverlay(page, 'temp');
  const dateLine = { lat: 28, lon: 180 };
  await turnGlobeTo(page, dateLine, 6);
  // The finer tiles must have been asked for before the seam is measured, as it is their edges
  // that meet at the date line.
  await expect.poll(() => countTiles('3 temp') + countTiles('4 temp'), patient).toBeGreaterThan(0);
  await expectTemperature(page, dateLine);
  // Reads 12 neighbouring pixels across the middle, where 180° lies, and takes the largest of the
  // 11 steps between them. A visible seam would be one big step.
  const measureSeam = async () => {
    const across = await readPixels(page, -6, 0, 12);
    return Math.max(...across.slice(1).map((pixel, index) => getColorDistance(pixel, across[index]!)));
  };
  await expect.poll(measureSeam, patient).toBeLessThan(12);

  await turnGlobeTo(page, { lat: 0, lon: 0 }, 4);
  // The middle of the 780 by 600 screen, and so the place at 0, 0 that the globe was just turned
  // to. The flat map must take over this picker when the globe closes.
  await page.mouse.click(390, 300);
  await bubble.waitFor();
  await closeGlobe(page);
  await flag.waitFor();
  await expect
    .poll(() => page.evaluate(() => K.store.get('pickerLocation')))
    .toEqual({ lat: expect.closeTo(0), lon: expect.closeTo(0) });
  const readView = () =>
    page.evaluate(() => [K.map.map.getCenter().lng, K.map.map.getZoom(), K.renderers.tileLayer.isOpen]);
  await expect.poll(readView).toEqual([expect.closeTo(0), 5, true]);
  // Closing must free what the globe made on the GPU and take its listeners away. The count relies
  // on watchLeftovers, which was handed to start to run before the app did.
  await expect
    .poll(() => countLeftovers(page))
    .toMatchObject({ gpuObjects: 0, gpuPrograms: 0, windows: expect.not.stringContaining('globe') });
  expect(complaints).toEqual([]);
});

test('a late tile is a gap, on either side of the globe, and is added when it comes', async () => {
  const { page, complaints } = await start('desktop');
  await setOverlay(page, 'temp');
  await openGlobe(page);
  await page.evaluate((place) => K.broadcast.emit('rqstOpen', 'picker', place), pacific);
  const value = page.locator('.globe-picker .value');
  await value.getByText('°C').waitFor();

  const late: Route[] = [];
  const isLoading = () => page.evaluate(() => K.store.get('tileLayerLoaderPresent'));
  // A route that is stored without an answer stays open, so the tile neither comes nor fails.
  // Column 2 of 4 begins at 0° and lies on the far side from the Pacific spot.
  await page.route(/wm_grid_257\/2\/2\/1\//, (route) => void late.push(route));
  await setOverlay(page, 'rh');
  await value.getByText('%').waitFor();
  // The value in the picker has come although a tile is missing elsewhere, and the app still
  // counts as loading.
  await expect.poll(async () => [late.length > 0, await isLoading()]).toEqual([true, true]);

  // This tile holds the spot itself: (-120 + 180) / 360 × 4 is 0.67, hence column 0, and just
  // south of the equator is row 2. The picker can therefore show only "…", and the middle stays
  // grey.
  await page.route(/wm_grid_257\/2\/0\/2\//, (route) => void late.push(route));
  await setOverlay(page, 'temp');
  await page.locator('.globe-picker').getByText('…').waitFor();
  await expect
    .poll(async () => getColorDistance((await readPixels(page, -1, 8))[0]!, grey), patient)
    .toBeLessThan(12);
  // New requests must go through before the held ones are let go. Some of those may belong to an
  // overlay that has been left, so a route that can't continue is ignored.
  await page.unrouteAll();
  await Promise.all(late.map((route) => route.continue().catch(() => {})));
  await value.getByText('°C').waitFor();
  await expectTemperature(page, pacific);
  await expect.poll(isLoading, patient).toBe(false);
  expect(complaints).toEqual([]);
});

test('by touch: particles, failed files, a tap, the forecast, and a place that is asked for', async () => {
  const asked: string[] = [];
  const { page, complaints } = await start('phone', async (page) => {
    await page.setViewportSize({ width: 320, height: 480 });
    page.on('request', (request) => asked.push(request.url()));
    // These two routes stay for the whole test: files that can't be read and a level 2 tile that
    // is a single pixel must not keep the rest from working.
    await page.route(/_Yp\./, (route) => route.fulfill({ body: 'rubbish' }));
    await page.route(/wm_grid_257\/2\/0\/0\//, (route) => route.fulfill({ body: singlePixel }));
    await page.route(/adinfo\/A/, (route) => route.fulfill({ json: { info: { lat: 10, lon: 20 } } }));
  });
  const count = (part: RegExp) => asked.filter((url) => part.test(url)).length;
  // The globe can't show this overlay and falls back to wind, which is why the tap below expects a
  // value in kt.
  await page.evaluate(() => K.store.set('overlay', 'topoMap'));
  await openGlobe(page);
  await page.touchscreen.tap(160, 240);
  await page.locator('.globe-picker b', { hasText: 'kt' }).waitFor();

  // Emptied in place, because the listener goes on adding to this same array.
  asked.length = 0;
  await page.evaluate(() => K.store.set('overlay', 'temp'));
  await expectTemperature(page, pacific);
  await page.evaluate(() => K.store.set('particlesAnim', 'on'));
  // 16 tiles for the temperature and 16 of wind for the particles. For the wind overlay below, one
  // set of 16 has to serve both.
  await expect.poll(() => count(/wm_grid_257/), patient).toBe(32);
  await page.waitForFunction(() => getGlobe().renderer!.isAnimating);
  asked.length = 0;
  await setOverlay(page, 'wind');
  await page.locator('.globe-picker b', { hasText: 'kt' }).waitFor();
  await page.evaluate(() => K.store.set('particlesAnim', 'off'));
  await page.waitForFunction(() => getGlobe().renderer!.glo.buffers.length > 88);
  expect(count(/wm_grid_257/), 'colours and particles share their tiles').toBe(16);
  // The 88 meshes of the particles go with their overlay.
  // The tiles of the next one all fail at first.
  await page.route(/wm_grid_257.*\/rh-/, (route) => route.fulfill({ body: 'rubbish' }), { times: 16 });
  await setOverlay(page, 'rh');
  await page.waitForFunction(() => getGlobe().renderer!.glo.buffers.length < 30);
  // All 16 first answers were rubbish, so a value in % needs a tile that was asked for again.
  await page.locator('.globe-picker b', { hasText: '%' }).waitFor();
  expect(await findBarriers(page, '#plugin-globe')).toEqual([]);

  await page.locator('.globe-picker .forecast').tap();
  // A missing detailLocation counts as longitude 0, which does not match, so the wait goes on
  // until the tap has been handled.
  await page.waitForFunction(() => Math.round(K.store.get('detailLocation')?.lon ?? 0) === -120);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'detail'));
  // The airport's own window is kept from opening, so that only the lookup of its place is tested.
  // The slashes in the code must reach the address encoded, or they would change its path.
  const askForAirport = () =>
    page.evaluate(() => {
      K.plugins.airport.open = async () => false;
      K.broadcast.emit('rqstOpen', 'airport', { icao: 'A/../B', source: 'search' });
    });
  await askForAirport();
  await page.waitForFunction(() => Math.round(K.store.get('mapCoords')!.lon) === 20);
  await page.evaluate(() => K.store.set('overlay', 'topoMap'));
  await page.waitForFunction(() => K.store.get('mapLibrary') === 'tessera');
  await askForAirport();
  // The airport was asked for twice but looked up once. On the globe its place is needed for
  // turning there, and the flat map adds no request.
  expect(count(/adinfo\/A%2F\.\.%2FB/)).toBe(1);
  expect(complaints).toEqual([]);
});

test('the globe begins where the map has come to, and goes along with the search and the tools', async () => {
  const { page, complaints } = await start('desktop');
  // A tool that needs the flat map calls off a globe that still loads.
  const releaseCode = await holdRequests(page, /globe.*\.js/);
  // Both are sent in one go, so the tool arrives while the globe still waits for its code.
  await page.evaluate(() => {
    K.broadcast.emit('rqstOpen', 'globe');
    K.broadcast.emit('rqstOpen', 'sun-moon');
  });
  await page.waitForFunction(() => K.plugins['sun-moon'].isOpen);
  expect(await page.evaluate(() => K.plugins.globe.isOpenOrOpening)).toBe(false);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'sun-moon'));
  releaseCode();

  // The glide would take a minute, so the map is still moving when the globe opens. The void keeps
  // evaluate from trying to send the map object back.
  await page.evaluate(() => void K.map.map.panTo([0, -80], { animate: true, duration: 60_000 }));
  await page.waitForFunction(() => K.map.map.getCenter().lng > -110);
  await openGlobe(page);
  // The rotation is in radians. A globe that took the place from before the glide would begin at
  // -120.
  const lon = await page.evaluate(() => (getGlobe().control.rotation * 180) / Math.PI);
  expect(lon, 'the globe begins where the gliding map has come').toBeGreaterThan(-110);
  await page.evaluate(() => K.broadcast.emit('globe-poi', { lat: -16, lon: 179, type: 'area' }));
  // 179° is 3.124 in radians, just above this limit. The absolute value also accepts the same side
  // of the globe reached from the west, near -180°.
  await page.waitForFunction(() => Math.abs(getGlobe().control.rotation) > 3.12);

  // These are offered for a place that is found on the globe, too.
  const openTool = (name: core.PluginName) =>
    page.evaluate((name) => K.broadcast.emit('rqstOpen', name, { lat: -16, lon: 179 }), name);
  await openTool('picker');
  await page.locator('.globe-picker b').waitFor();
  expect(await page.evaluate(() => K.plugins.picker.isOpenOrOpening), 'the flat map has none').toBe(false);
  // Each of these tools needs the flat map, so the globe has to close, and it is opened again for
  // the next one.
  for (const tool of ['distance-desktop', 'wind-trajectories', 'sun-moon'] as const) {
    await openTool(tool);
    await page.waitForFunction(() => K.store.get('mapLibrary') === 'tessera');
    await openGlobe(page);
  }

  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'upload', { id: 'sample-hike' }));
  await page.waitForFunction(() => K.store.get('mapLibrary') === 'tessera');
  expect(complaints).toEqual([]);
});

test('the globe goes along with what moves the map, and gives back what the user has left alone', async () => {
  const { page, complaints } = await start('desktop');
  const waitUntilFacing = (lon: number) =>
    page.waitForFunction((lon) => Math.round((getGlobe().control.rotation * 180) / Math.PI) === lon, lon);
  await setOverlay(page, 'topoMap');
  await page.evaluate(() => K.map.centerMap({ lat: 46.5, lon: 11.2, zoom: 11 }));
  await openGlobe(page);
  // The user changes neither the substitute overlay nor the view on the globe, so topoMap and the
  // exact zoom of 11 must come back after closing.
  await page.waitForFunction(() => K.store.get('overlay') === 'wind');
  await closeGlobe(page);
  await page.waitForFunction(() => K.store.get('overlay') === 'topoMap');
  const view = await page.evaluate(() => [K.map.map.getCenter().lng, K.map.map.getZoom()]);
  expect(view).toEqual([expect.closeTo(11.2), 11]);

  // What has been chosen is still on its way when the one map takes the other's place.
  const expectChosen = async (
    overlay: core.OverlayIdent,
    times: RegExp,
    switchMap: (page: Page) => Promise<unknown>,
  ) => {
    // Begins to listen before the overlay is chosen, or a quick request could be missed. It is
    // awaited only after the choice.
    const asked = page.waitForRequest(times);
    const releaseTimes = await holdRequests(page, times);
    await page.evaluate((overlay) => void K.store.set('overlay', overlay), overlay);
    await asked;
    const former = await page.evaluate(() => K.store.get('overlay'));
    await switchMap(page);
    releaseTimes();
    // Waits for any change and only then looks at which overlay it is. An overlay put back by the
    // switch itself would show up here as the wrong one.
    await page.waitForFunction((former) => K.store.get('overlay') !== former, former);
    expect(await page.evaluate(() => K.store.get('overlay'))).toBe(overlay);
  };
  await expectChosen('currents', /cmems.*minifest/, openGlobe);
  await closeGlobe(page);
  await setOverlay(page, 'topoMap');
  await openGlobe(page);
  await page.waitForFunction(() => K.store.get('overlay') === 'wind');
  // The harder direction: closing would by itself give back topoMap, but the waves were chosen on
  // the globe and must win.
  await expectChosen('waves', /ecmwf-wam.*minifest/, closeGlobe);

  await openGlobe(page);
  await turnGlobeTo(page, { lat: 36, lon: 140 }, 0.95);
  await page.evaluate(() => K.broadcast.emit('back2home'));
  await waitUntilFacing(7);

  // The station lies above its own sheet.
  await turnGlobeTo(page, { lat: 36, lon: 140 }, 0.95);
  await page.evaluate(() =>
    K.broadcast.emit('rqstOpen', 'station', { id: 'ad-LSZH', lat: 47.46, lon: 8.55, source: 'search' }),
  );
  // True only if the station is on the near side of the globe, on the screen and above the sheet.
  // A sheet that is missing or has no height yet counts as not free, so the poll goes on.
  const isFree = () =>
    page.evaluate(() => {
      const { control } = getGlobe();
      const [lon, lat] = [8.55, 47.46].map((degrees) => (degrees * Math.PI) / 180) as [number, number];
      // The unit vector from the middle of the globe to the place: for 47.46° N, 8.55° E about
      // 0.669, 0.101 and 0.737.
      const direction = [
        Math.cos(lat) * Math.cos(lon),
        Math.cos(lat) * Math.sin(lon),
        Math.sin(lat),
      ] as const;
      const [, y, depth] = control.globeCoordsToScreen([...direction]);
      const sheet = document.querySelector('#plugin-station')?.getBoundingClientRect();
      return depth > 0 && sheet !== undefined && sheet.height > 0 && y > 0 && y < sheet.top;
    });
  await expect.poll(isFree, patient).toBe(true);
  expect(complaints).toEqual([]);
});

test('a globe that is back after a reload shows the place and the warnings that its address names', async () => {
  const { page, complaints } = await start('desktop');
  await openGlobe(page);
  await setOverlay(page, 'capAlerts');
  await turnGlobeTo(page, { lat: 48, lon: 10 }, 0.95);
  // The reload starts from the address alone, so the address must have caught up with the globe
  // first.
  await page.waitForURL(/capAlerts,48\.000,10\.000/);
  await page.reload();
  // Right after a reload K may not exist or may still be without its store. Asking by way of
  // globalThis gives undefined instead of throwing.
  await page.waitForFunction(() => globalThis.K && 'store' in K && K.store.get('mapLibrary') === 'globe');
  // The overlay may still be loading, so the one that is coming is asked for rather than the one
  // in the store.
  const [coords, overlay] = await page.evaluate(() => [K.store.get('mapCoords'), K.getComingOverlay()]);
  expect(coords).toMatchObject({ lat: expect.closeTo(48), lon: expect.closeTo(10) });
  expect(overlay).toBe('capAlerts');
  await page.waitForURL(/capAlerts,48\.000,10\.000/);
  expect(complaints).toEqual([]);
});

test('the clock of a film waits for the globe', async () => {
  const { page } = await start('desktop');
  await setOverlay(page, 'temp');
  await openGlobe(page);
  await expectTemperature(page, pacific);
  const getPath = () => page.evaluate(() => K.store.get('calendar')!.ts2path(K.store.get('timestamp')));
  const first = await getPath();
  const held: Route[] = [];
  // Lets through the tiles of the step that is shown and holds those of other steps, so the film
  // has nothing to go on to.
  const isFirst = new RegExp(`/${first}/wm_grid`);
  await page.route(/wm_grid_257\/2\//, (route) =>
    isFirst.test(route.request().url()) ? route.continue() : void held.push(route),
  );
  // The film goes on without a step of which nothing comes for 10 s.
  await page.evaluate(waitLonger, 10_000);
  await page.evaluate(() => {
    K.store.set('animationSpeed', 'very-fast');
    K.store.set('animation', true);
  });
  await page.waitForFunction(() => K.store.get('tileLayerLoaderPresent'));
  // All 16 tiles of the next step have been asked for, and yet the clock still stands at the
  // first.
  await expect.poll(async () => [await getPath(), held.length]).toEqual([first, 16]);
  await page.unrouteAll();
  await Promise.all(held.map((route) => route.continue().catch(() => {})));
  await expect.poll(getPath, patient).not.toBe(first);
});

test('a globe that loses its context or gets none leaves the flat map in use', async () => {
  const { page } = await start('desktop');
  await openGlobe(page);
  // Takes the context away as a browser may do at any time. The globe must then close by itself.
  await page.evaluate(() => getGlobe().renderer!.gl.getExtension('WEBGL_lose_context')!.loseContext());
  await page.locator('#plugin-globe').waitFor({ state: 'detached' });

  const alerts: string[] = [];
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    // Once there is a listener for dialogs, Playwright leaves them to it, and an unanswered alert
    // would block the page.
    void dialog.dismiss();
  });
  const events = await page.evaluate(async () => {
    const heard: string[] = [];
    for (const name of ['globeOpened', 'globeFailed', 'globeClose'] as const)
      K.broadcast.on(name, () => heard.push(name));
    // From here on no canvas of this page gets a new context. The flat map keeps the one it
    // already has.
    HTMLCanvasElement.prototype.getContext = () => null;
    await K.plugins.globe.open();
    return [...heard, K.store.get('mapLibrary')];
  });
  // The order matters, and so does what is absent: globeOpened must not be heard before the
  // failure.
  expect(events).toEqual(['globeFailed', 'globeClose', 'tessera']);
  expect(alerts).toEqual([expect.stringContaining('The 3D view could not start.')]);
  await page.mouse.click(300, 300);
  await page.locator('.picker-flag .value').getByText('kt').waitFor();
});
