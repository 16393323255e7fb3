import { broadcast } from '../events/broadcast';
import { store } from '../settings/store';
import { getNativePlugin, tsDay } from '../utils';

interface ServicesPlugin {
  getLocationPermissions: () => Promise<{ status?: string } | undefined>;
}

let pending: Promise<boolean> | undefined;

async function decide(): Promise<boolean> {
  if (store.get('doNotShowLocationPermissionsPopup')) return true;
  if (Date.now() - (store.get('locationPermissionsPopupShown') ?? -Infinity) < tsDay) return true;
  const services = getNativePlugin<ServicesPlugin>('KovraServicesPlugin');
  if (!services) return false;
  const status = (await services.getLocationPermissions().catch(() => undefined))?.status;
  if (status === 'authorizedWhenInUse' || status === 'authorizedAlways') {
    store.set('locationPermissionsGranted', true);
    return true;
  }
  // The popup takes the place of the user's pane, so it opens only when it has something to show.
  return new Promise((resolve) => broadcast.emit('rqstOpen', 'location-permission', { resolve }));
}

/** Whether the system may be asked for the position. The user is told why first, at most once a day. */
export function mayAskForPosition(): Promise<boolean> {
  return (pending ??= decide().finally(() => (pending = undefined)));
}
