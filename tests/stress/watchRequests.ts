import type { Page, Request } from 'playwright';

/** Gives what tells whether some of a page's requests for these addresses are under way; streams do not count. */
export function watchRequests(page: Page, concerned: RegExp): () => boolean {
  const underWay = new Set<Request>();
  page.on('request', (request) => {
    if (concerned.test(request.url()) && request.resourceType() !== 'eventsource') underWay.add(request);
  });
  page.on('requestfinished', (request) => underWay.delete(request));
  page.on('requestfailed', (request) => underWay.delete(request));
  return () => underWay.size > 0;
}
