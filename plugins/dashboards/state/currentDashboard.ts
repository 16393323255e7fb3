import { broadcast, errors, onReturn, store, user } from '@kovraCore';
import { onDestroy } from 'svelte';
import { get, readonly, writable } from 'svelte/store';
import {
  dropFromMirror,
  fetchDashboard,
  mirrorDashboardWithItems,
  readMirroredDashboard,
  reorderDashboardItems,
  type DashboardItemRecord,
  type DashboardRecord,
} from '../../shared/dashboards/dashboard-client/index';
import { removeOrganizationDashboard } from '../../shared/dashboards/non-empty-organizations/index';
import type { DashboardsParams } from './navigation';

/**
 * `cached` is this device's copy, which stands in until the service has answered. The `error` is that of the latest
 * load: what is shown may be old.
 */
export type ShownDashboard = DashboardRecord & {
  status: 'cached' | 'loaded';
  items: DashboardItemRecord[];
  error?: unknown;
};

export type CurrentDashboardState =
  ShownDashboard | { status: 'loading' | 'notFound' | 'forbidden' } | { status: 'error'; error: unknown };

const state = writable<CurrentDashboardState>({ status: 'loading' });

export const currentDashboard = readonly(state);

export const isShown = (dashboard: CurrentDashboardState): dashboard is ShownDashboard =>
  dashboard.status === 'cached' || dashboard.status === 'loaded';

let selectedId: string | null = null;
/** Belongs to the load that is under way; whatever is newer aborts it. */
let controller: AbortController | undefined;
const asking = writable(false);

/** The service has been asked for the dashboard, if only behind what shows. */
export const isDashboardAsked = readonly(asking);
let viewerId = user.getUserId();

function startLoad(): AbortSignal {
  stopLoad();
  controller = new AbortController();
  asking.set(true);
  return controller.signal;
}

function endLoad(): void {
  controller = undefined;
  asking.set(false);
}

function stopLoad(): void {
  controller?.abort();
  endLoad();
}

/** A copy without items may come from the list of dashboards, which has none. */
async function showMirrored(id: string, signal: AbortSignal): Promise<void> {
  const mirrored = await readMirroredDashboard(id).catch(() => undefined);
  if (mirrored?.items.length && !signal.aborted)
    state.set({ ...mirrored.dashboard, items: mirrored.items, status: 'cached' });
}

async function showFailure(id: string, error: unknown): Promise<void> {
  const status = errors.getHttpErrStatus(error);
  if (status === 404) state.set({ status: 'notFound' });
  else if (status === 401 || status === 403) state.set({ status: 'forbidden' });
  else state.update((shown) => (isShown(shown) ? { ...shown, error } : { status: 'error', error }));
  // A 401 tells of the session, not of this user's rights.
  if (status !== 403 && status !== 404) return;
  // Else the logo on the map would lead here for good.
  if (store.get('lastOpenedDashboardId') === id) store.set('lastOpenedDashboardId', null);
  removeOrganizationDashboard(id);
  await dropFromMirror(id);
}

async function loadDashboardIntoStore(id: string, beginsWithCopy = !isShown(get(state))): Promise<void> {
  const signal = startLoad();
  if (beginsWithCopy) await showMirrored(id, signal);
  try {
    signal.throwIfAborted();
    const answer = await fetchDashboard(id, signal);
    signal.throwIfAborted();
    await mirrorDashboardWithItems(answer);
    signal.throwIfAborted();
    endLoad();
    state.set({ ...answer.dashboard, items: answer.items, status: 'loaded' });
  } catch (error) {
    if (signal.aborted) return;
    endLoad();
    await showFailure(id, error);
  }
}

/** What is shown stays until the answer is there. */
export async function renewCurrentDashboard(): Promise<void> {
  if (selectedId !== null && user.isLoggedIn()) await loadDashboardIntoStore(selectedId);
}

export async function reloadCurrentDashboard(): Promise<void> {
  stopLoad();
  state.set({ status: 'loading' });
  await renewCurrentDashboard();
}

