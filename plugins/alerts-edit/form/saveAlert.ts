import { deviceLogging, errors, idbInstances, log, pushNotifications, store, userAlerts } from '@kovraCore';
import { toDashboardAlert, type AlertRecord } from '../../shared/alerts/alert-record/index';
import {
  addDashboardItem,
  fetchDashboard,
  updateDashboardItem,
} from '../../shared/dashboards/dashboard-client/index';
import { alertFormFromAlert, alertFromForm } from './AlertForm';

type Content = Omit<AlertRecord, 'id'>;

/** Stores an alert. Called again after a failure, it makes no second one. */
export type SaveAlert = (alert: Content) => Promise<void>;

interface Collection {
  create: (alert: Content) => Promise<string>;
  update: (id: string, alert: Content) => Promise<unknown>;
  /** What the server has and this device has not heard of. */
  findUnknown: () => Promise<(Record<string, unknown> & { id: string })[]>;
}

const fingerprint = ({ lat, lon, locationName, description }: Record<string, unknown>) =>
  JSON.stringify([lat, lon, locationName, description]);

/** A request that failed may have arrived all the same, so the next attempt looks for its result first. */
function createSaver(collection: Collection, id: string | undefined): SaveAlert {
  const attempts = new Set<string>();
  return async (alert) => {
    if (!id && attempts.size)
      id = (await collection.findUnknown()).find((item) => attempts.has(fingerprint(item)))?.id;
    attempts.add(fingerprint(alert));
    if (id) await collection.update(id, alert);
    else id = await collection.create(alert);
  };
}

async function registerForPush(): Promise<void> {
  if (store.get('pushNotificationsReady')) return;
  const token = await pushNotifications.registerDevice();
  if (token) await deviceLogging.saveCurrentDevice(token);
}

export function createUserAlertSaver(alertId?: string): SaveAlert {
  let knownIds: Set<string> | undefined;
  const collection: Collection = {
    async create(alert) {
      knownIds ??= new Set((await userAlerts.getAlerts()).map(({ id }) => id));
      const id = await userAlerts.createAlert(alert);
      // The alert exists, whatever the host says and however long it takes.
      registerForPush().catch((error: unknown) =>
        errors.logError('alerts-edit', 'Failed to register for notifications', error),
      );
      return id;
    },
    async update(id, alert) {
      // These are changed in the list only, maybe on another device while the editor was open.
      await idbInstances.userAlertsIdb.loadFromCloud();
      const { suspended, priority } = (await userAlerts.getAlert(id)) ?? alert;
      await userAlerts.updateAlert({ ...alert, suspended, priority, id });
    },
    async findUnknown() {
      await idbInstances.userAlertsIdb.loadFromCloud();
      return (await userAlerts.getAlerts()).filter(({ id }) => knownIds && !knownIds.has(id));
    },
  };
  return createSaver(collection, alertId);
}

type SharedAlert = Partial<ReturnType<typeof toDashboardAlert>>;

/** A shared alert as the editor would save it unchanged. */
export async function readSharedAlert(itemId: string): Promise<SharedAlert> {
  try {
    const item = await idbInstances.dashboardItemsIdb.get<AlertRecord & { title: string }>(itemId);
    const form = alertFormFromAlert({ ...item!, type: 'forecast', locationName: item!.title });
    return { ...toDashboardAlert(alertFromForm(form)), clientVersion: undefined };
  } catch {
    return {};
  }
}

/** Of an alert that was there at the `opening`, only what is new is sent: the rest may be a colleague's by now. */
export function createDashboardAlertSaver(
  dashboardId: string,
  itemId?: string,
  opening?: Promise<SharedAlert>,
): SaveAlert {
  const collection: Collection = {
    async create(alert) {
      const { id } = await addDashboardItem(dashboardId, toDashboardAlert(alert));
      log.logEvent('dashboard-item', 'added/alert');
      return id;
    },
    async update(id, alert) {
      const known: Record<string, unknown> = (await opening) ?? {};
      const isNew = ([field, value]: [string, unknown]) =>
        JSON.stringify(value) !== JSON.stringify(known[field]);
      const changes = Object.entries(toDashboardAlert(alert)).filter(isNew);
      await updateDashboardItem(dashboardId, id, Object.fromEntries(changes));
      log.logEvent('dashboard-item', 'edited/alert');
    },
    async findUnknown() {
      const known = new Set((await idbInstances.dashboardItemsIdb.getAll()).map(({ id }) => id));
      const { items } = await fetchDashboard(dashboardId, new AbortController().signal);
      return items.filter(({ id, type }) => type === 'alert' && !known.has(id));
    },
  };
  return createSaver(collection, itemId);
}
