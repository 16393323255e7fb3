/*
 * Checks that a save lays only the user's own changes over whatever the account or dashboard holds
 * by then. The tests that need the server start with `authParams.init`, `http.init` and a newly
 * registered user, and play the other device by writing to the API directly, past the savers. The
 * others give plain records to `mergeEdits` and `renewForm`, so they need no account. `frost` and
 * `gale` are the conditions they share.
 */
import { authParams, http, idbInstances, store, userAlerts, type LatLon } from '@kovraCore';
import { expect, test } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import {
  addDashboardItem,
  createDashboard,
  fetchDashboard,
} from '../../shared/dashboards/dashboard-client/index';
import {
  toDashboardAlert,
  type AlertCondition,
  type AlertRecord,
} from '../../shared/alerts/alert-record/index';
import { alertFormFromAlert, alertFromForm } from './AlertForm';
import { loadAlertForm } from './loadAlertForm';
import { mergeEdits, renewForm } from './mergeEdits';
import { createDashboardAlertSaver, createUserAlertSaver } from './saveAlert';

test('an edit begins with what another device has changed, and undoes nothing that it changes meanwhile', async () => {
  authParams.init();
  http.init();
  await registerUser();
  const place: LatLon = { lat: 50, lon: 14 };
  const alert = { ...place, type: 'forecast' as const, locationName: 'Old', suspended: false };
  const id = await userAlerts.createAlert(alert);
  await userAlerts.getAlerts();
  // Each call sends the whole record, built from the first `alert`: the second one therefore
  // writes the name "Old" again, although the form was opened with "Theirs".
  const changeElsewhere = (fields: object) =>
    http.put(`/users/v1/data/alerts/${id}`, { data: { ...alert, id, ...fields } });

  await changeElsewhere({ locationName: 'Theirs' });
  const form = await loadAlertForm({ action: 'edit', id });
  expect(form.locationName).toBe('Theirs');

  // The open lower limit must come back as null. Since the user edits no condition, `mergeEdits`
  // returns the stored conditions as they are, without passing them through the form.
  const conditions = [{ type: 'temperature', rangeKelvin: { from: null, to: 270 } }];
  const theirs = { suspended: true, priority: 7, conditions };
  await changeElsewhere(theirs);
  // Against `form.original` only the name differs, so `suspended`, `priority` and `conditions` are
  // taken from the newly loaded alert.
  await createUserAlertSaver(id, form.original)(alertFromForm({ ...form, locationName: 'Mine' }));
  const saved = await userAlerts.getAlert(id);
  expect(saved).toMatchObject({ ...theirs, locationName: 'Mine' });
});

test('an edit that waits for the newest list goes to nobody who signs in meanwhile', async () => {
  authParams.init();
  http.init();
  await registerUser();
  // The first user's credentials are kept for later, because the next registration signs in
  // somebody else.
  const [next, token] = [store.get('user')!, store.get('userToken')!];
  await registerUser();
  const alert = { lat: 50, lon: 14, type: 'forecast' as const, locationName: 'Ridge' };
  const id = await userAlerts.createAlert(alert);
  // Not awaited on purpose: the saver reads the user's id before its first `await`, so the two
  // `store.set` calls below change the user while the list is still loading. Awaited here, the
  // save would be over before the switch.
  const saving = createUserAlertSaver(id)(alert);
  store.set('userToken', token);
  store.set('user', next);
  await expect(saving).rejects.toMatchObject({ status: 401 });
  expect(await userAlerts.getAlerts()).toEqual([]);
});

const frost = { type: 'temperature', rangeKelvin: { from: 250, to: 270 } } as const;
const gale = {
  type: 'wind',
  rangeWindMetersPerSecond: { from: 20, to: 40 },
  directions: ['N'],
} satisfies AlertCondition;

