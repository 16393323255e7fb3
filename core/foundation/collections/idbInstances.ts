import type { DisplayCounter } from '../../framework/start/promo';
import type { UserAlert } from '../alerts/userAlerts';
import { isOnEarth, isTextOrNothing, isValidNumber } from '../utils';
import { IDB } from './IDB';
import { IdbConnection } from './IdbConnection';
import { isGradient, type CustomColor } from './records/customColor';
import { isFavourite, type FavouriteRecord } from './records/favourite';
import { isInstalledPlugin, type InstalledPlugin } from './records/installedPlugin';

const connection = new IdbConnection('kovra');

export const userFavsIdb = new IDB<FavouriteRecord>({
  storeId: 'userFavs',
  connection,
  backendApiEndpoint: 'favs',
  syncToNativeStorage: true,
  isRecord: isFavourite,
});
export const searchRecentsIdb = new IDB({ storeId: 'searchRecents2', connection });
export const userAlertsIdb = new IDB<UserAlert>({
  storeId: 'userAlerts',
  connection,
  backendApiEndpoint: 'alerts',
  isRecord: (alert) => isOnEarth(alert) && [alert.locationName, alert.description].every(isTextOrNothing),
});
export const markedNotamsIdb = new IDB({ storeId: 'markedNotams', connection, backendApiEndpoint: 'notams' });
export const seenPromosIdb = new IDB<DisplayCounter>({
  storeId: 'seenPromos',
  connection,
  backendApiEndpoint: 'promos',
  isRecord: ({ displayed, ts }) => isValidNumber(displayed) && isValidNumber(ts),
});
export const customColorsIdb = new IDB<CustomColor>({
  storeId: 'customColors',
  connection,
  backendApiEndpoint: 'colors',
  isRecord: ({ gradient }) => isGradient(gradient),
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
  isRecord: isInstalledPlugin,
});
export const lastPluginStateIdb = new IDB({ storeId: 'lastPluginState', connection });

/** Forgets what a user has left on this device alone: what they have searched for, opened and been told. */
export async function clearTraces(): Promise<void> {
  const traces = [searchRecentsIdb, popularLocationsIdb, logIdb, slidedCapAlertsIdb];
  await Promise.all(traces.map((idb) => idb.removeAll()));
}

/** For good in this run: every store is empty afterwards. */
export function clearIndexedDB(): Promise<void> {
  return connection.deleteDb();
}
