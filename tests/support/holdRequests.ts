import type { Page } from 'playwright';

/**
 * In the page: stretches the waits of this length. The app gives a silent server up after 30 s; a busy machine may need
 * more for what a test does meanwhile.
 */
export function waitLonger(waitMs = 30_000) {
  const { setTimeout } = window;
  const wait = (run: () => void, ms?: number, ...args: unknown[]) =>
    setTimeout(run, ms === waitMs ? 10 * ms : ms, ...args);
  Object.assign(window, { setTimeout: wait });
}

/** Holds the requests for an address back; yields what lets them go on, with all that follow. */
export async function holdRequests(page: Page, address: string | RegExp): Promise<() => void> {
  let release = () => {};
  const isReleased = new Promise<void>((done) => (release = done));
  await page.addInitScript(waitLonger);
  await page.evaluate(waitLonger, undefined);
  // The page may have given up a request by then.
  await page.route(address, (route) => isReleased.then(() => route.fallback()).catch(() => {}));
  return release;
}
