import { servers } from './servers';
import { store } from './store';

const retryMs = 2000;

/** Set while a test runs and for as long as the app is offline, when only the timer tests. */
let isBusy = false;

async function isReachable(): Promise<boolean> {
  try {
    const { status } = await fetch(`${servers.webSite}/img/favicon.ico`, {
      method: 'HEAD',
      cache: 'no-store',
    });
    return status >= 200 && status < 400;
  } catch {
    return false;
  }
}

async function testAgain(): Promise<void> {
  if (await isReachable()) showConnection(true);
  else setTimeout(testAgain, retryMs);
}

function showConnection(isOnline: boolean): void {
  isBusy = !isOnline;
  document.body.classList.toggle('connection-is-offline', !isOnline);
  store.set('connection', isOnline);
}

/** Finds out whether the servers can be reached; `connection` of the store tells it. */
export async function testNetworkConnection(): Promise<void> {
  if (isBusy) return;
  isBusy = true;
  const isOnline = await isReachable();
  showConnection(isOnline);
  if (!isOnline) setTimeout(testAgain, retryMs);
}

export function init(): void {
  addEventListener('online', () => void testNetworkConnection());
  addEventListener('offline', () => void testNetworkConnection());
}
