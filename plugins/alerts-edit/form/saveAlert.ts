import {
  deviceLogging,
  errors,
  idbInstances,
  log,
  pushNotifications,
  store,
  user,
  userAlerts,
} from '@kovraCore';
import { toDashboardAlert, type AlertRecord } from '../../shared/alerts/alert-record/index';
import { addDashboardItem, updateDashboardItem } from '../../shared/dashboards/dashboard-client/index';
import type { AlertContent } from './AlertForm';
import { findEdits, keepOpenRanges, mergeEdits } from './mergeEdits';

/** Stores an alert. Called again after a failure, it makes no second one. */
export type SaveAlert = (alert: AlertContent) => Promise<void>;

interface Collection {
  /** `form` is that of `createOnce`. */
  create: (alert: AlertContent, form: object) => Promise<string>;
  update: (id: string, alert: AlertContent) => Promise<unknown>;
}

function createSaver({ create, update }: Collection, id: string | undefined): SaveAlert {
  const form = {};
  return async (alert) => {
    if (id) await update(id, alert);
    else id = await create(alert, form);
  };
}

async function registerForPush(): Promise<void> {
  if (store.get('pushNotificationsReady')) return;
  const token = await pushNotifications.registerDevice();
  if (token) await deviceLogging.saveCurrentDevice(token);
}

/** Of an alert that exists only the changes since the `original` are written: the rest may be another device's by now. */
export function createUserAlertSaver(alertId?: string, original?: AlertContent): SaveAlert {
  const collection: Collection = {
    async create(alert, form) {
      const id = await userAlerts.createAlert(alert, form);
      // The alert exists, whatever the host says and however long it takes.
      registerForPush().catch((error: unknown) =>
        errors.logError('alerts-edit', 'Failed to register for notifications', error),
      );
      return id;
    },
    async update(id, alert) {
      const userId = user.getUserId();
      await idbInstances.userAlertsIdb.loadFromCloud();
      const stored = (await userAlerts.getAlert(id)) as AlertRecord | null;
      user.requireSameUser(userId);
      // One that has been deleted meanwhile is wanted again.
      const merged = original && stored ? mergeEdits(alert, original, stored) : alert;
      await userAlerts.updateAlert({ ...merged, id });
    },
  };
  return createSaver(collection, alertId);
}

/** As with the user's own: the rest may be a colleague's by now. */
export function createDashboardAlertSaver(
  dashboardId: string,
  itemId?: string,
  original?: AlertContent,
): SaveAlert {
  const collection: Collection = {
    async create(alert, form) {
      const { id } = await addDashboardItem(dashboardId, toDashboardAlert(alert), form);
      log.logEvent('dashboard-item', 'added/alert');
      return id;
    },
    async update(id, alert) {
      const { clientVersion, ...edited } = toDashboardAlert(alert);
      const edits = findEdits(edited, original && toDashboardAlert(original));
      if (edits.conditions) {
        const stored = await idbInstances.dashboardItemsIdb.get<AlertRecord>(id).catch(() => undefined);
        if (stored) edits.conditions = keepOpenRanges(edits.conditions, { ...stored, type: 'forecast' });
      }
      await updateDashboardItem(dashboardId, id, { ...edits, clientVersion });
      log.logEvent('dashboard-item', 'edited/alert');
    },
  };
  return createSaver(collection, itemId);
}
