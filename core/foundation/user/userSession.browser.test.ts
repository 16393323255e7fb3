/*
 * Exercises signing in and out in a real browser against a server that can be told to fail. The
 * tests share one page, so the store, the databases and the module state of the session code carry
 * over from one to the next. Most start from a newly registered user. A session is then ended
 * either on the device, by handing `checkAuth` an answer with `auth: false`, or at the account
 * server by a logout request, which the device learns of only when it asks or is refused. Message
 * display, clock and `fetch` are replaced where a test has to control order or time.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import * as changes from '../collections/changes';
import * as cloudSync from '../settings/cloudSync';
import { markedNotamsIdb, searchRecentsIdb } from '../collections/idbInstances';
import { broadcast } from '../events/broadcast';
import * as authParams from '../network/authParams';
import { init as initAppServices, type TopMessage } from '../page/appServices';
import { HttpError } from '../network/errors';
import * as http from '../network/http';
import { servers } from '../network/servers';
import { isMobileOrTablet } from '../page/rootScope';
import { store } from '../settings/store';
import * as userAlerts from '../alerts/userAlerts';
import { logout } from './signOut';
import * as userFavs from './userFavs';
import {
  addWanted,
  checkAuth,
  handleLoginResponse,
  init,
  leaveToSignIn,
  reloadInfo,
  type SignInAnswer,
} from './userSession';

beforeAll(() => {
  localStorage.clear();
  // With a country other than 'xx', `reloadInfo` does not ask again once the country is known,
  // which would upset the count of questions in a later test.
  store.set('country', 'gb');
  authParams.init();
  http.init();
});

/** Yields the name of the new user. */
async function signIn(): Promise<string> {
  // A new name each time, so no account has data from an earlier test. One test signs in again
  // with the address and password built here, so their pattern must stay.
  const username = `user${crypto.randomUUID()}`;
  const [email, password] = [`${username}@example.com`, 'Password1'];
  const data = { username, email, password, passwordConfirm: password };
  const answer = await http.post<SignInAnswer>(`${servers.account}/api/register`, { data });
  // By the time this resolves the settings have been loaded or have failed to, but favourites that
  // waited are still being added: those need polling.
  expect(await handleLoginResponse(answer, 'email')).toBe(true);
  return username;
}

test('a sign-in changes no settings while those of the account can not be read', async () => {
  store.set('notifications', { sendToMobile: true }, { update: 1 });
  await setFaults({ fault: 500, path: '/users/settings' });
  // `checkAuth` goes on when the settings can't be loaded, so the sign-in itself succeeds under
  // this fault.
  await signIn();
  await setFaults();
  const own = { sendToMobile: true, frequencyDays: 1 };
  const data = { settings_notifications: own, settings_notifications_ts: 1000 };
  // Written straight to the server, past the store, as another device would do it.
  await http.post('/users/settings', { data: { version: 4, data, storeTs: 1000 } });
  await cloudSync.loadAndMergeSettingFromCloud();
  expect(store.get('notifications')).toMatchObject(own);
});

test('a layer that only newer versions of the app have stays pinned on the other devices', async () => {
  const key = isMobileOrTablet ? 'favOverlaysMobile' : 'favOverlaysDesktop';
  const pinned = ['wind', 'layerOfNextYear'];
  store.remove('user');
  store.set(key, pinned);
  await signIn();
  // `checkAuth` has run `cleanOverlayMenu` by now, so the device shows only the layer it knows;
  // the account must still get both.
  expect(store.get(key)).toEqual(['wind']);
  await cloudSync.storeSettings();
  const { data } = await http.get<{ data: unknown }>('/users/settings?storeTs=0', { cache: false });
  expect(data.data).toMatchObject({ [`settings_${key}`]: pinned });
});

