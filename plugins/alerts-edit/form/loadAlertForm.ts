import { errors, idbInstances, map, router, user, userAlerts, utils } from '@kovraCore';
import type { AlertRecord } from '../../shared/alerts/alert-record/index';
import { alertFormFromAlert, type AlertForm } from './AlertForm';

export interface EditorParams {
  /** `edit`, `new-dashboard` or `edit-dashboard`; anything else makes a new alert of the user's own. */
  action?: string;
  id?: string;
  lat?: number | string;
  lon?: number | string;
  locationName?: string;
  dashboardId?: string;
  itemId?: string;
  /** The fields of the dashboard's item that is edited. */
  prefill?: AlertRecord;
}

/** While the server stalls, the editor opens with what is known here. */
const patienceMs = 2000;

export function requireUser(): void {
  if (!user.isLoggedIn()) throw new errors.HttpError(401, 'Alerts need a user who is signed in');
}

/** What another device has changed of an alert would be undone by the save. */
async function takeOthersChanges(): Promise<void> {
  const load = () => idbInstances.userAlertsIdb.loadFromCloud();
  const request = utils.bestEffort('alerts-edit', load, false, 'Unable to renew the alerts');
  await Promise.race([request, utils.wait(patienceMs)]);
}

export async function loadAlertForm({
  action,
  id = '',
  prefill,
  ...params
}: EditorParams): Promise<AlertForm> {
  if (action === 'edit' || action === 'edit-dashboard') {
    if (action === 'edit') {
      requireUser();
      await takeOthersChanges();
    }
    const alert = action === 'edit' ? await userAlerts.getAlert(id) : prefill;
    if (!alert) throw new Error('Alert not found');
    return alertFormFromAlert(alert);
  }
  const center = map.map.getCenter().wrap();
  const linked = action === 'new-dashboard' ? null : router.sharedCoords;
  const place = {
    lat: Number(params.lat ?? linked?.lat ?? center.lat),
    lon: Number(params.lon ?? linked?.lon ?? center.lng),
    locationName: params.locationName,
  };
  if (action === 'new-dashboard') return alertFormFromAlert(place);
  // Alerts of one place stand together in the list.
  const near: AlertRecord | undefined = await userAlerts.getNearAlert(place);
  const { lat, lon, locationName } = near ?? place;
  return alertFormFromAlert({ lat, lon, locationName });
}
