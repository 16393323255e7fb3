import { logError } from '../network/errors';

/** Every object store of the app; a new one is created at the next start. */
export const allUsedCollections = [
  'customColors',
  'dashboardItems',
  'dashboards',
  'installedPlugins2',
  'lastPluginState',
  'likedStoryComments',
  'log',
  'markedNotams',
  'openedFile',
  'popularLocations',
  'searchRecents2',
  'seenPromos',
  'slidedCapAlerts',
  'userAlerts',
  'userFavs',
  'userOrganizations',
] as const;

export type StoreId = (typeof allUsedCollections)[number];

/** With these a browser answers where the user allows the page no data. */
const refusals = ['InvalidStateError', 'SecurityError', 'UnknownError'];

/** The page's object database: opened when first needed, and gone for the rest of the run once deleted. */
export class IdbConnection {
  private dbPromise: Promise<IDBDatabase> | undefined;
  private readonly closeDbListeners = new Set<() => void>();
  private deleted = false;
  private forbidden = false;
  private wasOpen = false;
  /** Leads to the app's other pages, such as a second tab: they have the same database. */
  private otherPages: BroadcastChannel | undefined;
  private readonly foreignWriteListeners = new Set<(storeId: StoreId) => void>();

  constructor(readonly databaseName: string) {}

  get isDeleted(): boolean {
    return this.deleted;
  }

  /** The browser has refused the database; it is not asked again in this run. */
  get isForbidden(): boolean {
    return this.forbidden;
  }

  /** Another page may close the database: what was read from it may then be out of date. */
  onCloseDb(listener: () => void): void {
    this.closeDbListeners.add(listener);
  }

  /** Another page has written to a store: what was read from it is out of date. */
  onForeignWrite(listener: (storeId: StoreId) => void): void {
    this.foreignWriteListeners.add(listener);
  }

  tellOtherPages(storeId: StoreId): void {
    this.otherPages?.postMessage(storeId);
  }

  private listenToOtherPages(): void {
    if (this.otherPages) return;
    this.otherPages = new BroadcastChannel(`idb-${this.databaseName}`);
    this.otherPages.onmessage = ({ data }: MessageEvent<StoreId>) => {
      for (const listener of this.foreignWriteListeners) listener(data);
    };
  }

  async getDb(): Promise<IDBDatabase> {
    if (this.deleted) throw new Error('IdbConnection: database was deleted');
    this.dbPromise ??= this.connect();
    return this.dbPromise;
  }

  connect(version?: number, isRepeated = false): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      let hasFailed = false;
      const request = this.open(version);
      request.onupgradeneeded = () => {
        const { result: db } = request;
        for (const name of allUsedCollections) {
          if (!db.objectStoreNames.contains(name)) db.createObjectStore(name);
        }
      };
      request.onsuccess = () => {
        const { result: db } = request;
        this.wasOpen = true;
        this.listenToOtherPages();
        // Other pages may let it through in the end; nobody would close it any more.
        if (hasFailed) return db.close();
        db.onversionchange = db.onclose = () => void this.closeDb();
        if (allUsedCollections.every((name) => db.objectStoreNames.contains(name))) return resolve(db);
        db.close();
        this.connect(db.version + 1).then(resolve, reject);
      };
      const fail = (event: Event) => {
        hasFailed = true;
        const isRefused = event.type === 'error' && refusals.includes(request.error?.name ?? '');
        // A browser that has only lost the database for a moment answers the same.
        if (isRefused && !isRepeated) return resolve(this.connect(version, true));
        // What it has held in this run must not look empty for the rest of it.
        this.forbidden = isRefused && !this.wasOpen;
        // The next call opens it anew.
        if (!this.forbidden) this.dbPromise = undefined;
        reject(this.report(event));
      };
      request.onerror = fail;
      request.onblocked = fail;
    });
  }

  async closeDb(): Promise<void> {
    const pending = this.dbPromise;
    if (!pending) return;
    this.dbPromise = undefined;
    try {
      (await pending).close();
    } catch {
      // The database never opened.
    }
    for (const listener of this.closeDbListeners) listener();
  }

  async deleteDb(): Promise<void> {
    this.deleted = true;
    this.otherPages?.close();
    this.otherPages = undefined;
    await this.closeDb();
    await new Promise<void>((resolve, reject) => {
      const request = indexedDB.deleteDatabase(this.databaseName);
      request.onsuccess = () => resolve();
      const fail = (event: Event) => reject(this.report(event));
      request.onerror = fail;
      request.onblocked = fail;
    });
  }

  /** Some browsers refuse the call itself. */
  private open(version?: number): IDBOpenDBRequest {
    try {
      return indexedDB.open(this.databaseName, version);
    } catch (error) {
      this.forbidden = true;
      logError('idbConnection', 'The database is forbidden', error);
      throw error;
    }
  }

  private report(event: Event): Event {
    const text = `IDB operation failed, event type: ${event.type}, event class: ${event.constructor.name}`;
    logError('idbConnection', text, event);
    return event;
  }
}
