/*
 * Serves the build as a release and meddles with single requests, to check that a page with lost,
 * mistaken or outdated files finds its way to a working one. The intercepting handlers either
 * answer a request or pass it on with next, and keep counts and flags in variables that the tests
 * then read. They know a start of the page by sec-fetch-dest, which browsers set to “document” for
 * a navigation. The last test needs no browser: it runs the shell scripts of the guide in a
 * temporary folder.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { resolve } from 'node:path';
import { onTestFinished, expect, test } from 'vitest';
import type { Handle } from '../sandbox/server/createSandbox';
import { built, serveApp } from '../sandbox/server/serveApp';
import type * as core from '../core/index';
import { openApp, waitUntilDrawn } from './support/openApp';

declare const K: typeof core;

/** Serves the build as one that stays, so browsers keep what they get. */
async function serveRelease(intercept: Handle): Promise<string> {
  const { server, url } = await serveApp(0, { isReleased: true, intercept });
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return url;
}

const forAYear = 'public, max-age=31536000, immutable';

test.each([
  [5, 'files', /\/v\/.*(core\.js|lang\/de\.js|(page|start)-[\w-]+\.(js|css))$/],
  [1, 'style sheet', /\/v\/.*page-[\w-]+\.css$/],
])(
  'a page that came in place of %i %s, and may be kept for a year, is not taken for them again',
  async (count, _, needed) => {
    const replaced = new Set<string>();
    const baseURL = await serveRelease(({ url = '' }, response, next) => {
      // Each address is replaced once: the first request gets the false page, the second the real
      // file. A browser that kept to its cache would never send that second one.
      if (!needed.test(url) || replaced.has(url)) return next();
      replaced.add(url);
      response
        .writeHead(200, { 'content-type': 'text/html', 'cache-control': forAYear })
        .end('<html></html>');
    });
    const { page, close } = await openApp('/', 'phone', undefined, { context: { baseURL, locale: 'de-DE' } });
    await page.getByRole('button', { name: 'Suchen' }).waitFor();
    const areStyled = () =>
      page
        .locator('link[rel=stylesheet]')
        .evaluateAll((links) => links.every((link) => (link as HTMLLinkElement).sheet?.cssRules.length));
    await expect.poll(areStyled).toBe(true);
    expect(replaced.size).toBe(count);
    await close();
  },
);

