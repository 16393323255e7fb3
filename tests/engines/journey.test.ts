/*
 * Leads the built app through one long visit in each WebKit engine, from the first questions to an
 * installed plugin. Every engine gets a server of its own, whose start page carries an extra
 * script that collects uncaught errors. The steps build on each other in one page, so their order
 * matters. What is drawn is judged by colours, read from the map's WebGL canvas or from a
 * screenshot, and the collected errors are checked at the very end.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { test, type TestContext } from 'vitest';
import type * as core from '../../core/index';
import { built, serveApp, writePagePolicy } from '../../sandbox/server/serveApp';
import { createUser } from '../support/signIn';
import { engines, WebKit } from './WebKit';

declare const K: typeof core;
declare global {
  var uncaughtErrors: string[];
}

/** Before the app's own scripts, since WebDriver tells nothing of the console. */
function noteErrors() {
  // This function is sent to the page as source text, so it may use nothing else from this module.
  // The listeners fill the same array that later calls read by its global name.
  const errors: string[] = (globalThis.uncaughtErrors = []);
  // Without an error of its own, the event only tells that an observer of sizes goes on in the next frame.
  addEventListener('error', ({ error }) => error && errors.push(String(error.stack ?? error)));
  addEventListener('unhandledrejection', ({ reason }) => errors.push(String(reason?.stack ?? reason)));
}

async function serve({ onTestFinished }: TestContext): Promise<string> {
  const builtPage = await readFile(resolve(built, 'index.html'), 'utf8');
  // Placed directly after the opening head tag, the script runs before any other that the page
  // loads.
  const page = builtPage.replace('<head>', `<head><script>(${noteErrors})()</script>`);
  const { server, url } = await serveApp(0, {
    intercept(request, response, next) {
      // Only the start page is replaced, with or without a query: "/" and "/?a=1" match, while
      // "/index.html" goes on to the server.
      if (!/^\/(\?|$)/.test(request.url!)) return next();
      response.setHeader('content-type', 'text/html');
      // Worked out from the changed page, not from the built one, because the added inline script
      // is part of what the browser gets.
      response.setHeader('content-security-policy', writePagePolicy(page));
      response.end(page);
    },
  });
  onTestFinished(() => {
    // Connections that the browser keeps open would otherwise delay the end of the server.
    server.closeAllConnections();
    server.close();
  });
  return url;
}

/** The colours of the map's next frame on a line from north to south. */
const readMapColors = (webkit: WebKit) =>
  webkit.evaluate(() => {
    const { engineMap } = K.map.map;
    const canvas = engineMap.getCanvas();
    // A canvas yields only the kind of context it was first given and null for another kind, so
    // the second call covers a map drawn with WebGL 1.
    const gl = canvas.getContext('webgl2') ?? canvas.getContext('webgl')!;
    const readPixel = (_: unknown, index: number) => {
      const pixel = new Uint8Array(4);
      // Eight points in the middle column, each in the centre of its eighth: on a canvas 800 high
      // they lie at 50, 150 and so on up to 750.
      gl.readPixels(
        canvas.width / 2,
        (canvas.height * (index + 0.5)) / 8,
        1,
        1,
        gl.RGBA,
        gl.UNSIGNED_BYTE,
        pixel,
      );
      return pixel.join();
    };
    engineMap.triggerRepaint();
    // The pixels are read within the render event, since a WebGL canvas may be emptied once its
    // frame has been shown.
    return new Promise<string[]>((done) =>
      engineMap.once('render', () => done(Array.from({ length: 8 }, readPixel))),
    );
  });

/** What was on the screen, and what the page has complained of. */
async function keepEvidence(webkit: WebKit, name: string) {
  const path = `.cache/test-results/${name.replace(' ', '-')}.png`;
  await mkdir('.cache/test-results', { recursive: true });
  await writeFile(path, await webkit.takePicture());
  console.log(`${name}: the screen is in ${path}.`, await webkit.evaluate(() => uncaughtErrors));
}

/** Where the engines' own styles and rules differ: the room around a button, and a finger beside a thin line. */
const readDifferences = (webkit: WebKit) =>
  webkit.evaluate(() => {
    const trial = document.body.appendChild(document.createElement('div'));
    trial.style.cssText = 'position: fixed; inset: 0; z-index: 9999';
    trial.innerHTML =
      '<button>o</button><svg><path class="tessera-finger-path" stroke-width="20" d="M0 50h100" /></svg>';
    const [button, picture] = trial.children;
    const { left, top } = picture!.getBoundingClientRect();
    // The path runs at a height of 50 and its stroke is 20 wide, so it covers 40 to 60. A touch at
    // 58 misses the thin middle but must still find the path.
    const touched = document.elementFromPoint(left + 50, top + 58);
    const differences = { margin: getComputedStyle(button!).margin, touched: touched?.tagName };
    trial.remove();
    return differences;
  });

