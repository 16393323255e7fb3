import { accountNow } from '../network/accountClock';
import { getHttpErrStatus, logError } from '../network/errors';
import { isFinalStatus } from '../network/statuses';
import { appServices } from '../page/appServices';
import { t } from '../texts/trans';
import { getUserId, isLoggedIn } from '../user/userState';
import type { AccountCollection, CloudItem } from './AccountCollection';
import * as changes from './changes';
import { ownerKey, type DeviceStore } from './DeviceStore';
import { UserTurns } from './UserTurns';

const lastTimeUpdatedKey = '__lastTimeUpdated';
/** Keys that a version before has still to send. */
const unsentKey = '__unsent';

/** For so long another device may still send an item that it has read before a change of this one was there. */
export const overlapMs = 5000;

const tellRefusal = () =>
  appServices.displayTopMessage({ type: 'error', html: t.CHANGE_NOT_SAVED, timeout: 5000 });

/** Makes a change of a part in the newest record; yields that very record where nothing is left to change. */
export type Merge<Value> = (newest: Value, change: changes.Change<object>) => Value;

/**
 * What the account is told of the changes in a store, and what the store takes over from there. `IDB` describes what it
 * gives out of it.
 */
export class AccountExchange<Value extends object> {
  private readonly turns = new UserTurns(() => this.makeOwn(getUserId(), true));
  /** What another user had left here has gone since the last load. */
  private hasLostOthers = false;
  /** The times of the changes that the account has refused in this run. */
  private readonly refusedTimes = new Set<number>();
  /** Where changes wait for the account. */
  private readonly place: string;
  /** The amendments that the account has taken a moment ago. */
  private taken: changes.Change<Value>[] = [];

  constructor(
    private readonly store: DeviceStore<Value>,
    private readonly account: AccountCollection<Value>,
    private readonly merge: Merge<Value>,
  ) {
    const { connection, storeId } = store.options;
    this.place = `${connection.databaseName}.${storeId}`;
  }

  get isOpen(): boolean {
    return this.store.options.isCopy && isLoggedIn();
  }

  hasUnsent(userId = getUserId()): boolean {
    return changes.list(this.place, userId).length > 0;
  }

  get hasUnrefused(): boolean {
    return changes.list(this.place, getUserId()).some(({ time }) => !this.refusedTimes.has(time));
  }

  /** What tells a change of the signed-in user from all others. */
  subjectOf(key: IDBValidKey) {
    return { userId: getUserId(), place: this.place, key: String(key) };
  }

  async isOthers(): Promise<boolean> {
    const owner = await this.store.get<number>(ownerKey);
    return owner !== null && owner !== getUserId();
  }

  async hasCopy(): Promise<boolean> {
    return !(await this.isOthers()) && (await this.store.get(lastTimeUpdatedKey)) !== null;
  }

  async load(): Promise<boolean> {
    if (this.store.isDeleted || !this.isOpen) return false;
    const userId = getUserId();
    // Before anything that can fail: nobody may see what is another's.
    await this.takeOver(userId);
    const { hasLostOthers } = this;
    // The answer may lack what is on its way.
    while (this.turns.isBusy) await this.turns.waitForAll();
    const taken = this.taken.filter((change) => change.userId === userId);
    const hasOwn = this.hasUnsent() || taken.length > 0;
    const { revision } = this.store;
    const state = await this.store.readState();
    const storeTs = hasOwn ? 0 : ((await this.store.get<number>(lastTimeUpdatedKey)) ?? 0);
    const askedAt = accountNow();
    const items = await this.account.fetch(storeTs);
    if (getUserId() === userId) this.hasLostOthers = false;
    if (!items && !hasOwn) {
      // Nothing has changed since nothing was there: the collection of whoever has asked is empty.
      if (getUserId() === userId && !(await this.hasCopy()))
        await this.store.write('Failed to put item to database', (objects) => [
          objects.put(0, lastTimeUpdatedKey),
        ]);
      return hasLostOthers;
    }
    // It may be older than a change made meanwhile, which it would undo, or somebody else's.
    const isOutdated = async () =>
      (await this.store.readState()) !== state || revision !== this.store.revision || getUserId() !== userId;
    const newest = new Map((items ?? []).map((item) => [item.id, item]));
    const undone = this.restoreUndone(taken, newest, askedAt);
    await this.send(userId, newest, askedAt, isOutdated);
    for (const id of undone) {
      const send = async () => {
        const item = newest.get(id);
        if (item && !(await isOutdated())) await this.account.put(id, item.value);
      };
      // The next load tries again.
      await this.turns.take(id, send).catch((error: unknown) => this.reportUntaken(id, error));
    }
    if (await isOutdated()) {
      await this.load();
      // Another load may have taken the news over, which this caller has not seen either.
      return true;
    }
    const updated = (items ?? []).map((item) => item.updated);
    await this.store.write('Failed to put item to database', (objects) => [
      objects.clear(),
      ...[...newest.values()].map(({ id, value }) => objects.put(value, id)),
      objects.put(Math.max(0, ...updated), lastTimeUpdatedKey),
      objects.put(userId, ownerKey),
    ]);
    return true;
  }

  /** What is under way for a key. */
  find(key: string): Promise<unknown> | undefined {
    return this.turns.find(key);
  }

  /** Lets the user change an item, after whatever is under way for it. */
  change<Result>(key: IDBValidKey, work: () => Promise<Result>): Promise<Result> {
    // A load that has asked before may get an answer without it.
    this.store.expire();
    return this.store.options.isCopy
      ? this.turns.takeForUser(String(key), work)
      : this.turns.take(String(key), work);
  }

