import { broadcast, type PluginName } from '@kovraCore';
import { get, writable } from 'svelte/store';
import type { DashboardItemContent } from '../../shared/dashboards/dashboard-client/index';
import type { FormDrafts } from './formDrafts';

export interface BackLink {
  pluginName: PluginName;
  params?: unknown;
}

/** What an item to be added starts from. */
export type OfferedItem = Pick<DashboardItemContent, 'type'> & Partial<DashboardItemContent>;

export interface DashboardsParams {
  mode?: 'welcome' | 'create' | 'edit' | 'add_item';
  dashboardId?: string;
  trashOrgId?: string;
  payload?: OfferedItem;
  backLink?: BackLink;
  subview?: ItemSubview | null;
  isReordering?: boolean;
  drafts?: FormDrafts;
}

export interface ItemSubview {
  kind: 'edit' | 'copy';
  itemId: string;
}

/** The dashboard that the pane shows. */
export const currentDashboardId = writable<string | null>(null);

/** The screen about one item that stands in place of its dashboard. */
export const itemSubview = writable<ItemSubview | null>(null);

export const reorderMode = writable(false);

/** Screens change by asking for the pane again, so that the address follows. */
export function openDashboards(params: DashboardsParams): void {
  broadcast.emit('rqstOpen', 'dashboards', params);
}

export const startAdding = (payload: OfferedItem): void => openDashboards({ mode: 'add_item', payload });

export const closeDashboards = (): void => void broadcast.emit('rqstClose', 'dashboards');

export function linkToCurrentDashboard(): BackLink {
  const dashboardId = get(currentDashboardId);
  return { pluginName: 'dashboards', params: dashboardId ? { dashboardId } : undefined };
}
