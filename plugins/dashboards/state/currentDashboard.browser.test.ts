/*
 * Runs the store of the current dashboard against a service that can be told to fail, and against
 * the copies that this device keeps. The store lives in the module and is shared by the tests, so
 * each visits a new dashboard of its own through visitNew and then reads the outcome as one string
 * from describeShown. Faults are set after the visit, which needs ordinary answers, and are
 * cleared after each test.
 */
import { authParams, broadcast, http, idbInstances, store } from '@kovraCore';
import { get } from 'svelte/store';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import * as api from '../../shared/dashboards/dashboard-client/index';
import {
  dashboardEntries,
  ensureUserOrganizations,
} from '../../shared/dashboards/non-empty-organizations/index';
import { Action } from '../../shared/state/action/index';
import {
  currentDashboard,
  isShown,
  lookAgainAfter,
  reloadCurrentDashboard,
  removeCurrentItem,
  saveItemOrder,
  selectDashboard,
  upsertCurrentItem,
} from './currentDashboard';

const { signal } = new AbortController();

/**
 * Joins status and titles, as in "cached: ab", so that one comparison covers both the state and
 * the order of the items. A state without items gives its status alone.
 */
function describeShown() {
  const state = get(currentDashboard);
  return isShown(state) ? `${state.status}: ${state.items.map(({ title }) => title).join('')}` : state.status;
}

/** A new dashboard with an item for each letter, which this device has seen. */
async function visitNew(titles: string) {
  const { id } = await api.createDashboard({
    groupId: 'guides',
    title: crypto.randomUUID(),
    isPublic: false,
  });
  const items: api.DashboardItemRecord[] = [];
  // One after another, so that the service receives the items in the order of the letters.
  for (const title of titles) items.push(await api.addDashboardItem(id, { type: 'view', title }));
  await selectDashboard(id);
  return { id, items };
}

/** Loads again, and yields as soon as the copy is shown, with the service's answer still to come. */
async function reloadUntilCached() {
  const loading = reloadCurrentDashboard();
  let stop = () => {};
  // The reload has set "loading" before its first wait, so a "cached" left from an earlier load
  // can't end this too soon.
  await new Promise<void>(
    (done) => (stop = currentDashboard.subscribe(({ status }) => status === 'cached' && done())),
  );
  stop();
  // Wrapped in an object, because an async function that returned the promise itself would not
  // yield until the load had ended.
  return { loading };
}

beforeAll(async () => {
  authParams.init();
  http.init();
  await registerUser('team.example');
});

afterEach(() => setFaults());

// A 404 or 403 removes the copy and the remembered id. A 401 hides the dashboard but keeps both,
// and the last two leave the copy on the screen.
test.each([
  [404, 'notFound', false],
  [403, 'forbidden', false],
  [401, 'forbidden', true],
  [500, 'cached: a', true],
  ['nonsense', 'cached: a', true],
])(
  'the answer %s after the copy on this device ends as "%s"; the copy stays: %s',
  async (fault, shown, isKept) => {
    const { id, items } = await visitNew('a');
    store.set('lastOpenedDashboardId', id);
    await setFaults({ fault, path: id });
    await (
      await reloadUntilCached()
    ).loading;
    expect(describeShown()).toBe(shown);
    expect(store.get('lastOpenedDashboardId')).toBe(isKept ? id : null);
    expect(await idbInstances.dashboardsIdb.hasKey(id)).toBe(isKept);
    expect(await idbInstances.dashboardItemsIdb.hasKey(items[0]!.id)).toBe(isKept);

    // With the copy gone there is nothing to fall back on, so the same 500 now ends as an error.
    await api.dropFromMirror(id);
    await setFaults({ fault: 500, path: id });
    await reloadCurrentDashboard();
    expect(describeShown()).toBe('error');
    await setFaults();
    // The id is selected already, but after an error selecting it loads again.
    await selectDashboard(id);
    expect(describeShown()).toBe('loaded: a');
  },
);

test('what is changed during a load wins over its late answer', async () => {
  const { id, items } = await visitNew('abc');
  const [a, b, c] = items as [api.DashboardItemRecord, api.DashboardItemRecord, api.DashboardItemRecord];
  const { loading } = await reloadUntilCached();
  // Saving the order aborts the load, whose answer would still say "abc". With no load left to
  // repeat, the status stays "cached".
  await Promise.all([saveItemOrder(id, [c.id, a.id, b.id]), loading]);
  expect(describeShown()).toBe('cached: cab');

  // Its dashboardId isn't the selected one, so this must leave the shown items alone.
  upsertCurrentItem({ ...a, id: 'other', dashboardId: 'of-another' });
  removeCurrentItem(a);
  // Selecting what is already shown does nothing, so the removal is still seen on the cached
  // state.
  await selectDashboard(id);
  expect(describeShown()).toBe('cached: cb');
});

