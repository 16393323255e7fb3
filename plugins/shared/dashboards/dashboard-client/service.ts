import { errors, http } from '@kovraCore';
import type { DashboardItemRecord, DashboardRecord } from './records';

export const dashboardsPath = '/dashboards/api/v1/dashboards';

/** The path of a dashboard, or of something below it. */
export const pathOf = (dashboardId: string, ...rest: string[]): string =>
  [dashboardsPath, encodeURIComponent(dashboardId), ...rest].join('/');

export const itemPathOf = (dashboardId: string, itemId: string, ...rest: string[]): string =>
  pathOf(dashboardId, 'items', encodeURIComponent(itemId), ...rest);

type Sent = { id: string } & Record<string, unknown>;

const isRecord = (sent: unknown): sent is Sent => typeof (sent as Sent | null)?.id === 'string';

const readText = (value: unknown) => (typeof value === 'string' ? value : '');

const readTimes = ({ createdAt, updatedAt }: Sent) => ({
  createdAt: new Date(readText(createdAt)),
  updatedAt: new Date(readText(updatedAt)),
});

export function readDashboard(sent: unknown): DashboardRecord {
  if (!isRecord(sent)) throw new Error('dashboards: expected a dashboard with an id as the answer');
  const { id, groupId, title, isPublic, createdByUserId } = sent;
  return {
    id,
    groupId: readText(groupId),
    title: readText(title),
    isPublic: Boolean(isPublic),
    createdByUserId,
    ...readTimes(sent),
  };
}

/** Other members wrote it. This makes sure of what all items have; the rest is for its kind to check. */
export function readItem(sent: unknown): DashboardItemRecord {
  if (!isRecord(sent)) throw new Error('dashboards: expected an item with an id as the answer');
  return {
    ...sent,
    ...readTimes(sent),
    title: readText(sent.title),
    description: readText(sent.description),
    order: Number(sent.order) || 0,
  } as DashboardItemRecord;
}

export function readItems(sent: unknown): DashboardItemRecord[] {
  if (!Array.isArray(sent)) throw new Error('dashboards: expected a list of items as the answer');
  return [...new Map(sent.filter(isRecord).map((item) => [item.id, readItem(item)])).values()];
}

export function readTrashBinId(sent: unknown): string {
  if (!isRecord(sent)) throw new Error('dashboards: expected a trash bin with an id as the answer');
  return sent.id;
}

export function readSubscription(sent: unknown): boolean {
  const isSubscribed = (sent as { dashboardAlertSubscribed?: unknown } | null)?.dashboardAlertSubscribed;
  if (typeof isSubscribed !== 'boolean') throw new Error('dashboards: expected a subscription as the answer');
  return isSubscribed;
}

export async function fetchItems(
  dashboardId: string,
  abortSignal?: AbortSignal,
): Promise<DashboardItemRecord[]> {
  return readItems((await http.get(pathOf(dashboardId, 'items'), { cache: false, abortSignal })).data);
}

/** What is gone already, by another member or by a request whose answer was lost, counts as deleted. */
export async function deleteAt(path: string): Promise<void> {
  try {
    await http.del(path);
  } catch (error) {
    if (errors.getHttpErrStatus(error) !== 404) throw error;
  }
}
