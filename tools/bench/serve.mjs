import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { register } from 'tsx/esm/api';

const root = resolve(import.meta.dirname, '../..');

/** Serves the built app, the sample back end and a page with the bare engine from one process. */
export async function serveBench() {
  register();
  await import('../../sandbox/setBuildConstants.ts');
  const { serveApp } = await import('../../sandbox/serveApp.ts');
  const read = (path) => readFileSync(resolve(root, path));
  const files = {
    '/bench/engine.html': ['text/html', read('tools/bench/engine.html')],
    '/bench/maplibre-gl.js': ['text/javascript', read('node_modules/maplibre-gl/dist/maplibre-gl.js')],
  };
  const { server, url } = await serveApp(0, {
    intercept(request, response, next) {
      const file = files[request.url.split('?')[0]];
      if (!file) return next();
      response.writeHead(200, { 'content-type': file[0] }).end(file[1]);
    },
  });
  const sockets = new Set();
  server.on('connection', (socket) => sockets.add(socket));
  return {
    server,
    url,
    /** All that pages and their workers have been sent. */
    getSentBytes: () => [...sockets].reduce((sum, socket) => sum + socket.bytesWritten, 0),
  };
}
