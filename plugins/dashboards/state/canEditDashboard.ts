import { derived } from 'svelte/store';
import type { DashboardRecord } from '../../shared/dashboards/dashboard-client/index';
import { dashboardEntries } from '../../shared/dashboards/non-empty-organizations/index';
import { userOrganizations } from '../../shared/dashboards/user-organizations/index';
import { componentStoreAdapter } from '../../shared/state/component-store-adapter/index';

/**
 * Members of the owning group may, once the account server has said who they are. While it fails, those whom it has
 * known before: the service refuses what they may no longer do.
 */
export const canEditDashboard = derived(
  [componentStoreAdapter('user', { unbindOnDestroy: false }), userOrganizations],
  ([user, { status, organizations }]) =>
    ({ groupId }: Pick<DashboardRecord, 'groupId'>): boolean =>
      Boolean(user) &&
      (status === 'loaded' || status === 'error') &&
      organizations.some(({ groups }) => groups.some(({ id }) => id === groupId)),
);

/** Whether items can be put on the dashboard with this id. */
export const canAddTo = derived(
  [dashboardEntries, canEditDashboard],
  ([{ entries }, canEdit]) =>
    (dashboardId: string | null): boolean =>
      entries.some(({ dashboard }) => dashboard.id === dashboardId && canEdit(dashboard)),
);
