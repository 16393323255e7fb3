import { errors, http, idbInstances, servers, user } from '@kovraCore';
import { get, readonly, writable } from 'svelte/store';
import type { OrganizationRecord } from '../dashboard-client/index';
import * as v from 'valibot';
import { idText, lenient, listOf, webAddress } from '../../state/answer-shapes/index';
import { NewestRun } from '../../state/latest-load/index';

const named = { id: idText, name: v.string() };
const groupShape = v.object({ ...named, isDefault: lenient(v.boolean()) });
const answerShape = v.object({
  organizations: listOf(
    v.looseObject({ ...named, logoUrl: lenient(webAddress), groups: listOf(groupShape, ({ id }) => id) }),
    ({ id }) => id,
  ),
});

export type LoadStatus = 'idle' | 'cached' | 'loaded' | 'error';

export interface UserOrganizations {
  status: LoadStatus;
  organizations: OrganizationRecord[];
  /** What went wrong, with the status `error`. */
  error?: unknown;
}

const { userOrganizationsIdb } = idbInstances;
const state = writable<UserOrganizations>({ status: 'idle', organizations: [] });

/** The organisations of the signed-in user: as this device knows them, then as the account server does. */
export const userOrganizations = readonly(state);

const asking = writable(false);

/** They have been asked for, if only behind what is known. */
export const areOrganizationsAsked = readonly(asking);

const refreshes = new NewestRun();
/** A session can end and somebody else sign in without a new start of the app. */
let ownerId = 0;

const readMirror = () => userOrganizationsIdb.getAll<OrganizationRecord>();

export async function refreshUserOrganizations(): Promise<void> {
  const signal = refreshes.start();
  const formerOwnerId = ownerId;
  ownerId = user.getUserId();
  try {
    if (formerOwnerId && formerOwnerId !== ownerId) state.set({ status: 'idle', organizations: [] });
    await userOrganizationsIdb.claim();
    const organizations = await readMirror();
    const isNews = organizations.length > 0 && !get(state).organizations.length;
    if (!signal.aborted && isNews) state.set({ status: 'cached', organizations });
  } catch (error) {
    errors.logError('userOrganizations', 'Failed to read userOrganizationsIdb', error);
  }
  try {
    const { data } = await http.get(`${servers.account}/api/v1/organizations`, {
      cache: false,
      shape: answerShape,
    });
    if (signal.aborted) return;
    state.set({ status: 'loaded', organizations: data.organizations });
    await writeMirror(data.organizations, signal);
  } catch (error) {
    if (!signal.aborted) state.set({ status: 'error', organizations: get(state).organizations, error });
  }
}

async function writeMirror(organizations: OrganizationRecord[], signal: AbortSignal): Promise<void> {
  try {
    await Promise.all(organizations.map((record) => userOrganizationsIdb.put(record.id, record, true)));
    if (signal.aborted) return;
    const gone = (await readMirror()).filter(({ id }) => !organizations.some((record) => record.id === id));
    await Promise.all(gone.map(({ id }) => userOrganizationsIdb.remove(id, true)));
  } catch (error) {
    errors.logError('userOrganizations', 'Failed to write userOrganizationsIdb', error);
  }
}

let pendingRefresh: Promise<void> | undefined;

/** Callers that come while the organisations are on their way share that request. */
export async function ensureUserOrganizations(): Promise<void> {
  const isSameUser = ownerId === user.getUserId();
  if (isSameUser && get(state).status === 'loaded') return;
  if (isSameUser && pendingRefresh) return pendingRefresh;
  const refresh = (pendingRefresh = refreshUserOrganizations());
  asking.set(true);
  await refresh;
  if (pendingRefresh !== refresh) return;
  pendingRefresh = undefined;
  asking.set(false);
}
