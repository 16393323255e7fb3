import { storage } from '../settings/storage';
import { store } from '../settings/store';
import { generateUuidV4, getNativePlugin } from '../utils';

/** What the host tells of the device, as it came. */
export type DeviceInformation = Record<string, unknown>;

interface DevicePlugin {
  getInfo: () => Promise<DeviceInformation>;
}

let deviceId: string | undefined;
let information: DeviceInformation | null = null;

export function generateDeviceId(): string {
  deviceId = generateUuidV4();
  storage.put('UUID', deviceId);
  return deviceId;
}

/** Made at the first start; it stays when everything else on the device is wiped. */
export function getDeviceID(): string {
  if (!deviceId) {
    const stored = storage.get('UUID');
    deviceId = typeof stored === 'string' && stored ? stored : generateDeviceId();
  }
  return deviceId;
}

/** Null until the host has answered, and always without the host. */
export function getDeviceInfo(): DeviceInformation | null {
  return information;
}

export function init(): void {
  getDeviceID();
  if (!store.get('firstUserSession')) store.set('firstUserSession', Date.now());
  getNativePlugin<DevicePlugin>('Device')
    ?.getInfo()
    .then(
      (answer) => (information = answer),
      // Nothing depends on it.
      () => {},
    );
}
