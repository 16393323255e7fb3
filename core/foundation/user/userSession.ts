import type { PluginName } from '../events/pluginNames';
import { appServices } from '../page/appServices';
import { withAppsFlyer } from '../host/appsFlyer';
import { broadcast } from '../events/broadcast';
import { whenDue } from '../events/whenDue';
import * as changes from '../collections/changes';
import * as cloudSync from '../settings/cloudSync';
import * as deviceLogging from '../reports/deviceLogging';
import { getHttpErrStatus, logError } from '../network/errors';
import * as ga from '../reports/ga';
import * as http from '../network/http';
import type { HttpAnswer } from '../network/http';
import * as idbInstances from '../collections/idbInstances';
import { logEvent, logPage } from '../reports/log';
import * as notifications from '../alerts/notifications';
import * as pushNotifications from '../alerts/pushNotifications';
import { platform } from '../page/rootScope';
import { servers } from '../network/servers';
import { recordTimezone } from './sessionTracking';
import { shapeOf } from '../network/shape';
import { cleanOverlayMenu } from '../settings/overlayMenu';
import { store } from '../settings/store';
import type { LoginAndFinishAction, UserInfoRecord } from '../settings/StoreValues';
import { t } from '../texts/trans';
import { userHasAnyAlerts } from '../alerts/userAlerts';
import { checkConsent } from './userConsent';
import * as userFavs from './userFavs';
import {
  getActionAfterLogin,
  getUserId,
  isLoggedIn,
  listAwaitedActions,
  login,
  waitForLoginMs,
} from './userState';
import { onVerificationClosed, showUnverifiedEmailBanner } from './emailVerification';
import { listenToOtherPages, tellOtherPages } from './otherPages';
import { startAnew } from './signOut';
import { bestEffort, tsMinute, wait } from '../utils';

/** Screens that a waiting action may open. */
const pluginActions: PluginName[] = [
  'alerts',
  'alerts-edit',
  'articles',
  'dashboards',
  'favs',
  'uploader',
  'external-plugins',
  'colors',
];

/** What the account server says of the session. */
export interface AuthAnswer {
  token?: string;
  auth: boolean;
  /** Of somebody signed out it tells only whether consent is required. */
  userInfo?: UserInfoRecord | { requiresCookieConsent?: boolean };
}

export interface SignInAnswer {
  userInfo?: AuthAnswer;
  authHash?: string;
}

/** Whatever else comes back, such as a network's sign-in page, says nothing of the session and must not end it. */
const authShape = shapeOf<AuthAnswer>((answer) => {
  const { id } = (answer?.userInfo ?? {}) as Partial<UserInfoRecord>;
  const isToken = !answer?.token || typeof answer.token === 'string';
  return isToken && (answer?.auth === false || (answer?.auth === true && Boolean(id)));
});

/** Somebody signed in, or was confirmed to be signed in, in this run. */
let hasSignedIn = false;
let nextUser: Promise<boolean> | undefined;
/** The account server has not said yet whether the session holds. */
let isUnconfirmed = true;
/** How often somebody has signed in in this run. */
let signIns = 0;
/** Whose session has ended by itself in this run. */
let formerUserId = 0;
/** The changes that wait for a sign-in, by when they were refused. */
const leftChanges = new Map<number, (signedInId: number) => void>();
let refusals = 0;
let confirmation: Promise<unknown> | undefined;
/** When the session turned out to hold although a server had refused its token. */
let refusalDeniedAt = 0;

/** Waits for a sign-in, maybe for the rest of the run; false only once a session of this run has ended. */
export function isLoggedInPromise(): Promise<boolean> {
  if (isLoggedIn() || hasSignedIn) return Promise.resolve(isLoggedIn());
  nextUser ??= new Promise((resolve) =>
    store.once('user', (user) => {
      nextUser = undefined;
      resolve(Boolean(user));
    }),
  );
  return nextUser;
}

export function accountInfoErrorMessage(error: unknown): string {
  const status = getHttpErrStatus(error) ?? 0;
  if (status === 401 || status === 403) return t.ACCOUNT_SESSION_EXPIRED;
  return status >= 500 ? t.ACCOUNT_TEMPORARILY_UNAVAILABLE : t.ACCOUNT_INFO_LOAD_FAILED;
}

async function showInfoError(error: unknown): Promise<void> {
  if (store.get('connection')) await wait(200);
  if (!store.get('connection')) return;
  const status = getHttpErrStatus(error);
  logError('user', `Cannot load user info: ${status ? ` HTTP: ${status}` : ''}`, error);
  appServices.displayTopMessage({ type: 'error', html: accountInfoErrorMessage(error), timeout: 5000 });
}

