import type { IncomingHttpHeaders, ServerResponse } from 'node:http';
import type { Accounts } from '../users/accounts';
import type { Gallery } from '../gallery';
import type { Organizations } from '../users/organizations';
import type { Uploads } from '../uploads/createUploads';

export interface SandboxRequest {
  method: string;
  /** Path below the role, decoded, with its leading slash. */
  path: string;
  /** The named segments of the route's pattern, decoded; `rest` holds what `*` matched. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** Address of the role as the client sees it, to build absolute addresses in answers. */
  origin: string;
  body: Buffer;
  /** The body read as JSON; a body that is none is answered with 400. */
  json: <T>() => T;
}

export interface Answer {
  /** 200, or 204 without a body. */
  status?: number;
  /** Bytes and texts go out as they are, anything else as JSON. */
  body?: unknown;
  /** Content type; guessed from the body if it is not given. */
  type?: string;
  /** How long browsers may keep the answer; without it they ask again each time. */
  maxAgeSeconds?: number;
  headers?: Record<string, string>;
  /** For event streams: writes the rest of the answer itself, after the head was sent. */
  stream?: (response: ServerResponse) => void;
}

export interface Route {
  (request: SandboxRequest): Answer | Promise<Answer>;
  /** A longer body is refused before the route is asked; 512 KiB if it is not given. */
  mostBodyBytes?: number;
}

/** A route for longer, or only for shorter, bodies than usual. In JSON a file can take twice its room. */
export const takeUpTo = (mostBodyBytes: number, route: Route): Route =>
  Object.assign(route, { mostBodyBytes });

/**
 * Routes by method and path below the role: `'GET /services/elevation/:lat/:lon'`, `'GET /img/*'`.
 * Fixed segments win over named ones, named ones over `*`. HEAD requests are answered by the GET route.
 */
export type Routes = Record<string, Route>;

export interface SandboxContext {
  /** Milliseconds of the sandbox's clock, which tests can freeze. Never read `Date.now()` in a role. */
  now: () => number;
  /** Who is signed in, for every role that keeps something of a user's. */
  accounts: Accounts;
  organizations: Organizations;
  /** The plugins from outside. */
  gallery: Gallery;
  /** The users' own files. */
  uploads: Uploads;
}

/** What one server answers. Called once a sandbox, so state that users make lives in its closure. */
export type Role = (context: SandboxContext) => Routes;

/** One server of several subjects. A route that two of them claim is refused: one would never be asked. */
export const joinRoles =
  (subjects: Role[]): Role =>
  (context) => {
    const routes = subjects.flatMap((subject) => Object.entries(subject(context)));
    refuseTwins(routes.map(([pattern]) => pattern));
    return Object.fromEntries(routes);
  };

function refuseTwins(patterns: string[]) {
  const known = new Set<string>();
  for (const pattern of patterns) {
    const unnamed = pattern.replace(/\/:[^/]+/g, '/:');
    if (known.has(unnamed))
      throw new Error(`sandbox: the route "${pattern}" is registered twice; remove one`);
    known.add(unnamed);
  }
}

/** Thrown by a route to answer with this status and a text that says what was wrong. */
export class RequestError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** Reads `lat` and `lon` of a route; answers with 400 if they are no place on Earth. */
export function readPlace({ params }: SandboxRequest): { lat: number; lon: number } {
  const [lat, lon] = [Number(params.lat), Number(params.lon)];
  if (!(Math.abs(lat) <= 90) || !(Math.abs(lon) <= 540)) {
    throw new RequestError(400, `Expected a latitude and a longitude, got "${params.lat}/${params.lon}"`);
  }
  return { lat, lon: ((((lon + 180) % 360) + 360) % 360) - 180 };
}

/** Checks the code of a language; answers with 400 if it can be none. */
export function readLanguage(code: string | null | undefined): string {
  const language = code ?? 'en';
  if (/^[a-z]{2}(-[A-Z]{2})?$/.test(language)) return language;
  throw new RequestError(400, `Expected the code of a language, got "${code}"`);
}

interface CompiledRoute {
  method: string;
  segments: string[];
  route: Route;
}

const segmentRank = (segment: string | undefined) =>
  segment === undefined ? 3 : segment === '*' ? 2 : segment.startsWith(':') ? 1 : 0;

export function compileRoutes(routes: Routes): CompiledRoute[] {
  refuseTwins(Object.keys(routes));
  return Object.entries(routes)
    .map(([pattern, route]) => {
      const [method = '', path = ''] = pattern.split(' ');
      return { method, segments: path.split('/').slice(1), route };
    })
    .sort((first, second) => {
      for (let i = 0; i < Math.max(first.segments.length, second.segments.length); i++) {
        const difference = segmentRank(first.segments[i]) - segmentRank(second.segments[i]);
        if (difference) return difference;
      }
      return 0;
    });
}

/** Finds the route of a request; the path's segments are still encoded. */
export function matchRoute(
  routes: CompiledRoute[],
  method: string,
  segments: string[],
): { route: Route; params: Record<string, string> } | undefined {
  for (const candidate of routes) {
    if (candidate.method !== method) continue;
    const open = candidate.segments.at(-1) === '*';
    if (open ? segments.length < candidate.segments.length : segments.length !== candidate.segments.length)
      continue;
    const params: Record<string, string> = {};
    const fits = candidate.segments.every((pattern, i) => {
      if (pattern === '*') params.rest = segments.slice(i).map(decodeURIComponent).join('/');
      else if (pattern.startsWith(':')) params[pattern.slice(1)] = decodeURIComponent(segments[i]!);
      else return pattern === segments[i];
      return true;
    });
    if (fits) return { route: candidate.route, params };
  }
  return undefined;
}
