/*
 * Watches the weather picture itself while tiles come late, fail or vanish, and after the graphics
 * context is lost. Each test opens its own app through openMap, which installs a frame reader
 * before the page loads and strips particles and base map, so that the pixels read show weather or
 * bare ground. The tests then set faults for certain tiles, change time, overlay or zoom, and
 * compare the colours of six points from south to north. Faults must be in place before the change
 * that requests the tiles.
 */
import type { Page } from 'playwright';
import { afterEach, expect, test } from 'vitest';
import type * as core from '../../core/index';
import type { TileCache } from '../../tessera/tiles/TileCache';
import { openApp, type OpenedApp, waitUntilDrawn } from '../support/openApp';
import { setFaults } from '../support/setFaults';

declare const K: typeof core;
declare global {
  /** Those of the picture on the map. */
  var weatherTiles: TileCache;
}

interface WeatherLayer {
  implementation: {
    switchableCache: { currentCache: { cache: TileCache; params: { path: string; fullPath: string } } };
  };
}

/**
 * The colour where no weather is drawn. It has no alpha, so pixels are cut to three channels
 * before they are compared with it.
 */
const groundGrey = [145, 145, 145];

let app: OpenedApp;

afterEach(async () => {
  await app.close();
});

const isComplete = (page: Page) =>
  page.waitForFunction(
    () => 'store' in K && K.renderers.tileLayer.isOpen && !K.store.get('tileLayerLoaderPresent'),
  );

