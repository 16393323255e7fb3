type Answered<Result> = Pick<IDBRequest<Result>, 'result'>;

/** What `IDB` uses of an object store, for browsers that forbid their database: its values go with the page. */
export class MemoryObjects {
  private readonly values = new Map<IDBValidKey, unknown>();

  clear(): Answered<undefined> {
    this.values.clear();
    return { result: undefined };
  }

  delete(key: IDBValidKey): Answered<undefined> {
    this.values.delete(key);
    return { result: undefined };
  }

  put(value: unknown, key: IDBValidKey): Answered<IDBValidKey> {
    this.values.set(key, structuredClone(value));
    return { result: key };
  }

  get(key: IDBValidKey): Answered<unknown> {
    return { result: structuredClone(this.values.get(key)) };
  }

  count(key: IDBValidKey): Answered<number> {
    return { result: Number(this.values.has(key)) };
  }

  getAllKeys(): Answered<IDBValidKey[]> {
    return { result: [...this.values.keys()] };
  }

  getAll(): Answered<unknown[]> {
    return { result: [...this.values.values()] };
  }
}
