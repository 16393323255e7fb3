import { storage } from './storage';
import type { StoreKey } from './StoreValues';
import { getUserId } from '../user/userState';
import * as changes from '../collections/changes';

type Settings = Record<string, unknown>;

/** Notes as a change what a version before has left to be sent. */
function noteUnsent(userId: number, key: string, settings: Settings, takenAt: number): void {
  const time = Number(settings[`settings_${key}_ts`] ?? 0);
  const subject = { userId, place: 'settings', key };
  if (time <= takenAt || changes.find(subject) || changes.find({ ...subject, userId: 0 })) return;
  changes.note({ ...subject, time, value: settings[`settings_${key}`] ?? null });
}

/** Takes over how versions before have noted whose settings these are, and which of them the account lacks. */
export function takeFormerNotes(keys: readonly StoreKey[]): void {
  const waiting = (storage.get('waitingSettings') ?? {}) as Record<string, Settings>;
  for (const [userId, settings] of Object.entries(waiting))
    for (const key of keys) noteUnsent(Number(userId), key, settings, 0);
  storage.remove('waitingSettings');

  const state = storage.get('syncedSettings') as { userId: number; taken: Record<string, number> } | null;
  if (!state && storage.hasKey('settingsOwner')) return;
  const names = keys.flatMap((key) => [`settings_${key}`, `settings_${key}_ts`]);
  const settings = Object.fromEntries(names.map((name) => [name, storage.get(name)]));
  const storeTs = Number(storage.get('storedSettings') ?? 0);
  for (const key of keys) noteUnsent(getUserId(), key, settings, state ? (state.taken[key] ?? 0) : storeTs);
  if (state) storage.put('settingsOwner', state.userId);
  storage.remove('syncedSettings');
}
