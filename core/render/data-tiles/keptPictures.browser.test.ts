/*
 * Checks that a search ends without a picture when opening the database never settles.
 */
import { expect, test, vi } from 'vitest';
import { findPicture } from './keptPictures';

test('a storage that never answers holds up no weather for good', async () => {
  vi.spyOn(indexedDB, 'open').mockReturnValue({} as IDBOpenDBRequest);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const search = findPicture('tile');
  // Goes past the 15 seconds allowed for opening.
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  await expect(search).resolves.toBeUndefined();
  vi.restoreAllMocks();
});
