import { createOnce, errors, http } from '@kovraCore';
import { dropItemFromMirror, mirrorItem, readMirroredItems } from './mirror';
import type {
  DashboardItemContent,
  DashboardItemRecord,
  OrganizationRecord,
  OrganizationTrash,
} from './records';
import {
  dashboardsPath,
  deleteAt,
  fetchItems,
  itemPathOf,
  pathOf,
  readItem,
  readItems,
  readSubscription,
  readTrashBinId,
} from './service';

async function keep(request: Promise<{ data: unknown }>): Promise<DashboardItemRecord> {
  const item = readItem((await request).data);
  await mirrorItem(item);
  return item;
}

/** `form` is that of `createOnce`. */
export async function addDashboardItem(
  dashboardId: string,
  data: DashboardItemContent,
  form?: object,
): Promise<DashboardItemRecord> {
  const send = async () => readItem((await http.post(pathOf(dashboardId, 'items'), { data })).data);
  const item = await createOnce({
    // Without the text of a file, which may be megabytes.
    wish: { ...data, dashboardId, content: undefined },
    form,
    send,
    listKnown: () => readMirroredItems(dashboardId),
    listAlike: async (wish) =>
      (await fetchItems(wish.dashboardId)).filter(
        ({ type, title }) => type === wish.type && title === wish.title,
      ),
    async change(made) {
      if (made.dashboardId === dashboardId) return updateDashboardItem(dashboardId, made.id, data);
      await deleteDashboardItem(made.dashboardId, made.id);
      return send();
    },
  });
  await mirrorItem(item);
  return item;
}

export function updateDashboardItem(
  dashboardId: string,
  itemId: string,
  changes: Partial<DashboardItemContent>,
): Promise<DashboardItemRecord> {
  return keep(http.patch(itemPathOf(dashboardId, itemId), { data: changes }));
}

/**
 * Moves an item of a dashboard to its group's trash bin, and one from there out of the world; yields false where it was
 * no longer there.
 */
export async function deleteDashboardItem(dashboardId: string, itemId: string): Promise<boolean> {
  const wasThere = await deleteAt(itemPathOf(dashboardId, itemId));
  if (wasThere) await dropItemFromMirror(itemId);
  return wasThere;
}

export async function reorderDashboardItems(
  dashboardId: string,
  itemIds: string[],
): Promise<{ dashboardId: string; items: DashboardItemRecord[] }> {
  const { data } = await http.put<{ dashboardId: string; items: unknown }>(
    pathOf(dashboardId, 'items', 'order'),
    { data: { itemIds } },
  );
  const items = readItems(data.items);
  await Promise.all(items.map(mirrorItem));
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
  try {
    const bin = await http.get(`${dashboardsPath}/trash-bin`, {
      cache: false,
      abortSignal,
      qs: { groupId: encodeURIComponent(groupId) },
    });
    return await fetchItems(readTrashBinId(bin.data), abortSignal);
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

/** The times at which a shared alert goes off; none for who may not know them, and of one in the trash bin. */
export async function checkDashboardAlert(dashboardId: string, itemId: string): Promise<number[]> {
  try {
    const path = itemPathOf(dashboardId, itemId, 'alert', 'check');
    return (await http.post<{ timestamps: number[] }>(path)).data.timestamps.filter(Number.isFinite);
  } catch (error) {
    if ([401, 403, 404].includes(errors.getHttpErrStatus(error) ?? 0)) return [];
    throw error;
  }
}

/** Each yields whether the user is subscribed now. */
export async function subscribeDashboardAlert(dashboardId: string, itemId: string): Promise<boolean> {
  const path = itemPathOf(dashboardId, itemId, 'alert', 'subscriber');
  return readSubscription((await http.post(path)).data);
}

export async function unsubscribeDashboardAlert(dashboardId: string, itemId: string): Promise<boolean> {
  const path = itemPathOf(dashboardId, itemId, 'alert', 'subscriber');
  return readSubscription((await http.del(path)).data);
}
