// Several files share a browser one after the other: none may find what the one before has stored.
localStorage.clear();
for (const { name } of await indexedDB.databases()) {
  if (!name) continue;
  await new Promise<void>((done) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = request.onerror = request.onblocked = () => done();
  });
}

export {};
