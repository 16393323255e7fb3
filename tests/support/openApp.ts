import { chromium, type Browser, type Page } from 'playwright';
import { inject, onTestFailed, TestRunner } from 'vitest';
import { desktopPagePath } from '../../tools/page';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { chromiumFlags, findChromium } from '../../tools/chromium.mjs';
import { prepareStorage, screens, type DeviceState } from './devices';

export { screens };

/** Several browsers start at the same time. */
const launchTimeout = 180_000;

let browser: Promise<Browser> | undefined;

export interface OpenedApp {
  page: Page;
  /** What the page wrote to its console as warnings or errors, and uncaught errors. */
  complaints: string[];
  close: () => Promise<void>;
}

/**
 * Opens the running app in a browser context of its own; `path` is what follows the address, such as
 * `/#?wind,50,14,5`. `prepare` runs before the page is there.
 */
export async function openApp(
  path = '/',
  screen: keyof typeof screens = 'phone',
  prepare?: (page: Page) => Promise<unknown>,
  state?: DeviceState,
): Promise<OpenedApp> {
  browser ??= chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: chromiumFlags,
    timeout: launchTimeout,
  });
  const context = await (
    await browser
  ).newContext({
    ...screens[screen],
    permissions: ['geolocation'],
    geolocation: { latitude: 46.948, longitude: 7.447 },
    // Tests evaluate texts in the page, and plant markup that its policy would report.
    bypassCSP: true,
    ...state?.context,
  });
  // Several browsers draw maps in software at the same time.
  context.setDefaultTimeout(90_000);
  const page = await context.newPage();
  const complaints: string[] = [];
  page.on('console', (message) => {
    if (message.type() !== 'error' && message.type() !== 'warning') return;
    // The software GPU's remarks on its own speed, which come and go with the machine's load.
    if (message.text().includes('GL Driver Message (OpenGL, Performance')) return;
    complaints.push(`${message.text()} (${message.location().url})`);
  });
  page.on('pageerror', (error) => complaints.push(String(error)));
  if (TestRunner.getCurrentTest()) onTestFailed(() => keepEvidence(page, complaints));
  await prepareStorage(page, state);
  await prepare?.(page);
  const start = screen === 'desktop' ? path.replace(/^\//, desktopPagePath) : path;
  await page.goto((state?.context?.baseURL ?? inject('appUrl')) + start);
  const close = async () => {
    await keepEvidence(page, complaints);
    // An answer that a test is still forging would fail the whole run.
    if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' });
    await context.close();
  };
  return { page, complaints, close };
}

let failureCount = 0;

/** A failure that comes once in many runs must tell its cause at that once: what was on screen and in the console. */
async function keepEvidence(page: Page, complaints: string[]) {
  const test = TestRunner.getCurrentTest();
  if (test?.result?.state !== 'fail' || page.isClosed()) return;
  const path = `.cache/test-results/${test.name.replace(/\W+/g, '-').slice(0, 60)}-${++failureCount}.png`;
  await page.screenshot({ path, scale: 'css', timeout: 15_000 }).catch(() => {});
  console.log(`The screen at ${page.url()} is in ${path}. The console said:`, complaints.slice(-10));
}

/** Waits until the core has started and the weather's renderers are set up. */
export async function waitUntilDrawn({ page }: OpenedApp): Promise<void> {
  // A page that is being loaded again has no `K` at first.
  await page.waitForFunction(
    () => globalThis.K && 'store' in K && /\boverlay-\w/.test(document.body.className),
  );
}
