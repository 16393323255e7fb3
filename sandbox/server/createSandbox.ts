/*
 * Answers requests below `/sandbox/` by handing them to the route of a role, and can spoil the
 * answers on demand. A request first meets the clock and the faults, then its route is looked up,
 * its body read and the route run; `send` turns the result into bytes and headers. Whatever is
 * thrown on the way ends in the one catch of `handle`, which picks the status. Clock, faults and
 * the roles' state belong to one sandbox, so two sandboxes in a process do not share them here.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { createContext } from './createContext';
import { listWarnedAreas } from '../hazards/warnings';
import { warmUpWorkers } from '../world/runInWorker';
import { createControl, type Fault } from './faults';
import { findPublicOrigin, requireOwnOrigin } from './origins';
import { roles } from '../roles';
import {
  compileRoutes,
  matchRoute,
  RequestError,
  type Answer,
  type Route,
  type SandboxRequest,
} from './routes';

export type Handle = (request: IncomingMessage, response: ServerResponse, next: () => void) => void;

const smallestCompressedBytes = 600;
const compressWithBrotli = promisify(brotliCompress);
const compressWithGzip = promisify(gzip);

/**
 * Error texts and preflights carry these too; without them a page of another origin could not read
 * why its request failed.
 */
const openHeaders = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': '*',
  'timing-allow-origin': '*',
  'cross-origin-resource-policy': 'cross-origin',
};

/** Idle connections stay open: a busy server would close one just as the next request arrives on it. */
export const serverOptions = { keepAliveTimeout: 0 };

export interface Sandbox {
  handle: Handle;
  /** Gets ready for the first weather in the background; without it the first request does so. */
  warmUp: () => void;
}

/**
 * The sample back end: every server role below `/sandbox/<role>/`; all other requests go to `next`.
 * `/sandbox/control` shows its clock and faults and takes new ones:
 * POST `{"clock": "2026-06-01T12:00Z", "faults": [{"fault": 500, "role": "data-node", "path": "/forecast/"}]}`.
 */
export function createSandbox(): Sandbox {
  const control = createControl();
  const context = createContext(control.now);
  // Each role is called once, here, so what its closure keeps lasts as long as the sandbox. A
  // pattern registered twice throws now, not at the first request.
  const routesByRole = new Map(
    Object.entries(roles).map(([name, role]) => [name, compileRoutes(role(context))]),
  );

  // The origin is checked before reading as well as changing. The reply shows the state after the
  // change; a wish that is refused changes nothing, since `change` reads all of it before it
  // assigns.
  const steer: Route = ({ method, headers, json }) => {
    requireOwnOrigin(headers);
    if (method !== 'GET') control.change(json());
    return { body: control.readState() };
  };

  function findRoute({ method = 'GET' }: IncomingMessage, role: string, segments: string[]) {
    if (role === 'control') return { route: steer, params: {} };
    const routes = routesByRole.get(role);
    if (!routes) throw new RequestError(404, `No such role: "${role}"`);
    // A HEAD route of its own would win over the GET route. For other methods the right side is
    // `false`, which the next check treats like no match.
    const match =
      matchRoute(routes, method, segments) ?? (method === 'HEAD' && matchRoute(routes, 'GET', segments));
    if (!match) throw new RequestError(404, `${role} has no ${method} /${segments.join('/')}`);
    return match;
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    // Pages learn the servers' clock from it.
    response.setHeader('date', new Date(control.now()).toUTCString());
    // Comes before `takeFault`, so a browser's preflight does not use up one of a fault's `times`.
    if (request.method === 'OPTIONS') {
      response.writeHead(204, {
        ...openHeaders,
        'access-control-allow-methods': 'GET, HEAD, POST, PUT, PATCH, DELETE',
        'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '*',
        'access-control-max-age': '86400',
      });
      response.end();
      return;
    }
    const url = new URL(request.url ?? '/', findPublicOrigin(request.headers));
    // `/sandbox/data-node/a/b` splits into an empty text, `sandbox`, `data-node`, `a` and `b`:
    // index 2 is the role, and from 3 on follow the segments for the route.
    const role = url.pathname.split('/')[2] ?? '';
    // Control is exempt, or a fault for all roles would also block the request that lifts it.
    const fault = role === 'control' ? undefined : control.takeFault(role, url.pathname + url.search);
    const delayMs = fault?.delayMs ?? (fault?.fault === 'slow' ? 3000 : 0);
    // An answer that is still held back does not keep the process alive.
    if (delayMs) await wait(delayMs, undefined, { ref: false });
    // Answers before the route is looked up, so a path that does not exist gets the fault's
    // status, too.
    if (typeof fault?.fault === 'number') {
      const body = `The sandbox was told to answer ${fault.fault}`;
      return send(request, response, { status: fault.fault, body }, fault);
    }
    const segments = url.pathname.split('/').slice(3);
    const { route, params } = findRoute(request, role, segments);
    // Has to follow the lookup, because the route sets the limit; `undefined` falls back to the
    // default of `readBody`.
    const body = await readBody(request, route.mostBodyBytes);
    const sandboxRequest: SandboxRequest = {
      method: request.method === 'HEAD' ? 'GET' : (request.method ?? 'GET'),
      path: `/${segments.map(decodeURIComponent).join('/')}`,
      params,
      query: url.searchParams,
      headers: request.headers,
      origin: `${url.origin}/sandbox/${role}`,
      body,
      json: () => readJson(body),
    };
    // The first answer is dropped, but its effects stay. The body is already in memory, so both
    // runs can read it.
    if (fault?.fault === 'twice') await route(sandboxRequest);
    await send(request, response, await route(sandboxRequest), fault);
  }

  return {
    async warmUp() {
      await warmUpWorkers(control.now());
      // A failure shows again when somebody asks for warnings.
      await listWarnedAreas(control.now()).catch(() => {});
    },
    handle(request, response, next) {
      if (!request.url?.startsWith('/sandbox/')) return next();
      answer(request, response).catch((error: unknown) => {
        // The client has gone.
        if ((error as NodeJS.ErrnoException).code === 'ECONNRESET') return response.destroy();
        // A `URIError` comes from a broken escape such as `%A` in a segment that gets decoded, and
        // becomes 400.
        const expected = error instanceof RequestError || error instanceof URIError;
        // The query holds the user's token.
        const path = request.url?.replace(/\?.*/, '');
        if (!expected) console.error(`sandbox: ${request.method} ${path} failed`, error);
        // The status can't be changed any more; a cut connection at least shows the client that
        // the answer is incomplete.
        if (response.headersSent) return response.destroy();
        const status = error instanceof RequestError ? error.status : expected ? 400 : 500;
        response.writeHead(status, { ...openHeaders, 'content-type': 'text/plain; charset=utf-8' });
        // The message of a fault may name files of this machine, or hold its whole trace.
        const text = expected ? (error as Error).message : 'The sample server failed; its console says why';
        response.end(request.method === 'HEAD' ? undefined : text);
      });
    },
  };
}

