import { accountNow } from '../network/accountClock';
import { getHttpErrStatus, logError } from '../network/errors';
import { isFinalStatus } from '../network/statuses';
import { Evented } from '../events/Evented';
import { AccountCollection, type CloudItem } from './AccountCollection';
import * as changes from './changes';
import { createOnce } from './createOnce';
import { DeviceStore, isObject, type DeviceStoreOptions } from './DeviceStore';
import { allUsedCollections, type IdbConnection, type StoreId } from './IdbConnection';
import { requireUser, UserTurns } from './UserTurns';
import { getUserId, isLoggedIn } from '../user/userState';

export interface IdbOptions<Value> {
  storeId: StoreId;
  connection: IdbConnection;
  /** By default every value counts as a record. */
  readRecord?: DeviceStoreOptions<Value>['readRecord'];
  /** Makes a change of `amend` in the newest record; yields that very record where nothing is left to change. */
  merge?: (newest: Value, change: changes.Change<object>) => Value;
  /** Name of the account's collection that the store is a copy of. */
  backendApiEndpoint?: string;
  syncToNativeStorage?: boolean;
}

const lastTimeUpdatedKey = '__lastTimeUpdated';
/** Id of the user whose collection the store holds. */
const ownerKey = '__owner';
/** Keys that a version before has still to send. */
const unsentKey = '__unsent';

const includes = (value: object, fields: object) =>
  Object.entries(fields).every(
    ([name, field]) =>
      field === undefined ||
      JSON.stringify(field) === JSON.stringify((value as typeof fields)[name as never]),
  );

/** Hundreds of changes would hold up all other requests, and the last of them would count as stalled. */
const changesAtOnce = 4;

/**
 * One object store, with all its values in memory once they were read. A store with an endpoint is a copy of
 * the signed-in user's collection: each change goes to the account first, and fails if it can't. What is changed while
 * nobody is signed in waits for the next load.
 */
export class IDB<Value extends object = Record<string, unknown>> {
  static readonly idbEmitter = new Evented<{
    _nativeSync: [{ storeId: StoreId; syncToNativeStorage: boolean }];
  }>({ ident: 'idb' });
  static readonly allUsedCollections = allUsedCollections;

  readonly storeId: StoreId;
  readonly connection: IdbConnection;
  readonly usesBackendSync: boolean;
  readonly apiEndpoint: string;
  readonly syncToNativeStorage: boolean;
  private readonly account: AccountCollection<Value>;
  private readonly merge: NonNullable<IdbOptions<Value>['merge']>;
  /** Where changes wait for the account. */
  private readonly place: string;

  private readonly store: DeviceStore<Value>;
  /** The revisions in which the user's last change of each item as a whole began. */
  private readonly itemRevisions = new Map<string, number>();
  private readonly turns = new UserTurns(() => this.makeOwn(getUserId(), true));
  /** What another user had left here has gone since the last load. */
  private hasLostOthers = false;
  /** The times of the changes that the account has refused in this run. */
  private readonly refusedTimes = new Set<number>();

  constructor(options: IdbOptions<Value>) {
    const { storeId, connection, backendApiEndpoint, syncToNativeStorage = false } = options;
    this.storeId = storeId;
    this.connection = connection;
    this.usesBackendSync = Boolean(backendApiEndpoint);
    this.apiEndpoint = `/users/v1/data/${backendApiEndpoint}`;
    this.syncToNativeStorage = syncToNativeStorage;
    this.account = new AccountCollection(this.apiEndpoint);
    this.place = `${connection.databaseName}.${storeId}`;
    this.merge = options.merge ?? ((newest, { value }) => ({ ...newest, ...value }));
    this.store = new DeviceStore({
      storeId,
      connection,
      readRecord: options.readRecord ?? ((value) => value as Value),
      hasState: this.usesBackendSync,
      onWrite: () => IDB.idbEmitter.emit('_nativeSync', { storeId, syncToNativeStorage }),
    });
  }

