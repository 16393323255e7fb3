/*
 * Exercises the player for radar and satellite pictures: playing, scrubbing, the archive, recovery
 * from failing servers and a lost WebGL context, and what is left after closing. The tests choose
 * an overlay through the app's store, wait for the picture, and then read the store, the
 * interpolated values or single map pixels. Routes hold back, break or replace certain answers,
 * and one test paints its own radar tiles so that it knows where each echo must lie. Lightning is
 * turned off in most of them.
 */
import type { Page, Request } from 'playwright';
import { expect, test } from 'vitest';
import { encodePng } from '../../../sandbox/world/data-tiles/encodePng';
import { countLeftovers, watchLeftovers } from '../../support/countLeftovers';
import { findBarriers } from '../../support/findBarriers';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import {
  readMapPixels,
  readPlayer,
  waitForPicture,
  withoutLightning,
  withWebGl1,
} from '../../support/radarPlayer';

type Core = typeof import('@kovraCore');

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;

const choose = (page: Page, overlay: 'radar' | 'satellite' | 'temp') =>
  page.evaluate((ident) => (K as unknown as Core).store.set('overlay', ident), overlay);

/**
 * Gives the values that the app interpolates at a point, or undefined while there is no
 * interpolator.
 */
const readValues = (page: Page, lat: number, lon: number) =>
  page.evaluate(
    async (point) => (await (K as unknown as Core).interpolator.getLatLonInterpolator())?.(point),
    { lat, lon },
  );

