/*
 * Gives typed access to the plugins of the native host and sums up what the system allows the live
 * alerts to do. Both functions go through `requirePlugin`, so a missing host surfaces as one
 * recognisable error instead of a failing call on undefined.
 */
import { errors, rootScope, trans, utils } from '@kovraCore';

type Query = () => Promise<{ status?: string } | undefined>;

interface HostPlugins {
  App: unknown;
  KovraNotificationLocationPlugin: {
    getInfo: () => Promise<NotificationInfo>;
    useCustomLocation: (position: { lat: number; lon: number }) => Promise<void>;
    startUpdateService: () => Promise<void>;
    stopUpdateService: () => Promise<void>;
  };
  KovraServicesPlugin: {
    getLocationPermissions: Query;
    getNotificationPermissions: Query;
    getBatteryStatus?: Query;
    openApplicationSettings: () => Promise<void>;
  };
}

export interface NotificationInfo {
  isRunning: boolean;
  deviceToken?: string;
  locationEntityId: string;
}

export interface LivePermissions {
  /** What only the system's settings can mend, as texts. */
  problems: string[];
  /**
   * Undecided is kept apart from the problems, because here a dialog can still ask the user.
   */
  isLocationUndecided: boolean;
  areNotificationsUndecided: boolean;
}

const pluginNames: Record<keyof HostPlugins, string> = {
  App: 'App',
  KovraNotificationLocationPlugin: 'Notification location',
  KovraServicesPlugin: 'Kovra service',
};

/**
 * A class of its own lets `DeviceAlerts` tell a browser without a host from a real failure, which
 * it logs.
 */
export class MissingHostError extends Error {}

export function requirePlugin<Name extends keyof HostPlugins>(name: Name): HostPlugins[Name] {
  const plugin = utils.getNativePlugin<HostPlugins[Name]>(name);
  if (plugin) return plugin;
  throw new MissingHostError(utils.template(trans.t.ALERT_HOST_PLUGIN_MISSING, { name: pluginNames[name] }));
}

export async function checkPermissions(): Promise<LivePermissions> {
  const { t } = trans;
  const services = requirePlugin('KovraServicesPlugin');
  const system = rootScope.platform === 'ios' ? 'IOS' : 'ANDROID';
  const location = (await services.getLocationPermissions())?.status;
  const notifications = (await services.getNotificationPermissions())?.status;

  const problems: string[] = [];
  // Every other status counts as a problem here, a missing one too. For notifications only an
  // outright denial does.
  if (location !== 'authorizedAlways' && location !== 'notDetermined') {
    problems.push(t[`LIVE_ALERTS_${system}_ERROR_PERMISSION_LOCATION`]);
  }
  if (notifications === 'denied') problems.push(t[`LIVE_ALERTS_${system}_ERROR_PERMISSION_NOTIFICATIONS`]);
  try {
    // A host without this method yields undefined and adds no problem. A rejected call is logged
    // and leaves the other findings intact, whereas a failure of the two queries above rejects the
    // whole check.
    if ((await services.getBatteryStatus?.())?.status === 'denied')
      problems.push(t.LIVE_ALERTS_ERROR_BATTERY_PERMISSION);
  } catch (error) {
    errors.logError('liveAlerts', 'Battery status not available on this platform', error);
  }
  return {
    problems,
    isLocationUndecided: location === 'notDetermined',
    areNotificationsUndecided: notifications === 'provisional' || notifications === 'notDetermined',
  };
}
