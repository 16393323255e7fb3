/*
 * Describes the native plugin for system settings and the app icon, and picks the page that
 * belongs to an error. `findSettingsPage` returns a method name of the plugin and opens nothing
 * itself.
 */
import { rootScope, utils, type ShowableError } from '@kovraCore';

type SettingsPage =
  | 'openSettings'
  | 'openApplicationSettings'
  | 'openBatterySettings'
  | 'openBackgroundLocationSettings'
  | 'openWidgetNotificationSettings';

interface ServicesPlugin extends Record<SettingsPage, () => Promise<unknown>> {
  getAppIcon: () => Promise<{ iconName?: string | null } | undefined>;
  setAppIcon: (icon: { iconName: string }) => Promise<unknown>;
}

export const getServicesPlugin = () => utils.getNativePlugin<ServicesPlugin>('KovraServicesPlugin');

const pagesOfAndroidOnly: Record<string, SettingsPage> = {
  BATTERY_1: 'openBatterySettings',
  BACKGROUND_LOCATION_1: 'openBackgroundLocationSettings',
  WIDGET_NOTIFICATION_1: 'openWidgetNotificationSettings',
};

/** The page of the system's settings on which a problem is mended. */
export function findSettingsPage({ errorId, category }: ShowableError): SettingsPage | undefined {
  const isAndroid = rootScope.platform === 'android';
  // Elsewhere these errors end here with undefined, whatever their category, and never reach the
  // general rule below.
  if (errorId in pagesOfAndroidOnly) return isAndroid ? pagesOfAndroidOnly[errorId] : undefined;
  if (category !== 'location' && category !== 'notification') return undefined;
  // LOC_1 on Android gets the general settings; other location and notification errors get the
  // app's own page.
  return isAndroid && errorId === 'LOC_1' ? 'openSettings' : 'openApplicationSettings';
}
