/*
 * Starts one HTTP server for the built app and the sandbox. A request goes to the sandbox first,
 * then to the files in dist, and ends as a plain 404 if neither takes it.
 */
import { createServer, type Server } from 'node:http';
import { resolve } from 'node:path';
import sirv from 'sirv';
import { createSandbox } from './createSandbox';

export interface RunningApp {
  server: Server;
  /** Address without a trailing slash. */
  url: string;
}

/** Serves the built app and the sample back end on one port (0 takes a free one). */
export async function serveApp(port: number, host?: string): Promise<RunningApp> {
  const files = sirv(resolve(import.meta.dirname, '../dist'), {
    etag: true,
    setHeaders(response, path) {
      response.setHeader('access-control-allow-origin', '*');
      // A name such as "index-B1c2D3e4.js" changes with its content, so browsers may keep it for a
      // year.
      if (/-[\w-]{8}\.\w+$/.test(path))
        response.setHeader('cache-control', 'public, max-age=31536000, immutable');
    },
  });
  const sandbox = createSandbox();
  const server = createServer((request, response) => {
    sandbox.handle(request, response, () =>
      files(request, response, () => {
        response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
      }),
    );
  });
  await new Promise<void>((done, fail) => {
    // Without this a port in use would not reject the promise.
    server.once('error', fail);
    server.listen(port, host, done);
  });
  // Read back from the server, because port 0 says nothing about the port taken.
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('serveApp: expected a TCP address');
  return { server, url: `http://localhost:${address.port}` };
}
