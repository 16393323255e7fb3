import { broadcast } from '@kovraCore';
import { get, readonly, writable } from 'svelte/store';
import { NewestRun } from '../../state/latest-load/index';
import { loadOrganizationTrash, type DashboardItemRecord } from '../dashboard-client/index';
import { ensureUserOrganizations, userOrganizations } from '../user-organizations/index';

export type CurrentTrash =
  | { status: 'loading' }
  | { status: 'loaded'; items: DashboardItemRecord[]; partial: boolean }
  | { status: 'error'; error: unknown; isRetried?: boolean };

const trash = writable<CurrentTrash>({ status: 'loading' });
const organizationId = writable<string | null>(null);
const loads = new NewestRun();

/** The deleted items of the organisation whose trash is shown. */
export const currentTrash = readonly(trash);

/** Null while no organisation's trash is shown. */
export const currentTrashOrgId = readonly(organizationId);

export async function setCurrentTrashOrg(id: string | null): Promise<void> {
  loads.cancel();
  organizationId.set(id);
  trash.set({ status: 'loading' });
  if (id !== null) await load(id);
}

/** Asks once more for what has failed. */
export async function retryCurrentTrash(): Promise<void> {
  const [id, shown] = [get(organizationId), get(trash)];
  if (id === null || shown.status !== 'error' || shown.isRetried) return;
  trash.set({ ...shown, isRetried: true });
  await load(id);
}

async function load(id: string): Promise<void> {
  const signal = loads.start();
  try {
    await ensureUserOrganizations();
    if (signal.aborted) return;
    const organization = get(userOrganizations).organizations.find((record) => record.id === id);
    if (!organization) throw new Error(`Unknown organization ${id}`);
    const loaded = await loadOrganizationTrash(organization, signal);
    if (!signal.aborted) trash.set({ status: 'loaded', ...loaded });
  } catch (error) {
    if (!signal.aborted) trash.set({ status: 'error', error });
  }
}

// The listener stays for as long as the app runs.
broadcast.on('refreshDashboards', () => {
  const id = get(organizationId);
  if (id !== null) void setCurrentTrashOrg(id);
});

export function removeFromCurrentTrash(itemId: string): void {
  trash.update((state) =>
    state.status === 'loaded' ? { ...state, items: state.items.filter(({ id }) => id !== itemId) } : state,
  );
}