test('on a phone radar and satellite play, scrub and go into the archive; closing leaves nothing', async () => {
  const app = await openApp('/#?temp,50.000,15.000,8', 'phone', async (page) => {
    // Both helpers prepare the page before the app starts.
    await watchLeftovers(page);
    await withoutLightning(page);
  });
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(() => void (K as unknown as Core).store.set('isolinesOn', true));
  await page.waitForFunction(() => (K as unknown as Core).renderers.isolines.isOpen);
  // Pairs the setting now in force with the saved one, as the player may change the first but not
  // the second.
  const readIsolines = () =>
    page.evaluate(() => [
      (K as unknown as Core).store.get('isolinesOn'),
      localStorage.getItem('settings_isolinesOn'),
    ]);
  const readLeftovers = async () => ({
    gpuObjects: (await countLeftovers(page)).gpuObjects,
    layers: await page.evaluate(() => (K as unknown as Core).map.map.engineMap.getLayersOrder()),
  });
  // Returns when the weather map is back in full: player gone, calendar open, isolines open with
  // their layer present. Without the wait for the layer, the comparison of layers at the end would
  // depend on timing.
  const close = async () => {
    await choose(page, 'temp');
    await page.locator('#plugin-radar-plus').waitFor({ state: 'detached' });
    await page.locator('#plugin-mobile-calendar.open').waitFor();
    await page.waitForFunction(() => {
      const { map, renderers } = K as unknown as Core;
      const hasLines = map.map.engineMap.getLayersOrder().some((id) => id.includes('canvas_layer'));
      return renderers.isolines.isOpen && hasLines;
    });
  };

  await choose(page, 'radar');
  await waitForPicture(page);
  // The radar turns the isolines off for the moment, while the saved setting stays on.
  await expect.poll(readIsolines).toEqual([false, 'true']);
  // Who looks at the lines over the picture changes nothing for later, also if the app ends here.
  await page.evaluate(() => {
    for (const isOn of [true, false]) (K as unknown as Core).store.set('isolinesOn', isOn);
  });
  expect(await readIsolines()).toEqual([false, 'true']);
  await close();
  await expect.poll(readIsolines).toEqual([true, 'true']);
  await expect.poll(async () => (await readLeftovers()).gpuObjects).toBe(0);
  // Taken after a first round of opening and closing, so what is created once and kept belongs to
  // the baseline. The second round must add nothing to it.
  const before = await readLeftovers();

  await choose(page, 'radar');
  await waitForPicture(page);
  // A pixel of the strip is minutes wide: it must not round the time.
  const opened = await readPlayer(page);
  expect(opened.ts).toBe(opened.refTimeTs);

  const strip = page.getByRole('slider');
  // Scrolling the strip is what moves the time; 500 pixels land between 30 and 39 minutes ago.
  await strip.evaluate((element) => (element.scrollLeft = 500));
  await expect.poll(() => strip.getAttribute('aria-valuetext')).toMatch(/ - 3\dm ago$/);
  const scrubbed = (await readPlayer(page)).ts;
  // A tile ahead, among the first to be asked for, never comes. Playing does not wait until it is given up.
  const frame = new Date(opened.refTimeTs! - 15 * minuteMs).toISOString().slice(11, 16).replace(':', '');
  const held: Request[] = [];
  const givenUp: Request[] = [];
  page.on('requestfailed', (request) => givenUp.push(request));
  // `push` returns the new length. The first request yields 1 and is left without an answer for
  // good, while later ones go through.
  await page.route(`**/${frame}/*/*/*/reflectivity.webp*`, (route) =>
    held.push(route.request()) > 1 ? route.continue() : undefined,
  );
  // First the scrubbed frame has to be on the map. Scrubbed to 35 minutes ago, the limit is 20
  // minutes ago: the picture is older than that before Play, newer after it, and then the time
  // falls below the limit again as playing starts over.
  await page.waitForFunction(
    (ts) => (K as unknown as Core).store.get('lastRenderedTimestamp')! < ts,
    scrubbed + 15 * minuteMs,
  );
  await page.getByRole('button', { name: 'Play' }).click();
  await page.waitForFunction(
    (ts) => (K as unknown as Core).store.get('lastRenderedTimestamp')! > ts,
    scrubbed + 15 * minuteMs,
  );
  await page.waitForFunction(
    (ts) => (K as unknown as Core).store.get('radsatTimestamp') < ts,
    scrubbed + 15 * minuteMs,
  );
  // The held tile was asked for and has not been given up, so playing went past it without
  // waiting.
  expect([held.length > 0, givenUp.includes(held[0]!)]).toEqual([true, false]);

  await choose(page, 'satellite');
  await page.getByRole('button', { name: 'More options' }).click();
  await page.getByRole('button', { name: 'Infra' }).click();
  await waitForPicture(page);
  await page.getByRole('button', { name: 'Play', pressed: false }).waitFor();
  // The satellite value comes first; the other two are -1 until the radar is laid over the
  // picture, and then none is negative.
  await expect.poll(() => readValues(page, 50, 15)).toEqual([expect.toSatisfy((byte) => byte > 0), -1, -1]);
  await page.getByRole('checkbox', { name: 'Overlay with radar' }).click();
  await expect.poll(async () => Math.min(...(await readValues(page, 50, 15))!)).toBeGreaterThanOrEqual(0);
  await page.getByRole('link', { name: 'RainNet' }).waitFor();

  await page.getByRole('button', { name: 'Archive' }).click();
  const yesterday = await page.evaluate(() => (K as unknown as Core).store.get('archiveTimestamp'));
  await page.getByRole('button', { name: 'Previous day' }).click();
  // Rounded to whole days, since the time within the day may shift a little.
  await expect.poll(async () => Math.round((yesterday - (await readPlayer(page)).ts) / dayMs)).toBe(1);
  await waitForPicture(page);
  expect(await findBarriers(page, '#plugin-radar-plus')).toEqual([]);

  await close();
  // Layers and GPU objects must equal the baseline, and the app's time must be near the present
  // again, not in the archive.
  await expect.poll(readLeftovers).toEqual(before);
  expect(Math.abs((await readPlayer(page)).appTs - Date.now())).toBeLessThan(30 * minuteMs);
  expect(app.complaints).toEqual([]);
  await app.close();
});

/** Echoes in the shape of an F across the date line: 3° wide, 5° high, strokes of 1°. */
function drawF(z: number, x: number, y: number) {
  const pixels = new Uint8Array(256 * 256 * 3);
  for (let i = 0; i < 256 * 256; i++) {
    // Degrees east of longitude 178.5, wrapped at 360 so that the shape crosses the date line
    // unbroken: 179 gives 0.5 and 180.3 gives 1.8.
    const right = (((x + (i % 256) / 256) / 2 ** z) * 360 + 1.5) % 360;
    // Degrees below 2.5° north, taken straight from the tile's vertical position. That is close
    // enough near the equator, where Mercator hardly stretches: latitude 0 gives about 2.5.
    const down = ((y + (i >> 8) / 256) / 2 ** z - 0.5) * 360 + 2.5;
    const isEcho =
      down > 0 &&
      ((right < 1 && down < 5) || (right < 3 && down < 1) || (right < 2.2 && down > 2 && down < 3));
    // The echo goes into the second channel; the app's interpolator later reads this 80 as 40.
    pixels[3 * i + 1] = isEcho ? 80 : 0;
  }
  return encodePng(pixels, 256, 256, 3);
}

