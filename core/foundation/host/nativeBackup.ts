import { logError } from '../network/errors';
import { platform } from '../page/rootScope';
import { getErrorMessage, getNativePlugin } from '../utils';

interface BackupPlugin {
  syncCounter: (options: { clientCounter: number }) => Promise<{ backup?: string; nativeCounter: number }>;
  saveBackup: (options: { clientCounter: number; backup: string }) => Promise<void>;
  clearBackup: () => Promise<void>;
  reloadApp: () => Promise<void>;
}

interface ServicesPlugin {
  logError: (options: { moduleName: string; msg: string; error?: string }) => Promise<void>;
}

interface MigrationPlugin {
  lastMigration: () => Promise<{ result: number }>;
  findOldLocalStorage: () => Promise<{ result: boolean }>;
  getOldLocalStorageData: () => Promise<Record<string, string> | null | undefined>;
  markMigrationCompleted: (options: { reload: boolean }) => Promise<void>;
  getWebKitHierarchy: () => Promise<{ result: unknown }>;
}

const counterKey = 'settings_appLocalStorageCounter';

/** Off until the host has compared its counter with ours. */
let isEnabled = false;
let isStopped = false;
let isSaving = false;
let isOutdated = false;

const getPlugin = () => (platform === 'ios' ? getNativePlugin<BackupPlugin>('KovraBackupPlugin') : null);

const readCounter = () => parseInt(localStorage.getItem(counterKey) ?? '0', 10) || 0;

/** The page's storage was at fault, so the host keeps the report. */
function reportToHost(msg: string, error?: unknown): void {
  const host = getNativePlugin<ServicesPlugin>('KovraServicesPlugin');
  const text = error === undefined ? undefined : getErrorMessage(error);
  host?.logError({ moduleName: 'nativeStorage', msg, error: text }).catch(() => {});
}

function parseBackup(backup: string): Record<string, string> | undefined {
  try {
    const entries = JSON.parse(backup) as Record<string, string> | null;
    if (typeof entries === 'object' && entries) return entries;
  } catch {
    // The parser's message may quote the backup, which holds the session.
  }
  reportToHost('restoreLocalStorage failed', 'expected a JSON text');
  return undefined;
}

/** Yields whether the page's storage, which may be full, has taken it all. */
function restore({ [counterKey]: counter, ...entries }: Record<string, string>): boolean {
  try {
    for (const [key, text] of Object.entries(entries)) localStorage.setItem(key, text);
    // Last, since the host offers its backup again as long as the counter is behind.
    if (counter !== undefined) localStorage.setItem(counterKey, counter);
    return true;
  } catch (error) {
    reportToHost('restoreLocalStorage failed', error);
    return false;
  }
}

/** Takes the host's backup back when the system has cleared the page's storage. */
export async function checkBackup(): Promise<void> {
  const plugin = getPlugin();
  if (!plugin) return;
  try {
    const { backup, nativeCounter } = await plugin.syncCounter({ clientCounter: readCounter() });
    const entries = backup && parseBackup(backup);
    if (entries) {
      // The host's copy is the only whole one, so nothing may take its place in this run.
      if (!restore(entries)) return;
      const counter = readCounter();
      if (counter !== nativeCounter) {
        reportToHost(`Counter was not updated from ${counter} to ${nativeCounter}`);
        localStorage.setItem(counterKey, String(nativeCounter));
      }
      await plugin.reloadApp();
    } else if (backup) {
      reportToHost('Native backup is corrupted');
      await plugin.clearBackup();
    }
    isEnabled = true;
  } catch (error) {
    logError('nativeStorage', 'Unable to compare the backup with the host', error);
  }
}

/** Hands the host a copy of the page's storage. */
export async function saveBackup(): Promise<void> {
  const plugin = getPlugin();
  if (!plugin || !isEnabled || isStopped) return;
  isOutdated = true;
  if (isSaving) return;
  isSaving = true;
  while (isOutdated && !isStopped) {
    isOutdated = false;
    try {
      const clientCounter = readCounter() + 1;
      localStorage.setItem(counterKey, String(clientCounter));
      const entries = Object.entries({ ...localStorage }).filter(([, text]) => text);
      await plugin.saveBackup({ clientCounter, backup: JSON.stringify(Object.fromEntries(entries)) });
    } catch (error) {
      reportToHost('Error saving to native Storage', error);
    }
  }
  isSaving = false;
}

export function stopBackups(): void {
  isStopped = true;
}

export async function clearBackup(): Promise<void> {
  await getPlugin()?.clearBackup();
}

/** Takes over what an older generation of the app kept in a storage of its own. */
export async function migrate(): Promise<void> {
  const plugin = platform === 'ios' ? getNativePlugin<MigrationPlugin>('KovraMigrationPlugin') : null;
  if (!plugin) return;
  const startedAt = Date.now();
  const report = async (text: string) => {
    const { result } = await plugin.getWebKitHierarchy();
    logError('nativeStorage', text, new Error(JSON.stringify(result)));
  };
  try {
    if ((await plugin.lastMigration()).result !== 0) return;
    const { result: isFound } = await plugin.findOldLocalStorage();
    const foundMs = Date.now() - startedAt;
    if (!isFound) {
      await report(`migration error: Unable to find old local storage found in ${foundMs} ms`);
      return await plugin.markMigrationCompleted({ reload: false });
    }
    const entries = await plugin.getOldLocalStorageData();
    const loadedMs = Date.now() - startedAt;
    if (!entries)
      return await report(`migration no data found. found in ${foundMs} ms,\nloaded in ${loadedMs} ms`);
    for (const [key, text] of Object.entries(entries)) {
      if (!text) continue;
      let value: unknown;
      try {
        value = JSON.parse(text);
      } catch {
        logError('nativeStorage', `migration: unable to take over ${key} after ${Date.now() - startedAt} ms`);
        continue;
      }
      // Where there is no room, all of it fails, and the next start tries again.
      localStorage.setItem(key, JSON.stringify(value));
    }
    const totalMs = Date.now() - startedAt;
    logError(
      'nativeStorage',
      `migration completed in time ${totalMs} ms found in ${foundMs} ms,\nloaded in ${loadedMs} ms`,
    );
    await plugin.markMigrationCompleted({ reload: true });
  } catch (error) {
    logError('nativeStorage', 'migration failed', error);
  }
}
