import type { Page } from 'playwright';

declare global {
  /** Of a page with `waitLonger`: runs what it holds back. */
  var endWaits: () => void;
}

/**
 * Runs in a page, best before its own scripts: timers of these lengths rest until the test ends them. A busy machine may
 * need more for what a test does meanwhile. By default they are those after which the app gives a silent server up.
 */
export function waitLonger(lengthsMs: number | number[] = 30_000): void {
  const held = new Map<unknown, () => void>();
  const { setTimeout, clearTimeout } = window;
  const hold =
    (start: typeof setTimeout) =>
    (run: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) => {
      if (![lengthsMs].flat().includes(ms!)) return start(run, ms, ...args);
      const id = setTimeout(() => {});
      held.set(id, () => run(...args));
      return id;
    };
  // The page's ids are the same for both kinds.
  const drop = (id?: number) => {
    held.delete(id);
    clearTimeout(id);
  };
  Object.assign(window, {
    setTimeout: hold(setTimeout),
    setInterval: hold(setInterval as typeof setTimeout),
    clearTimeout: drop,
    clearInterval: drop,
    endWaits() {
      const runs = [...held.values()];
      held.clear();
      for (const run of runs) run();
    },
  });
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
