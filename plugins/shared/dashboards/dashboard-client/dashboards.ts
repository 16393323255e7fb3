import { createOnce, http } from '@kovraCore';
import { dropFromMirror, mirrorDashboardList, mirrorDashboard, readMirroredDashboards } from './mirror';
import type {
  DashboardRecord,
  DashboardWithItems,
  OrganizationDashboardEntry,
  OrganizationRecord,
} from './records';
import { dashboardsPath, deleteAt, fetchItems, pathOf, readDashboard, readDashboards } from './service';

export async function fetchDashboard(
  dashboardId: string,
  abortSignal: AbortSignal,
): Promise<DashboardWithItems> {
  const [{ data }, items] = await Promise.all([
    http.get(pathOf(dashboardId), { cache: false, abortSignal }),
    fetchItems(dashboardId, abortSignal),
  ]);
  return { dashboard: readDashboard(data), items };
}

/** `form` is that of `createOnce`. */
export async function createDashboard(
  data: Pick<DashboardRecord, 'groupId' | 'title' | 'isPublic'>,
  form?: object,
): Promise<DashboardRecord> {
  const send = async () => readDashboard((await http.post(dashboardsPath, { data })).data);
  const dashboard = await createOnce({
    wish: data,
    form,
    send,
    listKnown: readMirroredDashboards,
    listAlike: async (wish) =>
      (await fetchDashboardsOf(wish.groupId)).filter(({ title }) => title === wish.title),
    async change(made) {
      if (made.groupId === data.groupId) return updateDashboard(made.id, data);
      await deleteDashboard(made.id);
      return send();
    },
  });
  await mirrorDashboard(dashboard);
  return dashboard;
}

export async function updateDashboard(
  dashboardId: string,
  data: Pick<DashboardRecord, 'title' | 'isPublic'>,
): Promise<DashboardRecord> {
  const dashboard = readDashboard((await http.patch(pathOf(dashboardId), { data })).data);
  await mirrorDashboard(dashboard);
  return dashboard;
}

export async function deleteDashboard(dashboardId: string): Promise<void> {
  await deleteAt(pathOf(dashboardId));
  await dropFromMirror(dashboardId);
}

async function fetchDashboardsOf(groupId: string, abortSignal?: AbortSignal): Promise<DashboardRecord[]> {
  const { data } = await http.get(dashboardsPath, {
    qs: { groupId: encodeURIComponent(groupId) },
    cache: false,
    abortSignal,
  });
  return readDashboards(data);
}

export async function fetchGroupDashboards(
  groupId: string,
  organizationId: string,
  abortSignal?: AbortSignal,
): Promise<OrganizationDashboardEntry[]> {
  return (await fetchDashboardsOf(groupId, abortSignal)).map((dashboard) => ({ dashboard, organizationId }));
}

/** Of a group that can't be read, those that this device knows; `failures` tells of each. */
export async function refreshOrganizationDashboards(
  organizations: readonly OrganizationRecord[],
): Promise<{ entries: OrganizationDashboardEntry[]; failures: unknown[] }> {
  const failures: unknown[] = [];
  const requests = organizations.flatMap((organization) =>
    organization.groups.map((group) =>
      fetchGroupDashboards(group.id, organization.id).catch((error: unknown) => {
        failures.push(error);
        return readCachedOrganizationDashboards([{ ...organization, groups: [group] }]);
      }),
    ),
  );
  // One that is moved to another group meanwhile can be in the answers for both.
  const found = (await Promise.all(requests)).flat().map((entry) => [entry.dashboard.id, entry] as const);
  const entries = [...new Map(found).values()];
  await mirrorDashboardList(entries.map(({ dashboard }) => dashboard));
  return { entries, failures };
}

/** What this device knows of the organisations' dashboards. */
export async function readCachedOrganizationDashboards(
  organizations: readonly OrganizationRecord[],
): Promise<OrganizationDashboardEntry[]> {
  const organizationOfGroup = new Map(
    organizations.flatMap(({ id, groups }) => groups.map((group) => [group.id, id] as const)),
  );
  return (await readMirroredDashboards()).flatMap((dashboard) => {
    const organizationId = organizationOfGroup.get(dashboard.groupId);
    return organizationId === undefined ? [] : [{ dashboard, organizationId }];
  });
}
