/*
 * Starts the Vite development server as a child process, reads its address from what it prints,
 * and opens the app there to see that the unbuilt sources run without complaints.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { expect, onTestFinished, test } from 'vitest';
import { openApp, waitUntilDrawn } from './support/openApp';

const root = resolve(import.meta.dirname, '..');

/** As `npm run dev` does it, beside one that may already run here. */
async function serveSources() {
  const server = spawn(process.execPath, ['node_modules/vite/bin/vite.js', '--bypass-lock'], {
    cwd: root,
    env: { ...process.env, NODE_ENV: undefined, NO_COLOR: '1', PORT: '0', VITEST: undefined },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(async () => {
    // kill() yields false when the process has already ended. Waiting for its exit would then
    // never finish.
    if (server.kill()) await once(server, 'exit');
  });
  for await (const line of createInterface(server.stdout)) {
    const url = /Local: +(http\S+[^/\s])/.exec(line)?.[1];
    if (url) return url;
  }
  throw new Error('The development server has ended before it told its address');
}

test('the sources run in the browser as they stand, without a complaint', async () => {
  const app = await openApp('/', 'phone', undefined, { context: { baseURL: await serveSources() } });
  await waitUntilDrawn(app);
  expect(app.complaints).toEqual([]);
  expect(await app.page.getByRole('alert').count()).toBe(0);
  await app.close();
});