/** Another page of the app may have signed in meanwhile, maybe as somebody else; yields whether it has. */
function takeSavedSession(): boolean {
  if (!store.takeSaved('userToken')) return false;
  store.takeSaved('authHash');
  cloudSync.takeSavedSettings();
  // Nobody may change anything in the former user's name with the new one's token.
  store.takeSaved('user');
  return true;
}

function reloadForCountry(country: string): void {
  if (country !== 'xx') void reloadInfo();
}

/**
 * Asks the account server whether the stored session holds; null when it does not, or can't be told. The user hears of a
 * failure, unless the app `isInsisting` on its own.
 */
export async function reloadInfo(isInsisting = false): Promise<HttpAnswer<AuthAnswer> | null> {
  takeSavedSession();
  const country = store.get('country');
  store.off('country', reloadForCountry);
  if (country === 'xx') store.once('country', reloadForCountry);
  const { code, reqQs } = ga.getRuzevorRequestParams('account/info');
  const authHash = store.get('authHash');
  const customHeaders = {
    Accept: http.acceptHeader + (authHash ? ` token/${authHash}` : ''),
    'X-Kovra-Visit': btoa(`${code}?${reqQs}`),
  };
  try {
    const url = `${servers.account}/api/info`;
    const formerSignIns = signIns;
    const answer = await http.get(url, {
      cache: 'no-store',
      qs: { country },
      customHeaders,
      shape: authShape,
    });
    // It tells of the session before, which a sign-in has replaced meanwhile.
    if (signIns !== formerSignIns || takeSavedSession()) return await reloadInfo(isInsisting);
    // What holds for an unknown country must not overrule the answer for the real one, which may be faster.
    const isCurrent = country !== 'xx' || store.get('country') === 'xx';
    return (await checkAuth(answer.data, isCurrent)) ? answer : null;
  } catch (error) {
    if (!isInsisting) void showInfoError(error);
    return null;
  }
}

/** Callers that come while the account server is being asked share its answer. */
const confirmSession = (isInsisting?: boolean) =>
  (confirmation ??= reloadInfo(isInsisting).finally(() => (confirmation = undefined)));

/** The session may have ended elsewhere: then the screens must offer the sign-in, as no trying again will help. */
async function onUnauthorized(): Promise<void> {
  // A server that refuses a session which holds would be asked without end.
  if (!isLoggedIn() || Date.now() - refusalDeniedAt < tsMinute) return;
  const userId = getUserId();
  await confirmSession();
  refusalDeniedAt = Date.now();
  // The sign-in sends what waits.
  if (!isLoggedIn() && idbInstances.userFavsIdb.hasUnsent(userId)) login();
}

const isUnauthorized = (refusal: unknown) =>
  [refusal, (refusal as { cause?: unknown } | undefined)?.cause].some(
    (error) => getHttpErrStatus(error) === 401,
  );

/** For a change that was refused: where the session has ended meanwhile, the screens offer the sign-in from now on. */
export async function noticeSessionEnd(refusal: unknown): Promise<void> {
  if (isLoggedIn() && isUnauthorized(refusal)) await confirmSession();
}

function tellOfUnsaved(subject: string, error: unknown): void {
  logError('user', `Unable to ${subject}`, error);
  appServices.displayTopMessage({ type: 'error', html: t.CHANGE_NOT_SAVED, timeout: 5000 });
}

/**
 * For a change that was refused: where the session has ended meanwhile, the sign-in opens, and the change is made as
 * soon as the same user is back; whoever takes too long is told that it is not saved. Yields whether it was so.
 */
export async function leaveToSignIn(
  refusal: unknown,
  change: () => Promise<unknown>,
  afterLogin?: Parameters<typeof login>[0],
): Promise<boolean> {
  // What was refused at the same time may have told of the end already.
  const userId = getUserId() || (isUnauthorized(refusal) ? formerUserId : 0);
  const refusedAs = (refusals += 1);
  await noticeSessionEnd(refusal);
  if (!userId || isLoggedIn()) return false;
  const lastChance = Date.now() + waitForLoginMs;
  if (!leftChanges.size) makeLeftChangesAfterSignIn();
  changes.note({ ...leftBy(userId), value: true });
  leftChanges.set(refusedAs, (signedInId) => {
    if (signedInId !== userId) return;
    changes.forget(leftBy(userId));
    const making = Date.now() > lastChance ? Promise.reject(new Error('Too late')) : change();
    making.catch((error: unknown) => tellOfUnsaved('make a change after the sign-in', error));
  });
  login(afterLogin);
  return true;
}