test('what a session could not send before it ended by itself reaches no other account', async () => {
  await signIn();
  const former = store.get('user')!.id;
  // Sends what the sign-in has left, so that `hourFormat` is the one change waiting later: the
  // last expectation compares the whole list.
  await cloudSync.storeSettings();
  await setFaults({ fault: 500, path: '/users/settings' });
  store.set('hourFormat', '12h');
  expect(await cloudSync.storeSettings()).toBe(false);
  // The same path as when the server reports the end: `forgetFormerUser` runs, while `false`
  // leaves out the consent check that belongs to an answer from the info request.
  await checkAuth({ auth: false }, false);
  await setFaults();
  await signIn();
  expect(store.get('hourFormat')).toBe('24h');
  expect(changes.list('settings', former)).toMatchObject([{ key: 'hourFormat', value: '12h' }]);
});

test('who finds the device after a session has ended by itself sees nothing of its user', async () => {
  await signIn();
  await searchRecentsIdb.put('a', { title: 'Prague' });
  store.set('badgeNumber', 3);
  await checkAuth({ auth: false }, false);
  expect([await searchRecentsIdb.getAll(), store.get('badgeNumber')]).toEqual([[], 0]);
  await searchRecentsIdb.put('b', { title: 'Oslo' });
  // Nobody was signed in: what was searched for since is theirs.
  await checkAuth({ auth: false }, false);
  // The second `checkAuth` found nobody signed in and so skipped `forgetFormerUser`, which is why
  // Oslo is still there to be taken over.
  await signIn();
  expect(await searchRecentsIdb.getAll()).toEqual([{ title: 'Oslo' }]);
});

test('what somebody has marked or drawn before they signed in is theirs, not the next user’s', async () => {
  await checkAuth({ auth: false }, false);
  await markedNotamsIdb.put('A1/24', { id: 'A1/24' });
  // Without a `userId` the route has no owner yet; `claimRoutes` gives it to the first user who
  // signs in, and leaves it alone at the second sign-in.
  store.set('ownRoutes', [{ key: 'path', coords: '47.0000,8.0000', from: 'drawn' }]);
  await signIn();
  const former = { user: store.get('user')!, userToken: store.get('userToken')! };
  await checkAuth({ auth: false }, false);
  await signIn();
  await markedNotamsIdb.loadFromCloud();
  expect(await markedNotamsIdb.getAll()).toEqual([]);
  expect(store.get('ownRoutes')).toMatchObject([{ userId: former.user.id }]);

  // The session was ended on the device only, so the former token still works. It is set before
  // the user, as in `checkAuth`, because listeners to `user` may send requests at once.
  store.set('userToken', former.userToken);
  store.set('user', former.user);
  await markedNotamsIdb.loadFromCloud();
  expect(await markedNotamsIdb.getAll()).toEqual([{ id: 'A1/24' }]);
});

test('an answer about the session before does not sign out who has just signed in', async () => {
  let answerNow!: () => void;
  const signedIn = new Promise<void>((resolve) => (answerNow = resolve));
  const request = fetch;
  // Holds back only the next answer, which has to be that of `reloadInfo`; the requests of
  // `signIn` pass.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...order) => {
    const answer = await request(...order);
    await signedIn;
    return answer;
  });
  const confirmation = reloadInfo();

  const username = await signIn();
  // `signIns` has grown since the question was sent, so `reloadInfo` drops this answer and asks
  // again; what is checked below is the second answer.
  answerNow();
  expect((await confirmation)?.data.auth).toBe(true);
  expect(store.get('user')).toMatchObject({ username });
});

test.each([
  ['can not be saved', 0],
  ['has waited for too long', 6],
])('a favourite that waited for the sign-in and %s is told of after the success', async (_, minutes) => {
  const messages: TopMessage['type'][] = [];
  initAppServices({
    displayTopMessage({ type }) {
      messages.push(type);
      return undefined;
    },
  });
  store.remove('user');
  await userFavs.add({ type: 'fav', title: 'Prague', lat: 50.08, lon: 14.42 });
  if (!minutes) await setFaults({ fault: 500, path: '/data/favs' });
  // The clock stands still, 0 or 360,000 ms ahead. In the second case the favourite is past its
  // time, but was asked for in this run of the page, so the user is told.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + minutes * 60_000);
  await signIn();
  clock.mockRestore();
  // The success is shown before `checkAuth` starts, the error comes from work that the sign-in
  // does not wait for: hence the order, and the polling.
  await expect.poll(() => messages).toEqual(['success', 'error']);
  await setFaults();
});

