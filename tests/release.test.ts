import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { onTestFinished, expect, test } from 'vitest';
import type { Handle } from '../sandbox/server/createSandbox';
import { serveApp } from '../sandbox/server/serveApp';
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
  const built = await readFile(resolve(import.meta.dirname, '../dist/index.html'), 'utf8');
  const former = built.replace(/data-build="\w+"/, 'data-build="former"');
  let starts = 0;
  const baseURL = await serveRelease(({ url = '', headers }, response, next) => {
    if (headers['sec-fetch-dest'] === 'document') starts++;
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

test.each([
  ['points on the map', 'poi-libs', () => void K.store.set('pois', 'stations')],
  ['the radar', 'radar-plus', () => K.overlays.radar.onClick()],
])(
  'whoever chooses %s once a release has taken its code away is offered a new start',
  async (_, ident, choose) => {
    const built = await readFile(resolve(import.meta.dirname, '../dist/index.html'), 'utf8');
    let isFormer = false;
    const baseURL = await serveRelease(({ url = '', headers }, response, next) => {
      if (headers['sec-fetch-dest'] === 'document') isFormer = false;
      if (!isFormer) return next();
      if (url.includes(`/plugins/${ident}-`)) return void response.writeHead(404).end();
      if (url !== '/') return next();
      response
        .writeHead(200, { 'content-type': 'text/html' })
        .end(built.replace(/data-build="\w+"/, 'data-build="next"'));
    });
    const app = await openApp('/', 'phone', undefined, { context: { baseURL } });
    await waitUntilDrawn(app);
    isFormer = true;
    const { page } = app;
    await page.evaluate(choose);
    await page.getByRole('alert').getByRole('button', { name: 'Retry' }).click();
    const isOpen = (ident: string) => K.plugins[ident as 'poi-libs'].isOpen;
    await expect.poll(() => page.evaluate(isOpen, ident).catch(() => false)).toBe(true);
    expect(isFormer).toBe(false);
    await app.close();
  },
);

test('a file that never comes is given up, and does not hold up the next try', async () => {
  let requests = 0;
  const baseURL = await serveRelease(({ url = '' }, _response, next) => {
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
  await expect.poll(() => requests).toBe(1);
  await page.clock.fastForward(31_000);
  expect(await silent).toBe('given up');
  expect(await load()).toBe('there');
  await app.close();
});