// Each row holds a name, the user's changes, those of the other device and the fields that the
// merge must yield. In the row about the place the user changes only the latitude to 51, yet
// longitude 14 is expected rather than 20: a moved place counts as an edit of both coordinates, so
// two places never mix into a third.
test.each<[string, mine: Partial<AlertRecord>, theirs: Partial<AlertRecord>, saved: Partial<AlertRecord>]>([
  [
    'the written text follows the conditions',
    { description: 'Frost: 27 °F' },
    { conditions: [gale], description: 'Gale' },
    { conditions: [gale], description: 'Gale' },
  ],
  [
    "the user's own text stays",
    { description: 'Mine', hasCustomDescription: true },
    { conditions: [gale], description: 'Gale' },
    { conditions: [gale], description: 'Mine' },
  ],
  [
    'a text that was written elsewhere stays',
    { conditions: [gale], description: 'Gale' },
    { description: 'Theirs', hasCustomDescription: true },
    { description: 'Theirs' },
  ],
  ['a place moves as a whole', { lat: 51 }, { lat: 60, lon: 20 }, { lat: 51, lon: 14 }],
  [
    'a live alert watches no forecast',
    { type: 'live', conditions: undefined, services: { cap: { enabled: true } } },
    { conditions: [gale] },
    { type: 'live', conditions: undefined, services: { cap: { enabled: true } } },
  ],
])('of two edits at once, %s', (_, mine, theirs, saved) => {
  const opened = { lat: 50, lon: 14, type: 'forecast', conditions: [frost], description: 'Frost' } as const;
  const toContent = (fields: Partial<AlertRecord>) =>
    alertFromForm(alertFormFromAlert({ id: 'a', ...opened, ...fields } as AlertRecord));
  // The other device's record goes through the form as well, which is why it holds the `time`
  // condition that the expectation below puts first.
  const stored = { id: 'a', ...toContent(theirs) };
  // `mine` is laid over the content after the form, so that a row can set `conditions` to
  // undefined and have it reach the merge like that.
  expect(mergeEdits({ ...toContent({}), ...mine }, toContent({}), stored)).toMatchObject(
    saved.conditions ? { ...saved, conditions: [{ type: 'time' }, ...saved.conditions] } : saved,
  );
});

test('a form that could not be saved comes back with what another device has changed since', () => {
  const opened = {
    id: 'a',
    lat: 50,
    lon: 14,
    type: 'forecast' as const,
    locationName: 'Old',
    description: 'Old',
  };
  const left = { ...alertFormFromAlert(opened), locationName: 'Mine' };
  // `toBe` asks for the very same object: with equal originals there is nothing to merge, and the
  // form is returned untouched.
  expect(renewForm(left, alertFormFromAlert(opened))).toBe(left);

  const theirs = { lat: 60, description: 'Theirs', hasCustomDescription: true };
  const stored = alertFormFromAlert({ ...opened, ...theirs, locationName: 'Theirs' });
  // Both sides changed the name, so the user's wins. Latitude 60 and the written text come from
  // the other device, as the user touched neither.
  const form = renewForm(left, stored);
  expect(form).toMatchObject({ id: 'a', ...theirs, locationName: 'Mine' });
  // What is saved later are the user's changes of what they have seen.
  expect(form.original).toBe(stored.original);

  // Here the alert had a written text from the start, and the other device has gone back to an
  // automatic one. The user's flag equals the original's and is no edit by itself; `mergeEdits`
  // has to set it along with the new text, or "Mine" would give way to "Frost".
  const written = alertFormFromAlert({ ...opened, hasCustomDescription: true });
  const mine = { description: 'Mine', hasCustomDescription: true };
  const automatic = alertFormFromAlert({ ...opened, description: 'Frost' });
  expect(renewForm({ ...written, ...mine }, automatic)).toMatchObject(mine);
});

