import type { IncomingHttpHeaders } from 'node:http';
import { isIP } from 'node:net';
import { hostname as getMachineName } from 'node:os';
import { RequestError } from './routes';

/**
 * Whether a request is meant for this machine. A foreign page can point its own name here, and would then count as
 * the app's own origin; it can't do so with a number or with one of the machine's names.
 */
export function isOwnHost({ host }: IncomingHttpHeaders, listensOn?: string): boolean {
  const name = new URL(`http://${host}`).hostname;
  const machine = getMachineName().toLowerCase();
  const names = ['localhost', ...(listensOn ? [listensOn.toLowerCase(), machine, `${machine}.local`] : [])];
  return names.includes(name) || isIP(name.replace(/^\[|\]$/g, '')) !== 0;
}

/**
 * What clients reach this server by. A proxy tells it in headers of its own, since `Host` has to be this machine's; where
 * there are several, the first has heard it from the client.
 */
export function findPublicOrigin(headers: IncomingHttpHeaders): string {
  const readFirst = (name: string) => headers[name]?.toString().split(',')[0];
  const host = readFirst('x-forwarded-host') ?? headers.host ?? 'localhost';
  const origin = `${readFirst('x-forwarded-proto') ?? 'http'}://${host}`;
  if (URL.canParse(origin)) return origin;
  throw new RequestError(400, 'Expected the name of a host');
}

/** For routes that steer the sandbox or publish code: this machine's tools and the app's own pages may, nobody else. */
export function requireOwnOrigin(headers: IncomingHttpHeaders): void {
  const { origin, host } = headers;
  const isOwn = origin === undefined || (URL.canParse(origin) && new URL(origin).host === host);
  // Through a proxy comes anybody.
  const isForwarded = Object.keys(headers).some((name) => name.startsWith('x-forwarded-'));
  if (isOwn && !isForwarded) return;
  throw new RequestError(403, 'This route is only open to this machine and to the pages that it serves');
}
