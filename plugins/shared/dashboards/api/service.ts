import type { DashboardItemRecord, DashboardRecord } from './records';

export const dashboardsPath = '/dashboards/api/v1/dashboards';

/** The path of a dashboard, or of something below it. */
export const pathOf = (dashboardId: string, ...rest: string[]): string =>
  [dashboardsPath, encodeURIComponent(dashboardId), ...rest].join('/');

export const itemPathOf = (dashboardId: string, itemId: string, ...rest: string[]): string =>
  pathOf(dashboardId, 'items', encodeURIComponent(itemId), ...rest);

/** A record as the service sends it, with its times as texts. */
export type Sent<Fields> = Omit<Fields, 'createdAt' | 'updatedAt'> & { createdAt: string; updatedAt: string };

export function readDashboard(sent: Sent<DashboardRecord>): DashboardRecord {
  const { id, groupId, title, isPublic, createdByUserId, createdAt, updatedAt } = sent;
  return {
    id,
    groupId,
    title,
    isPublic,
    createdByUserId,
    createdAt: new Date(createdAt),
    updatedAt: new Date(updatedAt),
  };
}

export function readItem(sent: Sent<DashboardItemRecord>): DashboardItemRecord {
  return {
    ...sent,
    createdAt: new Date(sent.createdAt),
    updatedAt: new Date(sent.updatedAt),
  } as DashboardItemRecord;
}