test('the favourites that waited for the sign-in are there, each place once and of a route what it was last', async () => {
  store.remove('user');
  const place = { type: 'fav', lat: 50, lon: 14, cc: 'cz' } as const;
  // Makes this one 6 minutes old by the time of the sign-in, too old to be added.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 6 * 60_000);
  await userFavs.add({ ...place, title: 'Given up', lat: 47 });
  clock.mockRestore();
  await userFavs.add({ ...place, title: 'Brno', lat: 49 });
  // The two points are 0.001° apart, near enough to count as one place: the second to be added
  // finds the first and adds nothing.
  for (const lat of [50.001, 50]) await userFavs.add({ ...place, title: 'Prague', lat });
  for (const route of ['boat/1,1;2,2', 'boat/1,1;3,3'])
    await userFavs.add({ ...place, type: 'route', title: route, route });
  userAlerts.add({ lat: 50, lon: 14, locationName: 'Prague' });
  await signIn();
  const readTitles = async () => (await userFavs.getAll()).map(({ title }) => title).sort();
  await expect.poll(readTitles).toEqual(['Brno', 'Prague', 'boat/1,1;3,3']);

  // The next page goes on with them if this one closes.
  const more = [60, 61].map((lat) => ({ ...place, title: `At ${lat}°`, lat }));
  const adding = addWanted(more);
  // `addWanted` notes all items before its first wait, so both are listed although neither has
  // been saved yet.
  expect(userFavs.listWanted()).toEqual(more);
  await adding;
  expect(userFavs.listWanted()).toEqual([]);
});

test('what was asked for before the sign-in opens, unless the user has gone on to another screen by then', async () => {
  const opened = vi.fn();
  const listener = broadcast.on('rqstOpen', opened);
  // `true` comes first because the calls of `opened` add up: none after the first round, one after
  // the second.
  for (const hasGoneOn of [true, false]) {
    initAppServices({ noteScreens: () => () => hasGoneOn });
    store.remove('user');
    store.set('loginAndFinishAction', { action: 'favs', updated: Date.now() });
    await signIn();
    expect([opened.mock.calls, store.get('loginAndFinishAction')]).toEqual([
      hasGoneOn ? [] : [['favs', undefined]],
      null,
    ]);
  }
  broadcast.off(listener);
});

test('only a change that a session’s end has stopped waits for a sign-in, and only for that of the same user', async () => {
  const change = vi.fn(() => Promise.resolve());
  store.remove('user');
  // Nobody is signed in and the error is no 401, so there is no user to wait for.
  expect(await leaveToSignIn(new HttpError(0, 'Offline'), change)).toBe(false);
  await signIn();
  // The status sits in the `cause`, where `isUnauthorized` looks as well.
  const refusal = new Error('Failed to remove', { cause: new HttpError(401, 'Unauthorized') });
  expect(await leaveToSignIn(refusal, change)).toBe(false);
  // Ends the session at the server only; the store still has the user until the refusal below
  // makes the device ask.
  await http.get(`${servers.account}/api/logout`, { cache: false });
  expect(await leaveToSignIn(refusal, change)).toBe(true);
  await signIn();
  expect(change).not.toHaveBeenCalled();
});

test('changes that a session’s end has stopped are made in their order, however late it is noticed', async () => {
  await signIn();
  const [user, token] = [store.get('user')!, store.get('userToken')!];
  const made: string[] = [];
  const refusal = new HttpError(401, 'Unauthorized');
  const leave = (name: string) => leaveToSignIn(refusal, async () => void made.push(name));
  await http.get(`${servers.account}/api/logout`, { cache: false });
  const first = leave('first');
  await expect.poll(() => store.get('user')).toBeNull();
  // The first may still be clearing up when the others are noted, so they can enter the map before
  // it. Its keys are numbers given at the call, and sorting by them restores the order. The later
  // two find their user through `formerUserId`.
  expect(await Promise.all([first, leave('second'), leave('third')])).toEqual([true, true, true]);
  store.set('userToken', token);
  store.set('user', user);
  expect(made).toEqual(['first', 'second', 'third']);
});

