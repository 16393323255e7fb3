import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import { resolve } from 'node:path';
import sirv from 'sirv';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { appFolder } from '../../tools/build.mjs';
import { desktopPagePath, toDesktopPage } from '../../tools/page';
import { writePolicy } from '../../tools/writePolicy';
import { createSandbox, serverOptions, type Handle } from './createSandbox';
import { isOwnHost } from './origins';

export interface RunningApp {
  server: Server;
  /** Address without a trailing slash. */
  url: string;
}

export interface ServeOptions {
  /** The interface to listen on; without it only this machine gets through. */
  host?: string;
  /** Browsers may keep the page for an hour, as that of a release. */
  isReleased?: boolean;
  /** Is asked first for what lies outside the sample back end. */
  intercept?: Handle;
}

/** What `npm start` and the tests build. */
export const built = appFolder as string;

/** What a release's page has, too. Authors of plugins serve these from their own machine. */
export const writePagePolicy = (page: string): string =>
  writePolicy(page, ['http://localhost:*', 'http://127.0.0.1:*']);

/** For how long a browser may keep a file of the build without asking. */
function chooseLifetime(path: string, isReleased: boolean): string {
  // No builds of different code share the folder.
  if (path.startsWith('/v/')) return 'public, max-age=31536000, immutable';
  if (isReleased && path === '/') return 'private, max-age=3600';
  return /^\/(img|tiles)\//.test(path) ? 'public, max-age=86400' : 'no-cache';
}

/** The status for a request that must not reach the files. */
function findRefusal({ headers }: IncomingMessage, host?: string): number | undefined {
  if (!URL.canParse(`http://${headers.host}`)) return 400;
  if (!isOwnHost(headers, host)) return 403;
  if (headers.range === undefined) return undefined;
  const [, first, last] = /^bytes=(\d{1,15})-(\d{0,15})$/.exec(headers.range) ?? [];
  return first === undefined || (last && Number(last) < Number(first)) ? 416 : undefined;
}

/** Serves the built app and the sample back end on one port (0 takes a free one). */
export async function serveApp(
  port: number,
  { host, isReleased = false, intercept = (_request, _response, next) => next() }: ServeOptions = {},
): Promise<RunningApp> {
  const files = sirv(built, {
    // Finds the files at each request: a new build under a running server must not end it.
    dev: true,
    etag: true,
    brotli: true,
    gzip: true,
    setHeaders(response, path) {
      response.setHeader('access-control-allow-origin', '*');
      response.setHeader('cache-control', chooseLifetime(path, isReleased));
    },
  });
  const sandbox = createSandbox();
  const server = createServer(serverOptions, (request, response) => {
    const refusal = findRefusal(request, host);
    if (refusal) return void response.writeHead(refusal).end();
    const refuse = () => void response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
    const path = request.url?.replace(/\?.*/, '') ?? '';
    const sendPage = async () => {
      const page = await readFile(resolve(built, 'index.html'), 'utf8');
      const desktopPage = path === desktopPagePath && toDesktopPage(page);
      response.setHeader('content-security-policy', writePagePolicy(desktopPage || page));
      if (!desktopPage) return files(request, response, refuse);
      response.writeHead(200, { 'content-type': 'text/html' }).end(desktopPage);
    };
    sandbox.handle(request, response, () =>
      intercept(request, response, () => {
        if (['/', '/index.html', desktopPagePath].includes(path)) sendPage().catch(refuse);
        else files(request, response, refuse);
      }),
    );
  });
  await new Promise<void>((done, fail) => {
    server.once('error', fail);
    server.listen(port, host ?? '127.0.0.1', done);
  });
  void sandbox.warmUp();
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('serveApp: expected a TCP address');
  return { server, url: `http://localhost:${address.port}` };
}
