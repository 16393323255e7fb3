import { http, idbInstances } from '@kovraCore';
import type {
  DashboardItemRecord,
  DashboardRecord,
  OrganizationDashboardEntry,
  OrganizationRecord,
} from './records';
import { dashboardsPath, pathOf, readDashboard, readItem, type Sent } from './service';

const { dashboardsIdb, dashboardItemsIdb } = idbInstances;

const putIntoMirror = (dashboard: DashboardRecord) => dashboardsIdb.put(dashboard.id, { ...dashboard }, true);

const readMirror = async () => (await dashboardsIdb.getAll()) as unknown as DashboardRecord[];

export async function fetchDashboard(
  dashboardId: string,
  abortSignal: AbortSignal,
): Promise<{ dashboard: DashboardRecord; items: DashboardItemRecord[] }> {
  const options = { cache: false, abortSignal };
  const [dashboard, items] = await Promise.all([
    http.get<Sent<DashboardRecord>>(pathOf(dashboardId), options),
    http.get<Sent<DashboardItemRecord>[]>(pathOf(dashboardId, 'items'), options),
  ]);
  return { dashboard: readDashboard(dashboard.data), items: items.data.map(readItem) };
}

export async function createDashboard(
  data: Pick<DashboardRecord, 'groupId' | 'title' | 'isPublic'>,
): Promise<DashboardRecord> {
  const answer = await http.post<Sent<DashboardRecord>>(dashboardsPath, { data });
  const dashboard = readDashboard(answer.data);
  await putIntoMirror(dashboard);
  return dashboard;
}

export async function updateDashboard(
  dashboardId: string,
  data: Pick<DashboardRecord, 'title' | 'isPublic'>,
): Promise<DashboardRecord> {
  const answer = await http.patch<Sent<DashboardRecord>>(pathOf(dashboardId), { data });
  const dashboard = readDashboard(answer.data);
  await putIntoMirror(dashboard);
  return dashboard;
}

export async function deleteDashboard(dashboardId: string): Promise<void> {
  await http.del(pathOf(dashboardId));
  await dashboardsIdb.remove(dashboardId, true);
  const items = (await dashboardItemsIdb.getAll()) as unknown as DashboardItemRecord[];
  const own = items.filter((item) => item.dashboardId === dashboardId);
  await Promise.all(own.map(({ id }) => dashboardItemsIdb.remove(id, true)));
}

export async function fetchGroupDashboards(
  groupId: string,
  organizationId: string,
  abortSignal?: AbortSignal,
): Promise<OrganizationDashboardEntry[]> {
  const { data } = await http.get<Sent<DashboardRecord>[]>(dashboardsPath, {
    qs: { groupId: encodeURIComponent(groupId) },
    cache: false,
    abortSignal,
  });
  return data.map((dashboard) => ({ dashboard: readDashboard(dashboard), organizationId }));
}

/** Fails as a whole, so that a group that can't be read doesn't lose its dashboards on this device. */
export async function refreshOrganizationDashboards(
  organizations: readonly OrganizationRecord[],
): Promise<OrganizationDashboardEntry[]> {
  const requests = organizations.flatMap(({ id, groups }) =>
    groups.map((group) => fetchGroupDashboards(group.id, id)),
  );
  const entries = (await Promise.all(requests)).flat();
  await Promise.all(entries.map(({ dashboard }) => putIntoMirror(dashboard)));
  const known = new Set(entries.map(({ dashboard }) => dashboard.id));
  const gone = (await readMirror()).filter(({ id }) => !known.has(id));
  await Promise.all(gone.map(({ id }) => dashboardsIdb.remove(id, true)));
  return entries;
}

/** What this device knows of the organisations' dashboards. */
export async function readCachedOrganizationDashboards(
  organizations: readonly OrganizationRecord[],
): Promise<OrganizationDashboardEntry[]> {
  const organizationOfGroup = new Map(
    organizations.flatMap(({ id, groups }) => groups.map((group) => [group.id, id] as const)),
  );
  return (await readMirror()).flatMap((dashboard) => {
    const organizationId = organizationOfGroup.get(dashboard.groupId);
    return organizationId === undefined ? [] : [{ dashboard, organizationId }];
  });
}
