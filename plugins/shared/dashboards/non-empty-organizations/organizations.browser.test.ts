import { authParams, broadcast, http, idbInstances, trans } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../../../tests/support/sandboxUser';
import * as api from '../dashboard-client/index';
import { setCurrentTrashOrg, currentTrash } from '../current-trash/index';
import { DashboardDropdown } from '../dashboard-dropdown/index';
import { refreshUserOrganizations, userOrganizations } from '../user-organizations/index';
import {
  ensureOrganizationDashboards,
  ensureUserOrganizations,
  nonEmptyOrganizations,
  upsertOrganizationDashboard,
} from './index';

const isLoaded = () => vi.waitUntil(() => get(nonEmptyOrganizations).status === 'loaded');
const titles = () => get(nonEmptyOrganizations).entries.map(({ dashboard }) => dashboard.title);
const readFailure = () => {
  const trash = get(currentTrash);
  return trash.status === 'error' && String(trash.error);
};
const { signal } = new AbortController();

beforeAll(async () => {
  authParams.init();
  http.init();
  await setFaults();
  await registerUser('team.example');
});

test('what an earlier run has left of another user is never shown', async () => {
  await idbInstances.userOrganizationsIdb.put('others', { id: 'others', name: 'Others', groups: [] }, true);
  const shown: string[] = [];
  const stop = userOrganizations.subscribe(({ organizations }) =>
    shown.push(...organizations.map(({ name }) => name)),
  );
  await ensureUserOrganizations();
  stop();
  expect(shown).toEqual(['Mountain Guides', 'Sailing School']);
});

test('organisations come with their dashboards, and stay while the servers are away', async () => {
  await ensureUserOrganizations();
  await isLoaded();
  expect(get(nonEmptyOrganizations).organizations.map(({ name }) => name)).toEqual([
    'Mountain Guides',
    'Sailing School',
  ]);
  const before = titles();

  const made = await api.createDashboard({ groupId: 'skippers', title: 'Harbour', isPublic: false });
  upsertOrganizationDashboard({ ...made, groupId: 'unknown', id: 'unknown' });
  expect(titles()).toEqual(before);
  upsertOrganizationDashboard(made);
  expect(get(nonEmptyOrganizations).entries.at(-1)).toEqual({
    dashboard: made,
    organizationId: 'sailing-school',
  });

  await setFaults({ fault: 500, path: '/api/v1/organizations' });
  await refreshUserOrganizations();
  expect(get(userOrganizations)).toMatchObject({ status: 'error', organizations: { length: 2 } });
  await vi.waitUntil(() => get(nonEmptyOrganizations).status === 'error');
  expect(titles()).toContain('Harbour');

  // They are asked for again and again meanwhile: what members see must not go each time.
  const statuses: string[] = [];
  const stop = userOrganizations.subscribe(({ status }) => statuses.push(status));
  await ensureUserOrganizations();
  stop();
  expect([...new Set(statuses)]).toEqual(['error']);
  await setFaults();
  await ensureUserOrganizations();
  await isLoaded();
});

test('dashboards that could not be read are there when somebody looks for them again', async () => {
  await setFaults({ fault: 500, path: 'groupId=rescue' });
  await refreshUserOrganizations();
  await vi.waitUntil(() => get(nonEmptyOrganizations).status === 'error');
  await setFaults();
  await ensureOrganizationDashboards();
  expect(get(nonEmptyOrganizations).status).toBe('loaded');
});

test('to ask for them from the list leaves alone what only members see, such as the form around it', async () => {
  await trans.loadLangFile('dashboards');
  const list = mount(DashboardDropdown, { target: document.body, props: { onSelect() {}, onCreate() {} } });
  flushSync();
  await setFaults({ fault: 500, path: 'groupId=rescue' });
  broadcast.emit('refreshDashboards');
  await vi.waitUntil(() => get(nonEmptyOrganizations).status === 'error');
  await setFaults();
  await page.getByRole('button', { name: 'No dashboard selected' }).click();

  const statuses: string[] = [];
  const stop = userOrganizations.subscribe(({ status }) => statuses.push(status));
  await page.getByRole('button', { name: "Couldn't refresh" }).click();
  await isLoaded();
  stop();
  expect(statuses).toEqual(['loaded']);
  await unmount(list);
});

