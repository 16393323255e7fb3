import { getDeviceID } from '../host/device';
import * as http from '../network/http';
import { platform, target, version } from '../page/rootScope';
import { store } from '../settings/store';
import { isLoggedIn } from '../user/userState';

async function save(changes: Record<string, unknown>): Promise<void> {
  const deviceID = getDeviceID();
  const data = {
    deviceID,
    platform,
    target,
    version,
    cc: store.get('country'),
    screen: { width: screen.width, height: screen.height, devicePixelRatio: window.devicePixelRatio },
    ...changes,
  };
  if (isLoggedIn()) await http.put(`/users/v3/devices/${deviceID}`, { data });
}

/** Tells the account of this device, and by which token notifications reach it. */
export async function saveCurrentDevice(pushToken?: string | null): Promise<void> {
  if (!pushToken) return save({});
  await save({ registrationHash: pushToken, notifPluginVersion: 'Capacitor' in globalThis ? 2 : 1 });
  store.set('pushNotificationsReady', true);
}

export async function deactivateCurrentDevice(): Promise<void> {
  await save({ deactivated: true });
  store.remove('pushNotificationsReady');
}
