import { chromium } from 'playwright-core';
import { benchFlags, fullBrowsers, requireChromium } from '../chromium.mjs';
import { returningUser, storeSettings } from '../storedSettings.mjs';
import { serveBench } from './serve.mjs';

const view = { lat: 47, lon: 9, zoom: 5 };
export const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
/** For the page `/desktop.html`. */
export const desktop = { viewport: { width: 1440, height: 900 } };

export const { server, url, getSentBytes } = await serveBench();

let browser;

/** No subject takes half of this; one that waits for what never comes must not hold up the others. */
const longestMs = 15 * 60_000;

/** Runs one subject in a browser of its own. Where frames are counted, they must not wait for the screen. */
export async function runSubject({ default: measure, countsFrames }) {
  const flags = countsFrames ? ['--disable-frame-rate-limit', '--disable-gpu-vsync'] : [];
  browser = await chromium.launch({
    executablePath: requireChromium(fullBrowsers),
    args: [...benchFlags, ...flags],
  });
  const timer = setTimeout(() => browser.close(), longestMs);
  try {
    await measure();
  } finally {
    clearTimeout(timer);
    await browser.close();
  }
}

export const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];
export const inMs = (value) => `${value.toFixed(value < 2 ? 2 : value < 20 ? 1 : 0)} ms`;

export function report(figure, app, engine, aim, format = inMs) {
  const ratio = app / engine;
  const mark = ratio <= aim ? 'reached' : 'MISSED';
  console.log(
    `${figure}: ${ratio.toFixed(2)} (aim ${aim}, ${mark}); ${format(app)} against ${format(engine)}`,
  );
}

export const inMb = (bytes) => `${(bytes / 1024 / 1024).toFixed(1)} MB`;

/** A phone that keeps what pages leave on it, for several starts. */
export async function openContext(state) {
  const context = await browser.newContext({
    ...phone,
    permissions: ['geolocation'],
    geolocation: { latitude: view.lat, longitude: view.lon },
  });
  await storeSettings(context, returningUser(state));
  return context;
}

/** `prepare` runs in the page before its own scripts. */
export async function openPage(path, prepare, device = phone, { greeting = false } = {}) {
  const context = await browser.newContext(device);
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Network.enable');
  await session.send('Network.setCacheDisabled', { cacheDisabled: true });
  await storeSettings(page, returningUser({ greeting }));
  if (prepare) await page.addInitScript(prepare);
  await page.goto(url + path);
  return { page, session, close: () => context.close() };
}

/** Runs before the app: notes when the first weather is complete on the screen. */
export function watchFirstWeather() {
  const listen = () => {
    const { map, renderers, store } = globalThis.K ?? {};
    if (!store) return setTimeout(listen, 5);
    const awaitFrame = () =>
      map.map.engineMap.once('render', () => (globalThis.completedAt = performance.now())).triggerRepaint();
    // The starting app may keep this timer waiting until the weather is there.
    if (renderers.tileLayer.isOpen && !store.get('tileLayerLoaderPresent')) return awaitFrame();
    const id = store.on('tileLayerLoaderPresent', (isLoading) => {
      if (isLoading) return;
      store.off(id);
      awaitFrame();
    });
  };
  listen();
}

export const isComplete = (page) =>
  page.waitForFunction(() => globalThis.completedAt, null, { timeout: 60_000 });
export const appPath = `/#?${view.lat.toFixed(3)},${view.lon.toFixed(3)},${view.zoom}`;

export async function openApp(prepare = watchFirstWeather, state) {
  const opened = await openPage(appPath, prepare, phone, state);
  await isComplete(opened.page);
  return opened;
}

/** The app without what the bare engine has nothing like. */
export async function openStillApp(prepare) {
  const opened = await openApp(prepare);
  await opened.page.evaluate(() => K.store.set('particlesAnim', 'off'));
  return opened;
}

/** The addresses of the data tiles that the app shows, hours from now. */
export const getDataTiles = (page) =>
  page.evaluate(async () => {
    const { layers, renderUtils, map, store } = K;
    const params = Object.fromEntries(
      ['acRange', 'levelsRange', 'isolinesType', 'isolinesOn', 'level', 'overlay', 'product'].map((key) => [
        key,
        store.get(key),
      ]),
    );
    const [ident] = K.overlays[params.overlay].layers.filter((layer) => layers[layer].c);
    const full = await renderUtils.createFullRenderingParams(ident, params, store.get('timestamp'));
    const maxzoom = renderUtils.getDataZoom(full, Math.round(map.map.getZoom()));
    return { tiles: full.fullPath.replace('<z>/<x>/<y>', '{z}/{x}/{y}'), maxzoom };
  });