test('after a failure of the account server the dashboards are asked for once', async () => {
  await setFaults({ fault: 500, path: '/api/v1/organizations' });
  await refreshUserOrganizations();
  await vi.waitUntil(() => get(nonEmptyOrganizations).status === 'error');
  for (const { id } of get(userOrganizations).organizations)
    await idbInstances.userOrganizationsIdb.remove(id, true);
  await setFaults({ fault: 'slow', delayMs: 500, path: 'groupId=rescue' });
  const network = vi.spyOn(window, 'fetch');
  await ensureOrganizationDashboards();
  await isLoaded();
  const groups = network.mock.calls.flatMap(([url]) => /groupId=\w+/.exec(String(url)) ?? []);
  network.mockRestore();
  await setFaults();
  expect(groups).toEqual([...new Set(groups)]);
});

test('only the newest refresh counts; dashboards that are gone leave this device', async () => {
  const made = await api.createDashboard({ groupId: 'guides', title: 'Short-lived', isPublic: true });
  await api.addDashboardItem(made.id, { type: 'view', title: 'A view' });
  await idbInstances.dashboardsIdb.put('gone', { ...made, id: 'gone' } as never, true);
  await api.deleteDashboard(made.id);
  expect(await idbInstances.dashboardItemsIdb.getAll()).toEqual([]);

  await Promise.all([refreshUserOrganizations(), refreshUserOrganizations()]);
  await isLoaded();
  await vi.waitUntil(async () => !(await idbInstances.dashboardsIdb.hasKey('gone')));
  expect(titles()).not.toContain('Short-lived');
});

test('a dashboard that is made while the lists are on their way stays in them', async () => {
  await idbInstances.dashboardsIdb.put('gone', { id: 'gone' } as never, true);
  await setFaults({ fault: 'slow', delayMs: 500, path: 'groupId=rescue' });
  broadcast.emit('refreshDashboards');
  upsertOrganizationDashboard(
    await api.createDashboard({ groupId: 'guides', title: 'Made meanwhile', isPublic: false }),
  );
  await vi.waitUntil(async () => !(await idbInstances.dashboardsIdb.hasKey('gone')));
  expect(titles()).toContain('Made meanwhile');
  await setFaults();
});

test('after a lost answer the next try changes the dashboard or item that the first has made', async () => {
  const board = { groupId: 'guides', title: 'First try', isPublic: true };
  const boardForm = {};
  await setFaults({ fault: 'truncated', path: '/api/v1/dashboards', times: 1 });
  await expect(api.createDashboard(board, boardForm)).rejects.toThrow();
  const { id } = await api.createDashboard({ ...board, title: 'Second try', isPublic: false }, boardForm);
  const entries = await api.fetchGroupDashboards('guides', 'mountain-guides');
  expect(entries.filter(({ dashboard }) => dashboard.title.endsWith(' try'))).toMatchObject([
    { dashboard: { id, title: 'Second try', isPublic: false } },
  ]);

  const itemForm = {};
  await setFaults({ fault: 'truncated', path: '/items', times: 1 });
  await expect(api.addDashboardItem(id, { type: 'view', title: 'Hut' }, itemForm)).rejects.toThrow();
  const item = await api.addDashboardItem(id, { type: 'view', title: 'Peak' }, itemForm);
  const { items } = await api.fetchDashboard(id, signal);
  expect(items.map(({ id, title }) => [id, title])).toEqual([[item.id, 'Peak']]);
});

test('a dashboard that two groups name is there once', async () => {
  const [organization] = get(userOrganizations).organizations;
  const twice = [organization!, { ...organization!, id: 'other' }];
  const { entries } = await api.refreshOrganizationDashboards(twice);
  const ids = entries.map(({ dashboard }) => dashboard.id);
  expect(ids.length).toBeGreaterThan(0);
  expect(ids).toEqual([...new Set(ids)]);
});

test('a broken dashboard or item costs only itself, and numbers are ids, too', async () => {
  const answers: Record<string, unknown> = {
    groupId: [null, { title: 'Lost' }, { id: 7, groupId: 5, title: 'Ridge' }],
    items: [{}, { id: 8, dashboardId: 7, title: 'Hut' }],
  };
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    const answer = Object.entries(answers).find(([part]) => String(url).includes(part));
    return Response.json(answer?.[1] ?? { id: 7 });
  });
  const [entry, ...others] = await api.fetchGroupDashboards('5', 'guides');
  expect([entry, others]).toMatchObject([{ dashboard: { id: '7', groupId: '5', title: 'Ridge' } }, []]);
  const { items } = await api.fetchDashboard('7', signal);
  expect(items).toMatchObject([{ id: '8', dashboardId: '7', title: 'Hut' }]);
  network.mockRestore();
});

