import { getHttpErrStatus, logError } from '../network/errors';
import { Evented } from '../events/Evented';
import { AccountCollection, isOwnKey } from './AccountCollection';
import { createOnce } from './createOnce';
import { allUsedCollections, type IdbConnection, type StoreId } from './IdbConnection';
import { MemoryObjects } from './MemoryObjects';
import { store } from '../settings/store';

/** What is stored may have any of the fields, and anything in them. */
export type Unchecked<Value> = { readonly [Field in keyof Value]?: unknown };

export interface IdbOptions<Value> {
  storeId: StoreId;
  connection: IdbConnection;
  /**
   * The record that a stored value holds; undefined where it holds none, and is not given out. Other versions of the app
   * write to the account too, and so can whoever has learnt the user's token.
   */
  readRecord?: (value: Unchecked<Value>) => Value | undefined;
  /** Name of the account's collection that the store is a copy of. */
  backendApiEndpoint?: string;
  syncToNativeStorage?: boolean;
}

const lastTimeUpdatedKey = '__lastTimeUpdated';
/** Id of the user whose collection the store holds. */
const ownerKey = '__owner';
/** Keys that were written or removed while nobody was signed in, or the account could not be reached. */
const unsentKey = '__unsent';

type Results<Requests extends readonly IDBRequest[]> = {
  -readonly [Index in keyof Requests]: Requests[Index] extends IDBRequest<infer Result> ? Result : never;
};

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const includes = (value: object, fields: object) =>
  Object.entries(fields).every(
    ([name, field]) =>
      field === undefined ||
      JSON.stringify(field) === JSON.stringify((value as typeof fields)[name as never]),
  );