export const openEngine = (layers, device) => {
  const query = new URLSearchParams([['view', [view.lat, view.lon, view.zoom - 1].join()]]);
  for (const { tiles, maxzoom } of layers) {
    query.append('tiles', tiles.startsWith('http') ? tiles : url + tiles);
    query.append('maxzoom', maxzoom);
  }
  return openPage(`/bench/engine.html?${query}`, undefined, device);
};

/** Switches time or overlay and waits until the last weather tile is drawn. */
export const changeApp = (page, key, value) =>
  page.evaluate(
    async ([key, value]) => {
      const { map, store } = K;
      const start = performance.now();
      void store.set(key, value);
      await new Promise((done) => {
        const id = store.on('tileLayerLoaderPresent', (isLoading) => {
          if (isLoading) return;
          store.off(id);
          done();
        });
      });
      await new Promise((done) => map.map.engineMap.once('render', done));
      return performance.now() - start;
    },
    [key, value],
  );

export const hourMs = 3_600_000;

/** Pans as a finger does and gives the time from frame to frame; waiting for the GPU keeps frames from piling up. */
export const pan = (page) =>
  page.evaluate(async () => {
    const engineMap = globalThis.K ? K.map.map.engineMap : map;
    const { gl } = engineMap.painter.context;
    const pixel = new Uint8Array(4);
    const start = engineMap.getCenter();
    const times = [];
    let last;
    const onRender = () => {
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      const now = performance.now();
      if (last) times.push(now - last);
      last = now;
    };
    for (const [x, y] of [
      [3, 0],
      [3, 1.5],
      [0, 1.5],
      [0, 0],
    ]) {
      last = undefined;
      engineMap.on('render', onRender);
      engineMap.easeTo({ center: [start.lng + x, start.lat + y], duration: 1500, easing: (t) => t });
      await new Promise((done) => engineMap.once('moveend', done));
      engineMap.off('render', onRender);
    }
    return times;
  });

/** Runs before the app: counts the bytes of its textures and buffers. */
export function countGpuMemory() {
  const sizes = new Map();
  const bound = {};
  globalThis.getGpuBytes = () => [...sizes.values()].reduce((sum, bytes) => sum + bytes, 0);
  for (const { prototype } of [WebGLRenderingContext, WebGL2RenderingContext]) {
    const wrap = (name, note) => {
      const original = prototype[name];
      prototype[name] = function (...args) {
        note.call(this, ...args);
        return original.apply(this, args);
      };
    };
    wrap('bindTexture', (target, texture) => (bound.texture = texture));
    wrap('bindBuffer', (target, buffer) => (bound[target] = buffer));
    wrap('texImage2D', (...args) => {
      const source = args.at(-1);
      const [width, height] = args.length > 6 ? [args[3], args[4]] : [source.width, source.height];
      if (bound.texture) sizes.set(bound.texture, width * height * 4);
    });
    wrap('bufferData', (target, data) => {
      if (bound[target]) sizes.set(bound[target], data?.byteLength ?? data);
    });
    for (const name of ['deleteTexture', 'deleteBuffer']) wrap(name, (object) => sizes.delete(object));
  }
}

/**
 * All that the page holds, without the machine code that the browser makes of busy functions in time, and without what
 * it notes down of each request for whoever drives it.
 */
export async function readPageBytes(session) {
  const chunks = [];
  const collect = ({ chunk }) => chunks.push(chunk);
  session.on('HeapProfiler.addHeapSnapshotChunk', collect);
  await session.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false });
  session.off('HeapProfiler.addHeapSnapshotChunk', collect);
  const { snapshot, nodes, strings } = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, name, size] = ['type', 'name', 'self_size'].map((field) => fields.indexOf(field));
  const code = types[type].indexOf('code');
  const requestNote = strings.indexOf('blink::NetworkResourcesData::ResourceData');
  let bytes = 0;
  for (let at = 0; at < nodes.length; at += fields.length) {
    if (nodes[at + type] !== code && nodes[at + name] !== requestNote) bytes += nodes[at + size];
  }
  return bytes;
}
