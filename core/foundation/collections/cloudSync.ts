import { dataSpecifications } from '../settings/dataSpecifications';
import { logError } from '../network/errors';
import * as http from '../network/http';
import { storage } from '../settings/storage';
import { store } from '../settings/store';
import type { StoreKey } from '../settings/StoreValues';
import { debounce } from '../utils';

const path = '/users/settings';
const version = 4;
const uploadDelayMs = 2000;

interface CloudSettings {
  version: number;
  /** `settings_<key>` and `settings_<key>_ts` of each key. */
  data: Record<string, unknown>;
  storeTs: number;
}

/** What this device is like: the account learns it, but another device's answer would be wrong here. */
const deviceKeys: readonly StoreKey[] = ['usedLang', 'lastTimezoneOffset'];

/** Change time by key. */
type Times = Record<string, number>;

interface SyncState {
  /** Whose settings these are; 0 for a mix of several users'. */
  userId: number;
  /**
   * Of each key, the change that the account has. A key with a later change is still to be sent, whatever
   * has been exchanged since.
   */
  taken: Times;
}

/** The user whose account's settings were read in this run. */
let mergedUserId: number | undefined;

const readState = () => storage.get('syncedSettings') as SyncState | null;

/** The account's own time of what was last taken from it. */
const readStoreTs = () => Number(storage.get('storedSettings') ?? 0);

const getChangeTime = (key: StoreKey) => Number(storage.get(`settings_${key}_ts`) ?? 0);

const getUserId = () => store.get('user')?.id ?? 0;

function getSyncedKeys(): StoreKey[] {
  const keys = Object.keys(dataSpecifications) as StoreKey[];
  return keys.filter((key) => dataSpecifications[key]?.sync);
}

/** To have sent a change makes nobody the owner of what another has left here: only their account's settings do. */
function saveTaken(times: Times, isRead = false): void {
  const { userId, taken } = readState() ?? { userId: getUserId() };
  const owner = isRead || userId === getUserId() ? getUserId() : 0;
  storage.put('syncedSettings', { userId: owner, taken: { ...taken, ...times } });
}

/** What sign-outs could not send, by user id: it waits on this device until its user signs in again. */
const readWaiting = () => (storage.get('waitingSettings') ?? {}) as Record<string, CloudSettings['data']>;

/** The settings whose change the account has not taken yet, and when they were changed. */
function collectUnsent(): { data: CloudSettings['data']; sent: Times } {
  const taken = readState()?.taken ?? {};
  const sent: Times = {};
  const data: CloudSettings['data'] = {};
  for (const key of getSyncedKeys()) {
    const time = getChangeTime(key);
    if (time <= (taken[key] ?? 0)) continue;
    sent[key] = time;
    data[`settings_${key}`] = store.get(key, { forceGet: true });
    data[`settings_${key}_ts`] = time;
  }
  return { data, sent };
}

/** What a sign-out leaves in the storage. */
export function listWaiting(): Record<string, unknown> {
  const { data } = collectUnsent();
  const isUnsent = getUserId() && Object.keys(data).length;
  const waiting = readWaiting();
  if (isUnsent) waiting[getUserId()] = { ...waiting[getUserId()], ...data };
  return Object.keys(waiting).length ? { waitingSettings: waiting } : {};
}

/** When a session ends by itself, what it could not send stays its user's, whoever signs in next. */
export function setUnsentAside(): void {
  if (!getUserId()) return;
  const { sent } = collectUnsent();
  for (const [key, value] of Object.entries(listWaiting())) storage.put(key, value);
  saveTaken(sent);
}

/** Sends the settings whose change the account has not taken yet; yields whether it has them all now. */
export async function storeSettings(): Promise<boolean> {
  const { data, sent } = collectUnsent();
  const times = Object.values(sent);
  // An upload that was due when the session ended would give its user what somebody has changed since.
  if (!times.length || !getUserId()) return !times.length;
  try {
    const body: CloudSettings = { version, data, storeTs: Math.max(...times) };
    const { status } = await http.post(path, { data: body });
    if (status < 300) {
      saveTaken(sent);
      return true;
    }
    logError('settings', `Cant save settings to the cloud. Status code ${status}`);
  } catch (error) {
    logError('settings', 'Cant save settings to the cloud', error);
  }
  return false;
}

