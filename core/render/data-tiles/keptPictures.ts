/**
 * Pictures that the weather server allows to be kept, also for the next start: each start's own mark in their addresses
 * hides them from the browser's cache. Runs in a worker, too, so it may not touch the page.
 */

interface KeptPicture {
  url: string;
  bytes: ArrayBuffer;
  expires: number;
  size: number;
}

const databaseName = 'pictures';
const storeName = 'pictures';
const mostBytes = 24 * 1024 * 1024;
/** What comes at the same time is written together, once nobody waits for it. */
const writePauseMs = 500;
/** A device whose storage hangs does without it: the weather waits for this answer. */
const longestOpeningMs = 15_000;

let database: Promise<IDBDatabase | null> | undefined;
/** What is there, from the earliest end to the latest. Nobody waits for it but who writes. */
let entries: Map<string, Pick<KeptPicture, 'expires' | 'size'>> | undefined;
let unwritten: KeptPicture[] = [];

const settle = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error!);
  });

async function openDatabase(): Promise<IDBDatabase | null> {
  try {
    const opening = indexedDB.open(databaseName, 1);
    opening.onupgradeneeded = () => {
      const store = opening.result.createObjectStore(storeName, { keyPath: 'url' });
      store.createIndex('end', ['expires', 'size']);
    };
    const giveUp = new Promise<null>((resolve) => setTimeout(resolve, longestOpeningMs, null));
    const db = await Promise.race([settle(opening), giveUp]);
    if (!db) return null;
    db.onversionchange = () => db.close();
    // Some devices end the connection of an app that rests.
    db.onclose = () => (database = undefined);
    return db;
  } catch {
    // The user allows no data, or the device has no room.
    return null;
  }
}

/** The index tells all that is to be known of the pictures without reading one. */
async function listEntries(db: IDBDatabase): Promise<NonNullable<typeof entries>> {
  const found: NonNullable<typeof entries> = new Map();
  const request = db.transaction(storeName).objectStore(storeName).index('end').openKeyCursor();
  for (let cursor = await settle(request); cursor; cursor = await settle(request)) {
    const [expires, size] = cursor.key as [number, number];
    found.set(cursor.primaryKey as string, { expires, size });
    cursor.continue();
  }
  return found;
}

export async function findPicture(url: string): Promise<Blob | undefined> {
  const waiting = unwritten.find((picture) => picture.url === url);
  if (waiting) return new Blob([waiting.bytes]);
  if (entries && !entries.has(url)) return undefined;
  const db = await (database ??= openDatabase());
  if (!db) return undefined;
  try {
    const store = db.transaction(storeName).objectStore(storeName);
    const found = await settle(store.get(url) as IDBRequest<KeptPicture | undefined>);
    return found && found.expires > Date.now() ? new Blob([found.bytes]) : undefined;
  } catch {
    return undefined;
  }
}

/** Writes what has come, and makes room by what ends first. */
async function write(): Promise<void> {
  const pictures = [...unwritten];
  const db = await (database ??= openDatabase());
  try {
    if (db) {
      entries ??= await listEntries(db);
      const store = db.transaction(storeName, 'readwrite').objectStore(storeName);
      for (const picture of pictures) {
        store.put(picture);
        entries.delete(picture.url);
        entries.set(picture.url, { expires: picture.expires, size: picture.size });
      }
      let bytes = 0;
      for (const { size } of entries.values()) bytes += size;
      for (const [url, { expires, size }] of entries) {
        if (bytes <= mostBytes && expires > Date.now()) break;
        store.delete(url);
        entries.delete(url);
        bytes -= size;
      }
    }
  } catch {
    // Then they are asked for again.
  }
  unwritten = unwritten.filter((picture) => !pictures.includes(picture));
  if (unwritten.length) writeSoon();
}

const writeSoon = () => void setTimeout(() => void write(), writePauseMs);

export async function keepPicture(url: string, picture: Blob, lifetimeMs: number): Promise<void> {
  if (!(lifetimeMs > 0)) return;
  const bytes = await picture.arrayBuffer();
  if (!unwritten.length) writeSoon();
  unwritten.push({ url, bytes, expires: Date.now() + lifetimeMs, size: bytes.byteLength });
}
