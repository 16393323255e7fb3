import { accountNow } from '../network/accountClock';
import { storage } from '../settings/storage';
import { joinChanges } from './mergeChange';

/** What a user has changed and their account does not have yet. It waits on this device, whoever signs in meanwhile. */
export interface Change<Value = unknown> {
  /** 0 for whoever was signed out. */
  userId: number;
  /** The part of the account that it belongs to, such as `settings`. */
  place: string;
  key: string;
  /** When it was made, by the account's clock. */
  time: number;
  /** Null for what was removed. */
  value: Value;
  /** What the user had before, where only the difference may count. */
  before?: Value;
}

/** The time of what gives way to whatever the account has. */
export const nobodysChoice = 1;

const prefix = 'change/';

type Subject = Pick<Change, 'userId' | 'place' | 'key'>;

const nameOf = ({ userId, place, key }: Subject) => `${prefix}${userId}/${place}/${key}`;

export const find = <Value>(subject: Subject): Change<Value> | null =>
  storage.get(nameOf(subject)) as Change<Value> | null;

/** What the user has still to send to a place, the earliest change first. */
export function list<Value>(place: string, userId: number): Change<Value>[] {
  const names = storage.listKeys(nameOf({ userId, place, key: '' }));
  const found = names.map((name) => storage.get(name) as Change<Value> | null);
  return found.filter((change) => change !== null).sort((a, b) => a.time - b.time);
}

/** Goes on from a former change of the same thing, which another page of the app may have made. */
export function note(change: Omit<Change, 'time'> & { time?: number }): void {
  const former = find(change);
  const { before, value } = former ? joinChanges(former, change) : change;
  storage.put(nameOf(change), { time: accountNow(), ...change, before, value });
}

/** The account has it, or something newer. What the user has changed since stays. */
export function settle(change: Change): void {
  if (JSON.stringify(find(change)) === JSON.stringify(change)) forget(change);
}

export const forget = (subject: Subject): void => storage.remove(nameOf(subject));

/** Makes what was changed while nobody was signed in the user's; unless it `counts`, it gives way to what they have. */
export function claim(place: string, userId: number, counts = true): void {
  for (const change of list(place, 0)) {
    const own = { ...change, userId, time: counts ? change.time : nobodysChoice };
    if (counts || !find(own)) note(own);
    forget(change);
  }
}

/** What a sign-out leaves in the storage: it waits for the next sign-in of its user. */
export const listSaved = (): Record<string, unknown> =>
  Object.fromEntries(storage.listKeys(prefix).map((name) => [name, storage.get(name)]));
