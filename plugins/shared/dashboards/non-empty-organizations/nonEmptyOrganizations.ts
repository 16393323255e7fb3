import { broadcast, errors, isFinalStatus, lifetimes, user, whenDue } from '@kovraCore';
import { derived, get, readonly, writable } from 'svelte/store';
import {
  readCachedOrganizationDashboards,
  refreshOrganizationDashboards,
  type DashboardRecord,
  type OrganizationDashboardEntry,
  type OrganizationRecord,
} from '../dashboard-client/index';
import { NewestRun } from '../../state/latest-load/index';
import {
  ensureUserOrganizations,
  userOrganizations,
  type LoadStatus,
  type UserOrganizations,
} from '../user-organizations/index';

interface DashboardEntries {
  status: LoadStatus;
  entries: OrganizationDashboardEntry[];
}

export interface NonEmptyOrganizations extends DashboardEntries {
  organizations: OrganizationRecord[];
}

const state = writable<DashboardEntries>({ status: 'idle', entries: [] });

/** The dashboards of all organisations of the user. */
export const dashboardEntries = readonly(state);

/** The user's organisations that have at least one dashboard. */
export const nonEmptyOrganizations = derived(
  [userOrganizations, state],
  ([{ organizations }, { status, entries }]): NonEmptyOrganizations => ({
    status,
    entries,
    organizations: organizations.filter(({ id }) => entries.some((entry) => entry.organizationId === id)),
  }),
);

const loads = new NewestRun();
/** The newest load, while it is on its way. */
let loading: Promise<void> | undefined;
/** From when on it pays to ask again for what could not be read. */
let retryAt = Infinity;

function load(organizations: UserOrganizations): Promise<void> {
  const run = readDashboards(organizations).finally(() => {
    if (loading === run) loading = undefined;
  });
  return (loading = run);
}

async function readDashboards({ status, organizations, error }: UserOrganizations): Promise<void> {
  const signal = loads.start();
  const failures = status === 'error' ? [error] : [];
  let { entries } = get(state);
  try {
    if (status === 'loaded') {
      const found = await refreshOrganizationDashboards(organizations);
      entries = found.entries;
      failures.push(...found.failures);
    } else entries = await readCachedOrganizationDashboards(organizations);
  } catch (failure) {
    failures.push(failure);
  }
  if (signal.aborted) return;
  const areFinal = failures.every((failure) => isFinalStatus(errors.getHttpErrStatus(failure) ?? 0));
  retryAt = !failures.length ? Infinity : areFinal ? Date.now() + lifetimes.account : 0;
  state.set({ status: failures.length ? 'error' : status, entries });
}

/** An answer that is on its way may be older than what the user has just done, so it is asked for again. */
function renewLoad(): void {
  if (loading) void load(get(userOrganizations));
}

// Both listeners stay for as long as the app runs.
broadcast.on('refreshDashboards', () => void load(get(userOrganizations)));
userOrganizations.subscribe((organizations) => {
  if (organizations.status !== 'idle') return void load(organizations);
  // Somebody else has signed in: what is still on its way was for the former user.
  loads.cancel();
  state.set({ status: 'idle', entries: [] });
});

whenDue(
  () => user.isLoggedIn() && Date.now() >= retryAt,
  () => void ensureOrganizationDashboards(),
);

/** Dashboards follow their organisations; those that could not be read then are asked for again. */
export async function ensureOrganizationDashboards(): Promise<void> {
  await ensureUserOrganizations();
  const organizations = get(userOrganizations);
  const hasFailed = get(state).status === 'error' && organizations.status === 'loaded';
  await (loading ?? (hasFailed && load(organizations)));
}

/** Takes over a dashboard that the user has made or changed. */
export function upsertOrganizationDashboard(dashboard: DashboardRecord): void {
  state.update(({ status, entries }) => {
    if (entries.some((entry) => entry.dashboard.id === dashboard.id)) {
      const replaced = entries.map((entry) =>
        entry.dashboard.id === dashboard.id ? { ...entry, dashboard } : entry,
      );
      return { status, entries: replaced };
    }
    const owner = get(userOrganizations).organizations.find(({ groups }) =>
      groups.some(({ id }) => id === dashboard.groupId),
    );
    return { status, entries: owner ? [...entries, { dashboard, organizationId: owner.id }] : entries };
  });
  renewLoad();
}

export function removeOrganizationDashboard(dashboardId: string): void {
  state.update(({ status, entries }) => ({
    status,
    entries: entries.filter(({ dashboard }) => dashboard.id !== dashboardId),
  }));
  renewLoad();
}