test('a dashboard that is brought up to date stays in sight, and with it the form in which somebody types', async () => {
  const { id } = await visitNew('a');
  await api.addDashboardItem(id, { type: 'view', title: 'b' });
  // Posted past the dashboard client, so the copy knows b but not c, which comes in with the
  // service's answer.
  await http.post(`/dashboards/api/v1/dashboards/${id}/items`, { data: { type: 'view', title: 'c' } });
  const seen = new Set<string>();
  const stop = currentDashboard.subscribe(() => seen.add(describeShown()));
  broadcast.emit('refreshDashboards');
  await expect.poll(describeShown).toBe('loaded: abc');
  stop();
  // No "loading" in between: the refresh goes from the old state to the copy and then to the
  // answer. The set drops repeated states, and the copy may yield its items in either order.
  expect([...seen]).toEqual(['loaded: a', expect.stringMatching(/^cached: (ab|ba)$/), 'loaded: abc']);
});

test('a dashboard that another member has deleted leaves screen and list as soon as something fails there', async () => {
  const { id } = await visitNew('a');
  const isListed = () => get(dashboardEntries).entries.some(({ dashboard }) => dashboard.id === id);
  await ensureUserOrganizations();
  await expect.poll(isListed).toBe(true);
  // Deleted past the client, as another member would do it, so the list and the copy here still
  // hold the dashboard.
  await http.del(`/dashboards/api/v1/dashboards/${id}`);
  const action = new Action();
  // The failed addition makes lookAgainAfter emit a refresh, and the 404 of that load takes the
  // dashboard off the screen and the list.
  await action.run(() => api.addDashboardItem(id, { type: 'view', title: 'b' }), lookAgainAfter('Failed'));
  expect(action.error).toBe('Failed');
  await expect.poll(describeShown).toBe('notFound');
  expect(isListed()).toBe(false);
});

test('an item that another member has deleted leaves the copy, and those of other dashboards stay', async () => {
  const other = await visitNew('x');
  const { id, items } = await visitNew('ab');
  await http.del(`/dashboards/api/v1/dashboards/${id}/items/${items[0]!.id}`);
  await reloadCurrentDashboard();
  expect(describeShown()).toBe('loaded: b');
  expect((await api.readMirroredDashboard(id))?.items).toMatchObject([{ title: 'b' }]);
  expect((await api.readMirroredDashboard(other.id))?.items).toHaveLength(1);
});

test.each(['truncated', 500] as const)(
  'a repetition after the answer "%s" makes no second item',
  async (fault) => {
    const { id, items } = await visitNew('a');
    // The fault strikes once, so the repetition gets an ordinary answer. Whichever way the first
    // try failed, the original and one duplicate must be there.
    await setFaults({ fault, path: `${id}/items`, times: 1 });
    await expect(api.duplicateDashboardItem(items[0]!)).rejects.toThrow();
    const made = await api.duplicateDashboardItem(items[0]!);
    expect((await api.fetchDashboard(id, signal)).items.map((item) => item.id)).toEqual([
      items[0]!.id,
      made.id,
    ]);
  },
);

test('an item that is asked for twice at once, such as in two forms on a slow line, is made once', async () => {
  const { id } = await visitNew('');
  const add = () => api.addDashboardItem(id, { type: 'view', title: 'a' }, {});
  const [first, second] = await Promise.all([add(), add()]);
  expect(second).toEqual(first);
  expect((await api.fetchDashboard(id, signal)).items).toHaveLength(1);
  // Once the first request is over, the same fields ask for a new item.
  expect(await add()).not.toEqual(first);
});

test('a device that can store nothing fails no request', async () => {
  // Set before the visit, so that nothing of this dashboard reaches the disk.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full', 'QuotaExceededError');
  });
  const { id, items } = await visitNew('ab');
  await api.updateDashboardItem(id, items[0]!.id, { title: 'c' });
  await api.updateDashboard(id, { title: 'Renamed', isPublic: false });
  await reloadCurrentDashboard();
  full.mockRestore();
  expect(describeShown()).toBe('loaded: cb');
  // What finds no room lasts until the page closes.
  expect(await api.readMirroredDashboard(id)).toMatchObject({ dashboard: { title: 'Renamed' } });
});

test('whoever signs in after another is not shown their copy, even while the servers fail', async () => {
  const { id } = await visitNew('a');
  await setFaults({ fault: 500, path: id });
  // Registering again changes the user id, at which the store's own listener reloads the selected
  // dashboard. Nobody awaits that load, hence the poll.
  await registerUser('team.example');
  await expect.poll(() => get(currentDashboard).status).not.toBe('loading');
  expect(describeShown()).toBe('error');
});
