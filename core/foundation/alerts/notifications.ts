import { broadcast } from '../events/broadcast';
import * as http from '../network/http';
import { store } from '../settings/store';
import { userHasAnyAlerts } from './userAlerts';
import { bestEffort, getNativePlugin, tsMinute, wait } from '../utils';

/** The data record of a push or local notification. */
export type NotificationData = Record<string, unknown>;

interface PushPlugin {
  removeAllDeliveredNotifications: () => Promise<void>;
}

interface LocalNotificationsPlugin {
  getPending: () => Promise<{ notifications: { id: number }[] }>;
  cancel: (pending: { notifications: { id: number }[] }) => Promise<void>;
}

const path = '/notif/v1';

let isWatching = false;
let startReceiving: () => void;

/** Resolves when the count of new notifications is first asked for. */
export const canReceiveNotifications = new Promise<void>((resolve) => (startReceiving = resolve));

export async function loadNotifications(): Promise<void> {
  const { data } = await http.get<{ newCount: number }>(`${path}/notifications`, { cache: false });
  store.set('badgeNumber', data.newCount);
}

function poll(): void {
  // The next minute tries again.
  loadNotifications().catch(() => {});
}

/** Keeps `badgeNumber` of the store up to date for the rest of the run. */
export function watchChanges(): void {
  if (isWatching) return;
  isWatching = true;
  startReceiving();
  setInterval(poll, tsMinute);
  poll();
}

export async function deleteAllNotifications(): Promise<void> {
  await http.del(`${path}/notifications`);
  store.set('badgeNumber', 0);
  await getNativePlugin<PushPlugin>('PushNotifications')?.removeAllDeliveredNotifications();
  const local = getNativePlugin<LocalNotificationsPlugin>('LocalNotifications');
  const pending = await local?.getPending();
  if (pending?.notifications.length) await local?.cancel(pending);
}

export async function markNotificationAsSeen(data: NotificationData): Promise<void> {
  await http.post(`${path}/interactions/opened`, { data });
}

export async function markNotificationAsReceived(data: NotificationData): Promise<void> {
  await http.post(`${path}/interactions/received`, { data });
}

export function sendTestNotification(
  notificationType: string,
  registrationHash: string,
  deviceID: string,
): void {
  const data = { registrationHash, notificationType, deviceID };
  http.post(`${path}/notifications/send-test`, { data }).then(
    (answer) => console.log('Sending test notification', JSON.stringify(answer)),
    (error: unknown) => console.log(JSON.stringify(error)),
  );
}

/** Somebody's first alert starts the watch too; what changes while the app starts does not count. */
export async function init(): Promise<void> {
  await wait(3000);
  broadcast.on('alertChanged', async () => {
    if (isWatching) return;
    const hasAlerts = await bestEffort('notifications', userHasAnyAlerts, false, 'Unable to read the alerts');
    if (hasAlerts) watchChanges();
  });
}
