import { platform } from '../page/rootScope';
import { getNativePlugin } from '../utils';

/** Key-value storage of the host: texts, shared with its widgets. */
export interface NativeKeyValues {
  configure: (options: { group: string }) => Promise<void>;
  set: (entry: { key: string; value: string }) => Promise<void>;
  get: (entry: { key: string }) => Promise<{ value: string | null }>;
  remove: (entry: { key: string }) => Promise<void>;
}

/** The host's storage on this platform; null in a browser. */
export function getNativeKeyValues(): NativeKeyValues | null {
  if (platform === 'android') return getNativePlugin<NativeKeyValues>('Preferences');
  return platform === 'ios' ? getNativePlugin<NativeKeyValues>('KovraNativeStorage') : null;
}

function getStorage(): NativeKeyValues | null {
  const storage = getNativeKeyValues();
  if (!storage) console.warn('PersistentStorage is not supported on this platform');
  return storage;
}

/** Texts that survive a wipe of the page's own storage. */
export const PersistentStorage = {
  async getItem(key: string): Promise<string | null> {
    return (await getStorage()?.get({ key }))?.value ?? null;
  },
  async setItem(key: string, value: string): Promise<void> {
    await getStorage()?.set({ key, value });
  },
};
