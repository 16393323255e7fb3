import type { Page } from 'playwright';

/** Holds the requests for an address back; yields what lets them go on, with all that follow. */
export async function holdRequests(page: Page, address: string | RegExp): Promise<() => void> {
  let release = () => {};
  const isReleased = new Promise<void>((done) => (release = done));
  // The page may have given up a request by then.
  await page.route(address, (route) => isReleased.then(() => route.continue()).catch(() => {}));
  return release;
}
