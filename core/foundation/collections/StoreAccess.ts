import { logError } from '../network/errors';
import type { IdbConnection, StoreId } from './IdbConnection';
import { MemoryObjects } from './MemoryObjects';

type Results<Requests extends readonly IDBRequest[]> = {
  -readonly [Index in keyof Requests]: Requests[Index] extends IDBRequest<infer Result> ? Result : never;
};

/** Runs the transactions of one object store, in memory where the browser forbids the database or has no room for it. */
export class StoreAccess {
  private readonly memoryObjects = new MemoryObjects();
  private isFull = false;

  constructor(
    private readonly connection: IdbConnection,
    private readonly storeId: StoreId,
  ) {}

  /**
   * Yields the results of the requests, which make one transaction. On a full device `placeWithoutRoom` takes its place,
   * where there is one: what is removed must not be back at the next start.
   */
  async run<const Requests extends readonly IDBRequest[]>(
    mode: IDBTransactionMode,
    failure: string,
    place: (objects: IDBObjectStore) => Requests,
    placeWithoutRoom?: (objects: IDBObjectStore) => Requests,
  ): Promise<Results<Requests>> {
    const db = await this.connection.getDb().catch((error: unknown) => {
      if (this.connection.isForbidden) return null;
      throw error;
    });
    if (!db || this.isFull) {
      if (db && placeWithoutRoom) await this.transact(db, mode, failure, placeWithoutRoom);
      const requests = place(this.memoryObjects as unknown as IDBObjectStore);
      return requests.map(({ result }) => result) as Results<Requests>;
    }
    const makeRoom = () =>
      placeWithoutRoom
        ? this.transact(db, mode, failure, placeWithoutRoom)
        : this.moveToMemory().then(() => this.run(mode, failure, place));
    return this.transact(db, mode, failure, place, makeRoom);
  }

  private transact<const Requests extends readonly IDBRequest[]>(
    db: IDBDatabase,
    mode: IDBTransactionMode,
    failure: string,
    place: (objects: IDBObjectStore) => Requests,
    makeRoom?: () => Promise<Results<Requests>>,
  ): Promise<Results<Requests>> {
    return new Promise((resolve, reject) => {
      const transaction = db.transaction(this.storeId, mode);
      const fail = (error: unknown, cause: { name?: string } | null) => {
        if (!makeRoom || cause?.name !== 'QuotaExceededError') return reject(error);
        resolve(makeRoom());
      };
      transaction.onabort = (event) => {
        logError('IDB', failure, event);
        fail(event, transaction.error);
      };
      try {
        const requests = place(transaction.objectStore(this.storeId));
        transaction.oncomplete = () => resolve(requests.map(({ result }) => result) as Results<Requests>);
        transaction.commit();
      } catch (error) {
        fail(error, error as Error);
        // Such as a key that is none: the requests placed before must not count either.
        transaction.abort();
      }
    });
  }

  /** What the account has taken counts until the page closes, though the device has no room for it. */
  private async moveToMemory(): Promise<void> {
    const text = 'Failed to find items in database';
    const [keys, values] = await this.run('readonly', text, (objects) => [
      objects.getAllKeys(),
      objects.getAll() as IDBRequest<unknown[]>,
    ]);
    keys.forEach((key, index) => this.memoryObjects.put(values[index], key));
    this.isFull = true;
  }
}
