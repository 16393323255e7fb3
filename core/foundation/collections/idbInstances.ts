import type { DisplayCounter } from '../../framework/start/promo';
import type { UserAlert } from '../alerts/userAlerts';
import { bestEffort, isValidNumber } from '../utils';
import { IDB } from './IDB';
import { IdbConnection } from './IdbConnection';
import { readCustomColor, type CustomColor } from './records/customColor';
import { mergeFavourite, readFavourite, type FavouriteRecord } from './records/favourite';
import { isInstalledPlugin, type InstalledPlugin } from './records/installedPlugin';
import { readUserAlert } from './records/userAlert';

const connection = new IdbConnection('kovra');

export const userFavsIdb = new IDB<FavouriteRecord>({
  storeId: 'userFavs',
  connection,
  backendApiEndpoint: 'favs',
  syncToNativeStorage: true,
  readRecord: readFavourite,
  merge: mergeFavourite,
});
export const searchRecentsIdb = new IDB({ storeId: 'searchRecents2', connection });
export const userAlertsIdb = new IDB<UserAlert>({
  storeId: 'userAlerts',
  connection,
  backendApiEndpoint: 'alerts',
  readRecord: readUserAlert,
});
export const markedNotamsIdb = new IDB({ storeId: 'markedNotams', connection, backendApiEndpoint: 'notams' });
export const seenPromosIdb = new IDB<DisplayCounter>({
  storeId: 'seenPromos',
  connection,
  backendApiEndpoint: 'promos',
  readRecord: ({ id, displayed, ts }) =>
    isValidNumber(displayed) && isValidNumber(ts) ? { id: String(id), displayed, ts } : undefined,
});
export const customColorsIdb = new IDB<CustomColor>({
  storeId: 'customColors',
  connection,
  backendApiEndpoint: 'colors',
  readRecord: readCustomColor,
});
export const dashboardsIdb = new IDB({ storeId: 'dashboards', connection });
export const dashboardItemsIdb = new IDB({ storeId: 'dashboardItems', connection });
export const userOrganizationsIdb = new IDB({ storeId: 'userOrganizations', connection });
export const slidedCapAlertsIdb = new IDB({ storeId: 'slidedCapAlerts', connection });
export const logIdb = new IDB({ storeId: 'log', connection });
export const popularLocationsIdb = new IDB({ storeId: 'popularLocations', connection });
export const installedPluginsIdb = new IDB<InstalledPlugin>({
  storeId: 'installedPlugins2',
  connection,
  backendApiEndpoint: 'plugins',
  readRecord: (plugin) => (isInstalledPlugin(plugin) ? plugin : undefined),
});
/** Holds the text of what `openedFile` of the store tells of. */
export const openedFileIdb = new IDB({ storeId: 'openedFile', connection });
export const lastPluginStateIdb = new IDB({ storeId: 'lastPluginState', connection });

/** Those that are copies of the account's. */
const mirrors = [
  userFavsIdb,
  userAlertsIdb,
  markedNotamsIdb,
  seenPromosIdb,
  customColorsIdb,
  installedPluginsIdb,
];

/** Makes the copies of the account's collections the user's, whether or not anything shows them before the next sign-in. */
export async function takeOver(userId: number): Promise<void> {
  await Promise.all(mirrors.map((idb) => idb.takeOver(userId)));
}

/** Tells the account what it could not be told before. */
export async function sendUnsent(): Promise<void> {
  for (const idb of mirrors) {
    const send = () => idb.loadFromCloud();
    if (idb.hasUnsent()) await bestEffort('IDB', send, false, `Unable to send changes of ${idb.storeId}`);
  }
}

/** Forgets what a user has left on this device alone: what they have searched for, opened and been told. */
export async function clearTraces(): Promise<void> {
  const traces = [searchRecentsIdb, popularLocationsIdb, logIdb, slidedCapAlertsIdb];
  await Promise.all(traces.map((idb) => idb.removeAll()));
}

/** For good in this run: every store is empty afterwards. */
export function clearIndexedDB(): Promise<void> {
  return connection.deleteDb();
}
