/*
 * Measures in a browser how far the wind particles travel and compares that with the wind which
 * the sample world computes for the same places and hour. The page's clock is stopped, positions
 * are read from the GPU before and after a step of 100 ms, and the pairs become movements in
 * pixels at a latitude and longitude. holdClock must run before watchParticles, because it
 * installs the page function that does the reading. Two further tests cover the layer's place and
 * visibility, and the setting for people who want less motion.
 */
import type { Page } from 'playwright';
import { expect, test, vi } from 'vitest';
import type * as core from '../../core/index';
import { weatherAt } from '../../sandbox/world/weatherAt';
import { openApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

interface Walk {
  lat: number;
  lon: number;
  /** Page pixels that the particle went in a tenth of a second. */
  east: number;
  north: number;
}

/**
 * Polls until the layer has a wind texture. The optional chaining makes a missing layer or GPU
 * state count as not ready instead of throwing.
 */
const hasVectors = (page: Page) =>
  page.waitForFunction(`K.map.map.engineMap.getLayer('gl-particles')?.implementation.gpu?.vectors.texture`);

/** Lets the animation run by a clock of the test's own. */
async function holdClock(page: Page): Promise<void> {
  await hasVectors(page);
  // From here on performance.now stands still and only readParticles moves it. Each particle is
  // one pixel of a 256 by 256 texture: index 257 is row 1, column 1. Red and blue are the high and
  // low byte of the first coordinate, green and alpha those of the second, so red 128 and blue 64
  // give (128 * 256 + 64) / 65536, about 0.501. A pixel of four zeros counts as no particle and
  // becomes null.
  await page.evaluate(`import('@tessera').then((tessera) => {
    const { engineMap } = K.map.map;
    const layer = engineMap.getLayer('gl-particles').implementation;
    let now = performance.now();
    performance.now = () => now;
    globalThis.readParticles = (passedMs) => tessera.runOnGpu(engineMap, (gl) => {
      now += passedMs;
      layer.prerender();
      const pixels = new Uint8Array(256 * 256 * 4);
      gl.bindFramebuffer(gl.FRAMEBUFFER, layer.gpu.pool.current.framebuffer);
      gl.readPixels(0, 0, 256, 256, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
      const { columns, countPerBlock } = layer.style;
      const places = Array.from({ length: columns * 256 }, (_, i) => {
        const at = ((i % 256) * 256 + Math.floor(i / 256)) * 4;
        const isAlive = pixels.subarray(at, at + 4).some(Boolean);
        return isAlive ? [0, 1].map((axis) => (pixels[at + axis] * 256 + pixels[at + 2 + axis]) / 65536) : null;
      });
      return { places, countPerBlock, columns };
    });
  })`);
}

/**
 * Needs holdClock first. The places are fractions from 0 to below 1 of the area that the particles
 * fill, and an index means the same particle in each reading.
 */
const readParticles = (page: Page, passedMs: number) =>
  page.evaluate(
    (passed) =>
      (
        globalThis as unknown as {
          readParticles: (passedMs: number) => {
            places: ([number, number] | null)[];
            countPerBlock: number;
            columns: number;
          };
        }
      ).readParticles(passed),
    passedMs,
  );

/** The ways of the particles that neither ended nor began anew. */
async function watchParticles(page: Page): Promise<Walk[]> {
  // A step of 0 ms takes the starting places without letting time pass, so the next reading is
  // exactly 100 ms of page time later.
  const before = await readParticles(page, 0);
  const after = await readParticles(page, 100);
  const view = await page.evaluate(() => {
    const { map } = K.map;
    const { min, max } = map.getMercatorBounds();
    const size = map.getSize();
    // The particles fill 24 pixels more on each side.
    const margin = { x: (24 / size.x) * (max.x - min.x), y: (24 / size.y) * (max.y - min.y) };
    // The fractions refer to the widened area, so bounds and size must grow alike: a map 400
    // pixels wide counts as 448 here. Otherwise both the lengths and the places would be off.
    return {
      min: { x: min.x - margin.x, y: min.y - margin.y },
      max: { x: max.x + margin.x, y: max.y + margin.y },
      size: { x: size.x + 48, y: size.y + 48 },
    };
  });
  return before.places.flatMap((start, i) => {
    const end = after.places[i];
    if (!start || !end) return [];
    const [east, north] = [(end[0] - start[0]) * view.size.x, (end[1] - start[1]) * view.size.y];
    // At full speed 30 m/s make 10 pixels in this time, so a jump of more than 20 is taken for a
    // particle that began anew elsewhere.
    if (Math.hypot(east, north) > 20) return [];
    const x = view.min.x + start[0] * (view.max.x - view.min.x);
    // Mercator y grows to the south but the second fraction grows to the north, so fraction 0 lies
    // on the southern edge.
    const y = view.max.y - start[1] * (view.max.y - view.min.y);
    const lat = (Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * 180) / Math.PI;
    // The longitude is wrapped for views across the date line: x = 1.25 gives 450, then 810 % 360
    // = 90, and so -90.
    return [{ lat, lon: ((x * 360 + 360) % 360) - 180, east, north }];
  });
}

/** Of a lighter wind, the 256 steps of a tile tell no exact direction. */
const leastWindSpeed = 4;

/** Of the places the one with the strongest steady wind in a phone's view around it: any may have a calm or a storm. */
function findSteadyWind(zoom: number, places: core.LatLon[]): core.LatLon {
  const degreesPerPixel = 360 / (256 * 2 ** zoom);
  const measure = ({ lat, lon }: core.LatLon) => {
    // In Mercator a pixel spans fewer degrees of latitude away from the equator, hence the cosine.
    // At zoom 5 and latitude 50 a pixel is about 0.044 degrees of longitude, so the points lie
    // about 11.3 degrees up and down and 8.3 to each side.
    const [up, right] = [400 * degreesPerPixel * Math.cos((lat * Math.PI) / 180), 190 * degreesPerPixel];
    const speeds = [-1, 0, 1].flatMap((y) =>
      [-1, 0, 1].map((x) => {
        const place = { lat: lat + y * up, lon: ((lon + x * right + 540) % 360) - 180 };
        return weatherAt({ ...place, ts: Date.now() }).windSpeed;
      }),
    );
    // A place scores the weakest of its nine speeds, or 0 once one of them reaches 20. Speeds from
    // 6 to 15 score 6, those from 6 to 21 score 0. If no place scores, the sort keeps the order
    // and the first one is taken.
    return Math.max(...speeds) < 20 ? Math.min(...speeds) : 0;
  };
  return places.toSorted((a, b) => measure(b) - measure(a))[0]!;
}

const aroundTheWorld = Array.from({ length: 12 }, (_, index) => 30 * index - 170);

/**
 * Sorts the given array in place and takes the upper of the two middle values when the count is
 * even.
 */
const getMedian = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;

test('particles go where the wind of the sample world blows, at any zoom and latitude', async () => {
  const app = await openApp('/#?wind,50.000,10.000,5', 'phone', undefined, { particles: true });
  const { page } = app;
  await waitUntilDrawn(app);
  await holdClock(page);
  for (const [zoom, zoomSpeed, places] of [
    [5, 0.8, aroundTheWorld.map((lon) => ({ lat: 50, lon }))],
    // Across the date line.
    [4, 0.7, [-62, -56, -50, -44, 40, 46, 52].map((lat) => ({ lat, lon: 178 }))],
    [7, 1, [-16, 16].flatMap((lat) => aroundTheWorld.map((lon) => ({ lat, lon })))],
  ] as const) {
    const { lat, lon } = findSteadyWind(zoom, places);
    await page.evaluate(([lat, lon, zoom]) => K.map.centerMap({ lat, lon, zoom }), [lat, lon, zoom] as const);
    // The sample wind must be computed for the hour and the model run that the map shows. Of each
    // text only the first ten digits count, read as year, month, day and hour in UTC.
    const { ts, refTs } = await page.evaluate(async () => {
      const { ecmwf } = K.products;
      const calendar = await ecmwf.getCalendar();
      const toTime = (text: string) => Date.parse(text.replace(/(....)(..)(..)(..).*/, '$1-$2-$3T$4:00:00Z'));
      return {
        ts: toTime(calendar!.ts2path(K.store.get('timestamp'))),
        refTs: toTime((await ecmwf.getRefTime())!),
      };
    });
    const model = { directory: 'forecast/ecmwf-hres', refTs };
    // Particles wait where the wind is not known yet, and go by a coarse one until that of the view has come.
    await vi.waitFor(
      async () => {
        const walks = await watchParticles(page);
        const moving = walks.filter(({ east, north }) => east || north);
        // Enough particles have to move, or the medians below would rest on a few stray ones. Any
        // failed expectation makes waitFor measure anew until its timeout.
        expect(moving.length).toBeGreaterThan(0.95 * walks.length);
        expect(moving.length).toBeGreaterThan(150);

        // Turns are degrees between movement and wind, paces the ratio of the real to the expected
        // length. At 30 m/s and a zoomSpeed of 0.8 a particle should go 8 pixels.
        const turns: number[] = [];
        const paces: number[] = [];
        for (const { lat, lon, east, north } of walks) {
          const { windEast, windNorth, windSpeed } = weatherAt({ lat, lon, ts, model });
          if (windSpeed < leastWindSpeed) continue;
          // The angle comes from the cross and the dot product: a wind of (10, 0) and a movement
          // of (3, 3) give atan2(30, 30), which is 45 degrees.
          const turn = Math.atan2(windEast * north - windNorth * east, windEast * east + windNorth * north);
          turns.push(Math.abs((turn * 180) / Math.PI));
          // 30 m/s go 100 pixels a second, and weaker winds more than their share.
          paces.push(Math.hypot(east, north) / (10 * zoomSpeed * (windSpeed / 30) ** 0.7));
        }
        expect(getMedian(turns)).toBeLessThan(1.5);
        expect(Math.abs(getMedian(paces) - 1)).toBeLessThan(0.03);
      },
      { timeout: 45_000, interval: 200 },
    );
  }
  await app.close();
});

test('particles lie over the detailed map of high zooms and can be switched off', async () => {
  const app = await openApp('/#?wind,50.000,10.000,5', 'phone', undefined, { particles: true });
  const { page } = app;
  await waitUntilDrawn(app);
  await hasVectors(page);
  const states = await page.evaluate(async () => {
    const { map, layerOrder } = K.map;
    const { engineMap } = map;
    const look = () => ({
      bucket: map._layerOrdering._buckets.find(({ layerIDs }) => layerIDs.includes('gl-particles'))?.bucketID,
      isVisible: engineMap.getLayoutProperty('gl-particles', 'visibility') !== 'none',
    });
    const states = [look()];
    // 10.6 and 10.4 lie on either side of the zoom at which the layer changes its bucket. Nothing
    // is awaited between a change and the look at it, so both bucket and visibility must follow at
    // once.
    engineMap.setZoom(10.6);
    K.store.set('particlesAnim', 'off');
    states.push(look());
    engineMap.setZoom(10.4);
    K.store.set('particlesAnim', 'intensive');
    states.push(look());
    await K.store.set('overlay', 'radar');
    return { states, low: layerOrder.PARTICLES, high: layerOrder.PARTICLES_HIGH_ZOOM };
  });
  const [low, high] = [states.low, states.high];
  expect(states.states).toEqual([
    { bucket: low, isVisible: true },
    { bucket: high, isVisible: false },
    { bucket: low, isVisible: true },
  ]);
  // The layer may go only some time after the overlay has been set, so its absence is polled.
  await page.waitForFunction(() => !K.map.map.engineMap.getLayer('gl-particles'));
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('the wind stands still for who asks the system for less motion, until they switch it on', async () => {
  const app = await openApp('/', 'phone', (page) => page.emulateMedia({ reducedMotion: 'reduce' }), {
    particles: true,
  });
  const readSetting = () => app.page.evaluate(() => K.store.get('particlesAnim'));
  await waitUntilDrawn(app);
  expect(await readSetting()).toBe('off');
  await app.page.evaluate(() => K.store.set('particlesAnim', 'on'));
  // The page still asks for reduced motion after the reload, so only the stored choice can keep
  // the particles on.
  await app.page.reload();
  await waitUntilDrawn(app);
  expect(await readSetting()).toBe('on');
  await app.close();
});
