import * as changes from '../collections/changes';
import { accountNow } from '../network/accountClock';
import { dataSpecifications, type DataSpecification } from './dataSpecifications';
import { Evented } from '../events/Evented';
import { storage } from './storage';
import type { AsyncStoreKey, StoreKey, StoreValues } from './StoreValues';

export interface SetOptions {
  /** Commits a value that equals the current one; needed after a change inside an object from `get`. */
  forceChange?: boolean;
  doNotCheckValidity?: boolean;
  /** Keeps the value for this run only. */
  doNotStore?: boolean;
  /** For what comes from the account, or was nobody's change. */
  doNotSaveToCloud?: boolean;
  /** When the change was made, by the account's clock, where that was not now; 1 for nobody's choice, which gives way to all others. */
  update?: number;
  /** Reaches the listeners as their second argument: a control recognises its own change by it. */
  UIident?: string;
}

export type StoreEvents = { [Key in StoreKey]: [value: StoreValues[Key], UIident?: string] } & {
  _cloudSync: [];
  _nativeSync: [key: StoreKey, value: unknown];
};

/** A promise for the keys whose change takes time (rejected for an invalid value: catch it), else whether the value was taken. */
export type SetResult<Key extends StoreKey> = Key extends AsyncStoreKey ? Promise<StoreValues[Key]> : boolean;

/** The app's shared state and settings; a change is announced as the event of the key's name. */
export class Store extends Evented<StoreEvents> {
  private readonly values = new Map<StoreKey, unknown>();
  /** What was saved when this run took a list over: another page of the app may have changed it some moments ago. */
  private readonly knownLists = new Map<StoreKey, unknown>();
  /** Of the changes that take time, the one asked for last; only that one counts. */
  private readonly latestChanges = new Map<StoreKey, { change?: Promise<unknown> }>();

  constructor() {
    // Tokens are settings too: no value may reach an error report.
    super({ ident: 'store', hideArguments: true });
  }

  setDefault<Key extends StoreKey>(key: Key, value: StoreValues[Key]): void {
    this.specificationOf(key).def = value;
    this.values.delete(key);
  }

  set<Key extends StoreKey>(key: Key, value: StoreValues[Key], options: SetOptions = {}): SetResult<Key> {
    return this.setValue(key, value, options) as SetResult<Key>;
  }

  getDefault<Key extends StoreKey>(key: Key): StoreValues[Key] {
    return this.specificationOf(key).def;
  }

  /** The value itself, not a copy. `forceGet` reads what was saved, past the values of this run. */
  get<Key extends StoreKey>(key: Key, { forceGet = false } = {}): StoreValues[Key] {
    if (!forceGet && this.values.has(key)) return this.values.get(key) as StoreValues[Key];
    const value = this.read(key, forceGet);
    if (forceGet) return value;
    this.values.set(key, value);
    this.noteKnownList(key, value);
    return value;
  }

  /** Takes over what another page of the app has saved since; yields whether that was anything new. */
  takeSaved(key: StoreKey): boolean {
    if (!storage.isAvbl || !storage.hasKey(`settings_${key}`)) return false;
    const options = { doNotCheckValidity: true, doNotStore: true };
    return Boolean(this.setValue(key, this.read(key, false), options));
  }

  /** Whether another page of the app has signed somebody else in, whose settings are saved by now. */
  get isOutdated(): boolean {
    const saved = this.get('user', { forceGet: true });
    return storage.isAvbl && saved !== null && saved.id !== this.get('user')?.id;
  }

  /** The change of the key that is under way; it may fail. */
  getChange(key: AsyncStoreKey): Promise<unknown> | undefined {
    return this.latestChanges.get(key)?.change;
  }

  /** Waits until no change of the keys is under way. */
  async whenSettled(...keys: AsyncStoreKey[]): Promise<void> {
    const findChange = () => keys.map((key) => this.getChange(key)).find(Boolean);
    for (let change; (change = findChange());) await change.catch(() => undefined);
  }

  isAsyncStore(specification: { asyncSet?: unknown }): boolean {
    return Boolean(specification.asyncSet);
  }

  wasChanged<Key extends StoreKey>(
    key: Key,
    specification: DataSpecification<StoreValues[Key]>,
    value: StoreValues[Key],
  ): boolean {
    const current = this.get(key);
    if (specification.compare && value != null) return !specification.compare(value, current);
    return current !== value;
  }

  isValid<Value>(specification: DataSpecification<Value>, value: unknown): value is Value {
    const { allowed, def } = specification;
    if (typeof allowed === 'function') return allowed.call(specification, value);
    if (Array.isArray(def)) return Array.isArray(value) && value.every((item) => allowed.includes(item));
    return allowed.includes(value);
  }

  /** Commits a value: keeps, saves and announces it. */
  setFinally<Key extends StoreKey>(
    key: Key,
    specification: DataSpecification<StoreValues[Key]>,
    options: SetOptions,
    value: StoreValues[Key] | null,
  ): void {
    const before = Array.isArray(value) ? this.readListBefore(key, value) : undefined;
    if (value == null) this.values.delete(key);
    else this.values.set(key, value);

    if (specification.save && !options.doNotStore && storage.isAvbl) {
      if (specification.sync) specification.update = this.saveSynced(key, value, before, options);
      else storage.put(`settings_${key}`, value);
    }
    this.noteKnownList(key, value);

    const args = [value ?? specification.def, options.UIident];
    this.emit(key, ...(args as StoreEvents[Key]));
    if (specification.nativeSync) this.emit('_nativeSync', key, value);
  }