async function openMap(zoom = 5): Promise<Page> {
  app = await openApp(`/#?50.000,10.000,${zoom}`, 'phone', (page) =>
    page.addInitScript(() => {
      // Style changes can be over before a test looks, so the observer leaves a lasting mark on
      // the body. It has to watch the document, since an init script runs before the page's own
      // content exists.
      new MutationObserver((changes) => {
        if (changes.some(({ oldValue }) => oldValue?.includes('- 1px')))
          document.body.dataset.hasChangedSize = 'true';
      }).observe(document, { subtree: true, attributeFilter: ['style'], attributeOldValue: true });

      /** The colours in the middle of each sixth of the map, right after a frame was drawn. */
      Object.assign(globalThis, {
        readFrame: () =>
          new Promise((done) => {
            const { engineMap } = K.map.map;
            // Pixels must be read within the render event: WebGL may clear the drawing buffer once
            // the frame has been presented. The repaint requested below makes sure that a map at
            // rest draws a frame too.
            void engineMap.once('render', () => {
              const { gl } = engineMap.painter.context;
              const { drawingBufferWidth: width, drawingBufferHeight: height } = gl;
              // Odd twelfths are the middles of six equal bands: at a height of 1200 they are 100,
              // 300 and so on up to 1100. WebGL counts rows from the bottom, so the first colour
              // is the southernmost.
              const colors = [1, 3, 5, 7, 9, 11].map((twelfth) => {
                const pixel = new Uint8Array(4);
                gl.readPixels(width / 2, (height * twelfth) / 12, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
                return [...pixel];
              });
              done(colors);
            });
            engineMap.triggerRepaint();
          }),
      });
    }),
  );
  await waitUntilDrawn(app);
  await isComplete(app.page);
  // Only the weather: particles, labels and the lines of the base map would get in the way.
  await app.page.evaluate(() => {
    K.store.set('particlesAnim', 'off');
    K.baseMap.removeBasemap();
  });
  return app.page;
}

const readFrame = (page: Page) =>
  page.evaluate(() => (globalThis as unknown as { readFrame: () => Promise<number[][]> }).readFrame());

/** A time that no other test uses, and the folder of its data. */
const getTime = (page: Page, hours: number) =>
  page.evaluate(async (hours) => {
    // Hours count from the start of the calendar, not from now.
    const { start } = K.store.get('calendar')!;
    const timestamp = start + hours * 3_600_000;
    const path = K.store.get('calendar')!.ts2path(timestamp);
    return { timestamp, path };
  }, hours);

/** The folder of the data that the map shows, and the address of their tiles. */
const readShown = (page: Page) =>
  page.evaluate(() => {
    const { implementation } = K.map.map.engineMap.getLayer('tileLayer') as unknown as WeatherLayer;
    const { path, fullPath } = implementation.switchableCache.currentCache.params;
    return { path, address: new URL(fullPath, location.href).href };
  });

test('the last picture stays until the next one is complete', async () => {
  const page = await openMap();
  // Some seconds after its start the canvas changes its size once, which moves the picture by a pixel.
  await page.waitForFunction(() => {
    const { engineMap } = K.map.map;
    const isWhole = engineMap.getCanvas().clientHeight === engineMap.getContainer().clientHeight;
    return document.body.dataset.hasChangedSize && isWhole;
  });
  const before = await readFrame(page);
  const { timestamp, path } = await getTime(page, 75);
  // The server has both tiles ready: the map would not wait for one that it draws long after the other.
  const shown = await readShown(page);
  for (const tile of ['3/4/2', '3/4/3']) {
    const address = shown.address.replace(`/${shown.path}/`, `/${path}/`);
    // Converting the address to a URL has percent-encoded the angle brackets around the
    // placeholders, hence %3C and %3E in the pattern. Zoom, column and row take their place.
    const { ok } = await fetch(address.replace(/%3Cz.*y%3E/, tile));
    expect(ok).toBe(true);
  }
  // The delays differ by 500 ms, so a map that drew the tiles one by one would show a mixed
  // picture in between.
  await setFaults(page, [
    { fault: 'slow', role: 'weather-images', path: `/${path}/wm_grid_257/3/4/3/`, delayMs: 1300 },
    { fault: 'slow', role: 'weather-images', path: `/${path}/`, delayMs: 800 },
  ]);

  // Everything runs in one call, because trips between test and page could miss a short-lived
  // frame.
  const frames = await page.evaluate(async (timestamp) => {
    const { readFrame } = globalThis as unknown as { readFrame: () => Promise<number[][]> };
    const frames: string[] = [];
    K.store.set('timestamp', timestamp);
    let hasLoaded = false;
    const id = K.store.on('tileLayerLoaderPresent', (isLoading) => (hasLoaded ||= !isLoading));
    // The count stays at 3 until the loader has gone. The frame during which that happens lowers
    // it to 2, and two more are read, so that a late change is still seen.
    for (let left = 3; left; left -= hasLoaded ? 1 : 0) frames.push(JSON.stringify(await readFrame()));
    K.store.off(id);
    return [...new Set(frames)];
  }, timestamp);
  // Repeated frames were dropped in order of appearance, so exactly the old picture and the new
  // one may remain; a third would be a half-finished one.
  expect(frames).toHaveLength(2);
  expect(JSON.parse(frames[0]!)).toEqual(before);
});

test.each([
  ['missing', { fault: 404 }],
  ['cut off', { fault: 'cut off' }],
  ['no picture', { fault: 'nonsense' }],
  ['late', { fault: 'slow', delayMs: 600_000 }],
] as const)('a tile that is %s leaves its neighbours as they are', async (_, fault) => {
  const page = await openMap();
  const { timestamp, path } = await getTime(page, 81);
  // Data tiles at zoom 3: the view covers rows 2 and 3.
  await setFaults(page, [{ ...fault, role: 'weather-images', path: `/${path}/wm_grid_257/3/4/3/wind` }]);
  await page.evaluate((timestamp) => void K.store.set('timestamp', timestamp), timestamp);
  /** From the south, where the tile lies, to the north. */
  const findHoles = async () =>
    (await readFrame(page)).map((color) => color.slice(0, 3).join() === groundGrey.join());
  // The southernmost point must be bare and the two northernmost covered. Those between may be
  // either.
  await expect
    .poll(findHoles)
    .toEqual([true, expect.anything(), expect.anything(), expect.anything(), false, false]);

  await page.evaluate(() => K.store.set('overlay', 'temp'));
  const readSouth = async () => (await readFrame(page))[0]!.slice(0, 3);
  await expect.poll(readSouth).not.toEqual(groundGrey);
});

test('while one steps through the hours and a tile fails, no part of the map stays at another hour', async () => {
  const page = await openMap();
  // Without a time folder in the path, this tile fails at every hour that is stepped through.
  await setFaults(page, [{ fault: 503, role: 'weather-images', path: '/wm_grid_257/3/4/3/wind' }]);
  const { timestamp } = await getTime(page, 20);
  for (let step = 0; step < 6; step++) {
    await page.evaluate((time) => void K.store.set('timestamp', time), timestamp + step * 9 * 3_600_000);
    await page.waitForTimeout(1200);
  }
  // From then on nothing may stand in for what is asked for.
  const { path } = await getTime(page, 20 + 5 * 9);
  await expect.poll(async () => (await readShown(page)).path).toBe(path);
  let colors = await readFrame(page);
  // Each poll replaces the stored colours, so once two readings a second apart agree, they hold
  // the picture at rest that is judged below.
  const isAtRest = async () => {
    const former = colors;
    colors = await readFrame(page);
    return colors.join() === former.join();
  };
  await expect.poll(isAtRest, { interval: 1000 }).toBe(true);
  await setFaults(page, []);
  await isComplete(page);
  const healthy = await readFrame(page);
  const isOfHour = (color: number[], index: number) =>
    [healthy[index]!.join(), [...groundGrey, 255].join()].includes(color.join());
  expect(colors.filter((color, index) => !isOfHour(color, index))).toEqual([]);
  // Shows that the fault left its mark; with an intact picture the check above would pass without
  // testing anything.
  expect(colors).not.toEqual(healthy);
});

test('where a wider view still loads its weather, a coarse picture stands in', async () => {
  const page = await openMap(6);
  await page.evaluate(() => {
    const { implementation } = K.map.map.engineMap.getLayer('tileLayer') as unknown as WeatherLayer;
    globalThis.weatherTiles = implementation.switchableCache.currentCache.cache;
  });
  const southOfView = { x: 4, y: 3, z: 3 };
  const waitForSurroundings = () =>
    page.waitForFunction(
      (tile) => weatherTiles.hasTile(tile) && !weatherTiles.pendingTilesCount,
      southOfView,
    );
  await waitForSurroundings();
  // Each load is followed by another look at them, which would hide what the move does.
  await page.waitForTimeout(1500);
  // A short move needs nothing new, but what lies out of view is dropped, else after some seconds.
  const isKept = await page.evaluate((tile) => {
    // With no waiting time, the tile out of view is dropped during the move itself. Its absence
    // must be read in the same call, before a new load can bring it back.
    weatherTiles.deleteWaitTimeSeconds = 0;
    K.map.map.panBy([20, 20], { animate: false });
    weatherTiles.deleteWaitTimeSeconds = 5;
    return weatherTiles.hasTile(tile);
  }, southOfView);
  expect(isKept).toBe(false);
  await waitForSurroundings();
  await setFaults(page, [{ fault: 'slow', role: 'weather-images', path: '/wm_grid_257/', delayMs: 10_000 }]);
  // New tiles now take ten seconds, so the frame read right after zooming out must be filled from
  // what is already there.
  await page.evaluate(() => K.map.map.setZoom(5, { animate: false }));
  for (const color of await readFrame(page)) expect(color.slice(0, 3)).not.toEqual(groundGrey);
});

test('the app starts afresh after the GPU was lost', async () => {
  const page = await openMap();
  await page.evaluate(() => K.store.set('particlesAnim', 'on'));
  await page.waitForFunction(() => K.map.map.engineMap.getLayer('gl-particles'));
  // Listening starts before the context is lost, so the reload cannot slip by unnoticed; it is
  // awaited only further down.
  const hasReloaded = page.waitForEvent('load');
  await page.evaluate(async () => {
    const lose = K.map.map.engineMap.painter.context.gl.getExtension('WEBGL_lose_context')!;
    const next = (event: 'glContextLost' | 'redrawFinished') =>
      new Promise<unknown>((done) => K.broadcast.once(event, () => done(event)));
    lose.loseContext();
    await next('glContextLost');
    // The user goes on meanwhile.
    void K.store.set('overlay', 'rh');
    await next('redrawFinished');
    K.store.set('particlesAnim', 'off');
    // Restoring waits for the next frame, which lets this callback finish before the page reloads.
    requestAnimationFrame(() => lose.restoreContext());
  });
  await hasReloaded;
  // Only lines that begin with an error's name, such as "TypeError: ", count; other messages are
  // let through.
  expect(app.complaints.filter((line) => /^\w*Error: /.test(line))).toEqual([]);
  await waitUntilDrawn(app);
  await isComplete(page);
  for (const color of await readFrame(page)) expect(color.slice(0, 3)).not.toEqual(groundGrey);
});
