/**
 * Measures the app beside the bare map engine and prints ratios, since machines differ:
 * `npm run bench [-- change pan start particles memory]`. Times are medians; the browser's cache is off.
 */
import { chromium } from 'playwright-core';
import { serveBench } from './bench/serve.mjs';
import { buildApp } from './build.mjs';
import { chromiumFlags, requireChromium } from './chromium.mjs';

const view = { lat: 47, lon: 9, zoom: 5 };
const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
const wanted = process.argv.slice(2);
const isWanted = (name) => !wanted.length || wanted.includes(name);

if (!process.env.KOVRA_BUILT && buildApp() !== 0) process.exit(1);
const { server, url, getSentBytes } = await serveBench();
const launch = (...flags) =>
  chromium.launch({ executablePath: requireChromium(), args: [...chromiumFlags, ...flags] });
let browser = await launch();

const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];
const inMs = (value) => `${value.toFixed(value < 2 ? 2 : value < 20 ? 1 : 0)} ms`;

function report(figure, app, engine, aim, format = inMs) {
  const ratio = app / engine;
  const mark = ratio <= aim ? 'reached' : 'MISSED';
  console.log(
    `${figure}: ${ratio.toFixed(2)} (aim ${aim}, ${mark}); ${format(app)} against ${format(engine)}`,
  );
}

async function openPage(path, prepare) {
  const context = await browser.newContext(phone);
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Network.enable');
  await session.send('Network.setCacheDisabled', { cacheDisabled: true });
  if (prepare) await page.addInitScript(prepare);
  await page.goto(url + path);
  return { page, session, close: () => context.close() };
}

/** Runs before the app: notes when the first weather is complete on the screen. */
function watchFirstWeather() {
  const listen = () => {
    const store = globalThis.K?.store;
    if (!store) return setTimeout(listen, 5);
    const id = store.on('tileLayerLoaderPresent', (isLoading) => {
      if (isLoading) return;
      store.off(id);
      K.map.map.engineMap.once('render', () => (globalThis.completedAt = performance.now()));
    });
  };
  listen();
}

const isComplete = (page) => page.waitForFunction(() => globalThis.completedAt, null, { timeout: 60_000 });
const appPath = `/#?${view.lat.toFixed(3)},${view.lon.toFixed(3)},${view.zoom}`;

async function openApp(prepare = watchFirstWeather) {
  const opened = await openPage(appPath, prepare);
  await isComplete(opened.page);
  return opened;
}

/** The app without what the bare engine has nothing like. */
async function openStillApp(prepare) {
  const opened = await openApp(prepare);
  await opened.page.evaluate(() => K.store.set('particlesAnim', 'off'));
  return opened;
}

/** The addresses of the data tiles that the app shows, hours from now. */
const getDataTiles = (page) =>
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

const openEngine = (layers) => {
  const query = new URLSearchParams([['view', [view.lat, view.lon, view.zoom - 1].join()]]);
  for (const { tiles, maxzoom } of layers) {
    query.append('tiles', tiles.startsWith('http') ? tiles : url + tiles);
    query.append('maxzoom', maxzoom);
  }
  return openPage(`/bench/engine.html?${query}`);
};

/** Switches time or overlay and waits until the last weather tile is drawn. */
const changeApp = (page, key, value) =>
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

const changeEngine = (page, tiles) =>
  page.evaluate(async (tiles) => {
    const start = performance.now();
    map.getSource('pictures0').setTiles([tiles]);
    await new Promise((done) => {
      const look = () => (isComplete() ? done(map.off('render', look)) : map.triggerRepaint());
      map.on('render', look);
    });
    return performance.now() - start;
  }, tiles);

const hourMs = 3_600_000;

