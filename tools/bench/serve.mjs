import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { resolve } from 'node:path';
import sirv from 'sirv';
import { register } from 'tsx/esm/api';

const root = resolve(import.meta.dirname, '../..');

/** Serves the built app, the sample back end and a page with the bare engine from one process. */
export async function serveBench() {
  register();
  await import('../../sandbox/setBuildConstants.ts');
  const { createSandbox } = await import('../../sandbox/createSandbox.ts');
  const sandbox = createSandbox();
  const app = sirv(resolve(root, 'dist'));
  const read = (path) => readFileSync(resolve(root, path));
  const files = {
    '/bench/engine.html': ['text/html', read('tools/bench/engine.html')],
    '/bench/maplibre-gl.js': ['text/javascript', read('node_modules/maplibre-gl/dist/maplibre-gl.js')],
  };
  const server = createServer((request, response) => {
    const file = files[request.url.split('?')[0]];
    if (file) return response.writeHead(200, { 'content-type': file[0] }).end(file[1]);
    sandbox.handle(request, response, () => app(request, response, () => response.writeHead(404).end()));
  });
  const sockets = new Set();
  server.on('connection', (socket) => sockets.add(socket));
  await new Promise((done) => server.listen(0, done));
  return {
    server,
    url: `http://localhost:${server.address().port}`,
    /** All that pages and their workers have been sent. */
    getSentBytes: () => [...sockets].reduce((sum, socket) => sum + socket.bytesWritten, 0),
  };
}
