/** One user's claim on an item. Each token is told apart by identity and can be returned once. */
export interface AllocToken<Value> {
  value: Value;
  _stringKey: string;
}

interface CacheItem<Key, Value> {
  allocations: Set<AllocToken<Value>>;
  value: Value;
  key: Key;
  /** Since when nobody has used the item, in milliseconds. */
  zeroAllocsTime: number;
}

interface PendingAnswer<Value> {
  resolve(token: AllocToken<Value>): void;
  reject(reason: unknown): void;
}

interface LoadingEntry<Value> {
  mainAbort: AbortController;
  promises: Set<PendingAnswer<Value>>;
}

const timeoutCheckMs = 1000;
const disposedMessage = 'Cache is disposed.';

/**
 * Shares expensive values between users. A value is loaded once for everyone who asks, lives while anyone holds a
 * token of it, and is deleted some seconds after the last token came back.
 */
export class ReferenceCountedCache<Key, Value> {
  private readonly _cache = new Map<string, CacheItem<Key, Value>>();
  private readonly _currentlyLoading = new Map<string, LoadingEntry<Value>>();
  private readonly _waiting = new Map<string, Set<PendingAnswer<Value>>>();
  /** Runs only while items are idle. */
  private _timeoutInterval?: ReturnType<typeof setInterval>;
  private _deleteTimeoutSeconds = 10;
  private _disposed = false;

  constructor(
    private readonly _getStringKey: (key: Key) => string,
    private readonly _load: (key: Key, signal: AbortSignal) => Promise<Value> | Value,
    private readonly _delete?: (value: Value) => void,
  ) {}

  get deleteTimeoutSeconds(): number {
    return this._deleteTimeoutSeconds;
  }

  set deleteTimeoutSeconds(seconds: number) {
    this._deleteTimeoutSeconds = seconds;
    this._deleteIdleItems();
  }

  /**
   * Loads the item when nobody has yet. An abort rejects this request with the message "Aborted." and ends the load
   * once nobody waits for it any more; only an abort after the call counts.
   */
  async get(key: Key, signal?: AbortSignal): Promise<AllocToken<Value>> {
    if (this._disposed) throw new Error(disposedMessage);
    const stringKey = this._getStringKey(key);
    const item = this._cache.get(stringKey);
    if (item) return createToken(item, stringKey);

    const running = this._currentlyLoading.get(stringKey);
    const entry = running ?? { mainAbort: new AbortController(), promises: new Set() };
    this._currentlyLoading.set(stringKey, entry);
    const answer = addAnswer(entry.promises, signal, () => {
      if (entry.promises.size) return;
      if (this._currentlyLoading.get(stringKey) === entry) this._currentlyLoading.delete(stringKey);
      entry.mainAbort.abort('tile aborted: request cancelled');
    });
    if (!running) void this._loadItem(key, stringKey, entry);
    return answer;
  }

  /** Waits for an item that some `get` loads; never starts a load itself. */
  async awaitLoad(key: Key, signal?: AbortSignal): Promise<AllocToken<Value>> {
    if (this._disposed) throw new Error(disposedMessage);
    const stringKey = this._getStringKey(key);
    const item = this._cache.get(stringKey);
    if (item) return createToken(item, stringKey);
    const waiting = this._waiting.get(stringKey) ?? new Set();
    this._waiting.set(stringKey, waiting);
    return addAnswer(waiting, signal, () => {
      if (!waiting.size && this._waiting.get(stringKey) === waiting) this._waiting.delete(stringKey);
    });
  }

  free(token: AllocToken<Value>): void {
    if (this._disposed) throw new Error(disposedMessage);
    const item = this._cache.get(token._stringKey);
    if (!item) throw new Error('Tried to free an item that was already deleted.');
    if (!item.allocations.has(token)) {
      throw new Error(
        'Tried to free an item with an alloc token that was already used or is invalid (maybe belongs to another cache or item?).',
      );
    }
    if (item.value !== token.value) throw new Error('Alloc token and real cache value mismatch detected.');
    item.allocations.delete(token);
    if (item.allocations.size) return;
    item.zeroAllocsTime = performance.now();
    if (this._deleteTimeoutSeconds <= 0) this._deleteItem(token._stringKey, item);
    else this._timeoutInterval ??= setInterval(() => this._deleteIdleItems(), timeoutCheckMs);
  }

