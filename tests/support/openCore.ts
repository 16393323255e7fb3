import type { Page } from 'playwright';
import { openApp, type OpenedApp, type screens } from './openApp';

declare global {
  /** What plugins import as `@kovraCore`, for functions that run in the page. */
  var core: typeof import('@kovraCore');
}

/** Starts what knows the user and the servers, without map and screens; needed again after a reload. */
export async function startCore(page: Page): Promise<void> {
  // As a text, since the test's own module loader would take the import for its own.
  await page.evaluate(`import('@kovraCore').then((core) => { globalThis.core = core; })`);
  await page.evaluate(() => {
    core.userFavs.init();
    core.errorLogger.init();
    core.device.init();
    core.sessionTracking.init();
    core.authParams.init();
    core.http.init();
    core.connection.init();
    core.geolocation.init();
    core.ga.init();
    core.log.init();
    core.cloudSync.init();
    core.userAlerts.init();
    core.user.init();
    core.nativeStorage.init();
    core.showableErrorsService.init();
    core.broadcast.emit('dependenciesResolved');
  });
}

/** Keeps the page's own program from starting; its script stays there as a plain text. */
export async function holdStart(page: Page): Promise<void> {
  // A route would do too, but with one the browser's driver blocks the app's test of its connection.
  await page.addInitScript(() => {
    const observer = new MutationObserver((changes) => {
      for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
        if (node instanceof HTMLScriptElement && node.type === 'module') node.type = 'text/plain';
      }
    });
    observer.observe(document, { childList: true, subtree: true });
  });
}

/** Opens the page without the app and starts the core's services in it. */
export async function openCore(
  screen: keyof typeof screens = 'phone',
  prepare?: (page: Page) => Promise<unknown>,
): Promise<OpenedApp> {
  const app = await openApp('/', screen, async (page) => {
    await holdStart(page);
    await prepare?.(page);
  });
  await startCore(app.page);
  return app;
}
