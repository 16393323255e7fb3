import { errors, http } from '@kovraCore';
import type { DashboardItemRecord, DashboardRecord } from './records';

export const dashboardsPath = '/dashboards/api/v1/dashboards';

/** The path of a dashboard, or of something below it. */
export const pathOf = (dashboardId: string, ...rest: string[]): string =>
  [dashboardsPath, encodeURIComponent(dashboardId), ...rest].join('/');

export const itemPathOf = (dashboardId: string, itemId: string, ...rest: string[]): string =>
  pathOf(dashboardId, 'items', encodeURIComponent(itemId), ...rest);

type Sent = { id: string } & Record<string, unknown>;

/** Ids may come as numbers. */
const readText = (value: unknown) => (['string', 'number'].includes(typeof value) ? String(value) : '');

function findRecord(sent: unknown): Sent | undefined {
  const id = readText((sent as Sent | null)?.id);
  return id ? { ...(sent as Sent), id } : undefined;
}

function readRecord(sent: unknown, kind: string): Sent {
  const record = findRecord(sent);
  if (!record) throw new Error(`dashboards: expected ${kind} with an id as the answer`);
  return record;
}

/** A broken record costs only itself, and one that is there twice is there once. */
function readRecords(sent: unknown, kind: string): Sent[] {
  if (!Array.isArray(sent)) throw new Error(`dashboards: expected a list of ${kind} as the answer`);
  const records = sent.flatMap((value) => findRecord(value) ?? []);
  return [...new Map(records.map((record) => [record.id, record])).values()];
}

const readTime = (value: unknown) => new Date((value as string | undefined) ?? NaN);

const toDashboard = (sent: Sent): DashboardRecord => ({
  id: sent.id,
  groupId: readText(sent.groupId),
  title: readText(sent.title),
  isPublic: Boolean(sent.isPublic),
  createdByUserId: sent.createdByUserId,
  createdAt: readTime(sent.createdAt),
  updatedAt: readTime(sent.updatedAt),
});

/** Other members wrote it. This makes sure of what all items have; the rest is for its kind to check. */
const toItem = (sent: Sent) =>
  ({
    ...sent,
    createdAt: readTime(sent.createdAt),
    updatedAt: readTime(sent.updatedAt),
    dashboardId: readText(sent.dashboardId),
    title: readText(sent.title),
    description: readText(sent.description),
    order: Number(sent.order) || 0,
  }) as DashboardItemRecord;

export const readDashboard = (sent: unknown): DashboardRecord => toDashboard(readRecord(sent, 'a dashboard'));
export const readDashboards = (sent: unknown): DashboardRecord[] =>
  readRecords(sent, 'dashboards').map(toDashboard);
export const readItem = (sent: unknown): DashboardItemRecord => toItem(readRecord(sent, 'an item'));
export const readItems = (sent: unknown): DashboardItemRecord[] => readRecords(sent, 'items').map(toItem);
export const readTrashBinId = (sent: unknown): string => readRecord(sent, 'a trash bin').id;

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

/** Yields false where it was gone already, by another member or by a request whose answer was lost. */
export async function deleteAt(path: string): Promise<boolean> {
  try {
    await http.del(path);
    return true;
  } catch (error) {
    if (errors.getHttpErrStatus(error) !== 404) throw error;
    return false;
  }
}
