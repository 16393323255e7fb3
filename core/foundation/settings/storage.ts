import { logError } from '../network/errors';

export interface KeyValueStorage {
  /** False when the page's local storage can't be used and values live only as long as the page. */
  isAvbl: boolean;
  /** Whether something found no room: the next run finds what was there before. */
  readonly hasUnsaved: boolean;
  /** Yields whether the value was kept; a failure is logged once in a run. */
  put: (key: string, value: unknown) => boolean;
  /** Keeps the value only until the page closes; the next run finds what was there before. */
  hold: (key: string, value: unknown) => void;
  /** Null for an absent key and for a text that is no JSON. */
  get: (key: string) => unknown;
  hasKey: (key: string) => boolean;
  /** The keys that begin so. */
  listKeys: (beginning: string) => string[];
  remove: (key: string) => void;
}

function createLocalStorage(local: Storage): KeyValueStorage {
  let failureLogged = false;
  const unreadable = new Set<string>();
  /** What found no room: it counts until the page closes, and reaches the account. */
  const unsaved = new Map<string, unknown>();
  return {
    isAvbl: true,
    get hasUnsaved() {
      return unsaved.size > 0;
    },
    put(key, value) {
      try {
        local.setItem(key, JSON.stringify(value) ?? 'null');
        unsaved.delete(key);
        return true;
      } catch (error) {
        unsaved.set(key, value);
        if (!failureLogged)
          logError('storage', `Unable to save ${key}: the storage is full or forbidden`, error);
        failureLogged = true;
        return false;
      }
    },
    hold: (key, value) => void unsaved.set(key, value),
    get(key) {
      if (unsaved.has(key)) return unsaved.get(key) ?? null;
      try {
        const text = local.getItem(key);
        return text ? (JSON.parse(text) as unknown) : null;
      } catch (error) {
        // The parser's message may quote the stored text, which may be a secret.
        if (!unreadable.has(key)) logError('storage', `Unable to read ${key}: expected a JSON text`);
        unreadable.add(key);
        return null;
      }
    },
    hasKey: (key) => unsaved.has(key) || local.getItem(key) !== null,
    listKeys: (beginning) =>
      [...new Set([...Object.keys(local), ...unsaved.keys()])].filter((key) => key.startsWith(beginning)),
    remove(key) {
      unsaved.delete(key);
      local.removeItem(key);
    },
  };
}

function createMemoryStorage(): KeyValueStorage {
  const values = new Map<string, unknown>();
  return {
    isAvbl: false,
    hasUnsaved: false,
    put(key, value) {
      values.set(key, value);
      return true;
    },
    hold: (key, value) => void values.set(key, value),
    get: (key) => values.get(key) ?? null,
    hasKey: (key) => values.has(key),
    listKeys: (beginning) => [...values.keys()].filter((key) => key.startsWith(beginning)),
    remove(key) {
      values.delete(key);
    },
  };
}

/** Local storage throws on mere access where the user forbids it. */
function createStorage(): KeyValueStorage {
  let local: Storage | undefined;
  try {
    local = globalThis.localStorage;
    local.setItem('test', 'bar');
    if (local.getItem('test') !== 'bar') throw new Error('Comparison failed');
    local.removeItem('test');
    return createLocalStorage(local);
  } catch (error) {
    // The storage is only full: the user is signed in all the same, and can still have it cleared.
    if (local?.length) return createLocalStorage(local);
    if (typeof document !== 'undefined') {
      logError('storage', 'Local storage is unusable: settings last until the page closes', error);
    }
    return createMemoryStorage();
  }
}

export const storage: KeyValueStorage = createStorage();