/**
 * One object store, with all its values in memory once they were read. A store with an endpoint is a copy of
 * the signed-in user's collection: each change goes to the account first, and fails if it can't.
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
  private readonly readRecord: NonNullable<IdbOptions<Value>['readRecord']>;

  private readonly memoryObjects = new MemoryObjects();
  private memoryCache: Value[] = [];
  private cacheIsValid = false;
  /** Counts the changes: what was read or loaded across one of them is out of date. */
  private changes = 0;
  /** The last change of each key that is still under way; the next one waits for it. */
  private readonly pendingChanges = new Map<unknown, Promise<unknown>>();
  private readonly reportedKeys = new Set<IDBValidKey>();
  private readonly foreignChangeListeners = new Set<() => void>();

  constructor(options: IdbOptions<Value>) {
    const { storeId, connection, backendApiEndpoint, syncToNativeStorage = false } = options;
    this.storeId = storeId;
    this.connection = connection;
    this.usesBackendSync = Boolean(backendApiEndpoint);
    this.apiEndpoint = `/users/v1/data/${backendApiEndpoint}`;
    this.syncToNativeStorage = syncToNativeStorage;
    this.account = new AccountCollection(this.apiEndpoint);
    this.readRecord = options.readRecord ?? ((value) => value as Value);
    connection.onCloseDb(() => this.invalidateCache());
    connection.onForeignWrite((writtenId) => {
      if (writtenId !== storeId) return;
      this.changes += 1;
      this.invalidateCache();
      for (const listener of this.foreignChangeListeners) listener();
    });
  }

  /** Calls back whenever another page of the app, such as a second tab, has changed the store. */
  onForeignChange(listener: () => void): void {
    this.foreignChangeListeners.add(listener);
  }

  /** Whether changes go to the account now. */
  canUseBackend(): boolean {
    return this.usesBackendSync && Boolean(store.get('user'));
  }

  /** Every caller gets the same array: it is not to be changed. */
  async getAll<Kept = Value>(): Promise<Kept[]> {
    if (this.connection.isDeleted) return [];
    if (this.cacheIsValid) return this.memoryCache as unknown[] as Kept[];
    const { changes } = this;
    const [keys, values] = await this.run('readonly', 'Failed to find items in database', (objects) => [
      objects.getAllKeys(),
      objects.getAll() as IDBRequest<unknown[]>,
    ]);
    const records = values.flatMap((value, index) => {
      const record = !isOwnKey(keys[index]!) && isObject(value) && this.check(keys[index]!, value);
      return record ? [record] : [];
    });
    if (changes === this.changes) {
      this.memoryCache = records;
      this.cacheIsValid = true;
    }
    return records as unknown[] as Kept[];
  }

  async hasKey(key: IDBValidKey): Promise<boolean> {
    return (await this.get(key)) !== null;
  }

  async get<Kept = Value>(key: IDBValidKey): Promise<Kept | null> {
    const value = await this.read<Kept>(key);
    if (!isObject(value) || isOwnKey(key)) return value;
    return (this.check(key, value) as Kept | undefined) ?? null;
  }

  private async read<Kept = Value>(key: IDBValidKey): Promise<Kept | null> {
    if (this.connection.isDeleted) return null;
    const text = 'Failed to retrieve value from database';
    const [value] = await this.run('readonly', text, (objects) => [
      objects.get(key) as IDBRequest<Kept | undefined>,
    ]);
    return value ?? null;
  }

  /** A broken record costs only itself. */
  private check(key: IDBValidKey, value: object): Value | undefined {
    const record = this.readRecord(value);
    if (!record && !this.reportedKeys.has(key)) {
      logError('IDB', `${String(key)} of ${this.storeId} is no record of this store and is left out`);
      this.reportedKeys.add(key);
    }
    return record;
  }

  /** Clears the local store only, never the account. */
  async removeAll(): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.write('Failed to clear store', (objects) => [objects.clear()]);
  }

  /** Whether it holds what another user has left here. */
  async isOthers(): Promise<boolean> {
    const owner = await this.get<number>(ownerKey);
    return owner !== null && owner !== (store.get('user')?.id ?? 0);
  }

  /** Makes a store without an endpoint the signed-in user's: what somebody else was shown goes. */
  async claim(): Promise<void> {
    if (this.connection.isDeleted) return;
    const userId = store.get('user')?.id ?? 0;
    if ((await this.get<number>(ownerKey)) === userId) return;
    await this.write('Failed to clear store', (objects) => [objects.clear(), objects.put(userId, ownerKey)]);
  }

  async remove(key: IDBValidKey, localOnly = false): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, async () => {
      const unsent = localOnly ? null : await this.listUnsentWith(key);
      if (this.canUseBackend() && !localOnly) {
        try {
          await this.account.remove(key);
        } catch (error) {
          throw new Error('Failed to remove item from IDB due to network error', { cause: error });
        }
      }
      await this.write('Failed to remove key from database', (objects) => [
        objects.delete(key),
        ...(unsent ? [objects.put(unsent, unsentKey)] : []),
      ]);
    });
  }

  /**
   * Makes a new item on the account, which gives it its key. However often it is asked for, at once or after an answer
   * that got lost, it is made once; `identity` holds the fields that tell it from others.
   */
  async add(item: object, identity = item): Promise<string> {
    if (!this.usesBackendSync) throw new Error('Cannot add items to IDB without backend sync');
    if (!this.canUseBackend()) throw new Error('Cannot add items to IDB for user who is not logged in');
    const wish = { [this.apiEndpoint]: identity };
    const key = JSON.stringify(wish);
    return (
      (this.pendingChanges.get(key) as Promise<string> | undefined) ??
      this.change(key, async () => {
        const { id, value } = await createOnce({
          wish,
          send: () => this.account.create(item),
          listAlike: async () =>
            ((await this.account.fetch(0)) ?? []).filter(({ value }) => includes(value, identity)),
        });
        await this.write('Failed to add item to database', (objects) => [objects.put(value, id)]);
        return id;
      })
    );
  }

  async put(key: IDBValidKey, value: Value | number, localOnly = false): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, () => this.store(key, value, localOnly));
  }

  /** Like `put`, but what the account can't take now is kept here and sent before the next load. */
  async keep(key: IDBValidKey, value: Value): Promise<void> {
    if (this.connection.isDeleted) return;
    await this.change(key, () =>
      this.store(key, value, false).catch(() => this.store(key, value, false, true)),
    );
  }

  /** Changes an item in one step, so that no other change is lost between; yields whether there is such an item. */
  async update(key: IDBValidKey, merge: (value: Value) => Value): Promise<boolean> {
    if (this.connection.isDeleted) return false;
    return this.change(key, async () => {
      const value = await this.get(key);
      if (value) await this.store(key, merge(value), false);
      return Boolean(value);
    });
  }

  /**
   * Takes the account's collection over; yields whether there was anything new. What was written before the
   * sign-in goes up first.
   */
  async loadFromCloud(): Promise<boolean> {
    if (this.connection.isDeleted || !this.canUseBackend()) return false;
    const userId = store.get('user')?.id ?? 0;
    const owner = await this.get<number>(ownerKey);
    const isOthers = owner !== null && owner !== userId;
    // Before anything that can fail: nobody may see what is another's.
    if (isOthers) await this.removeSent();
    const refused = await this.sendUnsent(owner === userId);
    const storeTs = isOthers ? 0 : ((await this.get<number>(lastTimeUpdatedKey)) ?? 0);

    await Promise.allSettled(this.pendingChanges.values());
    const { changes } = this;
    const items = await this.account.fetch(storeTs);
    if (!items && !isOthers) {
      if (owner === null) await this.put(ownerKey, userId, true);
      return false;
    }
    // The answer is older than a change made meanwhile, which it would undo.
    if (changes !== this.changes) return this.loadFromCloud();
    await this.write('Failed to put item to database', (objects) => [
      objects.clear(),
      ...(items ?? []).map(({ id, value }) => objects.put(value, id)),
      objects.put(Math.max(0, ...(items ?? []).map(({ updated }) => updated)), lastTimeUpdatedKey),
      objects.put(userId, ownerKey),
      ...refused.map(([key, value]) => objects.put(value, key)),
      ...(refused.length
        ? [
            objects.put(
              refused.map(([key]) => key),
              unsentKey,
            ),
          ]
        : []),
    ]);
    return true;
  }

  private async store(
    key: IDBValidKey,
    value: Value | number,
    localOnly: boolean,
    isPostponed = false,
  ): Promise<void> {
    const unsent = localOnly ? null : await this.listUnsentWith(key, isPostponed);
    if (this.usesBackendSync && !localOnly && !unsent) await this.account.put(key, value);
    await this.write('Failed to put item to database', (objects) => [
      objects.put(value, key),
      ...(unsent ? [objects.put(unsent, unsentKey)] : []),
    ]);
  }

  /** What is to be sent by a later load, with this key; null where changes go to the account at once. */
  private async listUnsentWith(key: IDBValidKey, isPostponed = false): Promise<IDBValidKey[] | null> {
    if (!isPostponed && (!this.usesBackendSync || this.canUseBackend())) return null;
    const unsent = (await this.get<IDBValidKey[]>(unsentKey)) ?? [];
    return [...unsent.filter((other) => other !== key), key];
  }

  /** Leaves only what was written while nobody was signed in. */
  private async removeSent(): Promise<void> {
    const unsent = (await this.get<IDBValidKey[]>(unsentKey)) ?? [];
    const text = 'Failed to find items in database';
    const [keys] = await this.run('readonly', text, (objects) => [objects.getAllKeys()]);
    const sent = keys.filter((key) => key !== unsentKey && !unsent.includes(key));
    await this.write('Failed to clear store', (objects) => sent.map((key) => objects.delete(key)));
  }

  /**
   * What the account's own user changed after a session had ended is newer than what the account has. From before
   * the first sign-in, an item that the account has too stays as it is there. What the account refuses stays here
   * and holds nothing else up: the next load tries again.
   */
  private async sendUnsent(isOwn: boolean): Promise<[key: IDBValidKey, value: Value][]> {
    const unsent = await this.get<IDBValidKey[]>(unsentKey);
    if (!unsent) return [];
    const known = new Set(isOwn ? [] : (await this.account.fetch(0))?.map(({ id }) => id));
    const refused: [IDBValidKey, Value][] = [];
    for (const key of unsent) {
      const value = known.has(String(key)) ? null : await this.read(key);
      if (!value && !isOwn) continue;
      try {
        await (value ? this.account.put(key, value) : this.account.remove(key));
      } catch (error) {
        const status = getHttpErrStatus(error) ?? 0;
        if (status < 400 || status >= 500) throw error;
        logError('IDB', `The account refuses ${String(key)} of ${this.storeId}`, error);
        if (value) refused.push([key, value]);
      }
    }
    const keys = refused.map(([key]) => key);
    await this.write('Failed to remove key from database', (objects) => [
      keys.length ? objects.put(keys, unsentKey) : objects.delete(unsentKey),
    ]);
    return refused;
  }

  private invalidateCache(): void {
    this.memoryCache = [];
    this.cacheIsValid = false;
  }

  private async change<Result>(key: unknown, work: () => Promise<Result>): Promise<Result> {
    this.changes += 1;
    this.invalidateCache();
    const earlier = this.pendingChanges.get(key);
    const pending = earlier ? earlier.then(work, work) : work();
    this.pendingChanges.set(key, pending);
    try {
      return await pending;
    } finally {
      if (this.pendingChanges.get(key) === pending) this.pendingChanges.delete(key);
    }
  }

  private async write(failure: string, place: (objects: IDBObjectStore) => IDBRequest[]): Promise<void> {
    this.changes += 1;
    this.invalidateCache();
    await this.run('readwrite', failure, place);
    const { storeId, syncToNativeStorage } = this;
    this.connection.tellOtherPages(storeId);
    IDB.idbEmitter.emit('_nativeSync', { storeId, syncToNativeStorage });
  }

  /** Yields the results of the requests, which make one transaction. */
  private async run<const Requests extends readonly IDBRequest[]>(
    mode: IDBTransactionMode,
    failure: string,
    place: (objects: IDBObjectStore) => Requests,
  ): Promise<Results<Requests>> {
    let db: IDBDatabase;
    try {
      db = await this.connection.getDb();
    } catch (error) {
      if (!this.connection.isForbidden) throw error;
      const requests = place(this.memoryObjects as unknown as IDBObjectStore);
      return requests.map(({ result }) => result) as Results<Requests>;
    }
    return new Promise((resolve, reject) => {
      const transaction = db.transaction(this.storeId, mode);
      transaction.onabort = (event) => {
        logError('IDB', failure, event);
        reject(event);
      };
      try {
        const requests = place(transaction.objectStore(this.storeId));
        transaction.oncomplete = () => resolve(requests.map(({ result }) => result) as Results<Requests>);
        transaction.commit();
      } catch (error) {
        // Such as a key that is none: the requests placed before must not count either.
        transaction.abort();
        reject(error);
      }
    });
  }
}