  defineProperty = <Key extends StoreKey, Field extends keyof DataSpecification>(
    key: Key,
    field: Field,
    value: DataSpecification<StoreValues[Key]>[Field],
  ): void => {
    this.specificationOf(key)[field] = value;
  };

  /** The key reads as its default again. */
  remove = <Key extends StoreKey>(
    key: Key,
    options: SetOptions = { doNotCheckValidity: true },
  ): SetResult<Key> => this.setValue(key, null as StoreValues[Key], options) as SetResult<Key>;

  insert = <Key extends StoreKey>(key: Key, specification: DataSpecification<StoreValues[Key]>): void => {
    (dataSpecifications as Record<StoreKey, unknown>)[key] = specification;
  };

  private specificationOf<Key extends StoreKey>(key: Key): DataSpecification<StoreValues[Key]> {
    if (!Object.hasOwn(dataSpecifications, key)) {
      throw new Error(`Cannot find "${key}" key in dataSpecifications`);
    }
    return dataSpecifications[key] as DataSpecification<StoreValues[Key]>;
  }

  /** Saves what travels with the account, and notes the user's own change for it; yields when it was made. */
  private saveSynced(key: StoreKey, value: unknown, before: unknown, options: SetOptions): number {
    // The former change may come from a device whose clock is ahead: this one is later all the same.
    const time = options.update ?? Math.max(accountNow(), Number(storage.get(`settings_${key}_ts`) ?? 0) + 1);
    if (!options.doNotSaveToCloud) {
      const userId = this.get('user')?.id ?? 0;
      changes.note({ userId, place: 'settings', key, time, value, before });
      if (userId) this.emit('_cloudSync');
      if (this.isOutdated) return time;
    }
    const isSaved = storage.put(`settings_${key}`, value);
    // The former value must not look like the latest at the next start: the account's would not replace it.
    storage[isSaved ? 'put' : 'hold'](`settings_${key}_ts`, time);
    storage.put('lastSyncableUpdatedItem', time);
    return time;
  }

  private noteKnownList(key: StoreKey, value: unknown): void {
    if (Array.isArray(value)) this.knownLists.set(key, storage.get(`settings_${key}`));
  }

  /** What the change of a list starts from: the user adds only what was not there, and takes away only what was. */
  private readListBefore(key: StoreKey, after: unknown): unknown[] {
    const shown: unknown = this.values.get(key);
    const saved = shown ? this.knownLists.get(key) : storage.get(`settings_${key}`);
    const isShown = Array.isArray(shown) && shown !== after;
    // Until the user has chosen, the app shows a list of its own.
    if (!Array.isArray(saved)) return isShown ? shown : [];
    if (!isShown) return saved;
    if (this.isOutdated) return shown;
    // Entries that this run can't show stay; those that it shows others in place of go with them.
    const isRewritten = shown.some((entry) => !saved.includes(entry));
    return isRewritten ? saved : saved.filter((entry) => shown.includes(entry));
  }

  private read<Key extends StoreKey>(key: Key, acceptNull: boolean): StoreValues[Key] {
    const specification = this.specificationOf(key);
    if (!specification.save || !storage.isAvbl) return specification.def;
    const saved = storage.get(`settings_${key}`);
    if (saved === null && !acceptNull) return specification.def;
    if (this.isValid(specification, saved)) return saved;
    console.error(`store: Attempt to get invalid value from localStorage: ${key}`);
    return specification.def;
  }

  private setValue<Key extends StoreKey>(
    key: Key,
    value: StoreValues[Key],
    options: SetOptions,
  ): boolean | Promise<StoreValues[Key]> {
    const specification = this.specificationOf(key);
    const isWanted = (candidate: StoreValues[Key]) =>
      options.forceChange || this.wasChanged(key, specification, candidate);

    if (!options.doNotCheckValidity && !this.isValid(specification, value)) {
      return this.isAsyncStore(specification) ? Promise.reject() : false;
    }
    if (specification.asyncSet) {
      // While a change is under way, even the current value is news: it calls the change off.
      if (!isWanted(value) && !this.latestChanges.has(key)) return Promise.resolve(value);
      const mark: { change?: Promise<unknown> } = {};
      this.latestChanges.set(key, mark);
      const isLatest = () => this.latestChanges.get(key) === mark;
      const { asyncSet } = specification;
      const change = (async () => asyncSet(value, isLatest))();
      mark.change = change;
      // Attached before the caller gets the promise, so that whoever awaits it finds the value in place.
      change.then(
        (result) => {
          if (!isLatest()) return;
          this.latestChanges.delete(key);
          if (isWanted(result)) this.setFinally(key, specification, options, result);
        },
        (error: unknown) => {
          if (isLatest()) this.latestChanges.delete(key);
          console.error(`store: Unable to change store value ${key}, ${String(value)}`, error);
        },
      );
      return change;
    }
    if (!isWanted(value)) return false;
    const stored = specification.syncSet ? specification.syncSet(value) : value;
    if (specification.syncSet && !isWanted(stored)) return false;
    this.setFinally(key, specification, options, stored);
    return true;
  }
}

export const store = new Store();
