import { store, type StoreKey, type StoreValues } from '@kovraCore';
import { onDestroy } from 'svelte';
import type { Writable } from 'svelte/store';

export interface ComponentStore<Value> extends Writable<Value> {
  get: () => Value;
}

/**
 * A key of the settings store as a component store. It lets go of the key with the component that is being
 * created; outside of one, `unbindOnDestroy: false` keeps it for good.
 */
export function componentStoreAdapter<Key extends StoreKey>(
  key: Key,
  { unbindOnDestroy = true } = {},
): ComponentStore<StoreValues[Key]> {
  type Value = StoreValues[Key];
  const subscribers = new Map<number, (value: Value) => void>();
  let nextNumber = 0;

  const get = () => store.get(key);
  const id = store.on(key, () => {
    for (const callback of [...subscribers.values()]) callback(get());
  });
  if (unbindOnDestroy) onDestroy(() => store.off(id));

  const set = (value: Value) => {
    // Keys whose change takes time reject what they refuse; the old value then stays.
    Promise.resolve(store.set(key, value)).catch(() => {});
  };
  return {
    get,
    set,
    update: (change) => set(change(get())),
    subscribe(callback) {
      const number = nextNumber++;
      subscribers.set(number, callback);
      callback(get());
      return () => subscribers.delete(number);
    },
  };
}