  /** Ends loads and deletes every item, used or not. */
  dispose(): void {
    if (this._disposed) throw new Error(disposedMessage);
    const reason = 'Cache was disposed of.';
    this._disposed = true;
    this._stopTimeoutChecks();
    for (const { mainAbort } of this._currentlyLoading.values()) mainAbort.abort(reason);
    this._rejectAll(
      [...this._waiting.values()].flatMap((answers) => [...answers]),
      reason,
    );
    this._waiting.clear();
    for (const [stringKey, item] of this._cache) this._deleteItem(stringKey, item);
  }

  private async _loadItem(key: Key, stringKey: string, entry: LoadingEntry<Value>): Promise<void> {
    const { signal } = entry.mainAbort;
    try {
      const value = await this._load(key, signal);
      if (signal.aborted) {
        this._delete?.(value);
        throw signal.reason;
      }
      const item = { allocations: new Set<never>(), value, key, zeroAllocsTime: performance.now() };
      this._cache.set(stringKey, item);
      this._currentlyLoading.delete(stringKey);
      // All tokens exist before the first user goes on, who may free his at once.
      const answers = [...entry.promises, ...this._takeWaiting(stringKey)];
      const tokens = answers.map(() => createToken<Key, Value>(item, stringKey));
      answers.forEach(({ resolve }, index) => resolve(tokens[index] as AllocToken<Value>));
    } catch (error) {
      if (this._currentlyLoading.get(stringKey) === entry) this._currentlyLoading.delete(stringKey);
      this._rejectAll([...entry.promises], signal.aborted ? new Error('Aborted.') : error);
      // After an abort they wait for a later load.
      if (!signal.aborted) this._rejectAll(this._takeWaiting(stringKey), error);
    }
  }

  private _takeWaiting(stringKey: string): PendingAnswer<Value>[] {
    const waiting = this._waiting.get(stringKey) ?? [];
    this._waiting.delete(stringKey);
    return [...waiting];
  }

  private _rejectAll(answers: PendingAnswer<Value>[], reason: unknown): void {
    for (const { reject } of answers) reject(reason);
  }

  private _deleteIdleItems(): void {
    const latest = performance.now() - this._deleteTimeoutSeconds * 1000;
    let hasIdleItems = false;
    for (const [stringKey, item] of this._cache) {
      if (item.allocations.size) continue;
      if (item.zeroAllocsTime <= latest) this._deleteItem(stringKey, item);
      else hasIdleItems = true;
    }
    if (!hasIdleItems) this._stopTimeoutChecks();
  }

  private _stopTimeoutChecks(): void {
    clearInterval(this._timeoutInterval);
    this._timeoutInterval = undefined;
  }

  private _deleteItem(stringKey: string, item: CacheItem<Key, Value>): void {
    this._delete?.(item.value);
    this._cache.delete(stringKey);
  }
}

function createToken<Key, Value>(item: CacheItem<Key, Value>, stringKey: string): AllocToken<Value> {
  const token = { value: item.value, _stringKey: stringKey };
  item.allocations.add(token);
  return token;
}

/** Adds an answer that is settled once, by whoever holds the set or by the signal. */
function addAnswer<Value>(
  answers: Set<PendingAnswer<Value>>,
  signal: AbortSignal | undefined,
  onAborted: () => void,
): Promise<AllocToken<Value>> {
  return new Promise((resolve, reject) => {
    const abort = () => {
      answers.delete(answer);
      reject(new Error('Aborted.'));
      onAborted();
    };
    const stopListening = () => signal?.removeEventListener('abort', abort);
    const answer: PendingAnswer<Value> = {
      resolve(token) {
        stopListening();
        resolve(token);
      },
      reject(reason) {
        stopListening();
        reject(reason);
      },
    };
    answers.add(answer);
    signal?.addEventListener('abort', abort, { once: true });
  });
}
