import { normalizeAlertType, type AlertType } from './alerts';
import { broadcast } from '../events/broadcast';
import * as http from '../network/http';
import { userAlertsIdb } from '../collections/idbInstances';
import { keepUpToDate } from '../collections/keepUpToDate';
import type { LatLon } from '../settings/StoreValues';
import { getUserId, isLoggedIn, login } from '../user/userState';
import { isNear, tsMinute } from '../utils';

/** What the core reads of an alert; its screens know the rest. */
export interface UserAlert extends LatLon {
  id: string;
  type: AlertType;
  [field: string]: unknown;
}

const path = '/users/v4/alerts';
const reloadMs = 30 * tsMinute;

/** Id of the user whose alerts are here and fresh. */
let loadedFor = 0;
/** When alerts were last rewritten, by id: the times that are kept of them may be those of other conditions. */
const rewrittenAt = new Map<string, number>();
/** When another page of the app, or another device, last changed any. */
let othersChangedAt = 0;

/** Each card of a list asks for the alerts near its place, all at once. */
let loading: { userId: number; done: Promise<void> } | undefined;

async function loadFor(userId: number): Promise<void> {
  try {
    await userAlertsIdb.loadFromCloud();
  } finally {
    if (loading?.userId === userId) loading = undefined;
  }
  loadedFor = userId;
  broadcast.emit('alertChanged');
}

async function load(): Promise<void> {
  const userId = getUserId();
  if (loadedFor === userId) return;
  if (loading?.userId !== userId) loading = { userId, done: loadFor(userId) };
  await loading.done;
}

/** Empty while nobody is signed in. */
export async function getAlerts(): Promise<UserAlert[]> {
  if (!isLoggedIn()) return [];
  await load();
  return readKnownAlerts();
}

/** What this device has of them, which may be old: for when the account can't be asked. */
export async function readKnownAlerts(): Promise<UserAlert[]> {
  return isLoggedIn() ? (await userAlertsIdb.getAll()).map(normalizeAlertType) : [];
}

/** Whether the account has ever told this device which alerts the user has, if only that there are none. */
export const wereEverTold = (): Promise<boolean> => userAlertsIdb.hasCopy();

export async function getAlert(id: string): Promise<UserAlert | null> {
  await load();
  const alert = await userAlertsIdb.get(id);
  return alert && normalizeAlertType(alert);
}

/** Yields the new alert's id; `form` is that of `createOnce`. */
export async function createAlert(alert: Omit<UserAlert, 'id'>, form?: object): Promise<string> {
  const id = await userAlertsIdb.add(alert, { form });
  broadcast.emit('alertChanged');
  return id;
}

export async function updateAlert<Alert extends UserAlert>(alert: Alert): Promise<Alert> {
  // The servers watch for it, so on the device alone it would be none.
  if (!userAlertsIdb.canUseBackend()) throw new Error('Cannot save an alert for user who is not logged in');
  await userAlertsIdb.put(alert.id, alert);
  rewrittenAt.set(alert.id, Date.now());
  broadcast.emit('alertChanged');
  return alert;
}

/** Changes single fields of alerts; whatever another device has changed of them since stays. */
export async function changeAlerts(changes: (Partial<UserAlert> & { id: string })[]): Promise<void> {
  const fieldsOf = new Map(changes.map((change) => [change.id, change]));
  try {
    await userAlertsIdb.update([...fieldsOf.keys()], (alert) => ({ ...alert, ...fieldsOf.get(alert.id) }));
  } finally {
    for (const id of fieldsOf.keys()) rewrittenAt.set(id, Date.now());
    broadcast.emit('alertChanged');
  }
}

export async function deleteAlert(id: string): Promise<void> {
  await userAlertsIdb.remove(id);
  broadcast.emit('alertChanged');
}

/** Where the account can't be asked, those that this device knows; fails where it knows none, for there may be some. */
export async function getNearAlerts(point: LatLon): Promise<UserAlert[]> {
  const findNear = (alerts: UserAlert[]) => alerts.filter((alert) => isNear(point, alert));
  try {
    return findNear(await getAlerts());
  } catch (error) {
    const known = findNear(await readKnownAlerts());
    if (!known.length) throw error;
    return known;
  }
}

/** The first that is known. */
export async function getNearAlert(point: LatLon): Promise<UserAlert | undefined> {
  return (await getNearAlerts(point).catch(() => []))[0];
}

export async function userHasAnyAlerts(): Promise<boolean> {
  return (await getAlerts()).length > 0;
}

/** When the alert's conditions are met. */
export async function getAlertTimestamps<Timestamps = unknown>(id: string): Promise<Timestamps> {
  const cache = Date.now() - Math.max(othersChangedAt, rewrittenAt.get(id) ?? 0) > tsMinute;
  const url = `${path}/${encodeURIComponent(id)}/timestamps`;
  return (await http.get<Timestamps>(url, { cache, ttl: tsMinute })).data;
}

/** Opens the editor for a new alert, after a sign-in if need be. */
export function add(fields: Record<string, unknown>): void {
  const params = { action: 'new', ...fields };
  if (isLoggedIn()) broadcast.emit('rqstOpen', 'alerts-edit', params);
  else login({ action: 'alerts-edit', params });
}

export function init(): void {
  setInterval(() => (loadedFor = 0), reloadMs);
  keepUpToDate(userAlertsIdb, () => {
    othersChangedAt = Date.now();
    broadcast.emit('alertChanged');
  });
}
