/*
 * Runs the sandbox behind a real HTTP server and checks both ways through it: a 404 below its own
 * prefix, and a hand-over to the next handler for any other path.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test } from 'vitest';
import { createSandbox } from './createSandbox';

test('an unknown role gets a clear 404, other paths are left to the page server', async () => {
  const server = createServer((request, response) =>
    createSandbox().handle(request, response, () => response.end('page')),
  );
  // Port 0 lets the system pick a free one, so the address is known only once the server listens.
  await new Promise<void>((done) => server.listen(0, done));
  const address = `http://localhost:${(server.address() as AddressInfo).port}`;
  expect((await fetch(`${address}/sandbox/none/x`)).status).toBe(404);
  expect(await (await fetch(`${address}/index.html`)).text()).toBe('page');
  server.close();
});
