import { deviceLogging, errors, idbInstances, log, pushNotifications, store, userAlerts } from '@kovraCore';
import { toDashboardAlert, type AlertRecord } from '../../shared/alerts/alert-record/index';
import { addDashboardItem, updateDashboardItem } from '../../shared/dashboards/dashboard-client/index';
import { alertFormFromAlert, alertFromForm } from './AlertForm';

type Content = Omit<AlertRecord, 'id'>;

/** Stores an alert. Called again after a failure, it makes no second one. */
export type SaveAlert = (alert: Content) => Promise<void>;

interface Collection {
  create: (alert: Content) => Promise<string>;
  update: (id: string, alert: Content) => Promise<unknown>;
}

/**
 * A creation that failed may have arrived all the same: the next attempt ends it as it was begun, which makes no second
 * alert, and brings it up to date.
 */
function createSaver({ create, update }: Collection, id: string | undefined): SaveAlert {
  let begun: Content | undefined;
  return async (alert) => {
    if (!id) {
      begun ??= alert;
      id = await create(begun).catch((error: unknown) => {
        // What was refused for its content must not be sent again.
        if (errors.getHttpErrStatus(error) === 400) begun = undefined;
        throw error;
      });
      if (JSON.stringify(begun) === JSON.stringify(alert)) return;
    }
    await update(id, alert);
  };
}

async function registerForPush(): Promise<void> {
  if (store.get('pushNotificationsReady')) return;
  const token = await pushNotifications.registerDevice();
  if (token) await deviceLogging.saveCurrentDevice(token);
}

export function createUserAlertSaver(alertId?: string): SaveAlert {
  const collection: Collection = {
    async create(alert) {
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
  };
  return createSaver(collection, itemId);
}
