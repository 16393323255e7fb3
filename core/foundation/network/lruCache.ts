export interface LruEntry<Value> {
  key: string;
  value: Value;
  newer?: LruEntry<Value>;
  older?: LruEntry<Value>;
}

/** A map of at most `limit` entries that forgets the one unused for longest. */
export class lruCache<Value = unknown> {
  size = 0;
  readonly limit: number;
  _keymap = new Map<string, LruEntry<Value>>();
  /** The oldest entry. */
  head: LruEntry<Value> | undefined;
  /** The newest entry. */
  tail: LruEntry<Value> | undefined;

  constructor(limit: number) {
    this.limit = limit;
  }

  /** Yields the entry that had to make room, if any. */
  put(key: string | number, value: Value): LruEntry<Value> | undefined {
    const name = String(key);
    this.remove(name);
    const entry: LruEntry<Value> = { key: name, value };
    this._keymap.set(name, entry);
    this.append(entry);
    if (this.size >= this.limit) return this.shift();
    this.size += 1;
    return undefined;
  }

  get(key: string | number): Value | undefined {
    const entry = this._keymap.get(String(key));
    if (!entry) return undefined;
    if (entry !== this.tail) {
      this.unlink(entry);
      this.append(entry);
    }
    return entry.value;
  }

  remove(key: string | number): Value | undefined {
    const entry = this._keymap.get(String(key));
    if (!entry) return undefined;
    this._keymap.delete(entry.key);
    this.unlink(entry);
    this.size -= 1;
    return entry.value;
  }

  removeAll(): void {
    this.size = 0;
    this._keymap = new Map();
    this.head = this.tail = undefined;
  }

  /** Takes the oldest entry out without changing `size`: the step by which `put` makes room. */
  shift(): LruEntry<Value> | undefined {
    const entry = this.head;
    if (!entry) return undefined;
    this._keymap.delete(entry.key);
    this.unlink(entry);
    return entry;
  }

  /** From the oldest entry to the newest. */
  forEach(fn: (value: Value, key: string) => void): void {
    for (let entry = this.head; entry; entry = entry.newer) fn(entry.value, entry.key);
  }

  toJSON(): { key: string; value: Value }[] {
    const entries: { key: string; value: Value }[] = [];
    this.forEach((value, key) => entries.push({ key, value }));
    return entries;
  }

  private append(entry: LruEntry<Value>): void {
    entry.older = this.tail;
    if (this.tail) this.tail.newer = entry;
    else this.head = entry;
    this.tail = entry;
  }

  private unlink(entry: LruEntry<Value>): void {
    if (entry.older) entry.older.newer = entry.newer;
    else this.head = entry.newer;
    if (entry.newer) entry.newer.older = entry.older;
    else this.tail = entry.older;
    entry.newer = entry.older = undefined;
  }
}
