import { appPath, getDataTiles, getSentBytes, median, openContext, report, url } from './harness.mjs';
import { openSlowLine } from './slowLine.mjs';

const line = { bytesPerSecond: 50_000, roundTripMs: 400 };
const processorSlowdown = 6;
const longestMs = 120_000;
const runCount = 3;
/** For the first and the second start. */
const aims = [1.5, 1.2];

/** Runs in the page before its own scripts: notes when colours, the whole picture and the greeting show. */
function watchStart() {
  const seen = (globalThis.seenAt = {});
  const note = (name) => {
    if (seen[name]) return;
    seen[name] = performance.now();
    console.log(name);
  };
  /** The ground is grey, the sea and the lands have hardly a colour. */
  const hasColours = ({ gl }) => {
    const { drawingBufferWidth: width, drawingBufferHeight: height } = gl;
    const row = new Uint8Array(4 * width);
    gl.readPixels(0, height >> 1, width, 1, gl.RGBA, gl.UNSIGNED_BYTE, row);
    let count = 0;
    for (let i = 0; i < row.length; i += 4) {
      const [red, green, blue] = row.subarray(i, i + 3);
      if (Math.max(red, green, blue) - Math.min(red, green, blue) > 40) count++;
    }
    return count > width / 10;
  };
  const look = () => {
    const engineMap = globalThis.K ? K.map?.map?.engineMap : globalThis.map;
    if (!engineMap?.painter) return setTimeout(look, 5);
    const isWhole = () =>
      globalThis.K
        ? K.renderers.tileLayer.isOpen && !K.store.get('tileLayerLoaderPresent')
        : globalThis.isComplete();
    engineMap.on('render', () => {
      if (!seen.colours && hasColours(engineMap.painter.context)) note('colours');
      if (seen.colours && isWhole()) note('whole');
    });
    globalThis.K?.store.on('tileLayerLoaderPresent', () => engineMap.triggerRepaint());
  };
  look();
  const findGreeting = () =>
    document.querySelector('#plugin-startup-weather .now') ? note('greeting') : setTimeout(findGreeting, 20);
  findGreeting();
}

async function start(context, address, names) {
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: processorSlowdown });
  await page.addInitScript(watchStart);
  const begunAt = Date.now();
  // Any other way of waiting runs a large script in the page while it starts.
  const noted = new Set();
  const isNoted = (message) => noted.add(message.text()) && names.every((name) => noted.has(name));
  const seen = page.waitForEvent('console', { predicate: isNoted, timeout: longestMs });
  await Promise.all([seen, page.goto(address, { waitUntil: 'commit' })]);
  const times = await page.evaluate(() => globalThis.seenAt);
  const bytes = getSentBytes(begunAt, begunAt + times.whole);
  return { page, times, bytes };
}

/** How long each takes from the request until it moves in: its code, style and texts are still to come. */
const openScreens = (page) =>
  page.evaluate(
    async (screens) => {
      const times = {};
      for (const [ident, params] of Object.entries(screens)) {
        const begunAt = performance.now();
        K.broadcast.emit('rqstOpen', ident, params);
        while (!K.plugins[ident].isOpen) await new Promise(requestAnimationFrame);
        times[ident] = performance.now() - begunAt;
        K.broadcast.emit('rqstClose', ident);
      }
      return times;
    },
    { settings: {}, detail: { lat: 47, lon: 9 } },
  );

/** Two starts, the second with all that the first one has left on the device. */
async function startTwice(open, names, state) {
  const context = await openContext(state);
  const results = [];
  for (let i = 0; i < 2; i++) {
    const { page, ...result } = await start(context, open, names);
    // What the first one still loads and writes belongs to it.
    if (!i) await page.waitForTimeout(20_000);
    if (await page.evaluate(() => 'K' in globalThis)) {
      result.tiles = await getDataTiles(page);
      if (i) result.screens = await openScreens(page);
    }
    results.push(result);
    await page.close();
  }
  await context.close();
  return results;
}

const inSeconds = (ms) => `${(ms / 1000).toFixed(1)} s`;

/** A weak phone on a poor line, beside a bare engine page on the same. */
export async function measurePoorStart() {
  console.log('With 400 kbit/s, 400 ms and a processor slowed six times:');
  const { url: slowUrl, close } = await openSlowLine(url, line);
  try {
    const app = [];
    const engine = [];
    for (let run = 0; run < runCount; run++) {
      app.push(await startTwice(slowUrl + appPath, ['colours', 'whole', 'greeting'], { greeting: true }));
      const { tiles, maxzoom } = app[0][0].tiles;
      const query = new URLSearchParams([
        ['view', '47,9,4'],
        ['tiles', new URL(tiles, slowUrl).href.replace(/%7B/g, '{').replace(/%7D/g, '}')],
        ['maxzoom', maxzoom],
      ]);
      engine.push(await startTwice(`${slowUrl}/bench/engine.html?${query}`, ['colours', 'whole']));
    }
    for (const [i, name] of ['First', 'Second'].entries()) {
      const ofApp = (read) => median(app.map((starts) => read(starts[i])));
      const compare = (what, key) => {
        const ofEngine = median(engine.map((starts) => starts[i].times[key]));
        report(
          `${name} start until ${what}`,
          ofApp(({ times }) => times[key]),
          ofEngine,
          aims[i],
          inSeconds,
        );
      };
      compare('the first colours', 'colours');
      compare('the whole picture', 'whole');
      const size = `${(ofApp(({ bytes }) => bytes) / 1000).toFixed(0)} kB until the whole picture`;
      console.log(
        `${name} start until the greeting: ${inSeconds(ofApp(({ times }) => times.greeting))}; ${size}`,
      );
    }
    const opening = (ident) => inSeconds(median(app.map(([, { screens }]) => screens[ident])));
    console.log(`First opening of the settings: ${opening('settings')}; of a forecast: ${opening('detail')}`);
  } finally {
    close();
  }
}