test('a limit that an alert lacks stays open when another condition is edited', () => {
  const storm = { ...gale, rangeWindMetersPerSecond: { from: 20, to: null } };
  const opened = { id: 'a', lat: 50, lon: 14, type: 'forecast', conditions: [frost, storm] };
  const { original, ...form } = alertFormFromAlert(opened as unknown as AlertRecord);
  // Conditions are compared as one field, so this change from 270 to 275 marks the wind as edited
  // too. `keepOpenRanges` then finds the wind just as the form shows the stored one and puts back
  // the stored condition, with its null.
  form.conditions.temperature.value.rangeKelvin.to = 275;
  const saved = mergeEdits(alertFromForm(form), original!, opened as unknown as AlertRecord);
  const mildFrost = { ...frost, rangeKelvin: { from: 250, to: 275 } };
  expect(saved.conditions).toEqual(expect.arrayContaining([mildFrost, storm]));
});

test('a new alert whose answer got lost is there once, as it was typed last', async () => {
  authParams.init();
  http.init();
  await registerUser();
  const alert = { lat: 50, lon: 14, type: 'forecast' as const, locationName: 'Ridge' };
  // One saver serves both attempts: it passes the same `form` object to each creation, and after
  // the failure it still has no id, so the second call creates again instead of updating.
  const save = createUserAlertSaver();
  await setFaults({ fault: 'truncated', path: '/data/alerts', times: 1 });
  await expect(save(alert)).rejects.toThrow();
  await save({ ...alert, description: 'Frost' });
  // Loads the account's own list, so that a second alert there would show up below.
  await idbInstances.userAlertsIdb.loadFromCloud();
  expect(await userAlerts.getAlerts()).toMatchObject([{ ...alert, description: 'Frost' }]);
});

test('a new alert opens at its place while the server hangs', async () => {
  authParams.init();
  http.init();
  await registerUser();
  // The delay is far longer than the two seconds that `waitBriefly` grants the search for a near
  // alert. Without an answer the form falls back to the place it was given.
  await setFaults({ fault: 'slow', path: '/data/alerts', delayMs: 40_000 });
  const place = { lat: 50, lon: 14, locationName: 'Ridge' };
  expect(await loadAlertForm(place)).toMatchObject(place);
  await setFaults();
});

test('an edit of a shared alert leaves what a colleague has changed of it meanwhile', async () => {
  authParams.init();
  http.init();
  await registerUser('team.example');
  const { id } = await createDashboard({ groupId: 'guides', title: 'Ridge', isPublic: false });
  const condition = { type: 'temperature', rangeKelvin: { from: 250, to: 270 } } as const;
  const place = { lat: 50, lon: 14, locationName: 'Old', description: 'Frost' };
  const storm = { ...gale, rangeWindMetersPerSecond: { from: 20, to: null } } as unknown as AlertCondition;
  const alert = toDashboardAlert({ ...place, type: 'forecast', conditions: [condition, storm] });
  const item = await addDashboardItem(id, alert);

  // The item has a `title` where the form expects `locationName`, so the name is carried over, as
  // `readOriginal` does for the stored item.
  const prefill = { ...item, type: 'forecast', locationName: item.title } as unknown as AlertRecord;
  const form = await loadAlertForm({ action: 'edit-dashboard', itemId: item.id, prefill });
  // Without the original, `findEdits` would take the unchanged title for an edit too, and the save
  // would overwrite the colleague's.
  const save = createDashboardAlertSaver(id, item.id, form.original);
  form.conditions.temperature.value.rangeKelvin.to = 265;
  await http.patch(`/dashboards/api/v1/dashboards/${id}/items/${item.id}`, {
    data: { title: 'Theirs', locationName: 'Theirs' },
  });
  await save(alertFromForm(form));
  const { items } = await fetchDashboard(id, new AbortController().signal);
  expect(items).toMatchObject([{ title: 'Theirs', locationName: 'Theirs', description: 'Frost' }]);
  // The temperature is the one condition edited, from 270 to 265; the wind must keep its open
  // upper limit.
  const changed = { ...condition, rangeKelvin: { from: 250, to: 265 } };
  // A limit that the others lack stays open.
  expect(items[0]!.conditions).toEqual(expect.arrayContaining([changed, storm]));
});
