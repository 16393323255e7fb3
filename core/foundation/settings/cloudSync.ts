import { onReturn } from '../events/onReturn';
import { whenDue } from '../events/whenDue';
import { accountNow } from '../network/accountClock';
import { logError } from '../network/errors';
import * as http from '../network/http';
import { dataSpecifications } from './dataSpecifications';
import { storage } from './storage';
import { store } from './store';
import type { StoreKey } from './StoreValues';
import { getUserId } from '../user/userState';
import { debounce } from '../utils';
import * as changes from '../collections/changes';
import { sendUnsent } from '../collections/idbInstances';
import { joinChanges, mergeChange } from '../collections/mergeChange';
import { takeFormerNotes } from './takeFormerNotes';

const path = '/users/settings';
const place = 'settings';
const version = 4;
const uploadDelayMs = 2000;
/** For so long another device may still send a list that it has read before this one's was there. */
const overlapMs = 5000;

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

const isEqual = (value: unknown, other: unknown) => JSON.stringify(value) === JSON.stringify(other);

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

/** What was changed in a list while nobody was signed in goes to the next user; the rest of the list is the former one's. */
function partFromFormerUser(): void {
  const lists = changes.list(place, 0).filter(({ before }) => before);
  lists.forEach(changes.settle);
  for (const change of lists) {
    const value = store.getDefault(change.key as StoreKey);
    changes.note({ ...change, ...joinChanges({ before: value, value }, change) });
  }
}

/**
 * Makes the settings of this device the user's. What another user has left goes, before anything that can fail; what
 * was changed while nobody was signed in stays.
 */
export function takeOver(userId: number): void {
  takeFormerNotes(getSyncedKeys());
  const owner = storage.get('settingsOwner');
  if (owner !== null && owner !== userId) partFromFormerUser();
  changes.claim(place, userId);
  if (owner === userId) return;
  storage.put('settingsOwner', userId);
  storage.put('storedSettings', 0);
  for (const key of getSharedKeys()) {
    const change = changes.find({ userId, place, key });
    if (change)
      take(key, owner === null ? change.value : mergeChange(store.getDefault(key), change), change.time);
    else if (owner !== null && getChangeTime(key)) take(key, null, changes.nobodysChoice);
  }
}

const readSetting = ({ data }: CloudSettings, key: string) => ({
  value: data[`settings_${key}`],
  time: Number(data[`settings_${key}_ts`] ?? 0),
});

const isSeen = (change: changes.Change) => changes.stateOf(change) === 'seen';

const listUnsent = (userId: number) => changes.list(place, userId).filter((change) => !isSeen(change));

/** Whether the account has something later, which for a list is one that was made with the change in it. */
function isSettled(change: changes.Change, account: CloudSettings): boolean {
  const { time } = readSetting(account, change.key);
  if (change.time === changes.nobodysChoice) return true;
  if (change.before) return isSeen(change) && time > change.sentAt!;
  // A device whose clock is ahead can't have changed it after the account has heard of it.
  return Math.min(change.time, accountNow()) < Math.min(time, account.storeTs || time);
}

/** Shows what the account had at a time, with what the user has changed since. */
function merge(account: CloudSettings, userId: number, askedAt: number): void {
  const own = changes.list(place, userId);
  for (const key of getSharedKeys()) {
    const { value, time } = readSetting(account, key);
    if (value === undefined) continue;
    const known = own.filter((change) => change.key === key);
    const left = known.filter((change) => !isSettled(change, account));
    known.filter((change) => !left.includes(change)).forEach(changes.settle);
    const merged = left.reduce<unknown>(mergeChange, value);
    const isThere = left.every(({ before }) => before) && isEqual(merged, value);
    if (!isThere) {
      take(key, merged, Math.max(left.at(-1)!.time, time + 1));
      const isLost = left.some((change) => isSeen(change) && !isEqual(mergeChange(value, change), value));
      if (isLost) changes.repeat({ userId, place, key }, askedAt);
      continue;
    }
    const isKept = getChangeTime(key) === time && isEqual(storage.get(`settings_${key}`), value);
    if (known.length ? !isKept : getChangeTime(key) < time) take(key, value, time);
    for (const change of left) {
      if (!isSeen(change)) changes.markSeen(change, askedAt);
      else if (askedAt - change.sentAt! >= overlapMs) changes.settle(change);
    }
    if (left.length) lookAgain();
  }
}

/** Asks for what is newer than `storeTs`; yields nothing where the account has no such thing. */
async function read(userId: number, storeTs: number): Promise<CloudSettings | null> {
  const askedAt = accountNow();
  const { status, data } = await http.get<CloudSettings>(path, { qs: { storeTs }, cache: 'no-store' });
  if (getUserId() !== userId) throw new Error('Somebody else has signed in meanwhile');
  mergedUserId = userId;
  if (status === 204 || status === 304) return null;
  // The first version had other settings, and an account may have none.
  const account = { ...data, data: (data.version > 1 && data.data) || {} };
  merge(account, userId, askedAt);
  // What finds no room here has to come again at the next start.
  if (account.storeTs > storeTs) storage.put('storedSettings', storage.hasUnsaved ? 0 : account.storeTs);
  return account;
}

/** A list is sent whole: the newest one of the account, with the user's changes in it. */
async function send(userId: number, attempts = 3): Promise<void> {
  const account = (await read(userId, 0)) ?? { version, data: {}, storeTs: 0 };
  const sent = listUnsent(userId);
  if (!sent.length || !attempts) return;
  const data: CloudSettings['data'] = {};
  for (const key of new Set(sent.map((change) => change.key))) {
    const { value, time } = readSetting(account, key);
    const own = sent.filter((change) => change.key === key);
    data[`settings_${key}`] = own.reduce<unknown>(mergeChange, value);
    data[`settings_${key}_ts`] = Math.max(own.at(-1)!.time, time + 1);
  }
  const body: CloudSettings = { version, data, storeTs: Math.max(...sent.map(({ time }) => time)) };
  const lists = sent.filter(({ before }) => before);
  // Before the request: its answer may get lost, and another device go on from what it has brought.
  lists.forEach(changes.markSent);
  const { status } = await http.post(path, { data: body });
  if (status >= 300) throw new Error(`Status code ${status}`);
  sent.filter(({ before }) => !before).forEach(changes.settle);
  // Another device may have sent its list at the same moment, so the next answer tells whether this one is there.
  if (lists.length) await send(userId, attempts - 1);
}

/** Yields false where it fails, or nobody is signed in. */
async function exchange(work: (userId: number) => Promise<boolean>, failure: string): Promise<boolean> {
  const turn = lastExchange.then(async () => {
    const userId = getUserId();
    if (!userId || store.isOutdated) return false;
    takeOver(userId);
    return work(userId);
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
  const isSent = () => !listUnsent(getUserId()).length;
  return (
    isSent() ||
    exchange(async (userId) => {
      if (!isSent()) await send(userId);
      return isSent();
    }, 'Cant save settings to the cloud')
  );
}

/** Yields whether the account had anything new. */
export async function loadAndMergeSettingFromCloud(): Promise<boolean> {
  const load = async (userId: number) => {
    const storeTs = Number(storage.get('storedSettings') ?? 0);
    const account = await read(userId, changes.list(place, userId).length ? 0 : storeTs);
    return (account?.storeTs ?? 0) > storeTs;
  };
  const isNew = await exchange(load, 'Cant load/merge settings from cloud');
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

const lookAgain = debounce(loadAndMergeSettingFromCloud, overlapMs);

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
  whenDue(() => !isMerged(), renew);
}
