import { broadcast, pluginsCtrl, type PluginName } from '@kovraCore';
import { get, writable } from 'svelte/store';
import type { DashboardItemContent } from '../../shared/dashboards/dashboard-client/index';
import { Action, watchPresence } from '../../shared/state/action/index';
import { takeUpDraft, type FormDrafts } from './formDrafts';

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

/**
 * For the form that is being created. Whoever has left it meanwhile stays where they went, and does not come back to it,
 * but to the item for which they have made a dashboard there.
 */
export function createSending<Sent>(name: string, goOn: (sent: Sent) => void): Action {
  const isPresent = watchPresence('dashboards');
  const form = `form ${name}`;
  takeUpDraft(form, () => true);
  const isOver = (left: DashboardsParams) => {
    if (!left.drafts || !(form in left.drafts)) return false;
    if (left.mode !== 'create' || !left.payload) return true;
    left.mode = 'add_item';
    return false;
  };
  return Action.ofForm<Sent>(`dashboards ${name}`, isPresent, (sent) => {
    if (isPresent()) goOn(sent);
    else pluginsCtrl.forgetScreen('dashboards', isOver);
  });
}
