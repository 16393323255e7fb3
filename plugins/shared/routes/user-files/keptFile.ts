import { errors, idbInstances, store, user } from '@kovraCore';
import type { UserFileRecord } from '../../ui/read-user-file/index';

type About = Omit<NonNullable<ReturnType<typeof store.get<'openedFile'>>>, 'userId' | 'openedAt'>;

const { openedFileIdb } = idbInstances;
const key = 'file';
let kept: UserFileRecord | undefined;

const report = (error: unknown) => errors.logError('user-files', 'The opened file could not be kept', error);

/** Whether the file that is kept was opened by another user than the one who is signed in. */
export const isKeptByOther = (): boolean => user.isOthers(store.get('openedFile')?.userId);

/** Whether another page of the app has opened or removed a file since: what is kept is no longer this page's. */
const isReplaced = () =>
  store.get('openedFile', { forceGet: true })?.openedAt !== store.get('openedFile')?.openedAt;

/** Keeps what the user has opened, on the map or not, until they remove it or open another file. */
export function keepFile(file: UserFileRecord, about: About): void {
  const isNew = file !== kept;
  // Without a user it stays with the former one, whose session may have ended by itself.
  const userId = user.getUserId() || (isNew ? 0 : store.get('openedFile')?.userId);
  const openedAt = isNew ? Date.now() : store.get('openedFile')?.openedAt;
  store.set('openedFile', { ...about, userId, openedAt }, { doNotStore: !isNew && isReplaced() });
  if (!isNew) return;
  kept = file;
  openedFileIdb.put(key, { ...file }).catch(report);
}

/** What there is to tell of the kept file. One that another user has left stays as it is. */
export function noteAboutFile(about: Partial<About>): void {
  const known = store.get('openedFile');
  if (kept && known && !isKeptByOther()) keepFile(kept, { ...known, ...about });
}

/** For a file that the user has removed. One that another user has left waits for them. */
export function forgetFile(): void {
  kept = undefined;
  if (!store.get('openedFile') || isKeptByOther()) return;
  const doNotStore = isReplaced();
  store.set('openedFile', null, { doNotStore });
  if (!doNotStore) openedFileIdb.remove(key, true).catch(report);
}

export async function readKeptFile(): Promise<{ file: UserFileRecord; about: About } | undefined> {
  const about = store.get('openedFile');
  if (!about || isKeptByOther()) return undefined;
  const file = await openedFileIdb.get<UserFileRecord>(key).catch(report);
  if (!file) return undefined;
  kept = file;
  return { file, about };
}
