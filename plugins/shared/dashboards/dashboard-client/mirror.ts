import { idbInstances, user, utils } from '@kovraCore';
import type { DashboardItemRecord, DashboardRecord, DashboardWithItems } from './records';

const { dashboardsIdb, dashboardItemsIdb } = idbInstances;

let claim: { userId: number; done: Promise<unknown> } | undefined;

/** A session can end and somebody else sign in, who must not see what the former user was shown. */
function claimMirror(): Promise<unknown> {
  const userId = user.getUserId();
  if (claim?.userId !== userId)
    claim = { userId, done: Promise.all([dashboardsIdb.claim(), dashboardItemsIdb.claim()]) };
  return claim.done;
}

/** The service has the truth: a device that can't keep a copy of it fails no request. */
async function write(step: () => Promise<unknown>): Promise<void> {
  const claimAndWrite = () => claimMirror().then(step);
  await utils.bestEffort('dashboards', claimAndWrite, undefined, 'Failed to write the copy on this device');
}

export async function readMirroredDashboards(): Promise<DashboardRecord[]> {
  await claimMirror();
  return dashboardsIdb.getAll<DashboardRecord>();
}

export async function readMirroredItems(dashboardId: string): Promise<DashboardItemRecord[]> {
  await claimMirror();
  const items = await dashboardItemsIdb.getAll<DashboardItemRecord>();
  return items.filter((item) => item.dashboardId === dashboardId);
}

/** A dashboard as this device saw it last. */
export async function readMirroredDashboard(dashboardId: string): Promise<DashboardWithItems | undefined> {
  await claimMirror();
  const dashboard = await dashboardsIdb.get<DashboardRecord>(dashboardId);
  return dashboard ? { dashboard, items: await readMirroredItems(dashboardId) } : undefined;
}

export const mirrorDashboard = (dashboard: DashboardRecord): Promise<void> =>
  write(() => dashboardsIdb.put(dashboard.id, { ...dashboard }, true));

export const mirrorItem = (item: DashboardItemRecord): Promise<void> =>
  write(() => dashboardItemsIdb.put(item.id, { ...item }, true));

export const dropItemFromMirror = (itemId: string): Promise<void> =>
  write(() => dashboardItemsIdb.remove(itemId, true));

function findGone(held: readonly { id: string }[], kept: readonly { id: string }[]): string[] {
  const keptIds = new Set(kept.map(({ id }) => id));
  return held.map(({ id }) => id).filter((id) => !keptIds.has(id));
}

const dropOtherItems = (dashboardId: string, kept: readonly DashboardItemRecord[]) =>
  write(async () =>
    Promise.all(findGone(await readMirroredItems(dashboardId), kept).map(dropItemFromMirror)),
  );

export async function mirrorDashboardWithItems({ dashboard, items }: DashboardWithItems): Promise<void> {
  await Promise.all([
    mirrorDashboard(dashboard),
    dropOtherItems(dashboard.id, items),
    ...items.map(mirrorItem),
  ]);
}

/** Makes the mirror hold these dashboards, and no others. */
export async function mirrorDashboardList(dashboards: readonly DashboardRecord[]): Promise<void> {
  await Promise.all(dashboards.map(mirrorDashboard));
  await write(async () => {
    const gone = findGone(await readMirroredDashboards(), dashboards);
    await Promise.all(gone.map((id) => dashboardsIdb.remove(id, true)));
  });
}

export async function dropFromMirror(dashboardId: string): Promise<void> {
  await Promise.all([write(() => dashboardsIdb.remove(dashboardId, true)), dropOtherItems(dashboardId, [])]);
}
