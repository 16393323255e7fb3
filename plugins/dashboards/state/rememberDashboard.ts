import { log, store } from '@kovraCore';
import { get } from 'svelte/store';
import { ensureUserOrganizations, userOrganizations } from '../../shared/dashboards/user-organizations/index';
import { currentDashboard, isShown } from './currentDashboard';

/** Keeps the dashboard that is shown, and its organisation, for the logo on the map. Yields the way to stop. */
export function rememberShownDashboards(): () => void {
  let lastId: string | undefined;
  return currentDashboard.subscribe(async (dashboard) => {
    if (!isShown(dashboard) || dashboard.id === lastId) return;
    lastId = dashboard.id;
    log.logPage('dashboards', 'view');
    store.set('lastOpenedDashboardId', dashboard.id);
    await ensureUserOrganizations();
    const owner = get(userOrganizations).organizations.find(({ groups }) =>
      groups.some(({ id }) => id === dashboard.groupId),
    );
    if (owner && lastId === dashboard.id) {
      store.set('lastActiveOrganization', { id: owner.id, name: owner.name, logoUrl: owner.logoUrl });
    }
  });
}