test.each([
  ['all files', /^\/v\//],
  ['the controls', /\/start-[\w-]+\.js$/],
])('a page that was kept for longer than %s of its build makes way for the present one', async (_, gone) => {
  const present = await readFile(resolve(built, 'index.html'), 'utf8');
  const former = present.replace(/data-build="\w+"/, 'data-build="former"');
  let starts = 0;
  const baseURL = await serveRelease(({ url = '', headers }, response, next) => {
    if (headers['sec-fetch-dest'] === 'document') starts++;
    // The first start gets the former page and misses its files; from the second on all is as
    // built. Had the browser taken the page from its cache, which max-age allows for an hour,
    // starts would stay at 1.
    if (starts > 1) return next();
    if (gone.test(url)) return void response.writeHead(404).end();
    if (headers['sec-fetch-dest'] !== 'document') return next();
    response
      .writeHead(200, { 'content-type': 'text/html', 'cache-control': 'private, max-age=3600' })
      .end(former);
  });
  const { page, close } = await openApp('/', 'phone', undefined, { context: { baseURL } });
  await page.getByRole('button', { name: 'Search' }).waitFor();
  expect(starts).toBe(2);
  await close();
});

test('a page that a cache on the way keeps for good is not started anew without a pause', async () => {
  const starts: number[] = [];
  /** Of the latest page. */
  let misses = 0;
  const baseURL = await serveRelease(({ url = '', headers }, response, next) => {
    if (headers['sec-fetch-dest'] === 'document') {
      starts.push(Date.now());
      misses = 0;
    } else if (url === '/') return void response.end('<html data-build="next"></html>');
    // The code of the controls is missing in every start, and a fetch of “/” by script names
    // another build, so each page sees a reason to start anew at once.
    if (/\/start-[\w-]+\.js$/.test(url)) {
      misses++;
      return void response.writeHead(404).end();
    }
    next();
  });
  const { close } = await openApp('/', 'phone', undefined, { context: { baseURL } });
  // A browser may never close a page that is just being replaced: the third one is there once it misses its code.
  await expect.poll(() => starts.length > 2 && misses > 0).toBe(true);
  // The first new start may come at once; it is the one after it that has to wait. Starts at 0,
  // 400 and 10400 ms would pass, with a gap of 10000.
  expect(starts[2]! - starts[1]!).toBeGreaterThan(9000);
  await close();
});

/** A page that runs on while a release takes the code of a plugin away, until it starts anew. */
async function openBeforeRelease(ident: string) {
  const present = await readFile(resolve(built, 'index.html'), 'utf8');
  const next = present.replace(/data-build="\w+"/, 'data-build="next"');
  // isFormer is true while the page in the browser stems from before the release, and a navigation
  // ends that. misses counts the requests for the plugin's code that got a 404.
  const state = { isFormer: false, misses: 0 };
  const baseURL = await serveRelease(({ url = '', headers }, response, proceed) => {
    if (headers['sec-fetch-dest'] === 'document') state.isFormer = false;
    if (!state.isFormer) return proceed();
    if (url === '/') return void response.writeHead(200, { 'content-type': 'text/html' }).end(next);
    if (!url.includes(`/plugins/${ident}-`)) return proceed();
    state.misses++;
    response.writeHead(404).end();
  });
  const app = await openApp('/', 'phone', undefined, { context: { baseURL } });
  onTestFinished(app.close);
  await waitUntilDrawn(app);
  // Turned on only once the map is drawn, so the start itself loses nothing.
  state.isFormer = true;
  const offer = app.page.getByRole('alert').getByRole('button', { name: 'Retry' });
  return { page: app.page, state, offer };
}

test.each([
  ['points on the map', 'poi-libs', () => void K.store.set('pois', 'stations')],
  ['the radar', 'radar-plus', () => K.overlays.radar.onClick()],
])(
  'whoever chooses %s once a release has taken its code away is offered a new start',
  async (_, ident, choose) => {
    const { page, state, offer } = await openBeforeRelease(ident);
    const former = page.url();
    await page.evaluate(choose);
    // The new page begins by the address, which follows in a moment.
    await expect.poll(() => page.url()).not.toBe(former);
    await offer.click();
    const isOpen = (ident: string) => K.plugins[ident as 'poi-libs'].isOpen;
    // While the new page replaces the old, evaluate can throw, or K is not there yet; both count
    // as not open, and the poll tries again.
    await expect.poll(() => page.evaluate(isOpen, ident).catch(() => false)).toBe(true);
    expect(state.isFormer).toBe(false);
  },
);

test('the offer of a new start comes again until the user declines it, and with the next choice', async () => {
  const { page, state, offer } = await openBeforeRelease('isolines');
  /** Until the map is drawn with it, in part or whole. */
  const change = (key: 'isolinesOn' | 'timestamp', value: boolean | number) =>
    page.evaluate(
      async ([key, value]) => {
        // Listens before the store is changed, so no event slips by. redrawFinished counts only
        // after paramsChanged, which keeps the end of an earlier drawing from being taken for this
        // one.
        const isDrawn = new Promise((done) =>
          K.broadcast.once('paramsChanged', () => void K.broadcast.once('redrawFinished', done)),
        );
        void K.store.set(key, value);
        await isDrawn;
      },
      [key, value] as const,
    );
  const choose = (isOn: boolean) => change('isolinesOn', isOn);
  const start = Date.now();
  const stepTo = (hours: number) => change('timestamp', start + hours * 3_600_000);
  await choose(true);
  await offer.waitFor();
  await page.evaluate(() => void K.topMessage.displayTopMessage({ html: 'Saved', type: 'success' }));
  await page.getByText('Saved').waitFor();
  await stepTo(5);
  await offer.waitFor();

  await page.getByRole('alert').locator('.closing-x').click();
  await offer.waitFor({ state: 'detached' });
  const { misses } = state;
  await stepTo(10);
  // Once the user has declined, a step in time must not ask for the code again; switching the
  // isolines off and on does.
  expect(state.misses).toBe(misses);
  await choose(false);
  await choose(true);
  await offer.waitFor();
});

test('a file that never comes is given up, and does not hold up the next try', async () => {
  let requests = 0;
  const baseURL = await serveRelease(({ url = '' }, _response, next) => {
    // requests++ gives the old value: 0 for the first request of the style sheet, which is left
    // without an answer, and 1 for the second, which passes. Other files never reach the counter.
    if (!/report-issue-.*css$/.test(url) || requests++) next();
  });
  const app = await openApp('/', 'phone', (page) => page.clock.install(), { context: { baseURL } });
  const { page } = app;
  await waitUntilDrawn(app);
  const load = () =>
    page.evaluate(() =>
      K.plugins['report-issue'].load().then(
        () => 'there',
        () => 'given up',
      ),
    );
  const silent = load();
  // The clock may move only when the request is out, or its time limit might not be running yet.
  await expect.poll(() => requests).toBe(1);
  await page.clock.fastForward(31_000);
  expect(await silent).toBe('given up');
  expect(await load()).toBe('there');
  await app.close();
});

test('the way back of the guide leads to the page that was served before', () => {
  const guide = readFileSync(resolve(import.meta.dirname, '../docs/from-sandbox-to-production.md'), 'utf8');
  const site = mkdtempSync(resolve(tmpdir(), 'kovra-'));
  onTestFinished(() => rmSync(site, { recursive: true }));
  // Takes the blocks marked sh out of the guide as they stand and turns their folder into the
  // temporary one, so the test runs what a reader would run.
  const scripts = [...guide.matchAll(/```sh\n([^]*?)```/g)].map(([, script]) =>
    script!.replaceAll('/srv/kovra', site),
  );
  const [release, goBack] = ['npm run build', 'ls -t'].map((part) =>
    scripts.find((script) => script.includes(part))!,
  ) as [string, string];

  mkdirSync(resolve(site, 'source'));
  // Takes the place of a real build and writes the release's name into the page, which is read
  // after each step. The release called broken leaves that page out.
  const build = `rm -rf dist; mkdir -p dist/v/$RELEASE dist/img dist/tiles
    for file in LICENCES.txt content-security-policy.txt; do echo $RELEASE > dist/$file; done
    [ $RELEASE = broken ] || echo $RELEASE > dist/index.html`;
  for (const [program, script] of Object.entries({ npm: build, nginx: '' }))
    writeFileSync(resolve(site, program), `#!/bin/sh\n${script}`, { mode: 0o755 });
  const run = (script: string, name = '') => {
    // The folder comes first in PATH, so the scripts find the small npm and nginx written above
    // before any real ones.
    const env = { PATH: `${site}:${process.env.PATH}`, RELEASE: name };
    spawnSync('sh', ['-c', script], { env });
    return readFileSync(resolve(site, 'page/index.html'), 'utf8').trim();
  };
  const steps = ['one', 'two', 'back', 'three', 'three', 'broken', 'back'];
  const served = steps.map((step) => (step === 'back' ? run(goBack) : run(release, step)));
  // The broken release leaves three in place, and three, released twice, counts once: the last way
  // back leads to one, which was served before it.
  expect(served).toEqual(['one', 'two', 'one', 'three', 'three', 'three', 'one']);
});
