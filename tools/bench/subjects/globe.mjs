import {
  countGpuMemory,
  getDataTiles,
  hourMs,
  inMb,
  median,
  openStillApp,
  pan,
  readPageBytes,
  report,
  watchFirstWeather,
} from '../harness.mjs';

export const countsFrames = true;

/** Changes a setting and waits until the globe has the new overlay; gives the time from its first request. */
const change = (page, key, value) =>
  page.evaluate(
    ([key, value]) =>
      new Promise((done) => {
        let start;
        const id = K.store.on('tileLayerLoaderPresent', (isLoading) => {
          if (isLoading) return void (start = performance.now());
          K.store.off(id);
          done(performance.now() - start);
        });
        void K.store.set(key, value);
      }),
    [key, value],
  );

/** Ends when the globe has had nothing to draw for a second. */
export const rest = (page) =>
  page.evaluate(async () => {
    const { gl } = K.plugins.globe.plugin.globeMain.renderer;
    let lastFrame = performance.now();
    gl.clear = (mask) => {
      lastFrame = performance.now();
      WebGLRenderingContext.prototype.clear.call(gl, mask);
    };
    while (performance.now() - lastFrame < 1000) await new Promise((done) => setTimeout(done, 100));
    delete gl.clear;
  });

/** Turns the globe in every frame and gives their times; waiting for the GPU keeps frames from piling up. */
export const turn = (page, frames, controls = {}) =>
  page.evaluate(
    async ([frames, controls]) => {
      const { renderer, control } = K.plugins.globe.plugin.globeMain;
      const { gl } = renderer;
      const pose = { rotation: control.rotation, tilt: control.tilt, scale: control.scale };
      const times = [];
      K.store.set('promoControls', { ...controls, globeRotationSpeed: 0.002 });
      for (let last = performance.now(); times.length < frames; last = performance.now()) {
        await new Promise(requestAnimationFrame);
        gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
        times.push(performance.now() - last);
      }
      K.store.set('promoControls', null);
      control.jumpTo(pose);
      return times;
    },
    [frames, controls],
  );

const loadAsImages = (page, template) =>
  page.evaluate(async (template) => {
    const start = performance.now();
    const load = (index) => {
      const src = K.tileHelpers.applyUrlTemplate(template, { z: 2, x: index % 4, y: index >> 2 });
      return Object.assign(new Image(), { src: `${src}?at=${start}` }).decode();
    };
    await Promise.all(Array.from({ length: 16 }, (_, index) => load(index)));
    return performance.now() - start;
  }, template);

async function measureOverlays(page) {
  const times = { globe: [], images: [] };
  for (const [round, overlay] of [
    'temp',
    'rh',
    'wind',
    'temp',
    'rh',
    'wind',
    'temp',
    'rh',
    'wind',
  ].entries()) {
    const time = await change(page, 'overlay', overlay);
    await rest(page);
    // The first time, the server has yet to draw the tiles.
    if (round < 3) continue;
    times.globe.push(time);
    times.images.push(await loadAsImages(page, (await getDataTiles(page)).tiles));
  }
  report('Globe: a new overlay until it is ready', median(times.globe), median(times.images), 1.5);
}

export async function measureMemory({ page, session }, what) {
  // What a step holds does not depend on the screen, and a small one is drawn sooner.
  await page.setViewportSize({ width: 240, height: 240 });
  const now = await page.evaluate(() => K.store.get('timestamp'));
  const play = async (steps) => {
    for (let step = 1; step <= steps; step++) await change(page, 'timestamp', now + 3 * (step % 5) * hourMs);
    await rest(page);
    return { gpu: await page.evaluate(() => getGpuBytes()), page: await readPageBytes(session) };
  };
  const [early, late] = [await play(10), await play(90)];
  report(`Globe: GPU memory after 100 time steps${what}`, late.gpu, early.gpu, 1.05, inMb);
  report(`Globe: page memory after 100 time steps${what}`, late.page, early.page, 1.05, inMb);
}

export default async function measureGlobe() {
  const app = await openStillApp(`(${countGpuMemory})(); (${watchFirstWeather})();`);
  const { page } = app;
  const flat = await pan(page);
  await page.evaluate(() => K.plugins.globe.open());
  await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
  await measureOverlays(page);
  report(
    'Globe: frame while turning, against the flat map',
    median(await turn(page, 200)),
    median(flat),
    1.5,
  );
  // Watching the network would keep every answer in the page's memory.
  await app.session.send('Network.disable');
  await measureMemory(app, '');
  await app.close();
}