/** The middle of the screen, from top to bottom. */
async function readScreenColors(webkit: WebKit): Promise<string[]> {
  const picture = await loadImage(await webkit.takePicture());
  const context = createCanvas(picture.width, picture.height).getContext('2d');
  context.drawImage(picture, 0, 0);
  return Array.from({ length: 5 }, (_, index) => {
    // Five points from two to six eighths of the height, which leaves out the upper and lower
    // edges. In a picture 800 high they lie at 200, 300, 400, 500 and 600.
    const { data } = context.getImageData(picture.width / 2, (picture.height * (index + 2)) / 8, 1, 1);
    return data.join();
  });
}

const open = (webkit: WebKit, ident: core.PluginName, params?: object) =>
  webkit.evaluate((ident, params) => K.broadcast.emit('rqstOpen', ident, params), ident, params ?? {});

/**
 * The pattern travels as text, because WebDriver passes arguments as JSON and a regular expression
 * would arrive there as an empty object.
 */
const waitForText = (webkit: WebKit, selector: string, pattern: string) =>
  webkit.waitFor(
    (selector, pattern) =>
      [...document.querySelectorAll(selector)].some(({ textContent }) =>
        new RegExp(pattern).test(textContent!),
      ),
    selector,
    pattern,
  );

test.concurrent.for(Object.keys(engines) as (keyof typeof engines)[])(
  '%s: from the first start to radar, forecast, airport, webcam and a plugin from outside',
  async (name, context) => {
    // Tests that run side by side need the expect of their own context, so that each check is
    // counted for the right one.
    const { expect, onTestFinished } = context;
    const url = await serve(context);
    const webkit = await WebKit.open(name);
    // The evidence has to be taken before the browser is closed, as both the screenshot and the
    // errors come from its live session.
    onTestFinished(async ({ task }) => {
      if (task.result?.state === 'fail') await keepEvidence(webkit, name);
      await webkit.close();
    });
    await webkit.goto(`${url}/?forceDevice=mobile#?temp,48.000,10.000,5`);
    // Two in a row at the same place would be a double tap to the older engine, which tells no mouse from a finger.
    for (const answer of ['Set units', 'Set up later', 'Allow', 'Outdoor activities', 'Save'])
      await webkit.press(answer);

    await webkit.waitFor(() => K.renderers.tileLayer.isOpen && !K.store.get('tileLayerLoaderPresent'));
    const ground = '145,145,145,255';
    // The bare ground must have disappeared from all eight points. The next check asks for at
    // least four different colours, so that one even area doesn't pass for weather.
    await expect.poll(() => readMapColors(webkit)).not.toContain(ground);
    expect(new Set(await readMapColors(webkit)).size).toBeGreaterThan(3);

    expect(await readDifferences(webkit)).toEqual({ margin: '0px', touched: 'path' });

    await open(webkit, 'globe');
    await webkit.waitFor(() => K.store.get('mapLibrary') === 'globe');
    // Without weather the Earth is grey.
    await expect
      .poll(async () => (await readScreenColors(webkit)).filter((color) => /^(\d+),\1,\1,/.test(color)))
      .toEqual([]);
    await webkit.evaluate(() => K.broadcast.emit('globeClose'));

    await webkit.evaluate(() => K.store.set('overlay', 'radar'));
    await webkit.press('Play');
    const waitForFrame = () => webkit.waitFor(() => K.store.get('lastRenderedTimestamp'));
    const first = await waitForFrame();
    // The first frame's time alone would not show that the animation runs; it has to be followed
    // by another.
    await expect.poll(waitForFrame).not.toBe(first);

    await open(webkit, 'detail', { lat: 50.08, lon: 14.42 });
    await waitForText(webkit, '#plugin-detail.open td', '^-?\\d+°$');

    await open(webkit, 'airport', { id: 'ENGM' });
    await waitForText(webkit, '#plugin-airport', 'Wind .* QNH \\d+hPa');

    await open(webkit, 'webcams-detail', { id: 94891 });
    await webkit.waitFor(() => {
      const picture = document.querySelector<HTMLCanvasElement>('.webcam-player .backdrop');
      const copy = document.createElement('canvas').getContext('2d')!;
      // An empty canvas can't be drawn, so it is skipped. The copied pixel then has an alpha of 0,
      // which counts as false and keeps the wait going until the picture is there.
      if (picture?.width) copy.drawImage(picture, 0, 0);
      return copy.getImageData(0, 0, 1, 1).data[3];
    });

    // The user is created on this test's own server, the same one that the page talks to.
    const { info, token } = await createUser('example.com', url);
    await webkit.evaluate(
      async (info, token) => {
        K.store.set('userToken', token);
        K.store.set('user', info as never);
        const { data } = await K.http.get<{ name: string; url: string }[]>('/plugins/list');
        const { url } = data.find(({ name }) => name === 'kovra-plugin-daylight')!;
        await K.externalPlugins.installExternalPlugin(`${url}/plugin.min.js`, 'gallery');
      },
      info,
      token,
    );
    await open(webkit, 'kovra-plugin-daylight' as core.PluginName);
    await waitForText(webkit, '#plugin-kovra-plugin-daylight.open', '\\d');

    // The list has been growing since the page was loaded, so this covers every step above.
    expect(await webkit.evaluate(() => uncaughtErrors)).toEqual([]);
  },
);
