import { errors, idbInstances, map, router, user, userAlerts, utils, type LatLon } from '@kovraCore';
import type { AlertRecord } from '../../shared/alerts/alert-record/index';
import { alertFormFromAlert, type AlertContent, type AlertForm } from './AlertForm';
import type { AlertDraft } from './drafts';

export interface EditorParams {
  /** `edit`, `new-dashboard` or `edit-dashboard`; anything else makes a new alert of the user's own. */
  action?: string;
  /** In the address of a new alert: its place, by `writePlace`. */
  id?: string;
  lat?: number | string;
  lon?: number | string;
  locationName?: string;
  dashboardId?: string;
  itemId?: string;
  /** The fields of the dashboard's item that is edited. */
  prefill?: AlertRecord;
  draft?: AlertDraft;
}

const patienceMs = 2000;

/** While the server stalls, the editor goes on with what is known here: then there is no answer. */
export const waitBriefly = <Answer>(request: Promise<Answer>): Promise<Answer | void> =>
  Promise.race([request, utils.wait(patienceMs)]);

export function requireUser(): void {
  if (!user.isLoggedIn()) throw new errors.HttpError(401, 'Alerts need a user who is signed in');
}

/** What another device has changed of an alert would be undone by the save. */
async function takeOthersChanges(): Promise<void> {
  const load = () => idbInstances.userAlertsIdb.loadFromCloud();
  await waitBriefly(utils.bestEffort('alerts-edit', load, false, 'Unable to renew the alerts'));
}

/** A shared alert as it is stored: what the editor begins with may hold changes that are not. */
async function readOriginal(itemId: string): Promise<AlertContent | undefined> {
  const item = await idbInstances.dashboardItemsIdb.get<AlertRecord & { title: string }>(itemId);
  return item
    ? alertFormFromAlert({ ...item, type: 'forecast', locationName: item.title }).original
    : undefined;
}

export const writePlace = (place: EditorParams): string | undefined =>
  utils.isValidLatLonObj(place) ? [place.lat, place.lon].map(utils.normalizeLatLon).join() : undefined;

function readPlace(text: string): LatLon | undefined {
  const [lat, lon] = text.split(',').map((part) => Number(part || NaN));
  const place = { lat, lon };
  return utils.isValidLatLonObj(place) ? place : undefined;
}

export async function loadAlertForm({
  action,
  id = '',
  itemId = '',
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
    const form = alertFormFromAlert(alert);
    return action === 'edit'
      ? form
      : { ...form, original: await readOriginal(itemId).catch(() => undefined) };
  }
  const named = readPlace(id);
  const readCenter = () => map.map.getCenter().wrap();
  const linked = action === 'new-dashboard' ? null : router.sharedCoords;
  const place = {
    lat: Number(params.lat ?? named?.lat ?? linked?.lat ?? readCenter().lat),
    lon: Number(params.lon ?? named?.lon ?? linked?.lon ?? readCenter().lng),
    locationName: params.locationName,
  };
  if (action === 'new-dashboard') return alertFormFromAlert(place);
  // Alerts of one place stand together in the list.
  const near = await waitBriefly<AlertRecord | undefined>(userAlerts.getNearAlert(place));
  const { lat, lon, locationName } = near || place;
  return alertFormFromAlert({ lat, lon, locationName });
}