test.each([
  ['comes back too late', () => Promise.resolve(), 6],
  ['comes after somebody else', signIn, 1],
])('who %s for a change is told, after the word of the sign-in', async (_, meanwhile, minutes) => {
  const messages: TopMessage['type'][] = [];
  initAppServices({
    displayTopMessage({ type }) {
      messages.push(type);
      return undefined;
    },
  });
  const email = `${await signIn()}@example.com`;
  await http.get(`${servers.account}/api/logout`, { cache: false });
  const change = vi.fn(() => Promise.resolve());
  expect(await leaveToSignIn(new HttpError(401, 'Unauthorized'), change)).toBe(true);
  // In the first case the same user returns after 6 minutes and the change is rejected as too
  // late. In the second, somebody else's sign-in uses up the waiting changes, and the note kept
  // for the former user makes `tellOfLost` report it.
  await meanwhile();
  // Drops the messages of the sign-ins so far.
  messages.length = 0;
  const later = Date.now() + minutes * 60_000;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(later);
  const data = { email, password: 'Password1' };
  const answer = await http.post<SignInAnswer>(`${servers.account}/api/login`, { data });
  expect(await handleLoginResponse(answer, 'email')).toBe(true);
  clock.mockRestore();
  expect(messages).toEqual(['success', 'error']);
  expect(change).not.toHaveBeenCalled();
});

test('who is refused because the session has ended elsewhere is signed out, and nobody else is', async () => {
  await signIn();
  const load = () => http.get('/users/v1/data/favs', { cache: false }).catch(() => {});
  const countQuestions = () =>
    performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/info')).length;
  // The browser stops counting at some hundreds of requests.
  performance.clearResourceTimings();
  init();
  await expect.poll(countQuestions).toBe(1);
  // However often the poll repeats the request, the count stops at 2: refusals during the
  // confirmation share it, and for a minute after it they are ignored.
  await setFaults({ fault: 401, path: '/data/favs' });
  // A refusal that comes while the session is being confirmed asks nothing of its own.
  await expect.poll(() => load().then(countQuestions)).toBe(2);
  await setFaults();
  expect(store.get('user')).not.toBeNull();

  // Also resets `refusalDeniedAt`; otherwise the refusal below would fall into that minute and
  // nobody would be signed out.
  await signIn();
  await http.get(`${servers.account}/api/logout`, { cache: false });
  await load();
  await expect.poll(() => store.get('user')).toBeNull();

  await signIn();
  const id = await userFavs.add({ type: 'fav', title: 'Prague', lat: 50.08, lon: 14.42 });
  await http.get(`${servers.account}/api/logout`, { cache: false });
  const opened = vi.fn();
  const listener = broadcast.on('rqstOpen', opened);
  // The change is kept on the device first. Sending it is refused, the session turns out to have
  // ended, and as something is unsent the sign-in opens.
  await userFavs.update(id!, { title: 'Praha' });
  // The sign-in sends what waits.
  await expect.poll(() => opened.mock.calls).toContainEqual(['login']);
  broadcast.off(listener);
});

// The last one: nothing is stored any more after a sign-out.
test('who signs out does not wait for one hanging server after the other', async () => {
  await signIn();
  // Only timeouts are faked, so that the databases go on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const network = vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => {}));
  let isOut = false;
  broadcast.once('reloadMobileApp', () => (isOut = true));
  // Not awaited: its timeouts pass only when the clock is advanced below.
  void logout();
  // All the waiting for servers that never answer has to fit into these 45 seconds together.
  await vi.advanceTimersByTimeAsync(45_000);
  vi.useRealTimers();
  await vi.waitUntil(() => isOut);
  network.mockRestore();
  expect(store.get('user', { forceGet: true })).toBeNull();
});
