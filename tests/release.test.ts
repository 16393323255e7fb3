import { onTestFinished, expect, test } from 'vitest';
import type { Handle } from '../sandbox/server/createSandbox';
import { serveApp } from '../sandbox/server/serveApp';
import { openApp } from './support/openApp';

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
