import {
  appPath,
  countGpuMemory,
  inMb,
  isComplete,
  median,
  openEngine,
  openStillApp,
  report,
  watchFirstWeather,
} from '../harness.mjs';
import { openPlayer, switchLightningOff, waitForPicture } from '../radarPlayer.mjs';

export const countsFrames = true;

const radarPath = appPath.replace('?', '?radar,');

/** The times from frame to frame while the map is drawn again and again; with `plays`, of those with a new time. */
const timeFrames = (page, plays) =>
  page.evaluate(async (plays) => {
    const engineMap = plays ? K.map.map.engineMap : map;
    const { gl } = engineMap.painter.context;
    const times = [];
    for (let last, lastTs; times.length < 40;) {
      engineMap.triggerRepaint();
      await new Promise((done) => engineMap.once('render', done));
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
      const [now, ts] = [
        performance.now(),
        plays ? K.store.get('radsatTimestamp') : times.length + Math.random(),
      ];
      if (last && ts !== lastTs) times.push(now - last);
      [last, lastTs] = [now, ts];
    }
    return times;
  }, plays);

/** Runs in a page: lets it wait until the GPU has drawn all that it was given. */
function offerWaitingForGpu() {
  globalThis.waitForGpu = () => {
    const { gl } = (globalThis.K ? K.map.map.engineMap : map).painter.context;
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    return performance.now();
  };
}

/** From the choice until the first echo is drawn; also tells the pictures that it took. */
async function chooseRadar(page) {
  await page.evaluate(() => K.store.set('overlay', 'gust'));
  await page.waitForFunction(() => !K.plugins['radar-plus'].isOpen && !K.store.get('tileLayerLoaderPresent'));
  await page.waitForTimeout(1000);
  return page.evaluate(async () => {
    performance.clearResourceTimings();
    const start = waitForGpu();
    void K.store.set('overlay', 'radar');
    await new Promise((done) => K.store.once('lastRenderedTimestamp', done));
    const ms = waitForGpu() - start;
    const urls = performance.getEntriesByType('resource').map(({ name }) => name);
    return { ms, urls: urls.filter((url) => /radar2.*\.(png|webp)/.test(url)) };
  });
}

/** The engine shows each of the same pictures as a raster layer. */
const showPictures = (page, urls) =>
  page.evaluate(async (urls) => {
    const toLat = (y) => (Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * 180) / Math.PI;
    const start = waitForGpu();
    const ids = urls.map((url, index) => {
      const [z, x, y] = url.split('/').slice(-4, -1).map(Number);
      const [west, east] = [x, x + 1].map((column) => (column / 2 ** z) * 360 - 180);
      const [north, south] = [y, y + 1].map((row) => toLat(row / 2 ** z));
      const id = `radar${index}`;
      const coordinates = [
        [west, north],
        [east, north],
        [east, south],
        [west, south],
      ];
      map.addLayer({
        id,
        type: 'raster',
        source: { type: 'image', url, coordinates },
        paint: { 'raster-fade-duration': 0 },
      });
      return id;
    });
    do await new Promise((done) => map.once('render', done));
    while (!ids.every((id) => map.isSourceLoaded(id)));
    const ms = waitForGpu() - start;
    for (const id of ids) map.removeLayer(id).removeSource(id);
    return ms;
  }, urls);

async function measureFirstEcho(baseMap) {
  const app = await openStillApp(`(${switchLightningOff})(); (${watchFirstWeather})();`);
  const engine = await openEngine([baseMap]);
  await isComplete(engine.page);
  for (const { page } of [app, engine]) await page.evaluate(offerWaitingForGpu);
  const times = { app: [], engine: [] };
  for (let i = 0; i < 6; i++) {
    const { ms, urls } = await chooseRadar(app.page);
    await waitForPicture(app.page);
    times.app.push(ms);
    times.engine.push(await showPictures(engine.page, urls));
  }
  report('Choosing radar until the first echo', median(times.app.slice(1)), median(times.engine.slice(1)), 2);
  await Promise.all([app.close(), engine.close()]);
}

/**
 * Each loop begins with a pan to a new place and is run through in a few steps. Every second place lies whole tiles
 * from the one before last, so that the views compared need as many tiles.
 */
const playLoops = (page, from, to) =>
  page.evaluate(
    async ([from, to]) => {
      const { engineMap } = K.map.map;
      const drawFrame = () => new Promise((done) => engineMap.once('render', done).triggerRepaint());
      for (let loop = from; loop < to; loop++) {
        engineMap.jumpTo({ center: [9 + (loop % 2) * 12 + (loop >> 1) * 22.5, 47 + (loop % 2) * 6] });
        await new Promise((done) => setTimeout(done, 600));
        while (document.querySelector('.big-loader')) await drawFrame();
        for (let step = 12; step >= 0; step -= 3) {
          K.store.set('radsatTimestamp', K.store.get('radarCalendar').refTimeTs - step * 290_000);
          await drawFrame();
        }
      }
      return getGpuBytes();
    },
    [from, to],
  );

export default async function measureRadar() {
  const app = await openPlayer(radarPath, `(${switchLightningOff})(); (${countGpuMemory})();`);
  const play = () => app.page.getByRole('button', { name: 'Play' }).dispatchEvent('click');
  const baseMap = { tiles: await app.page.evaluate(() => K.map.getMapTiles().graymap), maxzoom: 11 };
  const echoes = await app.page.evaluate(
    () => performance.getEntriesByType('resource').find(({ name }) => name.includes('reflectivity')).name,
  );
  const engine = await openEngine([
    { tiles: echoes.replace(/\d+\/\d+\/\d+(?=\/refl)/, '{z}/{x}/{y}'), maxzoom: 7 },
    baseMap,
  ]);
  await isComplete(engine.page);
  const times = { app: [], engine: [] };
  for (let i = 0; i < 3; i++) {
    await play();
    times.app.push(...(await timeFrames(app.page, true)));
    await play();
    times.engine.push(...(await timeFrames(engine.page, false)));
  }
  report('Frame while the radar plays', median(times.app), median(times.engine), 1.5);
  await engine.close();

  // The base map keeps the tiles of the last seconds: with it the figure would tell how fast the loops have run.
  await app.page.evaluate(async () => {
    const bytes = getGpuBytes();
    K.baseMap.removeBasemap();
    // Its tiles go together, a while later.
    do await new Promise((done) => setTimeout(done, 500));
    while (getGpuBytes() > bytes - 2 ** 22);
  });
  await play();
  const early = await playLoops(app.page, 0, 2);
  report('GPU memory after 20 loops of the radar', await playLoops(app.page, 2, 20), early, 1.05, inMb);
  await app.close();
  await measureFirstEcho(baseMap);
}