test('on WebGL 1 an echo lies where it is, though the list of radars fails; it is back after a lost context', async () => {
  const app = await openApp('/#?radar,0.000,180.000,6', 'phone', async (page) => {
    await withWebGl1(page);
    await withoutLightning(page);
    await page.route('**/coverage.json', (route) => route.fulfill({ status: 500 }));
    await page.route('**/reflectivity.webp*', async (route) => {
      // The three path segments before the file name are zoom, x and y.
      const [z, x, y] = route.request().url().split('/').slice(-4, -1).map(Number);
      await route.fulfill({ body: await drawF(z!, x!, y!), contentType: 'image/png' });
    });
  });
  const { page } = app;
  const readShape = async () => {
    // Five rows from north to south with three places each. On the equator the first two lie
    // within the middle stroke and the third, 2.5° east of the edge, lies beyond its end at 2.2°,
    // so the row reads `##.`.
    const places = [2, 1, 0, -1, -2].flatMap((lat) => [179, 180.3, 181].map((lon) => ({ lat, lon })));
    const signs = (await readMapPixels(page, places)).map(([red, , blue]) =>
      red! > 200 && blue! < 60 ? '#' : '.',
    );
    return signs.join('').match(/.../g);
  };
  const shape = ['###', '#..', '##.', '#..', '#..'];
  await waitForPicture(page);
  await expect.poll(readShape).toEqual(shape);
  // At longitude -179 the point is 2.5° from the left edge: inside the top stroke at latitude 2,
  // and on empty ground at latitude -2.
  await expect
    .poll(() => Promise.all([2, -2].map(async (lat) => (await readValues(page, lat, -179))?.[2])))
    .toEqual([40, 0]);

  // The next refresh asks again; no radar reaches that far.
  const readGrey = async () => (await readMapPixels(page, [{ lat: -6, lon: -178 }]))[0]![0]!;
  await expect.poll(readGrey).toBeGreaterThan(140);
  // A route added later is asked before the earlier one, so this answer replaces the status 500.
  await page.route('**/coverage.json', (route) => route.fulfill({ json: [0, 180, 450] }));
  // `visibility` is already true; the forced change stands for the refresh.
  await page.evaluate(() => (K as unknown as Core).store.set('visibility', true, { forceChange: true }));
  await expect.poll(readGrey).toBeLessThan(130);

  // The app answers the loss by loading the page anew, so the wait has to begin before the context
  // is taken away.
  const reloaded = page.waitForEvent('load');
  await page.evaluate(async () => {
    const { map, broadcast } = K as unknown as Core;
    const loss = map.map.engineMap.getCanvas().getContext('webgl')!.getExtension('WEBGL_lose_context')!;
    // Restored in a later task, after the listeners of the loss have run.
    broadcast.once('glContextLost', () => setTimeout(() => loss.restoreContext()));
    loss.loseContext();
  });
  await reloaded;
  await waitForPicture(page);
  await expect.poll(readShape).toEqual(shape);
  expect(app.complaints.filter((text) => !/coverage|context/i.test(text))).toEqual([]);
  await app.close();
});

