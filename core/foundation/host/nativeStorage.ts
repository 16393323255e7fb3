import { broadcast } from '../events/broadcast';
import { dataSpecifications } from '../settings/dataSpecifications';
import { getDeviceID } from './device';
import { logError } from '../network/errors';
import { hostSettings } from './hostSettings';
import { IDB } from '../collections/IDB';
import { checkBackup, clearBackup, migrate, saveBackup, stopBackups } from './nativeBackup';
import { getNativeKeyValues, type NativeKeyValues } from '../settings/PersistentStorage';
import { platform } from '../page/rootScope';
import * as showableErrorsService from '../reports/showableErrorsService';
import { store } from '../settings/store';
import type { StoreKey } from '../settings/StoreValues';
import * as userFavs from '../user/userFavs';
import { debounce, getNativePlugin, wait } from '../utils';

interface CloudPlugin {
  set: (entry: { key: string; value: string }) => Promise<void>;
  delete: (entry: { key: string }) => Promise<void>;
}

interface WatchPlugin {
  sendDataToWatch: (entry: { key: string; value: string }) => Promise<void>;
  isPaired: () => Promise<{ value: boolean }>;
}

interface WidgetPlugin {
  refresh: () => Promise<void>;
}

const writeDelayMs = 2000;
/** How long a sign-out waits for each answer of the host. */
const patienceMs = 3000;

const pending = new Map<string, unknown>();
let isStopped = false;

const report = (text: string, error?: unknown, key?: string) =>
  logError('nativeStorage', text, error, key ? { tags: { key } } : undefined);

const onIos = <Plugin>(name: string) => (platform === 'ios' ? getNativePlugin<Plugin>(name) : null);
const getCloud = () => onIos<CloudPlugin>('KovraCloudKitPlugin');
const getWatch = () => onIos<WatchPlugin>('KovraWatchPlugin');
const getWidgets = () => onIos<WidgetPlugin>('KovraWidgetPlugin');

const getMirroredKeys = () =>
  (Object.keys(dataSpecifications) as StoreKey[]).filter((key) => dataSpecifications[key]?.nativeSync);

const getErrorCode = (error: unknown) => String((error as { code?: unknown } | null)?.code);

/** Only a watch needs the cloud store, so its failures concern only who has one. */
async function onCloudError(key: string, error: unknown): Promise<void> {
  const code = getErrorCode(error);
  try {
    if (code === '7' || !(await getWatch()?.isPaired())?.value) return;
  } catch (failure) {
    return report('KovraWatchPlugin error: Cannot get isPaired info', failure);
  }
  if (code === '9' || code === '25') {
    showableErrorsService.add({ errorId: `ICLOUD_${code}`, category: 'iCloud' });
  } else {
    report('Error saving something to iCloud', error, key);
  }
}

function write(native: NativeKeyValues, key: string, value: string): void {
  native.set({ key, value }).catch((error: unknown) => report('Error saving to native Storage', error));
  getCloud()
    ?.set({ key, value })
    .then(
      () => showableErrorsService.resolveCategory('iCloud'),
      (error: unknown) => onCloudError(key, error),
    );
  getWidgets()
    ?.refresh()
    .catch(() => {});
}

const flush = debounce(() => {
  const native = getNativeKeyValues();
  if (!native || isStopped) return;
  for (const [key, value] of pending) write(native, key, JSON.stringify(value) ?? 'null');
  pending.clear();
}, writeDelayMs);

function queue(key: string, value: unknown): void {
  if (isStopped) return;
  pending.set(key, value);
  flush();
}

async function queueFavourites(): Promise<void> {
  queue('favs', await userFavs.getAll());
}

function sendToWatch(key: string, value: unknown): Promise<void> | undefined {
  return getWatch()?.sendDataToWatch({ key, value: JSON.stringify(value) ?? 'null' });
}

/** For the rest of the run nothing more is written. */
export function stopMirroring(): void {
  isStopped = true;
  pending.clear();
  stopBackups();
}

/** The codes of a host that lacks the store, and of a phone without a cloud account: nothing can lie there. */
const codesOfNoStore = ['UNIMPLEMENTED', '9'];

/** Yields whether the host has confirmed all of these removals in time. */
async function confirmRemovals(removals: (Promise<unknown> | undefined)[]): Promise<boolean> {
  const results = await Promise.race([Promise.allSettled(removals), wait(patienceMs)]);
  const isGone = (result: PromiseSettledResult<unknown>) =>
    result.status === 'fulfilled' || codesOfNoStore.includes(getErrorCode(result.reason));
  return Boolean(results && results.every(isGone));
}

/** Removes the account's copies from the host; the device's own id stays. Tries them all before it fails. */
export async function clearNativeData(): Promise<void> {
  stopMirroring();
  const keys = [...getMirroredKeys(), 'favs'];
  const isGone = {
    backup: await confirmRemovals([clearBackup()]),
    preferences: await confirmRemovals(keys.map((key) => getNativeKeyValues()?.remove({ key }))),
    cloud: await confirmRemovals(keys.map((key) => getCloud()?.delete({ key }))),
  };
  sendToWatch('authHash', null)?.catch((error: unknown) => report('Logout: notifying the watch', error));
  getWidgets()
    ?.refresh()
    .catch((error: unknown) => report('Logout: refreshing the widgets', error));
  const left = Object.entries(isGone)
    .filter(([, gone]) => !gone)
    .map(([name]) => name);
  if (left.length) throw new Error(`nativeStorage: the host did not clear its ${left.join(', ')}`);
}

/** Mirrors settings and favourites for widgets and the watch. The metrics have declared their keys by then. */
export function init(): void {
  const native = getNativeKeyValues();
  if (!native) return;
  const group = hostSettings.appGroup;
  native.configure({ group }).catch((error: unknown) => report('Unable to choose the storage group', error));
  void migrate();
  void checkBackup();
  for (const key of getMirroredKeys()) {
    queue(key, store.get(key));
    if (dataSpecifications[key]?.watchSync) sendToWatch(key, store.get(key))?.catch(() => {});
  }
  queue('UUID', getDeviceID());
  store.on('_nativeSync', (key, value) => {
    queue(key, value);
    void saveBackup();
  });
  // What the user has not chosen follows their country, which is no change of the settings.
  store.on('hourFormat', (hourFormat) => queue('hourFormat', hourFormat));
  broadcast.on('metricChanged', (metric) => {
    if (metric) return;
    for (const key of getMirroredKeys()) if (key.startsWith('metric_')) queue(key, store.get(key));
  });
  IDB.idbEmitter.on('_nativeSync', ({ storeId, syncToNativeStorage }) => {
    if (storeId !== 'userFavs' || !syncToNativeStorage) return;
    void queueFavourites().then(saveBackup);
  });
  void queueFavourites();
}
