import { idbInstances, utils } from '@kovraCore';
import { isDuplicateHit } from './isDuplicateHit';
import type { SearchResultRecord } from './SearchResultRecord';

const { searchRecentsIdb } = idbInstances;
const keptMs = 180 * utils.tsDay;

export const readRecents = (): Promise<SearchResultRecord[]> => searchRecentsIdb.getAll();

/** Counts one more choice of a hit; `query` is what stood in the search box. */
export async function saveRecent(hit: SearchResultRecord, query: string): Promise<void> {
  if (hit.doNotSave) return;
  // The list has room for few recents, so one of them may have come again from the service.
  const known = (await readRecents()).find((recent) =>
    hit.key
      ? recent.key === hit.key
      : recent.type === hit.type && recent.title === hit.title && isDuplicateHit(hit, [recent]),
  );
  const key = known?.key ?? hit.key ?? `${hit.type}-${new Date().toISOString()}`;
  await searchRecentsIdb.put(key, {
    ...hit,
    isSearchRecent: true,
    counter: (Number(known?.counter) || 0) + 1,
    lastUsed: Date.now(),
    query: known?.query ?? hit.query ?? query,
    key,
  });
}

export const removeRecents = (): Promise<void> => searchRecentsIdb.removeAll();

export async function purgeOldRecents(): Promise<void> {
  for (const { key, lastUsed = 0 } of await readRecents()) {
    if (key && Date.now() - lastUsed > keptMs) await searchRecentsIdb.remove(key);
  }
}
