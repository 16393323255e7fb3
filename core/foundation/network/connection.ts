import { servers } from './servers';
import { store } from '../settings/store';
import { wait } from '../utils';
import { failWhenStalled, StallError } from './stalling';

const firstRetryMs = 2000;
const longestRetryMs = 12_000;
const secondQuestionMs = 500;

/** The test under way; while the app is offline, when only the timer tests, the one that found it so. */
let test: Promise<void> | null = null;
let retryMs = firstRetryMs;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Rejects when the question gets lost. */
async function ask(): Promise<boolean> {
  // A browser that is driven by a test drops requests which end like its own for the icon.
  const { status, headers } = await failWhenStalled(
    fetch(`${servers.webSite}/img/favicon.ico?probe`, { method: 'HEAD', cache: 'no-store' }),
  );
  // A network answers everything with its own page until the user has signed in there.
  const isPage = headers.get('content-type')?.includes('text/html');
  // No wait would bring the icon to a server that lacks it, and the server is there.
  return status === 404 || (status >= 200 && status < 400 && !isPage);
}

const isReachable = () => ask().catch(() => false);

/** Not every client may come back to a server in the same moment. */
function planRetry(): void {
  retryTimer = setTimeout(testAgain, retryMs * (0.5 + Math.random()));
  retryMs = Math.min(1.5 * retryMs, longestRetryMs);
}

async function testAgain(): Promise<void> {
  retryTimer = undefined;
  if (await isReachable()) showConnection(true);
  else planRetry();
}

/** For the device's own line, or a user who has come back: nobody else does at this moment. */
function testAtOnce(): void {
  if (!retryTimer) return void testNetworkConnection();
  clearTimeout(retryTimer);
  retryMs = firstRetryMs;
  void testAgain();
}

function showConnection(isOnline: boolean): void {
  if (isOnline) {
    test = null;
    retryMs = firstRetryMs;
  }
  document.body.classList.toggle('connection-is-offline', !isOnline);
  store.set('connection', isOnline);
}

async function testNow(): Promise<void> {
  const isOnline = await ask().catch(async (error: unknown) => {
    // Any one question may get lost on a poor line; silence has lasted long enough.
    if (error instanceof StallError || !navigator.onLine) return false;
    await wait(secondQuestionMs);
    return isReachable();
  });
  showConnection(isOnline);
  if (!isOnline) planRetry();
}

/** Finds out whether the servers can be reached; `connection` of the store tells it. */
export function testNetworkConnection(): Promise<void> {
  return (test ??= testNow());
}

/** After a failed request: when the app is offline, waits for the end of that. Yields whether there is any use in trying again. */
export async function waitForConnection(signal?: AbortSignal): Promise<boolean> {
  await testNetworkConnection();
  if (store.get('connection') || signal?.aborted) return false;
  return new Promise((resolve) => {
    const end = (isOnline: boolean) => {
      store.off(listener);
      signal?.removeEventListener('abort', giveUp);
      resolve(isOnline);
    };
    const giveUp = () => end(false);
    const listener = store.on('connection', () => end(true));
    signal?.addEventListener('abort', giveUp);
  });
}

export function init(): void {
  addEventListener('online', testAtOnce);
  store.on('visibility', (isVisible) => {
    if (isVisible && retryTimer) testAtOnce();
  });
  addEventListener('offline', () => void testNetworkConnection());
}