  /** Calls back whenever another page of the app, such as a second tab, has changed the store. */
  onForeignChange(listener: () => void): void {
    this.store.onForeignChange(listener);
  }

  /** Whether changes go to the account now. */
  canUseBackend(): boolean {
    return this.usesBackendSync && isLoggedIn();
  }

  /** Every caller gets the same array: it is not to be changed. */
  async getAll<Kept = Value>(): Promise<Kept[]> {
    return (await this.store.getAll()) as unknown[] as Kept[];
  }

  async hasKey(key: IDBValidKey): Promise<boolean> {
    return (await this.get(key)) !== null;
  }

  get<Kept = Value>(key: IDBValidKey): Promise<Kept | null> {
    return this.store.get<Kept>(key);
  }

  /** Clears the local store only, never the account. */
  async removeAll(): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.store.write('Failed to clear store', (objects) => [objects.clear()]);
  }

  /** Whether it holds what another user has left here. */
  async isOthers(): Promise<boolean> {
    const owner = await this.get<number>(ownerKey);
    return owner !== null && owner !== getUserId();
  }

  /** Whether the account has ever told this device of the signed-in user's collection, if only that it is empty. */
  async hasCopy(): Promise<boolean> {
    return !(await this.isOthers()) && (await this.get(lastTimeUpdatedKey)) !== null;
  }

  /** Makes a store without an endpoint the signed-in user's: what somebody else was shown goes. */
  async claim(): Promise<void> {
    if (this.connection.isDeleted) return;
    const userId = getUserId();
    if ((await this.get<number>(ownerKey)) === userId) return;
    await this.store.write('Failed to clear store', (objects) => [
      objects.clear(),
      objects.put(userId, ownerKey),
    ]);
  }

  async remove(key: IDBValidKey, localOnly = false): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, async () => {
      if (!localOnly)
        await this.tell(key, null).catch((error: unknown) => {
          throw new Error('Failed to remove item from IDB due to network error', { cause: error });
        });
      await this.store.write('Failed to remove key from database', (objects) => [objects.delete(key)], true);
    });
  }

  /**
   * Makes a new item on the account, which gives it its key. However often it is asked for, at once or after an answer
   * that got lost, it is made once. `identity` holds the fields that tell it from others; `form` is that of `createOnce`.
   */
  async add(
    item: object,
    { identity = item, form }: { identity?: object; form?: object } = {},
  ): Promise<string> {
    if (!this.usesBackendSync) throw new Error('Cannot add items to IDB without backend sync');
    if (!this.canUseBackend()) throw new Error('Cannot add items to IDB for user who is not logged in');
    const wish = { [this.apiEndpoint]: identity };
    const key = JSON.stringify(wish);
    return (
      (this.turns.find(key) as Promise<string> | undefined) ??
      this.change(key, async () => {
        const { id, value } = await createOnce({
          wish,
          form,
          send: () => this.account.create(item),
          listKnown: async () =>
            (await this.getAll()).map((value) => ({
              id: String((value as { id?: unknown }).id),
              value,
              updated: 0,
            })),
          listAlike: async ({ [this.apiEndpoint]: fields }) =>
            ((await this.account.fetch(0)) ?? []).filter(({ value }) => includes(value, fields!)),
          change: async (made) => {
            const value = { ...item, id: made.id } as unknown as Value;
            await this.account.put(made.id, value);
            return { ...made, value };
          },
        });
        await this.store.write('Failed to add item to database', (objects) => [objects.put(value, id)]);
        return id;
      })
    );
  }

  async put(key: IDBValidKey, value: Value | number, localOnly = false): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, () => this.putItem(key, value, localOnly));
  }

  /** Like `put`, but what the account can't take now waits for the next load. */
  async keep(key: IDBValidKey, value: Value): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, async () => {
      const subject = this.subjectOf(key);
      await this.tell(key, value).catch(() => changes.note({ ...subject, value }));
      await this.putItem(key, value, true);
    });
  }

  /**
   * Changes a part of an item on this device alone. The change waits here from this call on, and the next load tells the
   * account of it. `before` holds what the user had.
   */
  async amend<Part extends object>(key: string, part: Partial<Part>, before: Part): Promise<void> {
    if (this.connection.isDeleted) return;
    requireUser(getUserId());
    const subject = this.subjectOf(key);
    const former = changes.find<Partial<Part> | null>(subject);
    // The account has still to hear that it was removed.
    if (former?.value === null) return;
    // The account may have heard of the former change: what the user takes back is a change all the same.
    const value = { ...(former?.before && former.value), ...part };
    // Its clock may be set back, but no change comes before the one that it follows.
    const time = Math.max(accountNow(), former?.time ?? 0);
    const times = { ...former?.times, ...Object.fromEntries(Object.keys(part).map((name) => [name, time])) };
    const amendment = { ...subject, value, before, time, times };
    // Where the whole item waits, with what a version before has changed, it takes the amendment in.
    const whole = former?.before ? undefined : (former?.value as Value | undefined);
    changes.note(whole ? { ...subject, time, value: this.merge(whole, amendment) } : amendment);
    this.store.expire();
    for (;;) {
      const { revision } = this.store;
      const item = await this.get(key);
      // The rest of it may have changed since it was read, and this part again.
      if (revision !== this.store.revision) continue;
      const change = changes.find<object>(subject);
      if (!item || !change?.value) return;
      const amended = change.before ? this.merge(item, change) : change.value;
      return this.store.write('Failed to change item in database', (objects) => [objects.put(amended, key)]);
    }
  }

  /**
   * Changes the items that still exist, as they are in the account by now; yields their keys. What fails holds nothing
   * else up.
   */
  async update(keys: readonly IDBValidKey[], merge: (value: Value) => Value): Promise<IDBValidKey[]> {
    const userId = getUserId();
    requireUser(userId);
    await this.loadFromCloud();
    const changed: IDBValidKey[] = [];
    const failures: unknown[] = [];
    const left = keys.values();
    const changeNext = async () => {
      for (const key of left) {
        const work = async () => {
          const value = await this.get(key);
          if (!value) return;
          requireUser(userId);
          await this.putItem(key, merge(value), false);
          changed.push(key);
        };
        await this.change(key, work).catch((error) => failures.push(error));
      }
    };
    await Promise.all(Array.from({ length: changesAtOnce }, changeNext));
    if (failures.length) throw failures[0];
    return changed;
  }

  /** Whether something waits for the account. */
  get hasUnsent(): boolean {
    return changes.list(this.place, getUserId()).length > 0;
  }

  /** Whether something waits that the account has not refused in this run: it may take it the next minute. */
  get hasUnrefused(): boolean {
    return changes.list(this.place, getUserId()).some(({ time }) => !this.refusedTimes.has(time));
  }

  /** Takes the account's collection over, after what it has still to hear of; yields whether there was anything new. */
  async loadFromCloud(): Promise<boolean> {
    if (this.connection.isDeleted || !this.canUseBackend()) return false;
    const userId = getUserId();
    // Before anything that can fail: nobody may see what is another's.
    await this.takeOver(userId);
    const { hasLostOthers } = this;
    // The answer may lack what is on its way.
    while (this.turns.isBusy) await this.turns.waitForAll();
    const { hasUnsent } = this;
    const { revision } = this.store;
    const state = await this.store.readState();
    const storeTs = hasUnsent ? 0 : ((await this.get<number>(lastTimeUpdatedKey)) ?? 0);
    const items = await this.account.fetch(storeTs);
    if (getUserId() === userId) this.hasLostOthers = false;
    if (!items && !hasUnsent) {
      // Nothing has changed since nothing was there: the collection of whoever has asked is empty.
      if (getUserId() === userId && !(await this.hasCopy()))
        await this.store.write('Failed to put item to database', (objects) => [
          objects.put(0, lastTimeUpdatedKey),
        ]);
      return hasLostOthers;
    }
    const newest = new Map((items ?? []).map((item) => [item.id, item]));
    // If somebody else has signed in meanwhile, these may be their items, in which the changes have no place.
    if (getUserId() === userId) await this.send(userId, newest, revision);
    const isChangedElsewhere = (await this.store.readState()) !== state;
    // The answer is older than a change made meanwhile, which it would undo.
    if (isChangedElsewhere || revision !== this.store.revision || getUserId() !== userId) {
      await this.loadFromCloud();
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

  private async putItem(key: IDBValidKey, value: Value | number, localOnly: boolean): Promise<void> {
    if (!localOnly) await this.tell(key, value);
    // It may have been amended while the account was told.
    const change = changes.find<object>(this.subjectOf(key));
    const amended = isObject(value) && change?.before ? this.merge(value, change) : value;
    await this.store.write('Failed to put item to database', (objects) => [objects.put(amended, key)]);
  }

  /** Tells the account of a change, or notes it while nobody is signed in; null removes the item. */
  private async tell(key: IDBValidKey, value: Value | number | null): Promise<void> {
    if (!this.usesBackendSync) return;
    // Somebody else may sign in before the answer.
    const subject = this.subjectOf(key);
    if (!this.canUseBackend()) return changes.note({ ...subject, value });
    await (value === null ? this.account.remove(key) : this.account.put(key, value));
    // What was amended meanwhile is not in it, unless the whole item has gone.
    const isTold = ({ key, before }: changes.Change) => key === subject.key && (value === null || !before);
    changes.list(this.place, subject.userId).filter(isTold).forEach(changes.settle);
  }

  private subjectOf(key: IDBValidKey) {
    return { userId: getUserId(), place: this.place, key: String(key) };
  }

  /**
   * Makes the store the user's. Of what was changed while nobody was signed in, the changes of their own copy count as
   * all others; the rest gives way to what the account has.
   */
  async takeOver(userId: number): Promise<void> {
    const owner = await this.get<number>(ownerKey);
    const unsent = (await this.get<IDBValidKey[]>(unsentKey)) ?? [];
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
    this.hasLostOthers ||= hasOthers;
  }

  /**
   * Makes what the user has changed in the account's items, and tells the account of it; something newer there stays.
   * What it refuses, or can't be told now, waits for the next load and holds nothing else up. The items were asked for in
   * this `revision`.
   */
  private async send(userId: number, items: Map<string, CloudItem<Value>>, revision: number): Promise<void> {
    let isReachable = true;
    for (const change of changes.list<Value | null>(this.place, userId)) {
      const { key: id } = change;
      const known = items.get(id);
      const value = this.applyChange(change, known);
      if (value === known?.value) {
        // What the user has taken back since may be on its way there.
        if (revision === this.store.revision) changes.settle(change);
        continue;
      }
      if (value) items.set(id, { id, value, updated: known?.updated ?? 0 });
      else items.delete(id);
      if (!isReachable) continue;
      try {
        await this.turns.take(id, async () => {
          // Meanwhile the user may have changed it again, or somebody else have signed in, who must not get it.
          if (getUserId() !== userId || !changes.isNoted(change)) return;
          // The next load makes it in the item as it is by now.
          if ((this.itemRevisions.get(id) ?? 0) > revision) return;
          const told = change.before ? changes.markTold(change) : change;
          await (value ? this.account.put(id, value) : this.account.remove(id));
          changes.settle(told);
        });
      } catch (error) {
        isReachable = isFinalStatus(getHttpErrStatus(error) ?? 0);
        if (isReachable) this.refusedTimes.add(change.time);
        logError('IDB', `The account does not take ${id} of ${this.storeId}`, error);
      }
    }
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

  private change<Result>(key: IDBValidKey, work: () => Promise<Result>): Promise<Result> {
    // A load that has asked before may get an answer without it.
    this.store.expire();
    this.itemRevisions.set(String(key), this.store.revision);
    return this.usesBackendSync
      ? this.turns.takeForUser(String(key), work)
      : this.turns.take(String(key), work);
  }
}
