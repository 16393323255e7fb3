import type { IncomingMessage, ServerResponse } from 'node:http';

export type Handle = (request: IncomingMessage, response: ServerResponse, next: () => void) => void;

/** The sample back end: every server role below `/sandbox/<role>/`; all other requests go to `next`. */
export function createSandbox(): { handle: Handle } {
  return {
    handle(request, response, next) {
      if (!request.url?.startsWith('/sandbox/')) return next();
      response.writeHead(404, { 'content-type': 'text/plain' }).end('No such role');
    },
  };
}
