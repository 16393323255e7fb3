import { authParams, http, userAlerts, type LatLon } from '@kovraCore';
import { expect, test } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import { alertFromForm } from './AlertForm';
import { loadAlertForm } from './loadAlertForm';
import { createUserAlertSaver } from './saveAlert';

test('an edit begins with what another device has changed, and does not undo what is changed in its list', async () => {
  authParams.init();
  http.init();
  await registerUser();
  const place: LatLon = { lat: 50, lon: 14 };
  const alert = { ...place, type: 'forecast' as const, locationName: 'Old', suspended: false };
  const id = await userAlerts.createAlert(alert);
  await userAlerts.getAlerts();
  const changeElsewhere = (fields: object) =>
    http.put(`/users/v1/data/alerts/${id}`, { data: { ...alert, id, ...fields } });

  await changeElsewhere({ locationName: 'Theirs' });
  const form = await loadAlertForm({ action: 'edit', id });
  expect(form.locationName).toBe('Theirs');

  await changeElsewhere({ suspended: true, priority: 7 });
  await createUserAlertSaver(id)(alertFromForm({ ...form, description: 'Mine' }));
  expect(await userAlerts.getAlert(id)).toMatchObject({
    locationName: 'Theirs',
    description: 'Mine',
    suspended: true,
    priority: 7,
  });
});
