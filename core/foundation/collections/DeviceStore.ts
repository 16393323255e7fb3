import { logError } from '../network/errors';
import { isOthers } from '../user/userState';
import { isOwnKey } from './AccountCollection';
import type { IdbConnection, StoreId } from './IdbConnection';
import { StoreAccess } from './StoreAccess';

/** What is stored may have any of the fields, and anything in them. */
export type Unchecked<Value> = { readonly [Field in keyof Value]?: unknown };

export interface DeviceStoreOptions<Value> {
  storeId: StoreId;
  connection: IdbConnection;
  /**
   * The record that a stored value holds; undefined where it holds none, and is not given out. Other versions of the app
   * write to the account too, and so can whoever has learnt the user's token.
   */
  readRecord: (value: Unchecked<Value>) => Value | undefined;
  /** Whether it is a copy of the signed-in user's collection on the account. */
  isCopy: boolean;
  onWrite: () => void;
}

/** Id of the user whose collection the store holds. */
export const ownerKey = '__owner';
/** In a copy it holds another number after each write, of which other pages hear only a little later. */
const stateKey = '__state';

export const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/**
 * One object store of the device, with all its values in memory once they were read. What it holds of one user is not
 * given out to another. Without an owner it is there for whoever comes next: nobody was signed in.
 */
export class DeviceStore<Value extends object> {
  private readonly access: StoreAccess;
  /** All records, unless something has changed since they were read. */
  private memory: { owner: number | undefined; records: Value[] } | undefined;
  private changeCount = 0;
  private readonly reportedKeys = new Set<IDBValidKey>();
  private readonly foreignChangeListeners = new Set<() => void>();

  constructor(readonly options: Readonly<DeviceStoreOptions<Value>>) {
    const { storeId, connection } = options;
    this.access = new StoreAccess(connection, storeId);
    connection.onCloseDb(() => this.expire());
    connection.onForeignWrite((writtenId) => {
      if (writtenId !== storeId) return;
      this.expire();
      for (const listener of this.foreignChangeListeners) listener();
    });
  }

  /** For good in this run: nothing is there any more, and nothing can be written. */
  get isDeleted(): boolean {
    return this.options.connection.isDeleted;
  }

  /** Whoever has read or asked for something in another revision than this has to do so again. */
  get revision(): number {
    return this.changeCount;
  }

  /** Something changes: what was read or asked for until now is out of date. */
  expire(): void {
    this.changeCount += 1;
    this.memory = undefined;
  }

  /** Calls back whenever another page of the app, such as a second tab, has changed the store. */
  onForeignChange(listener: () => void): void {
    this.foreignChangeListeners.add(listener);
  }

  /** Another one after each write to a copy, on whatever page: the revision counts those of others a little later. */
  readState(): Promise<unknown> {
    return this.read(stateKey);
  }

  /** Every caller gets the same array: it is not to be changed. */
  async getAll(): Promise<Value[]> {
    if (this.isDeleted) return [];
    const { owner, records } = this.memory ?? (await this.readAll());
    // Somebody else may have signed in while it was read.
    return isOthers(owner) ? [] : records;
  }

  async get<Kept = Value>(key: IDBValidKey): Promise<Kept | null> {
    const { owner, value } = await this.readWithOwner<Kept>(key);
    if (isOwnKey(key)) return value;
    if (isOthers(owner)) return null;
    return isObject(value) ? ((this.check(key, value) as Kept | undefined) ?? null) : value;
  }

  /** Yields whatever stands there, whosever it is, and be it a record or not. */
  async read<Kept = Value>(key: IDBValidKey): Promise<Kept | null> {
    return (await this.readWithOwner<Kept>(key)).value;
  }

  /** A broken record costs only itself. */
  check(key: IDBValidKey, value: object): Value | undefined {
    const { storeId, readRecord } = this.options;
    const record = readRecord(value);
    if (!record && !this.reportedKeys.has(key)) {
      logError('IDB', `${String(key)} of ${storeId} is no record of this store and is left out`);
      this.reportedKeys.add(key);
    }
    return record;
  }

  /** The requests make one transaction. What `needsNoRoom` reaches the database of a full device, too. */
  async write(
    failure: string,
    place: (objects: IDBObjectStore) => IDBRequest[],
    needsNoRoom = false,
  ): Promise<void> {
    this.expire();
    const { connection, storeId, isCopy, onWrite } = this.options;
    const placeAll = (objects: IDBObjectStore) => [
      ...place(objects),
      ...(isCopy ? [objects.put(Math.random(), stateKey)] : []),
    ];
    // A full device has no room for a new state.
    const placeWithoutState = (objects: IDBObjectStore) => [...place(objects), objects.delete(stateKey)];
    await this.access.run('readwrite', failure, placeAll, needsNoRoom ? placeWithoutState : undefined);
    // On a full device it takes several steps, between which the former values may have been read.
    this.expire();
    connection.tellOtherPages(storeId);
    onWrite();
  }

  private async readAll(): Promise<NonNullable<typeof this.memory>> {
    const { revision } = this;
    const text = 'Failed to find items in database';
    const [keys, values] = await this.access.run('readonly', text, (objects) => [
      objects.getAllKeys(),
      objects.getAll() as IDBRequest<unknown[]>,
    ]);
    const records = values.flatMap((value, index) => {
      const record = !isOwnKey(keys[index]!) && isObject(value) && this.check(keys[index]!, value);
      return record ? [record] : [];
    });
    const found = { owner: values[keys.indexOf(ownerKey)] as number | undefined, records };
    if (revision === this.revision) this.memory = found;
    return found;
  }

  private async readWithOwner<Kept>(
    key: IDBValidKey,
  ): Promise<{ owner: number | undefined; value: Kept | null }> {
    if (this.isDeleted) return { owner: undefined, value: null };
    const text = 'Failed to retrieve value from database';
    const [owner, value] = await this.access.run('readonly', text, (objects) => [
      objects.get(ownerKey) as IDBRequest<number | undefined>,
      objects.get(key) as IDBRequest<Kept | undefined>,
    ]);
    return { owner, value: value ?? null };
  }
}
