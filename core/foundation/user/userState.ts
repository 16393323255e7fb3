import { broadcast } from '../events/broadcast';
import { HttpError } from '../network/errors';
import { servers } from '../network/servers';
import { store } from '../settings/store';
import type { LoginAndFinishAction, UserInfoRecord } from '../settings/StoreValues';
import { tsMinute } from '../utils';

/** Shown for people without a picture. */
export const emptyAvatar = `${servers.webSite}/img/avatar.jpg`;

/** Somebody signed in in an earlier run counts until the account server says otherwise. */
export function isLoggedIn(): boolean {
  return Boolean(store.get('user'));
}

export function getInfo(): UserInfoRecord | null {
  return store.get('user');
}

export function getAvatar(): string {
  return store.get('user')?.avatar || emptyAvatar;
}

export function getEmail(): string {
  return store.get('user')?.email || '';
}

export function isEmailVerified(): boolean {
  const user = store.get('user');
  return Boolean(user?.email) && user?.email === user?.verifiedEmail;
}

export function getUsername(): string {
  return store.get('user')?.username || '';
}

export function getUserId(): number {
  return store.get('user')?.id || 0;
}

/** Whether another user of the device has left something here, whose id it carries, if any. */
export const isOthers = (userId: number | undefined): boolean =>
  Boolean(userId) && isLoggedIn() && userId !== getUserId();

/** Yields the id of the signed-in user. */
export function requireUser(): number {
  const userId = getUserId();
  if (!userId) throw new HttpError(401, 'user: nobody is signed in');
  return userId;
}

/** For work that takes its time: what one user has begun must not reach the account of whoever has signed in since. */
export function requireSameUser(userId: number): void {
  if (getUserId() !== userId) throw new HttpError(401, 'user: the session has changed meanwhile');
}

/** Calls back whenever somebody has signed in or is signed out. Yields what ends that. */
export function onUserChange(listener: () => void): () => void {
  let userId = getUserId();
  const userListener = store.on('user', () => {
    if (getUserId() === userId) return;
    userId = getUserId();
    listener();
  });
  return () => store.off(userListener);
}

/**
 * Loads what belongs to the user: at once, and again for whoever signs in later. After a failure the next
 * confirmation of the session tries again.
 */
export function loadForEachUser(load: () => Promise<unknown>, report: (error: unknown) => void): void {
  let loadedFor = 0;
  const loadForUser = () => {
    const userId = getUserId();
    if (userId === loadedFor) return;
    loadedFor = userId;
    if (!userId) return;
    load().catch((error: unknown) => {
      loadedFor = 0;
      report(error);
    });
  };
  store.on('user', loadForUser);
  loadForUser();
}

/** So long after it was asked for, a change can still wait for the sign-in. */
export const waitForLoginMs = 5 * tsMinute;

/** Opens the sign-in screen; the action runs if the sign-in follows in time, and so do favourites that waited before. */
export function login(action?: { action: string; params?: unknown }): void {
  const former = getActionAfterLogin();
  if (action) store.set('loginAndFinishAction', { ...action, updated: Date.now(), former });
  broadcast.emit('rqstOpen', 'login');
}

/** What was asked for a moment before a sign-in, the latest first. */
export function listAwaitedActions(): LoginAndFinishAction[] {
  const actions: LoginAndFinishAction[] = [];
  let action = store.get('loginAndFinishAction');
  for (; action && Date.now() - action.updated < waitForLoginMs; action = action.former ?? null)
    actions.push(action);
  return actions;
}

/** What runs as soon as somebody signs in. */
export const getActionAfterLogin = (): LoginAndFinishAction | null => listAwaitedActions()[0] ?? null;

export function register(): void {
  broadcast.emit('rqstOpen', 'login', { reason: 'register' });
}