/** Noted while a change of the user waits for their sign-in: it is lost with the page, or if somebody else comes first. */
const leftBy = (userId: number) => ({ userId, place: 'session', key: 'left' });

function tellOfLost(userId: number): void {
  if (!changes.find(leftBy(userId))) return;
  changes.forget(leftBy(userId));
  tellOfUnsaved('make a change', new Error('Its page has closed, or somebody else has signed in there'));
}

/** The latest of them comes last: it may undo another. */
function makeLeftChangesAfterSignIn(): void {
  const listener = store.on('user', (user) => {
    if (!user) return;
    store.off(listener);
    const left = [...leftChanges].sort(([first], [second]) => first - second);
    leftChanges.clear();
    for (const [, make] of left) make(user.id);
  });
}

/** Adds the favourites that somebody wanted before they signed in, or as the page closed. They hear of a failure. */
export async function addWanted(items: readonly userFavs.NewFavourite[]): Promise<void> {
  const userId = getUserId();
  // The page may close before it is their turn.
  const wishes = items.map(userFavs.want);
  // One after the other: two of them may be the same place.
  for (const item of items) {
    if (getUserId() !== userId) break;
    await userFavs.addUnlessKept(item).catch((error: unknown) => tellOfUnsaved('add the favorite', error));
  }
  for (const forget of wishes) forget();
}

function openAwaited({ action, params }: LoginAndFinishAction): void {
  if (action === 'openExternalPlugin') {
    const { name, openParams } = params as { name: PluginName; openParams?: unknown };
    broadcast.emit('rqstOpen', name, openParams);
  } else {
    const plugin = pluginActions.find((ident) => ident === action);
    if (plugin) broadcast.emit('rqstOpen', plugin, params);
  }
}

/** The latest first. Of routes only that one counts: the others may be what it was before. */
function listAwaitedFavourites(): userFavs.NewFavourite[] {
  const actions = listAwaitedActions().filter(({ action }) => action === 'addFav');
  const favourites = actions.map(({ params }) => params as userFavs.NewFavourite);
  const latestRoute = favourites.find(({ type }) => type === 'route');
  return favourites.filter((favourite) => favourite.type !== 'route' || favourite === latestRoute);
}

/**
 * Does what was waiting for the sign-in; yields whether anything was. Whoever `hasGoneOn` to another screen since, which a
 * slow account gives time for, stays there.
 */
function finishLoginAction(hasGoneOn: () => boolean): boolean {
  const waiting = store.get('loginAndFinishAction');
  if (!waiting) return false;
  const inTime = getActionAfterLogin();
  // Whoever has opened the app anew since has given it up.
  if (!inTime && waiting.action === 'addFav' && waiting.updated > performance.timeOrigin)
    tellOfUnsaved('add the favorite', new Error('Too late'));
  // The sign-in does not wait for them.
  void addWanted(listAwaitedFavourites());
  store.remove('loginAndFinishAction');
  if (inTime && !hasGoneOn()) openAwaited(inTime);
  logEvent('login-finish-action', waiting.action);
  return true;
}

/** Asks for notifications only where there is something to tell; the host may take its time or never answer. */
async function registerThisDevice(alerts: Promise<boolean>): Promise<void> {
  const mayHaveAlerts = await alerts;
  if (mayHaveAlerts) notifications.watchChanges();
  const pushToken = mayHaveAlerts
    ? await bestEffort('user', pushNotifications.registerDevice, null, 'pushRegistration failed')
    : null;
  await bestEffort('user', () => deviceLogging.saveCurrentDevice(pushToken), undefined, 'saveDevice failed');
}

/** For a session that has ended by itself: the next user must not meet this one, as after a sign-out. */
async function forgetFormerUser(): Promise<void> {
  formerUserId = getUserId();
  const clear = idbInstances.clearTraces;
  // Whoever reads anew because the user has gone reads after this.
  const clearing = bestEffort('user', clear, undefined, 'Unable to clear what the former user has left');
  store.remove('user');
  store.remove('badgeNumber');
  await clearing;
}

/** What was drawn signed out belongs to whoever signs in next. */
function claimRoutes(userId: number): void {
  store.takeSaved('ownRoutes');
  const routes = store.get('ownRoutes');
  if (routes.every((route) => route.userId)) return;
  store.set(
    'ownRoutes',
    routes.map((route) => ({ ...route, userId: route.userId || userId })),
  );
}

