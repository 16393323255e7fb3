import { broadcast } from '../events/broadcast';
import { logError } from '../network/errors';
import { announceLink, reloadAppWithURL } from '../host/mobileUtils';
import { markNotificationAsReceived, markNotificationAsSeen } from './notifications';
import { platform } from '../page/rootScope';
import { saveCurrentDevice } from '../reports/deviceLogging';
import * as showableErrorsService from '../reports/showableErrorsService';
import { store } from '../settings/store';
import { getEmail, isLoggedIn } from '../user/userState';
import { bestEffort, getNativePlugin, wait } from '../utils';

/** What a notification carries beside its text. */
export interface PushPayload {
  category?: string;
  subcategory?: string;
  icao?: string;
  id?: string;
  lat?: number | string;
  lon?: number | string;
  hrTimestamps?: string;
  channelId?: string;
  [field: string]: unknown;
}

interface PushPlugin {
  checkPermissions: () => Promise<{ receive: string }>;
  requestPermissions: () => Promise<{ receive: string }>;
  register: () => Promise<void>;
  addListener: (event: string, listener: (payload: never) => unknown) => unknown;
}

interface LocalNotificationsPlugin {
  schedule: (options: { notifications: object[] }) => Promise<unknown>;
  addListener: (event: string, listener: (payload: never) => unknown) => unknown;
}

/** The user does not wait any longer until a server that stalls has heard of a notification. */
const patienceMs = 2000;

const report = (text: string, error?: unknown, event?: string) =>
  logError('pushNotifications', text, error, event ? { tags: { event } } : undefined);

const getPush = () => getNativePlugin<PushPlugin>('PushNotifications');
const getLocal = () => getNativePlugin<LocalNotificationsPlugin>('LocalNotifications');

/** Set once the host has given it. */
let token: string | null = null;
/** The registration under way, which later callers share. */
let registration: Promise<string | null> | null = null;
let settleRegistration: (token: string | null) => void = () => {};
let isListening = false;
let isTryingAgain = false;
let receivedCount = 0;

/** Routes know a coordinate by its decimals. */
const withDecimals = (degrees: number | string | undefined) => String(degrees).replace(/^-?\d+$/, '$&.0');

/** The app's route for a tapped notification. */
function getLink(data: PushPayload): string | null {
  const { category, subcategory, icao, id, hrTimestamps } = data;
  const [lat, lon] = [data.lat, data.lon].map(withDecimals);
  switch (category) {
    case 'metar':
      return `/${icao},launchedBy:notification-metar`;
    case 'alert': {
      const query = `hrTimestamps=${hrTimestamps}&alertId=${id}&moveToTimestamp=true`;
      return `/${lat}/${lon}?${query},launchedBy:notification-alert`;
    }
    case 'location':
      if (subcategory === 'cap') {
        return `/cap-alert/${lat}/${lon}?capAlerts,${lat},${lon},5,launchedBy:notification-cap`;
      }
      if (subcategory === 'tc') return `/hurricanes?${lat},${lon},5,launchedBy:notification-tc`;
      return `?radar,${lat},${lon},8,launchedBy:notification-storm`;
    default:
      return null;
  }
}

async function onTap(data: PushPayload | undefined, event: string): Promise<void> {
  if (!data) return report('Missing extra info after clicking on received notification');
  const link = getLink(data);
  if (link) announceLink();
  if (data.category || event === 'pushNotificationActionPerformed') {
    try {
      await Promise.race([markNotificationAsSeen(data), wait(patienceMs)]);
    } catch (error) {
      report('Failed to mark notification as seen', error, event);
    }
  }
  if (link) reloadAppWithURL(link);
}

/** Android shows nothing of a push that comes while the app is open. */
async function onReceived({
  title,
  body,
  data,
}: {
  title?: string;
  body?: string;
  data: PushPayload;
}): Promise<void> {
  await Promise.race([markNotificationAsReceived(data).catch(() => {}), wait(patienceMs)]);
  const local = platform === 'android' ? getLocal() : null;
  if (!local) return;
  if (!title || !body) return report('Received notification with empty body or title');
  const now = new Date();
  const schedule = { at: new Date(now.getTime() + 1000) };
  const { channelId } = data;
  // One with the id of another takes its place, and a burst comes within a millisecond.
  const id = (now.getUTCMilliseconds() + receivedCount++) % 1000;
  await local.schedule({ notifications: [{ title, body, id, schedule, extra: data, channelId }] });
}

function onRegistered({ value }: { value: string }): void {
  const stored = store.get('notifications');
  const notifications = stored ?? { sendToEmail: false, email: getEmail() };
  // Phones register at every start: whoever has switched the messages off is not to find them on again.
  if (notifications.sendToMobile === undefined)
    store.set(
      'notifications',
      { ...notifications, sendToMobile: true },
      // Without a record here, the account may have one that is not known yet.
      { forceChange: true, update: stored ? undefined : 1 },
    );
  token = value;
  settleRegistration(value);
}

/** Once a run: listeners of a second attempt would handle each tap twice. */
function listen(push: PushPlugin): void {
  if (isListening) return;
  isListening = true;
  push.addListener('registration', onRegistered);
  push.addListener('registrationError', (error: unknown) => {
    report('Registration error', error);
    settleRegistration(null);
    registerAtReturns(push);
  });
  push.addListener('pushNotificationActionPerformed', (event: { notification: { data?: PushPayload } }) =>
    onTap(event.notification.data, 'pushNotificationActionPerformed'),
  );
  push.addListener('pushNotificationReceived', onReceived);
  getLocal()?.addListener(
    'localNotificationActionPerformed',
    (event: { notification: { extra?: PushPayload } }) =>
      onTap(event.notification.extra, 'localNotificationActionPerformed'),
  );
}

function registerPush(push: PushPlugin): Promise<string | null> {
  registration ??= new Promise<string | null>((resolve, reject) => {
    settleRegistration = resolve;
    listen(push);
    push.register().catch(reject);
  }).finally(() => (registration = null));
  return registration;
}

async function registerOnceAllowed(push: PushPlugin): Promise<void> {
  if (token || (await push.checkPermissions()).receive !== 'granted') return;
  const newToken = await registerPush(push);
  // Without an account there is nobody to tell: the sign-in or the first alert does it.
  if (newToken && isLoggedIn()) await saveCurrentDevice(newToken);
}

/** Whoever has refused may allow it later in the system's settings, and comes back from there. So may the phone's line. */
function registerAtReturns(push: PushPlugin): void {
  if (isTryingAgain) return;
  isTryingAgain = true;
  const register = () => registerOnceAllowed(push);
  broadcast.on(
    'onResume',
    () => void bestEffort('pushNotifications', register, undefined, 'Failed to register at a return'),
  );
}

/** Asks the user for permission if need be; yields the token by which the servers reach this device. */
export async function requestPermissions(): Promise<string | null> {
  const push = getPush();
  if (!push) return null;
  if ((await push.requestPermissions()).receive === 'granted') return registerPush(push);
  showableErrorsService.add({ errorId: 'NOTIF_1', category: 'notification' });
  registerAtReturns(push);
  return null;
}

export async function registerDevice(): Promise<string | null> {
  const push = getPush();
  if (token || !push) return token;
  const { receive } = await push.checkPermissions();
  return receive === 'granted' ? registerPush(push) : requestPermissions();
}
