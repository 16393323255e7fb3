import { errors, http, idbInstances } from '@kovraCore';
import type {
  DashboardItemContent,
  DashboardItemRecord,
  OrganizationRecord,
  OrganizationTrash,
} from './records';
import { dashboardsPath, itemPathOf, pathOf, readItem, type Sent } from './service';

type SentItem = Sent<DashboardItemRecord>;

const putIntoMirror = (item: DashboardItemRecord) =>
  idbInstances.dashboardItemsIdb.put(item.id, { ...item }, true);

async function keep(request: Promise<{ data: SentItem }>): Promise<DashboardItemRecord> {
  const item = readItem((await request).data);
  await putIntoMirror(item);
  return item;
}

export function addDashboardItem(
  dashboardId: string,
  item: DashboardItemContent,
): Promise<DashboardItemRecord> {
  return keep(http.post(pathOf(dashboardId, 'items'), { data: item }));
}

export function updateDashboardItem(
  dashboardId: string,
  itemId: string,
  changes: Partial<DashboardItemContent>,
): Promise<DashboardItemRecord> {
  return keep(http.patch(itemPathOf(dashboardId, itemId), { data: changes }));
}

/** Moves an item of a dashboard to its group's trash bin, and one from there out of the world. */
export async function deleteDashboardItem(dashboardId: string, itemId: string): Promise<void> {
  await http.del(itemPathOf(dashboardId, itemId));
  await idbInstances.dashboardItemsIdb.remove(itemId, true);
}

export async function reorderDashboardItems(
  dashboardId: string,
  itemIds: string[],
): Promise<{ dashboardId: string; items: DashboardItemRecord[] }> {
  const { data } = await http.put<{ dashboardId: string; items: SentItem[] }>(
    pathOf(dashboardId, 'items', 'order'),
    { data: { itemIds } },
  );
  const items = data.items.map(readItem);
  await Promise.allSettled(items.map(putIntoMirror));
  return { dashboardId: data.dashboardId, items };
}

export function copyDashboardItem(
  item: DashboardItemRecord,
  targetDashboardId: string,
): Promise<DashboardItemRecord> {
  const {
    id: _id,
    dashboardId: _dashboardId,
    order: _order,
    createdByUserId: _createdByUserId,
    createdAt: _createdAt,
    updatedAt: _updatedAt,
    dashboardAlertSubscribed: _subscribed,
    ...content
  } = item;
  return addDashboardItem(targetDashboardId, content);
}

export const duplicateDashboardItem = (item: DashboardItemRecord): Promise<DashboardItemRecord> =>
  copyDashboardItem(item, item.dashboardId);

/** Empty for a group that has no trash bin yet. */
export async function loadGroupTrash(
  groupId: string,
  abortSignal: AbortSignal,
): Promise<DashboardItemRecord[]> {
  const options = { cache: false, abortSignal };
  try {
    const bin = await http.get<{ id: string }>(`${dashboardsPath}/trash-bin`, {
      ...options,
      qs: { groupId: encodeURIComponent(groupId) },
    });
    const { data } = await http.get<SentItem[]>(pathOf(bin.data.id, 'items'), options);
    return data.map(readItem);
  } catch (error) {
    if (errors.getHttpErrStatus(error) === 404) return [];
    throw error;
  }
}

export async function loadOrganizationTrash(
  { groups }: Pick<OrganizationRecord, 'groups'>,
  abortSignal: AbortSignal,
): Promise<OrganizationTrash> {
  const loads = await Promise.allSettled(groups.map(({ id }) => loadGroupTrash(id, abortSignal)));
  const loaded = loads.filter((load) => load.status === 'fulfilled');
  if (groups.length && !loaded.length)
    throw new Error('Failed to load any of the organization trash bins', { cause: loads });
  return { items: loaded.flatMap(({ value }) => value), partial: loaded.length < loads.length };
}

export function restoreDashboardItem(dashboardId: string, itemId: string): Promise<DashboardItemRecord> {
  return keep(http.post(itemPathOf(dashboardId, itemId, 'restore')));
}

export async function refreshDynamicUpload(dashboardId: string, itemId: string): Promise<void> {
  await http.post(itemPathOf(dashboardId, itemId, 'dynamic-upload', 'refresh'));
}

/** The times at which a shared alert goes off; none when that can't be told. */
export async function checkDashboardAlert(dashboardId: string, itemId: string): Promise<number[]> {
  try {
    const path = itemPathOf(dashboardId, itemId, 'alert', 'check');
    return (await http.post<{ timestamps: number[] }>(path)).data.timestamps ?? [];
  } catch {
    return [];
  }
}

/** Each yields whether the user is subscribed now. */
export async function subscribeDashboardAlert(dashboardId: string, itemId: string): Promise<boolean> {
  const path = itemPathOf(dashboardId, itemId, 'alert', 'subscriber');
  return (await http.post<{ dashboardAlertSubscribed: boolean }>(path)).data.dashboardAlertSubscribed;
}

export async function unsubscribeDashboardAlert(dashboardId: string, itemId: string): Promise<boolean> {
  const path = itemPathOf(dashboardId, itemId, 'alert', 'subscriber');
  return (await http.del<{ dashboardAlertSubscribed: boolean }>(path)).data.dashboardAlertSubscribed;
}
