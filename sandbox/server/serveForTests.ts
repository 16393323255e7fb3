import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll } from 'vitest';
import { createSandbox, serverOptions } from './createSandbox';

/** A sample back end of the calling test file's own, with its clock set; yields the address below which its roles lie. */
export async function serveForTests(clock: string): Promise<string> {
  const { handle } = createSandbox();
  const server = createServer(serverOptions, (request, response) =>
    handle(request, response, () => response.end()),
  );
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  await new Promise<void>((done) => server.listen(0, done));
  const address = `http://localhost:${(server.address() as AddressInfo).port}/sandbox`;
  await fetch(`${address}/control`, { method: 'POST', body: JSON.stringify({ clock }) });
  return address;
}
