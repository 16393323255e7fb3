import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { register } from 'tsx/esm/api';

const root = resolve(import.meta.dirname, '../..');

/** Serves the built app, the sample back end and a page with the bare engine from one process. */
export async function serveBench() {
  register();
  await import('../../sandbox/server/setBuildConstants.ts');
  const { serveApp } = await import('../../sandbox/server/serveApp.ts');
  const { assetsFolder } = await import('../buildConstants.ts');
  const { compressCached } = await import('../compress.ts');
  const read = (path) => readFileSync(resolve(root, path));
  const files = {
    '/bench/engine.html': ['text/html', read('tools/bench/engine.html')],
    '/bench/facade.html': [
      'text/html',
      `${read('tools/bench/facade.html')}`.replace('%ASSETS%', assetsFolder),
    ],
    '/bench/maplibre-gl.js': ['text/javascript', read('node_modules/maplibre-gl/dist/maplibre-gl.js')],
  };
  // Compressed like the app's own files.
  for (const file of Object.values(files)) file[1] = await compressCached(Buffer.from(file[1]), 'br');
  const { server, url } = await serveApp(0, {
    isReleased: true,
    intercept(request, response, next) {
      const file = files[request.url.split('?')[0]];
      if (!file) return next();
      // A second start finds the engine in the browser's cache, as it does the app.
      const headers = { 'content-type': file[0], 'content-encoding': 'br', 'cache-control': 'max-age=3600' };
      response.writeHead(200, headers).end(file[1]);
    },
  });
  const answers = [];
  server.prependListener('request', ({ socket }, response) => {
    const [askedAt, bytesBefore] = [Date.now(), socket.bytesWritten];
    response.once('finish', () => answers.push({ askedAt, bytes: socket.bytesWritten - bytesBefore }));
  });
  return {
    server,
    url,
    /** What pages and their workers have been sent, with the headers, for all that they asked for in that time. */
    getSentBytes: (from = 0, to = Infinity) =>
      answers.reduce((sum, { askedAt, bytes }) => sum + (askedAt >= from && askedAt <= to ? bytes : 0), 0),
  };
}