/** For each key the later change wins; `isOthers` tells that the settings here belong to another account. */
function merge(data: CloudSettings['data'], isOthers: boolean): void {
  const { [getUserId()]: waiting = {}, ...othersWaiting } = readWaiting();
  const known = readState()?.taken ?? {};
  const taken: Times = {};
  for (const key of getSyncedKeys()) {
    const timeOf = (source: CloudSettings['data']) => Number(source[`settings_${key}_ts`] ?? 0);
    const isWaiting = timeOf(waiting) > timeOf(data);
    const source = isWaiting ? waiting : data;
    const value = source[`settings_${key}`];
    if (deviceKeys.includes(key)) continue;
    const changed = getChangeTime(key);
    const isOwn = !isOthers || changed > (known[key] ?? 0);
    if (value === undefined) {
      // The other's goes, as with a sign-out. What nobody has changed must not become news for the account.
      if (!isOwn && changed) {
        store.remove(key, { doNotCheckValidity: true, doNotSaveToCloud: true, update: 1 });
        // The other's change may come from a device whose clock is ahead: this user's next one counts all the same.
        taken[key] = getChangeTime(key);
      }
      continue;
    }
    const update = timeOf(source);
    taken[key] = timeOf(data);
    if (isOwn && changed && changed >= update) continue;
    if (value === null) store.remove(key, { doNotCheckValidity: true, doNotSaveToCloud: true, update });
    else store.set(key, value as never, { doNotSaveToCloud: true, update });
    // A value that equals the one here was no change for the store.
    if (getChangeTime(key) < update) storage.put(`settings_${key}_ts`, update);
    if (!isWaiting) taken[key] = Math.max(update, getChangeTime(key));
  }
  saveTaken(taken, true);
  if (Object.keys(waiting).length) storage.put('waitingSettings', othersWaiting);
}

/** Yields whether the account had anything new. */
export async function loadAndMergeSettingFromCloud(): Promise<boolean> {
  const owner = readState()?.userId;
  const isOthers = owner !== undefined && owner !== getUserId();
  const storeTs = isOthers ? 0 : readStoreTs();
  try {
    const { status, data } = await http.get<CloudSettings>(path, { qs: { storeTs }, cache: false });
    const isNew = status !== 204 && status !== 304;
    merge((isNew && data.version > 1 && data.data) || {}, isOthers);
    // What finds no room here has to come again at the next start.
    if (isOthers || (isNew && data.storeTs > storeTs))
      storage.put('storedSettings', isNew && !storage.hasUnsaved ? data.storeTs : 0);
    mergedUserId = getUserId();
    void storeSettings();
    return isNew;
  } catch (error) {
    logError('settings', 'Cant load/merge settings from cloud', error);
    return false;
  }
}

/** Whether this run has read the account's settings. */
export const isMerged = (): boolean => mergedUserId === getUserId();

/** Yields whether the account's settings are known here; asks for them if this run has not read them yet. */
export async function ensureMerged(): Promise<boolean> {
  if (!isMerged()) await loadAndMergeSettingFromCloud();
  return isMerged();
}

/** What another tab has added to a list, such as a pin, would be lost as soon as this one adds to the older list. */
function takeListOfOtherTab({ key }: StorageEvent): void {
  const changed = getSyncedKeys().find((ident) => key === `settings_${ident}`);
  if (changed && Array.isArray(store.get(changed))) store.takeSaved(changed);
}

/** After a sign-in in another tab, which has taken over the settings of the account. */
export function takeSavedSettings(): void {
  for (const key of getSyncedKeys()) store.takeSaved(key);
}

export function init(): void {
  addEventListener('storage', takeListOfOtherTab);
  store.on('_cloudSync', debounce(storeSettings, uploadDelayMs));
  store.on('connection', (isOnline) => {
    if (isOnline && store.get('user')) void storeSettings();
  });
}