test('on a desktop a failing server is told and asked again, and what servers say stays text', async () => {
  const app = await openApp('/#?radar,50.000,15.000,9', 'desktop', async (page) => {
    await page.setViewportSize({ width: 900, height: 600 });
    // Listens in the capture phase, so the name is set before the app's own click handlers can
    // send a request.
    await withoutLightning(page);
    // The player asks again by itself, too: the server mends only with the user's click.
    await page.addInitScript(() => addEventListener('click', () => (window.name = 'clicked'), true));
    // Until the page has noted a click, the list of frames is unusable, however often the player
    // asks by itself.
    await page.route('**/radar2/composite/minifest2.json*', async (route) =>
      (await page.evaluate(() => window.name))
        ? route.continue()
        : route.fulfill({ json: { update: 'never' } }),
    );
    await page.route('**/radar-provider/**', (route) =>
      route.fulfill({ json: { name: '<b>Radars</b>', url: 'javascript:alert(1)' } }),
    );
    // Takes the real answer and adds a satellite and a group with an outage, so the rest of the
    // picture still works.
    await page.route('**/satellite/composite.json*', async (route) => {
      const json = (await (await route.fetch()).json()) as Record<string, unknown[]>;
      json.satellites!.push({ name: 'lost', extents: [0, 40, 30, 60] });
      json.composite_groups!.push({ members: ['lost'], outage_region: '<i>Europe</i>' });
      await route.fulfill({ json });
    });
  });
  const { page } = app;
  const failure = page.getByRole('alert').filter({ hasText: 'could not be loaded' });
  await failure.waitFor();
  // Without a list of frames there is nothing to interpolate.
  expect(await readValues(page, 50, 15)).toBeUndefined();
  expect(await findBarriers(page, '#plugin-radar-plus')).toEqual([]);
  await failure.getByRole('button').click();
  await waitForPicture(page);
  await failure.waitFor({ state: 'detached' });

  // The markup in the provider's name shows as text, and its `javascript:` address must not become
  // a link.
  const provider = page.locator('.radsat-logos').getByText('<b>Radars</b>');
  expect(await provider.getAttribute('href')).toBeNull();
  await page.evaluate(() => (K as unknown as Core).rhMessage.insert('A message'));
  await page.getByText('A message').waitFor();
  // A message from elsewhere in the app must not push out the provider's name.
  expect(await provider.count()).toBe(1);

  // A press on the track chooses the range that plays, and the user another one.
  const track = (await page.locator('#plugin-radar-plus .track').boundingBox())!;
  await page.mouse.click(track.x + track.width * 0.375, track.y + 3);
  await expect.poll(() => page.getByRole('slider').getAttribute('aria-valuetext')).toMatch(/ - 3h \d+m ago$/);
  await page.getByRole('button', { name: 'Play' }).click();
  await page.getByRole('button', { name: '6h', pressed: true }).waitFor();
  await page.getByRole('button', { name: '1h' }).click();
  await page.getByRole('checkbox', { name: 'Play with forecast' }).click();
  // With the forecast included, frames later than the present must get drawn.
  await page.waitForFunction(() => (K as unknown as Core).store.get('lastRenderedTimestamp')! > Date.now());
  expect(await findBarriers(page, '#plugin-radar-plus')).toEqual([]);

  await choose(page, 'satellite');
  await page.getByText('regions: <i>Europe</i>.').waitFor();
  const link = page.getByRole('link', { name: 'Stork' });
  expect([await link.getAttribute('target'), await link.getAttribute('rel')]).toEqual([
    '_blank',
    'noopener noreferrer',
  ]);
  expect(await page.getByText('A message').count()).toBe(1);

  // By keys alone into the archive and to another day; the focus is never lost.
  const focused = page.locator('#plugin-radar-plus :focus');
  await page.getByRole('button', { name: 'More options' }).press('Enter');
  await page.getByRole('button', { name: 'Archive' }).press('Enter');
  await expect.poll(() => focused.getAttribute('role')).toBe('slider');
  const firstDay = await page.evaluate(() => (K as unknown as Core).store.get('archiveTimestamp'));
  // One row up in the month is a week back, hence the difference of 7 days.
  await page.locator('.month [aria-pressed="true"]').press('ArrowUp');
  expect(await findBarriers(page, '#plugin-radar-plus')).toEqual([]);
  await page.keyboard.press('Enter');
  await expect.poll(async () => Math.round((firstDay - (await readPlayer(page)).ts) / dayMs)).toBe(7);
  await expect.poll(() => focused.getAttribute('title')).toBe('Choose a day');

  // The player may have asked again before the click.
  expect([...new Set(app.complaints)]).toEqual([
    expect.stringContaining('Unable to load the list of frames'),
  ]);
  // Handlers may still be waiting for the page or the server when it closes; their errors are
  // ignored here so that they don't fail the test.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await app.close();
});

test('the time of the radar’s picture does not outlive it where the satellite has none', async () => {
  // Satellite tiles are cut off from the start, which does not touch the radar.
  const app = await openApp('/#?radar,50.000,15.000,5', 'phone', (page) =>
    page.route('**/sandbox/satellite/**', (route) => route.abort()),
  );
  const { page } = app;
  await waitForPicture(page);
  await choose(page, 'satellite');
  const readPictureTs = () => page.evaluate(() => (K as unknown as Core).store.get('lastRenderedTimestamp'));
  // Null means that no picture is shown. The radar's time left standing would claim a satellite
  // picture that never came.
  await expect.poll(readPictureTs).toBeNull();
  await app.close();
});
