import { onReturn } from '../events/onReturn';
import { whenOld } from '../events/whenOld';
import { accountNow } from '../network/accountClock';
import { logError } from '../network/errors';
import * as http from '../network/http';
import { dataSpecifications } from '../settings/dataSpecifications';
import { storage } from '../settings/storage';
import { store } from '../settings/store';
import type { StoreKey } from '../settings/StoreValues';
import { debounce } from '../utils';
import * as changes from './changes';
import { sendUnsent } from './idbInstances';
import { mergeChange } from './mergeChange';
import { takeFormerNotes } from './takeFormerNotes';

const path = '/users/settings';
const place = 'settings';
const version = 4;
const uploadDelayMs = 2000;

export interface CloudSettings {
  version: number;
  /** `settings_<key>` and `settings_<key>_ts` of each key. */
  data: Record<string, unknown>;
  storeTs: number;
}

/** What this device is like: the account learns it, but another device's answer would be wrong here. */
const deviceKeys: readonly StoreKey[] = ['usedLang', 'lastTimezoneOffset'];

/** The user whose account's settings were read in this run. */
let mergedUserId: number | undefined;
/** The account is asked one thing after the other: an answer may be older than what was sent meanwhile. */
let lastExchange: Promise<unknown> = Promise.resolve();

const getUserId = () => store.get('user')?.id ?? 0;

const getChangeTime = (key: StoreKey) => Number(storage.get(`settings_${key}_ts`) ?? 0);

function getSyncedKeys(): StoreKey[] {
  const keys = Object.keys(dataSpecifications) as StoreKey[];
  return keys.filter((key) => dataSpecifications[key]?.sync);
}

const getSharedKeys = () => getSyncedKeys().filter((key) => !deviceKeys.includes(key));

/** Keeps a value that is no change of the user's. */
function take(key: StoreKey, value: unknown, update: number): void {
  const options = { doNotSaveToCloud: true, update };
  if (value === null) store.remove(key, { ...options, doNotCheckValidity: true });
  else store.set(key, value as never, options);
  // A value that equals the one here was no change for the store.
  if (getChangeTime(key) !== update) storage.put(`settings_${key}_ts`, update);
}

/** Makes the user's change anew in a newer value. */
function rebase(change: changes.Change, newest: unknown, time: number): void {
  const value = mergeChange(newest, change);
  changes.forget(change);
  changes.note({ ...change, before: change.before && newest, value, time });
  take(change.key as StoreKey, value, time);
}

/**
 * Makes the settings of this device the user's. What another user has left goes, before anything that can fail; what
 * was changed while nobody was signed in stays.
 */
export function takeOver(userId: number): void {
  takeFormerNotes(getSyncedKeys());
  const owner = storage.get('settingsOwner');
  changes.claim(place, userId);
  if (owner === userId) return;
  storage.put('settingsOwner', userId);
  storage.put('storedSettings', 0);
  for (const key of getSharedKeys()) {
    const change = changes.find({ userId, place, key });
    if (change) rebase(change, store.getDefault(key), change.time);
    else if (owner !== null && getChangeTime(key)) take(key, null, changes.nobodysChoice);
  }
}

/** What the user has changed counts where it is later; in a list, beside what others have changed. */
function merge({ data, storeTs }: CloudSettings, userId: number): void {
  for (const key of getSharedKeys()) {
    const value = data[`settings_${key}`];
    if (value === undefined) continue;
    const time = Number(data[`settings_${key}_ts`] ?? 0);
    const change = changes.find({ userId, place, key });
    if (!change) {
      if (getChangeTime(key) < time) take(key, value, time);
      continue;
    }
    // A device whose clock is ahead can't have changed it after the account has heard of it.
    const isLater = Math.min(change.time, accountNow()) >= Math.min(time, storeTs || time);
    const isNobodys = change.time === changes.nobodysChoice;
    const hasList = change.before && JSON.stringify(mergeChange(value, change)) === JSON.stringify(value);
    if (!isNobodys && !hasList && (change.before || isLater)) {
      rebase(change, value, Math.max(change.time, time + 1));
    } else {
      changes.forget(change);
      take(key, value, time);
    }
  }
}