/** The hours differ each time, so that neither side finds what was asked for before. */
async function benchChange() {
  const app = await openStillApp();
  const shown = await getDataTiles(app.page);
  const engine = await openEngine([shown]);
  await isComplete(engine.page);
  const start = await app.page.evaluate(() => K.store.get('calendar').start);
  const moveEngine = async (hours) => {
    const path = new Date(start + hours * hourMs).toISOString().replace(/\D/g, '').slice(0, 10);
    const { tiles } = await getDataTiles(app.page);
    return changeEngine(engine.page, tiles.replace(/\/\d{10}(?=\/wm_grid)/, `/${path}`));
  };

  let times = { app: [], engine: [] };
  for (let i = 1; i <= 12; i++) {
    times.app.push(await changeApp(app.page, 'timestamp', start + i * 6 * hourMs));
    times.engine.push(await moveEngine(i * 6 + 3));
  }
  report('Change of time until the last tile is drawn', median(times.app), median(times.engine), 1.2);

  // The first round only lets the servers get ready for each overlay.
  const overlays = ['temp', 'rh', 'clouds', 'pressure', 'gust', 'dewpoint', 'cape', 'rain'];
  for (const round of [1, 2, 3]) {
    times = round === 3 ? times : { app: [], engine: [] };
    await changeApp(app.page, 'timestamp', start + (90 + 6 * round) * hourMs);
    for (const [i, overlay] of overlays.entries()) {
      times.app.push(await changeApp(app.page, 'overlay', overlay));
      times.engine.push(await moveEngine(93 + 6 * round + (i % 2)));
    }
  }
  report('Change of overlay until the last tile is drawn', median(times.app), median(times.engine), 1.2);
  await app.close();
  await engine.close();
}

/** Pans as a finger does and gives the time from frame to frame; waiting for the GPU keeps frames from piling up. */
const pan = (page) =>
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

async function benchPan() {
  await browser.close();
  browser = await launch('--disable-frame-rate-limit', '--disable-gpu-vsync');
  const app = await openStillApp();
  const pictures = await app.page.evaluate(() => K.map.getMapTiles().graymap);
  const engine = await openEngine([await getDataTiles(app.page), { tiles: pictures, maxzoom: 11 }]);
  await engine.page.waitForTimeout(2000);
  const times = { app: [], engine: [] };
  for (const { page } of [app, engine]) await pan(page);
  for (let i = 0; i < 3; i++) {
    times.app.push(...(await pan(app.page)));
    times.engine.push(...(await pan(engine.page)));
  }
  report('Frame while panning', median(times.app), median(times.engine), 1.3);
  await browser.close();
  browser = await launch();
}

async function benchStart() {
  const times = { app: [], engine: [] };
  let shown;
  let bytes;
  // A browser that has just started is busy with its own pages.
  for (let i = 0; i < 3; i++) await (await openApp()).close();
  for (let i = 0; i < 7; i++) {
    const bytesBefore = getSentBytes();
    const app = await openApp();
    bytes = getSentBytes() - bytesBefore;
    times.app.push(await app.page.evaluate(() => completedAt));
    shown ??= await getDataTiles(app.page);
    await app.close();
    const engine = await openEngine([shown]);
    await isComplete(engine.page);
    times.engine.push(await engine.page.evaluate(() => completedAt));
    await engine.close();
  }
  report('Start until the first weather is on the screen', median(times.app), median(times.engine), 2);
  console.log(`Downloaded before the first weather: ${(bytes / 1024).toFixed(0)} KB`);
}

