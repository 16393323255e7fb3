/*
 * Runs the live alerts of a device against a host faked through the Capacitor global, and once
 * without any host. The first test follows a switch whose write succeeds but whose answer is cut
 * off, the second the message for a plain browser.
 */
import { authParams, http, store, trans } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import { DeviceAlerts } from './DeviceAlerts.svelte';

test('a switch whose answer got lost shows what the servers have', async () => {
  await trans.loadLangFile('livealerts');
  authParams.init();
  http.init();
  // A fresh id is unknown to the servers, so `retry` creates the entity with every service off.
  const locationEntityId = crypto.randomUUID();
  const host = {
    getInfo: async () => ({ isRunning: true, locationEntityId }),
    startUpdateService: async () => {},
    getLocationPermissions: async () => ({ status: 'authorizedAlways' }),
    getNotificationPermissions: async () => ({ status: 'authorized' }),
  };
  vi.stubGlobal('Capacitor', { registerPlugin: () => host });
  onTestFinished(() => void vi.unstubAllGlobals());
  const device = new DeviceAlerts();
  await device.retry();
  expect(device.switches?.rain).toEqual({ enabled: false });
  // The fault strikes once: it spoils the answer to the write, while the read that follows gets
  // through and finds rain enabled.
  await setFaults({ fault: 'truncated', path: '/notif/v1/locations', times: 1 });
  await device.switchService('rain', true);
  expect([device.switches?.rain, device.errorText]).toEqual([{ enabled: true }, expect.stringMatching(/./)]);
});

test("a browser's lack of a host is told in the user's language", async () => {
  store.set('lang', 'de');
  await trans.init();
  await trans.loadLangFile('alerts');
  const device = new DeviceAlerts();
  await device.retry();
  const text = 'Das Plugin App ist nicht geladen. Ist das eine App für Mobilgeräte?';
  expect(device.loadFailure).toEqual({ lacksHost: true, text });
});