  /** Tells the account of a change, or notes it while nobody is signed in; null removes the item. */
  async tell(key: IDBValidKey, value: Value | number | null): Promise<void> {
    if (!this.store.options.isCopy) return;
    // Somebody else may sign in before the answer.
    const subject = this.subjectOf(key);
    if (!this.isOpen) return changes.note({ ...subject, value });
    await (value === null ? this.account.remove(key) : this.account.put(key, value));
    // What was amended meanwhile is not in it, unless the whole item has gone.
    const isTold = ({ key, before }: changes.Change) => key === subject.key && (value === null || !before);
    changes.list(this.place, subject.userId).filter(isTold).forEach(changes.settle);
  }

  async takeOver(userId: number): Promise<void> {
    const owner = await this.store.get<number>(ownerKey);
    const unsent = (await this.store.get<IDBValidKey[]>(unsentKey)) ?? [];
    for (const key of unsent)
      changes.note({ ...this.subjectOf(key), userId: owner ?? 0, value: await this.store.read(key) });
    changes.claim(this.place, userId, owner === userId);
    if (owner === userId && !unsent.length) return;
    await this.makeOwn(userId, owner !== null && owner !== userId);
  }

  private async makeOwn(userId: number, hasOthers: boolean): Promise<void> {
    const own = changes.list(this.place, userId).filter(({ value, before }) => value && !before);
    await this.store.write('Failed to clear store', (objects) => [
      ...(hasOthers ? [objects.clear()] : []),
      ...own.map(({ key, value }) => objects.put(value, key)),
      objects.delete(unsentKey),
      objects.put(userId, ownerKey),
    ]);
    this.hasLostOthers = hasOthers;
  }

  /**
   * Another device may have sent a whole item at the same moment as this one, without knowing of an amendment. Makes it
   * again in the account's items; yields those of which the account has to hear.
   */
  private restoreUndone(
    taken: readonly changes.Change<Value>[],
    items: Map<string, CloudItem<Value>>,
    askedAt: number,
  ): string[] {
    return [...new Set(taken.map(({ key }) => key))].filter((id) => {
      const own = taken.filter(({ key }) => key === id).sort((a, b) => a.time - b.time);
      const known = items.get(id);
      const record = known && this.store.check(id, known.value);
      // Whoever has sent the item later knew of them.
      const unknown = own.filter(({ sentAt }) => known && known.updated <= sentAt! + overlapMs);
      const value = record && unknown.length ? this.merge(record, changes.joinSent(unknown)) : record;
      if (value && value !== record) return items.set(id, { ...known!, value });
      const isSafe = (change: changes.Change<Value>) => askedAt >= change.sentAt! + overlapMs;
      this.taken = this.taken.filter((change) => !own.includes(change) || !isSafe(change));
      return false;
    });
  }

  /**
   * Makes what the user has changed in the account's items, and tells the account of it; something newer there stays.
   * What it refuses, or can't be told now, waits for the next load and holds nothing else up. Once the items are outdated,
   * nothing more is made of them.
   */
  private async send(
    userId: number,
    items: Map<string, CloudItem<Value>>,
    askedAt: number,
    isOutdated: () => Promise<boolean>,
  ): Promise<void> {
    let isReachable = true;
    for (const change of changes.list<Value | null>(this.place, userId)) {
      const { key: id } = change;
      const known = items.get(id);
      const value = this.applyChange(change, known);
      if (value === known?.value) {
        // What the user has taken back since may be on its way there.
        if (await isOutdated()) continue;
        // Another device has removed what was amended here.
        if (!known && change.before && changes.isNoted(change)) tellRefusal();
        this.settle(change, change, askedAt);
        continue;
      }
      if (value) items.set(id, { id, value, updated: known?.updated ?? 0 });
      else items.delete(id);
      if (!isReachable) continue;
      try {
        await this.turns.take(id, async () => {
          // Another load, also one of another page of the app, may have sent it meanwhile.
          if ((await isOutdated()) || !changes.isNoted(change)) return;
          const told = change.before ? changes.markTold(change) : change;
          const sentAt = accountNow();
          await (value ? this.account.put(id, value) : this.account.remove(id));
          this.settle(told, change, sentAt);
        });
      } catch (error) {
        const status = getHttpErrStatus(error) ?? 0;
        isReachable = isFinalStatus(status);
        // Of the session's end the sign-in tells.
        if (isReachable && status !== 401 && change.before && !this.refusedTimes.has(change.time))
          tellRefusal();
        if (isReachable) this.refusedTimes.add(change.time);
        this.reportUntaken(id, error);
      }
    }
  }

  /** The account has had what is noted of a change since `sentAt` at the latest. */
  private settle(noted: changes.Change, change: changes.Change, sentAt: number): void {
    changes.settle(noted);
    if (change.value && change.before) this.taken.push({ ...(change as changes.Change<Value>), sentAt });
  }

  private reportUntaken(id: string, error: unknown): void {
    logError('IDB', `The account does not take ${id} of ${this.store.options.storeId}`, error);
  }

  /** Yields what the account is to have: what it has already, where that is newer or the same. */
  private applyChange(
    change: changes.Change<Value | null>,
    known: CloudItem<Value> | undefined,
  ): Value | null | undefined {
    const { value, before, time } = change;
    // What was amended may have been removed since.
    if (!value || !before) return known && time < known.updated ? known.value : value;
    const record = known && this.store.check(known.id, known.value);
    const amended = record && this.merge(record, change as changes.Change<Value>);
    return amended === record ? known?.value : amended;
  }
}