/** Draws one frame of the moving wind, and as many plain points of the same width, each until the GPU is done. */
async function benchParticles() {
  const app = await openApp();
  const times = await app.page.evaluate(async () => {
    const { runOnGpu } = await import('@tessera');
    const { engineMap } = K.map.map;
    const layer = engineMap.getLayer('gl-particles').implementation;
    while (!layer.style) await new Promise(requestAnimationFrame);
    K.store.set('particlesAnim', 'off');
    const { gl } = engineMap.painter.context;
    const count = layer.style.countPerBlock * 16;

    const program = gl.createProgram();
    const size = layer.style.width.toFixed(1);
    for (const [type, source] of [
      [
        gl.VERTEX_SHADER,
        `attribute vec2 at; void main() { gl_Position = vec4(at, 0, 1); gl_PointSize = ${size}; }`,
      ],
      [gl.FRAGMENT_SHADER, 'void main() { gl_FragColor = vec4(0.4); }'],
    ]) {
      const shader = gl.createShader(type);
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(program, shader);
    }
    gl.linkProgram(program);
    const buffer = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    const places = Float32Array.from({ length: 2 * count }, () => Math.random() * 2 - 1);
    gl.bufferData(gl.ARRAY_BUFFER, places, gl.STATIC_DRAW);
    const drawPoints = () => {
      gl.useProgram(program);
      gl.enable(gl.BLEND);
      gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
      gl.enableVertexAttribArray(0);
      gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
      gl.drawArrays(gl.POINTS, 0, count);
    };
    const drawParticles = () => {
      layer.prerender();
      gl.bindFramebuffer(gl.FRAMEBUFFER, null);
      gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
      layer.render();
    };
    const pixel = new Uint8Array(4);
    const measure = (draw) =>
      runOnGpu(engineMap, () => {
        gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
        const start = performance.now();
        draw();
        gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
        return performance.now() - start;
      });
    const times = { particles: [], points: [] };
    for (let i = 0; i < 200; i++) {
      times.particles.push(measure(drawParticles));
      times.points.push(measure(drawPoints));
      if (i % 10 === 0) await new Promise(requestAnimationFrame);
    }
    return times;
  });
  report('One frame of the particles, beside plain points', median(times.particles), median(times.points), 3);
  await app.close();
}

/** Runs before the app: counts the bytes of its textures and buffers. */
function countGpuMemory() {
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

/** All that the page holds, without the machine code that the browser makes of busy functions in time. */
async function readPageBytes(session) {
  const chunks = [];
  const collect = ({ chunk }) => chunks.push(chunk);
  session.on('HeapProfiler.addHeapSnapshotChunk', collect);
  await session.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false });
  session.off('HeapProfiler.addHeapSnapshotChunk', collect);
  const { snapshot, nodes } = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  const code = types[type].indexOf('code');
  let bytes = 0;
  for (let at = 0; at < nodes.length; at += fields.length) {
    if (nodes[at + type] !== code) bytes += nodes[at + size];
  }
  return bytes;
}

async function benchMemory() {
  const app = await openStillApp(`(${countGpuMemory})(); (${watchFirstWeather})();`);
  // Watching the network would keep every answer in the page's memory.
  await app.session.send('Network.disable');
  const now = await app.page.evaluate(() => K.store.get('timestamp'));
  const overlays = ['wind', 'temp', 'rh', 'clouds', 'pressure', 'rain'];
  const change = async (from, to) => {
    for (let i = from; i < to; i++) {
      await changeApp(app.page, 'overlay', overlays[(i + 1) % overlays.length]);
      if (i % 2) await changeApp(app.page, 'timestamp', now + (1 + (i % 20)) * 3 * hourMs);
    }
    await changeApp(app.page, 'overlay', 'gust');
    // Tiles stay some seconds after their last use.
    await app.page.waitForTimeout(14_000);
    return { gpu: await app.page.evaluate(() => getGpuBytes()), page: await readPageBytes(app.session) };
  };
  const early = await change(0, 10);
  const late = await change(10, 100);
  const inMb = (bytes) => `${(bytes / 1024 / 1024).toFixed(1)} MB`;
  report('GPU memory after 100 changes', late.gpu, early.gpu, 1.05, inMb);
  report('Page memory after 100 changes', late.page, early.page, 1.05, inMb);
  await app.close();
}

const benches = {
  change: benchChange,
  pan: benchPan,
  start: benchStart,
  particles: benchParticles,
  memory: benchMemory,
};
let hasFailed = false;
for (const [name, bench] of Object.entries(benches)) {
  if (!isWanted(name)) continue;
  try {
    await bench();
  } catch (error) {
    hasFailed = true;
    console.log(`${name} could not be measured: ${error.message}`);
  }
}
await browser.close();
server.closeAllConnections();
server.close();
process.exit(hasFailed ? 1 : 0);
