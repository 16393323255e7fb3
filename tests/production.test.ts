/*
 * Builds the app for production with its servers set to the sandbox and serves the result with the
 * content security policy that the build wrote. The one test then loads a signed patch, an
 * external plugin, an article with embedded content and several plugins. Whatever the app
 * complains about on the way is collected and must come to nothing at the end.
 */
import { execFile } from 'node:child_process';
import { generateKeyPairSync, sign } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import sirv from 'sirv';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import type * as core from '../core/index';
import { openApp, waitUntilDrawn } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';

declare const K: typeof core;

const root = resolve(import.meta.dirname, '..');
const folder = resolve(root, '.cache/production');

/**
 * The public half goes into the build, the private half signs the patch in the test; a patch
 * signed with another key would not match.
 */
const keys = generateKeyPairSync('ec', { namedCurve: 'P-256' });

/** Every server stands at another origin than the page. */
const listSettings = (appUrl: string) =>
  Object.fromEntries([
    ['KOVRA_PATCH_KEY', keys.publicKey.export({ type: 'spki', format: 'der' }).toString('base64')],
    ...[
      ...['data-node', 'account', 'weather-images', 'tiles', 'static-maps', 'radar', 'satellite', 'webcams'],
      ...['gallery', 'media', 'web-site'],
    ].map((role) => [`KOVRA_${role.toUpperCase().replace('-', '_')}`, `${appUrl}/sandbox/${role}`]),
  ]) as Record<string, string>;

const server = createServer();
let baseURL = '';

beforeAll(async () => {
  // The settings are spread last, so they win over variables of the same name in the environment.
  await promisify(execFile)(
    'npx',
    ['vite', 'build', '--logLevel', 'warn', '--outDir', folder, '--bypass-lock'],
    {
      cwd: root,
      env: { ...process.env, NODE_ENV: 'production', ...listSettings(inject('appUrl')) },
    },
  );
  const policy = await readFile(resolve(folder, 'content-security-policy.txt'), 'utf8');
  const serve = sirv(folder, {
    setHeaders: (response) => response.setHeader('content-security-policy', policy),
  });
  // sirv calls the third argument when it has no file for the address.
  server.on('request', (request, response) =>
    serve(request, response, () => void response.writeHead(404).end()),
  );
  // Port 0 lets the system choose a free one, so `baseURL` is known only afterwards.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  baseURL = `http://localhost:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // Browsers keep connections alive, and an open one would hold up the closing of the server.
  server.closeAllConnections();
  server.close();
});

const putPatch = (file: string, body: string) =>
  fetch(`${inject('appUrl')}/sandbox/web-site/patch/v9/${file}`, { method: 'PUT', body });

test('a build for servers of its own runs under the policy that it comes with', async () => {
  const patch = 'document.body.dataset.patch = "here"';
  // Node signs in DER by default; Web Crypto expects the two plain numbers of this encoding. Patch
  // and signature must both be in place before the app opens.
  const signature = sign('sha256', Buffer.from(patch), { key: keys.privateKey, dsaEncoding: 'ieee-p1363' });
  await putPatch('patch.js', patch);
  await putPatch('patch.js.sig', signature.toString('base64'));

  const user = await createUser();
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', signedInAs(user), {
    context: { baseURL, bypassCSP: false },
  });
  const { page, complaints } = app;
  await waitUntilDrawn(app);
  // Only the patch sets this attribute, so it proves that the script was accepted and ran under
  // the policy.
  await page.locator('body[data-patch=here]').waitFor();

  await page.evaluate(async () => {
    const { broadcast, externalPlugins, servers } = K;
    const address = `${servers.gallery}/kovra-plugin-beaufort/plugin.min.js`;
    const { name } = await externalPlugins.installExternalPlugin(address, 'gallery');
    broadcast.emit('rqstOpen', name);
  });
  await page.locator('#plugin-kovra-plugin-beaufort.open').waitFor();

  await page.evaluate(async () => {
    const consent = { version: '2023/11', timestamp: Date.now(), explicit: true };
    K.store.set('twitterConsent', consent);
    K.store.set('youtubeConsent', consent);
    K.broadcast.emit('rqstOpen', 'articles');
  });
  await page.locator('#plugin-articles .article-list h2').first().click();
  await page.frameLocator('.post-frame').getByText('Sample network').waitFor();
  await page.locator('.post-frame').evaluate((frame) => frame.scrollIntoView());
  // Its script has told the page how high it is.
  await page.locator('.post-frame[style*=height]').waitFor();

  for (const ident of ['globe', 'radar-plus', 'hurricanes', 'webcams', 'menu'] as const) {
    await page.evaluate((ident) => K.plugins[ident].open(), ident);
  }
  expect(complaints).toEqual([]);
  await app.close();
});
