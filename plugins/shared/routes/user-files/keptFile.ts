import { errors, idbInstances, store, user } from '@kovraCore';
import type { UserFileRecord } from '../../ui/read-user-file/index';

type About = Omit<NonNullable<ReturnType<typeof store.get<'openedFile'>>>, 'userId'>;

const { openedFileIdb } = idbInstances;
const key = 'file';
let kept: UserFileRecord | undefined;

const report = (error: unknown) => errors.logError('user-files', 'The opened file could not be kept', error);

/** Keeps a file that is on the map for the next start of the app, until another one or none takes its place. */
export function keepFile(file: UserFileRecord, about: About): void {
  store.set('openedFile', { ...about, userId: user.getUserId() });
  if (file === kept) return;
  kept = file;
  openedFileIdb.put(key, { ...file }).catch(report);
}

/** What the user tells of the file that they see. One that another user has left stays as it is. */
export function noteAboutFile(about: Partial<About>): void {
  const known = store.get('openedFile');
  if (kept && known) store.set('openedFile', { ...known, ...about });
}

export function forgetFile(): void {
  kept = undefined;
  if (!store.get('openedFile')) return;
  store.set('openedFile', null);
  openedFileIdb.remove(key, true).catch(report);
}

export async function readKeptFile(): Promise<{ file: UserFileRecord; about: About } | undefined> {
  const about = store.get('openedFile');
  if (!about || user.isOthers(about.userId)) return undefined;
  const file = await openedFileIdb.get<UserFileRecord>(key).catch(report);
  if (!file) return undefined;
  kept = file;
  return { file, about };
}
