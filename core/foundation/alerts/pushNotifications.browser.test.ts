/*
 * Plays a phone whose user first refuses notifications and then allows them before signing in. The
 * fake plugin shares one changeable permission, and a resume event triggers the second attempt.
 */
import { expect, test, vi } from 'vitest';
import { broadcast } from '../events/broadcast';
import { saveCurrentDevice } from '../reports/deviceLogging';
import { store } from '../settings/store';
import { requestPermissions } from './pushNotifications';

test('notifications that are allowed before the sign-in leave the phone to be told to the account', async () => {
  let receive = 'denied';
  const listeners: Record<string, (payload: object) => void> = {};
  const push = {
    checkPermissions: async () => ({ receive }),
    requestPermissions: async () => ({ receive }),
    // Answers through the listener, as the token comes by event and not as the result of register.
    // The listener must therefore be added first.
    register: async () => listeners.registration!({ value: 'push token' }),
    addListener: (event: string, listener: () => void) => (listeners[event] = listener),
  };
  vi.stubGlobal('Capacitor', { registerPlugin: () => push });
  expect(await requestPermissions()).toBeNull();
  receive = 'granted';
  broadcast.emit('onResume');
  await expect.poll(() => store.get('notifications')?.sendToMobile).toBe(true);
  // Lets pending promises finish, since a flag set a moment later would otherwise go unnoticed.
  await new Promise((done) => setTimeout(done));
  // Else the first alert would take it for done.
  expect(store.get('pushNotificationsReady')).toBe(false);
  // So it would after a sign-in without alerts, whose account is told of no token.
  await saveCurrentDevice('push token');
  await saveCurrentDevice();
  expect(store.get('pushNotificationsReady')).toBe(false);
  vi.unstubAllGlobals();
});
