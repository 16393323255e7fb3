import * as changes from '../collections/changes';
import * as cloudSync from '../settings/cloudSync';
import { clearIndexedDB, sendUnsent } from '../collections/idbInstances';
import { broadcast } from '../events/broadcast';
import { getDeviceID } from '../host/device';
import { clearNativeData, stopMirroring } from '../host/nativeStorage';
import { logError } from '../network/errors';
import * as http from '../network/http';
import { servers } from '../network/servers';
import * as deviceLogging from '../reports/deviceLogging';
import { logEvent } from '../reports/log';
import { storage } from '../settings/storage';
import { bestEffort, getNativePlugin, wait } from '../utils';
import { tellOtherPages } from './otherPages';

interface SocialLoginPlugin {
  logout: (options: { provider: string }) => Promise<void>;
}

/** So long a sign-out waits for what it can do without; the account itself gets all the time that a request has. */
const signOutPatienceMs = 5000;

function logoutFromProviders(): void {
  const plugin = getNativePlugin<SocialLoginPlugin>('SocialLogin');
  const report = (error: unknown) =>
    logError('user', 'Error while logging out from mobile providers:', error);
  for (const provider of ['facebook', 'google']) plugin?.logout({ provider }).catch(report);
}

/** Signs out, removes what the account left on this device and starts the app anew. */
export async function logout(): Promise<void> {
  const step = (run: () => Promise<unknown>, text: string) =>
    bestEffort('user', run, null, `Logout: ${text}`);
  const tryFor = (run: () => Promise<unknown>) => () => Promise.race([run(), wait(signOutPatienceMs)]);
  await step(tryFor(deviceLogging.deactivateCurrentDevice), 'device deactivation');
  await step(tryFor(cloudSync.storeSettings), 'storing settings');
  await step(tryFor(sendUnsent), 'storing collections');
  await step(() => http.get(`${servers.account}/api/logout`, { cache: false }), 'account logout');
  logoutFromProviders();
  await clearAllLocalData(changes.listSaved());
  logEvent('logout');
  broadcast.emit('reloadMobileApp');
}

/** A setting or an answer that still comes in must not bring anything back. */
const stopStoring = () => void Object.assign(storage, { isAvbl: false, put: () => false });

function clearLocalStorage(kept: Record<string, unknown>): void {
  if (!storage.isAvbl) return;
  const deviceId = getDeviceID();
  localStorage.clear();
  for (const [key, value] of Object.entries({ ...kept, UUID: deviceId })) storage.put(key, value);
  stopStoring();
}

/** After another page has cleared all data: what this one still knows of the user goes too. */
export function startAnew(): void {
  stopStoring();
  location.reload();
}

/**
 * Leaves the device's id and what is `kept` for the local storage; yields the stores that could not be cleared.
 * Nothing is written any more until the app has started anew.
 */
export async function clearAllLocalData(kept: Record<string, unknown> = {}): Promise<string[]> {
  stopMirroring();
  const steps = {
    'local storage': () => clearLocalStorage(kept),
    IndexedDB: clearIndexedDB,
    'native storage': clearNativeData,
  };
  const failed: string[] = [];
  for (const [name, clear] of Object.entries(steps)) {
    try {
      await clear();
    } catch (error) {
      logError('user', `Clearing ${name}`, error);
      failed.push(name);
    }
  }
  tellOtherPages('cleared');
  return failed;
}
