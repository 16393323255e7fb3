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
  /** When each field of the value was changed, where they count apart. */
  times?: Record<string, number>;
  /** What the user had before, where only the difference may count. */
  before?: Value;
  /** What the account may have of it already, though its answer has not come. */
  told?: Value;
  /** For a difference that consists of several: what the user had before each of them. */
  formers?: Value[];
  /** When it was last sent, where only the difference may count. */
  sentAt?: number;
  /** Whether an answer of the account has shown it. */
  isSeen?: boolean;
}

/**
 * How far a change has come. What the account takes as it is waits until it is settled. A difference stays noted after it
 * was sent: the answer may get lost, and another device may undo unknowingly what the account was seen to have.
 */
type ChangeState = 'waiting' | 'sent' | 'seen';

export const stateOf = ({ sentAt, isSeen }: Change): ChangeState =>
  isSeen ? 'seen' : sentAt ? 'sent' : 'waiting';

/** The time of what gives way to whatever the account has. */
export const nobodysChoice = 1;

const prefix = 'changes/';

type Subject = Pick<Change, 'userId' | 'place' | 'key'>;

/**
 * Each change has a name of its own: what another page of the app sends or takes back at the same time, it knows only as
 * it was some milliseconds ago.
 */
const nameOf = ({ userId, place, key, time }: Subject & { time: number }) =>
  `${prefix}${userId}/${place}/${time}/${key}`;

/** What the user has still to send to a place, the earliest change first. */
export function list<Value>(place: string, userId: number): Change<Value>[] {
  const names = storage.listKeys(`${prefix}${userId}/${place}/`);
  const found = names.map((name) => storage.get(name) as Change<Value> | null);
  return found.filter((change) => change !== null).sort((a, b) => a.time - b.time);
}

const listOf = ({ userId, place, key }: Subject) =>
  list(place, userId).filter((change) => change.key === key);

const join = (first: Change, second: Change): Change => ({
  ...(first.told !== undefined && { told: first.told }),
  ...second,
  ...joinChanges(first, second),
});

/** Makes one of the differences in a thing that were sent one after the other. */
export function joinSent<Value extends object>(sent: readonly Change<Value>[]): Change<Value> {
  const joinValues = (values: object[]) => Object.assign({}, ...values) as Value;
  // What a difference leaves alone may have been changed elsewhere.
  const formers = sent.map(({ value, before }) =>
    joinValues(Object.keys(value).map((name) => ({ [name]: before?.[name as keyof Value] }))),
  );
  const value = joinValues(sent.map(({ value }) => value));
  const before = joinValues(sent.map(({ before }) => before ?? {}).reverse());
  const told = sent.flatMap(({ told }) => told ?? []);
  return { ...sent.at(-1)!, value, before, formers: [...formers, ...told] };
}

/** All that the user has changed of one thing. */
export function find<Value>(subject: Subject): Change<Value> | null {
  const found = listOf(subject);
  return found.length ? (found.reduce(join) as Change<Value>) : null;
}

/** It waits from now on, together with a former change of the same thing, which another page of the app may have made. */
export function note(change: Omit<Change, 'time'> & { time?: number }): void {
  const formers = listOf(change).filter((former) => stateOf(former) !== 'seen');
  const joined = [...formers, { time: accountNow(), ...change }].reduce(join);
  formers.forEach(settle);
  storage.put(nameOf(joined), joined);
}

/** Notes that the account may have it from now on, whatever becomes of the answer; yields what is noted. */
export function markTold(change: Change): Change {
  const told = { ...change, told: change.value };
  storage.put(nameOf(told), told);
  return told;
}

/** Notes that it is being sent. */
export const markSent = (change: Change): void => advance(change, { sentAt: accountNow() });

/** Notes that an answer to a request of `askedAt` has shown it. */
export const markSeen = (change: Change, askedAt: number): void =>
  advance(change, { sentAt: change.sentAt ?? askedAt, isSeen: true });

function advance(change: Change, state: Pick<Change, 'sentAt' | 'isSeen'>): void {
  const name = nameOf(change);
  if (storage.hasKey(name)) storage.put(name, { ...change, ...state });
}

/** Whether it is noted as it was: another page may have sent it, and the user may have made another of it. */
export const isNoted = (change: Change): boolean =>
  JSON.stringify(storage.get(nameOf(change))) === JSON.stringify(change);

/** The account has it, or something newer. What the user has changed since stays. */
export function settle(change: Change): void {
  if (isNoted(change)) storage.remove(nameOf(change));
}

export const forget = (subject: Subject): void => listOf(subject).forEach(settle);

/** For what another device has undone unknowingly: it waits once more, as the user's wish of `time`. */
export function repeat(subject: Subject, time: number): void {
  const { value, before, time: madeAt } = find(subject)!;
  forget(subject);
  note({ ...subject, value, before, time: Math.max(time, madeAt) });
}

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