/**
 * For the screen with the items, which is being created: others' changes come in when it opens and at each return to
 * the app. Once it has given way to a form, nothing changes under what is typed there.
 */
export function followOthersChanges(): void {
  if (!controller) void renewCurrentDashboard();
  // A failure that is told tries again by itself.
  const stopListening = onReturn(() => 'error' in get(state) || void renewCurrentDashboard());
  onDestroy(() => {
    stopListening();
    if (isShown(get(state))) stopLoad();
  });
}

/** The dashboard that is selected already stays as it is, unless it could not be had: by now it may be. */
export async function selectDashboard(id: string | null): Promise<void> {
  const shown = get(state);
  if (id === selectedId && (isShown(shown) || shown.status === 'loading')) return;
  selectedId = id;
  await reloadCurrentDashboard();
}

/** Takes over what the service has just done. An answer that is on its way may be older, so it is asked for again. */
function change(dashboardId: string, apply: (dashboard: ShownDashboard) => Partial<ShownDashboard>): void {
  if (dashboardId !== selectedId) return;
  state.update((dashboard) => (isShown(dashboard) ? { ...dashboard, ...apply(dashboard) } : dashboard));
  if (controller) void loadDashboardIntoStore(dashboardId);
}

export function patchCurrentDashboard(fields: DashboardRecord): void {
  change(fields.id, () => fields);
}

/** An item of another dashboard changes nothing. */
export function upsertCurrentItem(item: DashboardItemRecord): void {
  change(item.dashboardId, ({ items }) => ({
    items: items.some(({ id }) => id === item.id)
      ? items.map((held) => (held.id === item.id ? item : held))
      : [...items, item],
  }));
}

export function removeCurrentItem(item: Pick<DashboardItemRecord, 'id' | 'dashboardId'>): void {
  change(item.dashboardId, ({ items }) => ({ items: items.filter(({ id }) => id !== item.id) }));
}

/** For an action that fails: what others have deleted, or closed to this user, leaves the screen. */
export const lookAgainAfter =
  (failure: string) =>
  (error: unknown): string => {
    if ([403, 404].includes(errors.getHttpErrStatus(error) ?? 0)) broadcast.emit('refreshDashboards');
    return failure;
  };

/**
 * Sends what takes a single tap. Where the session has ended meanwhile it fails, and is sent once more after the sign-in,
 * which leads back to the dashboard, or to what `params` open.
 */
export async function sendChange<Answer>(
  send: () => Promise<Answer>,
  params: DashboardsParams = { dashboardId: selectedId ?? undefined },
): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    const sendAgain = async () => {
      await send();
      broadcast.emit('refreshDashboards');
    };
    await user.leaveToSignIn(error, sendAgain, { action: 'dashboards', params });
    throw error;
  }
}

export async function saveItemOrder(dashboardId: string, itemIds: string[]): Promise<void> {
  if (dashboardId === selectedId && isShown(get(state))) stopLoad();
  const ordered = (await reorderDashboardItems(dashboardId, itemIds)).items;
  const settled = new Set([...itemIds, ...ordered.map(({ id }) => id)]);
  change(dashboardId, ({ items }) => ({
    items: [...ordered, ...items.filter(({ id }) => !settled.has(id))],
  }));
}

export const sortByOrder = <Ordered extends { order: number }>(items: readonly Ordered[]): Ordered[] =>
  items.toSorted((first, second) => first.order - second.order);

// Both listeners stay for as long as the app runs.
broadcast.on('refreshDashboards', () => {
  const shown = get(state);
  // A dashboard that is shown never leaves the screen, and so what somebody types into its forms stays.
  void (isShown(shown) ? loadDashboardIntoStore(shown.id, true) : reloadCurrentDashboard());
});
store.on('user', () => {
  if (viewerId === user.getUserId()) return;
  viewerId = user.getUserId();
  void reloadCurrentDashboard();
});