test('items are copied without what belongs to the original, deleted in two steps and restored', async () => {
  const create = async (title: string) =>
    (await api.createDashboard({ groupId: 'guides', title, isPublic: false })).id;
  const [from, to] = [await create('From'), await create('To')];
  const item = await api.addDashboardItem(from, {
    type: 'alert',
    title: 'Föhn',
    description: 'Strong',
    lat: 46,
  });
  expect(await api.subscribeDashboardAlert(from, item.id)).toBe(true);
  const copy = await api.copyDashboardItem({ ...item, dashboardAlertSubscribed: true }, to);
  expect(copy).toMatchObject({ title: 'Föhn', lat: 46, dashboardId: to, dashboardAlertSubscribed: false });
  expect(copy.id).not.toBe(item.id);
  expect(copy.createdAt).toBeInstanceOf(Date);

  const second = await api.duplicateDashboardItem(item);
  await api.reorderDashboardItems(from, [second.id, item.id]);
  const { items } = await api.fetchDashboard(from, signal);
  expect(items.map(({ id }) => id)).toEqual([second.id, item.id]);

  await api.deleteDashboardItem(from, item.id);
  await setCurrentTrashOrg('mountain-guides');
  const trash = get(currentTrash);
  const deleted = trash.status === 'loaded' && trash.items.find(({ id }) => id === item.id);
  expect(deleted).toMatchObject({ title: 'Föhn' });
  const binId = (deleted as api.DashboardItemRecord).dashboardId;
  expect((await api.restoreDashboardItem(binId, item.id)).dashboardId).toBe(from);

  await setFaults({ fault: 403, path: '/alert/check' });
  expect(await api.checkDashboardAlert(from, item.id)).toEqual([]);
  await setFaults({ fault: 500, path: '/alert/check' });
  await expect(api.checkDashboardAlert(from, item.id)).rejects.toMatchObject({ status: 500 });
  await setFaults({ fault: 500, path: 'groupId=rescue' });
  await setCurrentTrashOrg('mountain-guides');
  expect(get(currentTrash)).toMatchObject({ status: 'loaded', partial: true });
  await setFaults({ fault: 500, path: '/trash-bin' });
  await setCurrentTrashOrg('mountain-guides');
  expect(readFailure()).toContain('Failed to load any');
  await setCurrentTrashOrg('nobody');
  expect(readFailure()).toContain('Unknown organization nobody');
  await setFaults();
});

test('a list that can not be had says so also where nothing is known, and shows that it is asked for again', async () => {
  await registerUser('team.example');
  await setFaults({ fault: 500, path: 'groupId=' });
  const list = mount(DashboardDropdown, { target: document.body, props: { onSelect() {}, onCreate() {} } });
  flushSync();
  await page.getByRole('button', { name: 'No dashboard selected' }).click();
  const retry = page.getByRole('button', { name: "Couldn't refresh" });
  await expect.element(retry).toHaveAttribute('aria-busy', 'false');

  let answer = () => {};
  const answered = new Promise<void>((done) => (answer = done));
  const { fetch } = window;
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
    await answered;
    return fetch(...request);
  });
  // The list may be on its way already.
  broadcast.emit('refreshDashboards');
  await retry.click();
  await expect.element(retry).toHaveAttribute('aria-busy', 'true');
  answer();
  await expect.element(retry).toHaveAttribute('aria-busy', 'false');
  network.mockRestore();
  await setFaults();
  await retry.click();
  await isLoaded();
  await unmount(list);
});

test('a group that can not be read hides no other on a new device, and is asked for again at a return', async () => {
  await setFaults({ fault: 500, path: 'groupId=guides' });
  await registerUser('team.example');
  await ensureOrganizationDashboards();
  const { status, entries } = get(nonEmptyOrganizations);
  const groups = new Set(entries.map(({ dashboard }) => dashboard.groupId));
  expect([status, groups.has('guides'), groups.size > 0]).toEqual(['error', false, true]);
  await setFaults();
  broadcast.emit('onResume');
  await isLoaded();
  expect(get(nonEmptyOrganizations).entries.length).toBeGreaterThan(entries.length);
});

test('who signs in after somebody else sees nothing of theirs', async () => {
  const { id } = get(nonEmptyOrganizations).entries[0]!.dashboard;
  await registerUser('example.com');
  const shown: number[] = [];
  const stop = userOrganizations.subscribe(({ organizations }) => shown.push(organizations.length));
  await ensureUserOrganizations();
  stop();
  expect(shown.slice(1)).toEqual([0, 0]);
  await expect(api.fetchDashboard(id, signal)).rejects.toMatchObject({ status: 403 });
  await expect(api.fetchGroupDashboards('guides', 'mountain-guides')).rejects.toMatchObject({ status: 403 });
});
