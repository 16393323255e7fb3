import { IDB } from './IDB';
import { IdbConnection } from './IdbConnection';

const connection = new IdbConnection('kovra');

export const userFavsIdb = new IDB({
  storeId: 'userFavs',
  connection,
  backendApiEndpoint: 'favs',
  syncToNativeStorage: true,
});
export const searchRecentsIdb = new IDB({ storeId: 'searchRecents2', connection });
export const userAlertsIdb = new IDB({ storeId: 'userAlerts', connection, backendApiEndpoint: 'alerts' });
export const markedNotamsIdb = new IDB({ storeId: 'markedNotams', connection, backendApiEndpoint: 'notams' });
export const seenPromosIdb = new IDB({ storeId: 'seenPromos', connection, backendApiEndpoint: 'promos' });
export const customColorsIdb = new IDB({ storeId: 'customColors', connection, backendApiEndpoint: 'colors' });
export const dashboardsIdb = new IDB({ storeId: 'dashboards', connection });
export const dashboardItemsIdb = new IDB({ storeId: 'dashboardItems', connection });
export const userOrganizationsIdb = new IDB({ storeId: 'userOrganizations', connection });
export const slidedCapAlertsIdb = new IDB({ storeId: 'slidedCapAlerts', connection });
export const logIdb = new IDB({ storeId: 'log', connection });
export const popularLocationsIdb = new IDB({ storeId: 'popularLocations', connection });
export const installedPluginsIdb = new IDB({
  storeId: 'installedPlugins2',
  connection,
  backendApiEndpoint: 'plugins',
});
export const lastPluginStateIdb = new IDB({ storeId: 'lastPluginState', connection });

/** For good in this run: every store is empty afterwards. */
export function clearIndexedDB(): Promise<void> {
  return connection.deleteDb();
}