/** Takes over what the account server says of the session; yields whether somebody is signed in. */
export async function checkAuth(
  answer: AuthAnswer,
  fromInfo: boolean,
  hasGoneOn = appServices.noteScreens(),
): Promise<boolean> {
  const { token, auth, userInfo } = answer;
  isUnconfirmed = false;
  if (token) store.set('userToken', token);
  if (!auth) {
    if (fromInfo) checkConsent(userInfo);
    if (isLoggedIn()) await forgetFormerUser();
    logEvent('user-logged', 'out');
    return false;
  }
  const info = userInfo as UserInfoRecord;
  cloudSync.takeOver(info.id);
  const takeOver = () => idbInstances.takeOver(info.id);
  // The database may take its time. Also what a version before has kept for this user gets its owner.
  void bestEffort('user', takeOver, undefined, 'Unable to take collections over');
  claimRoutes(info.id);
  store.set('user', info);
  tellOfLost(info.id);
  hasSignedIn = true;
  const settings = bestEffort(
    'user',
    cloudSync.loadAndMergeSettingFromCloud,
    false,
    'cloudSettings load and merge failed',
  );
  // While nobody knows, there may be some to tell of.
  const alerts = bestEffort('user', userHasAnyAlerts, true, 'user alerts load failed');
  await settings;
  // It changes a record that may be older than that of the account.
  if (cloudSync.isMerged()) recordTimezone();
  if (!finishLoginAction(hasGoneOn) && fromInfo) checkConsent(userInfo);

  void registerThisDevice(alerts);
  cleanOverlayMenu();
  if (fromInfo) showUnverifiedEmailBanner();
  logEvent('user-logged');
  return true;
}

async function logRegistration(method: string): Promise<void> {
  logPage('appsflyer', 'complete_registration');
  try {
    await withAppsFlyer((plugin) =>
      plugin.logEvent({
        eventName: 'af_complete_registration',
        eventValue: { af_registration_method: method },
      }),
    );
  } catch (error) {
    logError('AppsFlyer', 'Failed to log registration event', error);
  }
}

/**
 * Takes the account server's answer to a sign-in or registration; `method` names the way it was made. `hasGoneOn` tells
 * whether the user has turned to another screen since it was sent. Yields whether it signed the user in.
 */
export async function handleLoginResponse(
  answer: HttpAnswer<SignInAnswer> | null | undefined,
  method: string,
  hasGoneOn?: () => boolean,
): Promise<boolean> {
  if (!answer) return false;
  const { status, data } = answer;
  const auth = data?.userInfo;
  if (status !== 200 || !auth) {
    // The record itself holds the token.
    logError('user', `Login failed, status=${status}, userInfo ${auth ? 'present' : 'missing'}`);
    return false;
  }
  const { joindate, logindate } = (auth.userInfo ?? {}) as Partial<UserInfoRecord>;
  if (auth.auth && joindate && joindate === logindate) void logRegistration(method);
  if (platform === 'ios') broadcast.emit('promptSavePassword');
  if (data.authHash) store.set('authHash', data.authHash);
  signIns += 1;
  refusalDeniedAt = 0;
  // What waits for the sign-in starts with it, and may have a failure to tell, which takes the place of this.
  if (auth.auth)
    appServices.displayTopMessage({ type: 'success', html: t.MSG_LOGIN_SUCCESFULL, timeout: 3000 });
  const isSignedIn = await checkAuth(auth, false, hasGoneOn);
  if (isSignedIn) broadcast.emit('rqstClose', 'login');
  else logError('user', 'Login failed, auth=false');
  tellOtherPages(isSignedIn ? 'login' : 'logout');
  return isSignedIn;
}

/** After one on another page of the app, which makes the sign-in here pointless. */
async function takeSignIn(): Promise<void> {
  if (await reloadInfo()) broadcast.emit('rqstClose', 'login');
}

/** Confirms the session of an earlier run, as soon as the servers can be reached. */
export function init(): void {
  listenToOtherPages((news) => {
    if (news === 'cleared') startAnew();
    else if (news === 'login') void takeSignIn();
  });
  http.onUnauthorized(() => void onUnauthorized());
  onVerificationClosed(() => void reloadInfo());
  void confirmSession();
  whenDue(
    () => isUnconfirmed,
    () => void confirmSession(true),
  );
}
