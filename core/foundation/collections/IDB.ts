import { accountNow } from '../network/accountClock';
import { Evented } from '../events/Evented';
import { AccountCollection } from './AccountCollection';
import { AccountExchange, type Merge } from './AccountExchange';
import * as changes from './changes';
import { createOnce } from './createOnce';
import { DeviceStore, isObject, ownerKey, type DeviceStoreOptions } from './DeviceStore';
import { allUsedCollections, type IdbConnection, type StoreId } from './IdbConnection';
import { getUserId, onUserChange, requireSameUser, requireUser } from '../user/userState';

export interface IdbOptions<Value> {
  storeId: StoreId;
  connection: IdbConnection;
  /** By default every value counts as a record. */
  readRecord?: DeviceStoreOptions<Value>['readRecord'];
  /** Makes a change of `amend`. */
  merge?: Merge<Value>;
  /** Name of the account's collection that the store is a copy of. */
  backendApiEndpoint?: string;
  syncToNativeStorage?: boolean;
}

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
 * nobody is signed in waits for the next load. What another user has left here is not given out.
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
  private readonly merge: Merge<Value>;
  private readonly store: DeviceStore<Value>;
  private readonly exchange: AccountExchange<Value>;
  /** By item, the load of its latest update. */
  private readonly lastLoads = new Map<IDBValidKey, Promise<unknown>>();

  constructor(options: IdbOptions<Value>) {
    const { storeId, connection, backendApiEndpoint, syncToNativeStorage = false } = options;
    this.storeId = storeId;
    this.connection = connection;
    this.usesBackendSync = Boolean(backendApiEndpoint);
    this.apiEndpoint = `/users/v1/data/${backendApiEndpoint}`;
    this.syncToNativeStorage = syncToNativeStorage;
    this.account = new AccountCollection(this.apiEndpoint);
    this.merge = options.merge ?? ((newest, { value }) => ({ ...newest, ...value }));
    this.store = new DeviceStore({
      storeId,
      connection,
      readRecord: options.readRecord ?? ((value) => value as Value),
      isCopy: this.usesBackendSync,
      onWrite: () => IDB.idbEmitter.emit('_nativeSync', { storeId, syncToNativeStorage }),
    });
    this.exchange = new AccountExchange(this.store, this.account, this.merge);
  }

  /**
   * Calls back whenever the store gives out something else though this page has changed nothing: another page of the app has,
   * such as a second tab, or another user has signed in.
   */
  onForeignChange(listener: () => void): void {
    this.store.onForeignChange(listener);
    onUserChange(listener);
  }

  /** Whether changes go to the account now. */
  canUseBackend(): boolean {
    return this.exchange.isOpen;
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

  /** Whether the account has ever told this device of the signed-in user's collection, if only that it is empty. */
  hasCopy(): Promise<boolean> {
    return this.exchange.hasCopy();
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
    await this.exchange.change(key, async () => {
      if (!localOnly)
        await this.exchange.tell(key, null).catch((error: unknown) => {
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
      (this.exchange.find(key) as Promise<string> | undefined) ??
      this.exchange.change(key, async () => {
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
    await this.exchange.change(key, () => this.putItem(key, value, localOnly));
  }

  /** Like `put`, but what the account can't take now waits for the next load. */
  async keep(key: IDBValidKey, value: Value): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.exchange.change(key, async () => {
      const subject = this.exchange.subjectOf(key);
      await this.exchange.tell(key, value).catch(() => changes.note({ ...subject, value }));
      await this.putItem(key, value, true, subject);
    });
  }

  /**
   * Changes a part of an item on this device alone. The change waits here from this call on, and the next load tells the
   * account of it. `before` holds what the user had. Of one whose session has ended it waits for their next sign-in.
   */
  async amend<Part extends object>(
    key: string,
    part: Partial<Part>,
    before: Part,
    userId = requireUser(),
  ): Promise<void> {
    if (this.connection.isDeleted) return;
    const subject = { ...this.exchange.subjectOf(key), userId };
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
    const userId = requireUser();
    // One after the other for each item: the first update must not come last because its list was late.
    const earlier = keys.map((key) => this.lastLoads.get(key));
    const load = Promise.allSettled(earlier).then(() => this.loadFromCloud());
    for (const key of keys) this.lastLoads.set(key, load);
    await load;
    const changed: IDBValidKey[] = [];
    const failures: unknown[] = [];
    const left = keys.values();
    const changeNext = async () => {
      for (const key of left) {
        const work = async () => {
          const value = await this.get(key);
          if (!value) return;
          requireSameUser(userId);
          await this.putItem(key, merge(value), false);
          changed.push(key);
        };
        await this.exchange.change(key, work).catch((error) => failures.push(error));
      }
    };
    await Promise.all(Array.from({ length: changesAtOnce }, changeNext));
    if (failures.length) throw failures[0];
    return changed;
  }

  /** Whether something waits for the account of a user, by default the signed-in one. */
  hasUnsent(userId?: number): boolean {
    return this.exchange.hasUnsent(userId);
  }

  /** Whether something waits that the account has not refused in this run: it may take it the next minute. */
  get hasUnrefused(): boolean {
    return this.exchange.hasUnrefused;
  }

  /** Takes the account's collection over, after what it has still to hear of; yields whether there was anything new. */
  loadFromCloud(): Promise<boolean> {
    return this.exchange.load();
  }

  /**
   * Makes the store the user's. Of what was changed while nobody was signed in, the changes of their own copy count as
   * all others; the rest gives way to what the account has.
   */
  takeOver(userId: number): Promise<void> {
    return this.exchange.takeOver(userId);
  }

  private async putItem(
    key: IDBValidKey,
    value: Value | number,
    localOnly: boolean,
    subject = this.exchange.subjectOf(key),
  ): Promise<void> {
    if (!localOnly) await this.exchange.tell(key, value);
    // It may have been amended while the account was told.
    const change = changes.find<object>(subject);
    const amended = isObject(value) && change?.before ? this.merge(value, change) : value;
    await this.store.write('Failed to put item to database', (objects) => [objects.put(amended, key)]);
  }
}
