/*
 * Runs the alert and notification modules in a browser page, with newly registered users. The
 * tests share that page, and with it the module state, the store and the browser's growing list of
 * requests. The first test has to stay first: it needs a page where nobody has signed in and no
 * alerts were requested.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import * as authParams from '../network/authParams';
import { broadcast } from '../events/broadcast';
import * as http from '../network/http';
import * as notifications from './notifications';
import { store } from '../settings/store';
import * as userAlerts from './userAlerts';

const alert = { lat: 50.08, lon: 14.42, title: 'Storm', type: 'forecast' } as const;

const countRequests = () =>
  performance.getEntriesByType('resource').filter(({ name }) => name.includes('/data/alerts')).length;

beforeAll(() => {
  localStorage.clear();
  authParams.init();
  http.init();
});

test('alerts come from the account once and are kept there', async () => {
  expect(await userAlerts.getAlerts()).toEqual([]);
  userAlerts.add({ lat: 1, lon: 2 });
  expect(store.get('loginAndFinishAction')).toMatchObject({
    action: 'alerts-edit',
    params: { action: 'new', lat: 1, lon: 2 },
  });
  expect(countRequests()).toBe(0);

  await registerUser();
  const changed = vi.fn();
  broadcast.on('alertChanged', changed);
  const id = await userAlerts.createAlert(alert);
  const [hasAny, near] = await Promise.all([
    userAlerts.userHasAnyAlerts(),
    userAlerts.getNearAlert({ lat: 50.085, lon: 14.42 }),
  ]);
  // The point is 0.005 degrees of latitude off, some 550 m, which is near; the next one, 0.02
  // degrees or about 2.2 km off, is not.
  expect([hasAny, near]).toMatchObject([true, { id, title: 'Storm' }]);
  expect(await userAlerts.getNearAlert({ lat: 50.1, lon: 14.42 })).toBeUndefined();
  await userAlerts.updateAlert({ ...alert, id, title: 'Gale' });
  expect(await userAlerts.getAlert(id)).toMatchObject({ title: 'Gale' });
  await userAlerts.deleteAlert(id);
  expect(await userAlerts.userHasAnyAlerts()).toBe(false);
  // The create, one load that all reads share, the update and the delete: each makes one request
  // and emits alertChanged once.
  expect([countRequests(), changed.mock.calls.length]).toEqual([4, 4]);
});

test('to suspend an alert undoes no change that another device has made of it', async () => {
  await registerUser();
  const id = await userAlerts.createAlert(alert);
  const gone = await userAlerts.createAlert(alert);
  // Fills the device's copy and marks it fresh, so the last getAlerts reads what changeAlerts has
  // left there without another load.
  expect(await userAlerts.getAlerts()).toHaveLength(2);
  // Goes past userAlerts, so the device still holds the title Storm and both alerts.
  await http.put(`/users/v1/data/alerts/${id}`, { data: { ...alert, id, title: 'Gale' } });
  await http.del(`/users/v1/data/alerts/${gone}`);
  await userAlerts.changeAlerts([id, gone].map((id) => ({ id, suspended: true })));
  expect(await userAlerts.getAlerts()).toEqual([{ ...alert, id, title: 'Gale', suspended: true }]);
});

test('the next user of the device gets their own alerts', async () => {
  await registerUser();
  await userAlerts.createAlert(alert);
  expect(await userAlerts.getAlerts()).toHaveLength(1);
  // The session ended, and somebody else signs in.
  await registerUser();
  // The new user's id differs from loadedFor, which makes load ask the account again.
  expect(await userAlerts.getAlerts()).toEqual([]);
});

test('the count of new notifications shows and can be cleared', async () => {
  await registerUser();
  await http.post('/notif/v1/notifications/send-test', { data: {} });
  notifications.watchChanges();
  // Nothing awaits the count, so it is polled for.
  await expect.poll(() => store.get('badgeNumber')).toBe(1);
  await notifications.canReceiveNotifications;
  await notifications.deleteAllNotifications();
  expect(store.get('badgeNumber')).toBe(0);
});
