import { getDeviceID } from '../host/device';
import { askPatiently } from '../network/askPatiently';
import { createPauses } from '../network/createPauses';
import * as http from '../network/http';
import { platform, target, version } from '../page/rootScope';
import { store } from '../settings/store';
import { getUserId, isLoggedIn } from '../user/userState';
import { tsMinute } from '../utils';

/** Ends what the account has still to be told, in favour of something newer. */
let telling = new AbortController();
/** Whose account knows the phone's token, or is being told. */
let tokenUserId = 0;

async function save(changes: Record<string, unknown>, abortSignal?: AbortSignal): Promise<void> {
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
  if (isLoggedIn()) await http.put(`/users/v3/devices/${deviceID}`, { data, abortSignal });
}

/**
 * Tells the account of this device, and by which token notifications reach it. While the account can't be told, it is
 * asked again: every minute or so, and at each return.
 */
export async function saveCurrentDevice(pushToken?: string | null): Promise<void> {
  const userId = getUserId();
  // The phone may have been registered while a sign-in still looked whether there is anything to notify of.
  if (!pushToken && userId && userId === tokenUserId) return;
  tokenUserId = pushToken ? userId : 0;
  telling.abort();
  telling = new AbortController();
  const { signal } = telling;
  const notifPluginVersion = 'Capacitor' in globalThis ? 2 : 1;
  const token = pushToken ? { registrationHash: pushToken, notifPluginVersion } : {};
  // The account forgets a former token, which the next alert has to tell it again.
  if (!pushToken && store.get('pushNotificationsReady')) store.remove('pushNotificationsReady');
  try {
    await askPatiently(() => save(token, signal), signal, createPauses(signal, tsMinute));
    if (pushToken) store.set('pushNotificationsReady', true);
  } catch (error) {
    if (signal.aborted) return;
    tokenUserId = 0;
    throw error;
  }
}

export async function deactivateCurrentDevice(): Promise<void> {
  telling.abort();
  tokenUserId = 0;
  await save({ deactivated: true });
  store.remove('pushNotificationsReady');
}