/**
 * Exactly `mostBytes` still passes. Beyond that, chunks are counted but not kept, so a huge body
 * does not fill the memory.
 */
async function readBody(request: IncomingMessage, mostBytes = 512 * 1024): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let length = 0;
  // Reads to the end in any case: whoever is still sending hears no answer.
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length <= mostBytes) chunks.push(chunk);
  }
  if (length > mostBytes) throw new RequestError(413, `Expected a body of at most ${mostBytes} bytes`);
  return Buffer.concat(chunks);
}

/**
 * Lists pass, while `null`, `5` and an empty body get 400. `T` is only a cast: the route has to
 * check the fields itself.
 */
function readJson<T>(body: Buffer): T {
  try {
    const value: unknown = JSON.parse(body.toString());
    if (value && typeof value === 'object') return value as T;
  } catch {
    // Answered below.
  }
  throw new RequestError(400, 'Expected a JSON object or list as the body');
}

async function send(request: IncomingMessage, response: ServerResponse, answer: Answer, fault?: Fault) {
  const { body, stream } = answer;
  let bytes: Buffer | undefined;
  let type = answer.type;
  if (body instanceof Uint8Array) {
    // Shares the memory instead of copying it; offset and length matter, as the array may be a
    // view of a larger buffer.
    bytes = Buffer.from(body.buffer, body.byteOffset, body.byteLength);
    type ??= 'application/octet-stream';
  } else if (typeof body === 'string') {
    bytes = Buffer.from(body);
    type ??= 'text/plain; charset=utf-8';
  } else if (body !== undefined) {
    // `null` gets here and goes out as the JSON text `null` with 200; only `undefined` means no
    // body.
    bytes = Buffer.from(JSON.stringify(body));
    type ??= 'application/json; charset=utf-8';
  }
  if (bytes && fault?.fault === 'nonsense') bytes = Buffer.from('<html>?%&{]\u0000 not what was asked for');
  // Halved before `content-length` is set, so 1001 bytes become a complete answer of 500.
  if (bytes && fault?.fault === 'truncated') bytes = bytes.subarray(0, bytes.length >> 1);

  // The route's own headers come last and win over the defaults. With a fault nothing may be
  // cached, or the spoiled answer would outlast it.
  const headers: Record<string, string | number> = {
    ...openHeaders,
    'cache-control':
      answer.maxAgeSeconds && !fault ? `public, max-age=${answer.maxAgeSeconds}` : 'no-cache, no-store',
    ...answer.headers,
  };
  if (type) headers['content-type'] = type;

  if (bytes && bytes.length >= smallestCompressedBytes && /^text|json|javascript|xml|svg/.test(type ?? '')) {
    const accepted = String(request.headers['accept-encoding'] ?? '');
    // Set even if the bytes stay plain, so that a cache keeps the variants apart.
    headers.vary = 'accept-encoding';
    if (/\bbr\b/.test(accepted)) {
      bytes = await compressWithBrotli(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } });
      headers['content-encoding'] = 'br';
    } else if (/\bgzip\b/.test(accepted)) {
      bytes = await compressWithGzip(bytes, { level: 5 });
      headers['content-encoding'] = 'gzip';
    }
  }
  if (bytes) headers['content-length'] = bytes.length;

  response.writeHead(answer.status ?? (bytes || stream ? 200 : 204), headers);
  // The head has promised the full length, so the client notices the missing half. Destroying
  // waits for the callback, or that first half might not get out.
  if (fault?.fault === 'cut off') {
    response.write(bytes?.subarray(0, bytes.length >> 1) ?? '', () => response.destroy());
  } else if (request.method === 'HEAD') response.end();
  else if (stream) stream(response);
  else response.end(bytes);
}