/** Yields whether the account had anything new. */
async function read(userId: number): Promise<boolean> {
  takeOver(userId);
  // A list is sent whole, so it must begin with all that the account has.
  const isListChanged = changes.list(place, userId).some(({ before }) => before);
  const storeTs = isListChanged ? 0 : Number(storage.get('storedSettings') ?? 0);
  const { status, data } = await http.get<CloudSettings>(path, { qs: { storeTs }, cache: false });
  if (getUserId() !== userId) throw new Error('Somebody else has signed in meanwhile');
  const isNew = status !== 204 && status !== 304;
  if (isNew && data.version > 1 && data.data) merge(data, userId);
  // What finds no room here has to come again at the next start.
  if (isNew && data.storeTs > storeTs) storage.put('storedSettings', storage.hasUnsaved ? 0 : data.storeTs);
  mergedUserId = userId;
  return isNew;
}

async function send(userId: number, attempts = 3): Promise<void> {
  const sent = changes.list(place, userId);
  if (!sent.length || !attempts) return;
  const data = Object.fromEntries(
    sent.flatMap(({ key, value, time }) => [
      [`settings_${key}`, value],
      [`settings_${key}_ts`, time],
    ]),
  );
  const body: CloudSettings = { version, data, storeTs: Math.max(...sent.map(({ time }) => time)) };
  const { status } = await http.post(path, { data: body });
  if (status >= 300) throw new Error(`Status code ${status}`);
  sent.filter(({ before }) => !before).forEach(changes.settle);
  if (!sent.some(({ before }) => before)) return;
  // Another device may have sent its list at the same moment.
  await read(userId);
  await send(userId, attempts - 1);
}

/** Yields false where it fails, or nobody is signed in. */
async function exchange(work: (userId: number) => Promise<boolean>, failure: string): Promise<boolean> {
  const turn = lastExchange.then(async () => {
    const userId = getUserId();
    return userId ? work(userId) : false;
  });
  lastExchange = turn.catch(() => {});
  try {
    return await turn;
  } catch (error) {
    logError('settings', failure, error);
    return false;
  }
}

/** Sends the settings whose change the account does not have yet; yields whether it has them all now. */
export async function storeSettings(): Promise<boolean> {
  const isSent = () => !changes.list(place, getUserId()).length;
  return (
    isSent() ||
    exchange(async (userId) => {
      if (isSent()) return true;
      await read(userId);
      await send(userId);
      return true;
    }, 'Cant save settings to the cloud')
  );
}

/** Yields whether the account had anything new. */
export async function loadAndMergeSettingFromCloud(): Promise<boolean> {
  const isNew = await exchange(read, 'Cant load/merge settings from cloud');
  if (isMerged()) void storeSettings();
  return isNew;
}

/** Whether this run has read the account's settings. */
export const isMerged = (): boolean => mergedUserId === getUserId();

/** Yields whether the account's settings are known here; asks for them if this run has not read them yet. */
export async function ensureMerged(): Promise<boolean> {
  if (!isMerged()) await loadAndMergeSettingFromCloud();
  return isMerged();
}

/** After a sign-in in another tab, which has taken over the settings of the account. */
export function takeSavedSettings(): void {
  for (const key of getSyncedKeys()) store.takeSaved(key);
}

export function init(): void {
  takeFormerNotes(getSyncedKeys());
  addEventListener('storage', ({ key }) => {
    const changed = getSharedKeys().find((ident) => key === `settings_${ident}`);
    if (changed) store.takeSaved(changed);
  });
  store.on('_cloudSync', debounce(storeSettings, uploadDelayMs));
  const renew = () => {
    if (!getUserId()) return;
    void loadAndMergeSettingFromCloud();
    void sendUnsent();
  };
  onReturn(renew);
  whenOld('account', () => (isMerged() ? Date.now() : 0), renew);
}
