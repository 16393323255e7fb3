import { vi } from 'vitest';

// Several files share a browser one after the other: none may find what the one before has stored.
localStorage.clear();
for (const { name } of await indexedDB.databases()) {
  if (!name) continue;
  await new Promise<void>((done) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = request.onerror = request.onblocked = () => done();
  });
}

// Unlike `expect.poll`, they have no setting for their patience, and give up after a second: too soon for a busy machine.
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options = 30_000) => waitFor(check, options);
vi.waitUntil = (check, options = 30_000) => waitUntil(check, options);
