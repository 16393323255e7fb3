/*
 * Tests the user's favourites against a sandbox account: how they are added, found, pinned and
 * changed, and above all how the list on the device and that of the account come together after
 * failures, changes of user and changes made elsewhere. `userFavs` acts as this device, plain
 * `http` requests as another client of the same account, and `setFaults` makes chosen requests
 * fail. Each test starts without faults, with an empty local store and a new user. The second
 * group runs after `userFavs.init`, from where loading and sending also start by themselves.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import * as authParams from '../network/authParams';
import { broadcast } from '../events/broadcast';
import * as http from '../network/http';
import { init as initAppServices } from '../page/appServices';
import { userFavsIdb } from '../collections/idbInstances';
import * as reverseName from '../network/reverseName';
import { store } from '../settings/store';
import { tsMinute } from '../utils';
import * as userFavs from './userFavs';

const prague = { type: 'fav', title: 'Prague', lat: 50.08, lon: 14.42 } as const;

beforeAll(() => {
  localStorage.clear();
  authParams.init();
  http.init();
});

beforeEach(async () => {
  // Comes first, so that faults left by a test that broke off can not spoil the registration
  // below.
  await setFaults();
  await userFavsIdb.removeAll();
  await registerUser();
});

describe('userFavs', () => {
  test('adds what is a favourite, for who is signed in', async () => {
    // An empty title, a webcam id that is a text and a latitude that is no number are all refused:
    // `add` yields null and `toggle` false, without an exception.
    expect(await userFavs.add({ ...prague, title: '' })).toBeNull();
    expect(await userFavs.add({ ...prague, type: 'webcam', webcamId: '5' as never })).toBeNull();
    expect(await userFavs.toggle({ title: 'nothing' }, { ...prague, lat: NaN })).toBe(false);
    // Listens only after the refused calls, so the single event counted is that of the `add` that
    // works.
    const changed = vi.fn();
    const id = broadcast.on('favChanged', changed);
    expect(await userFavs.add(prague)).toEqual(expect.any(String));
    expect(changed).toHaveBeenCalledOnce();
    broadcast.off(id);

    store.remove('user');
    expect([await userFavs.add(prague), await userFavs.getAll()]).toEqual([null, []]);
    // Signed out, nothing is stored, but the wish itself is kept with its parameters.
    expect(store.get('loginAndFinishAction')).toMatchObject({ action: 'addFav', params: prague });
  });

  test('finds by nearness or by fields, whose ids may be texts', async () => {
    // The airport is just 0.005 degrees from the point asked for, yet it does not count by
    // nearness, while a favourite of type `fav` at the same place does. Fields are compared
    // whatever their type: the text '42' finds the webcam stored with the number 42.
    await userFavs.add({ ...prague, type: 'airport', icao: 'LKPR' });
    const near = { lat: 50.085, lon: 14.42 };
    expect(await userFavs.isFav(near)).toBe(false);
    await userFavs.add(prague);
    expect(await userFavs.isFav(near)).toBe(true);
    await userFavs.add({ ...prague, type: 'webcam', webcamId: 42 });
    expect(await userFavs.findOne({ webcamId: '42' })).toMatchObject({ type: 'webcam' });
  });

  test('finds the nearest of several at a point', async () => {
    // Neighbours are 0.007 degrees of longitude apart, so a search at one point can meet more than
    // one of them. The nearest has to win, not the first that was added.
    const places = [
      { ...prague, title: 'Launch', lon: 14.413 },
      { ...prague, title: 'Landing' },
      { ...prague, title: 'Bar', lon: 14.427 },
    ];
    for (const place of places) await userFavs.add(place);
    for (const { title, lat, lon } of places) {
      expect(await userFavs.findOne({ lat, lon: String(lon) })).toMatchObject({ title });
    }
    // `Landing` lies exactly here, so it is the one that goes. False says that the place is no
    // favourite any more.
    expect(await userFavs.toggle({ lat: 50.08, lon: 14.42 }, prague)).toBe(false);
    expect((await userFavs.getAll()).map(({ title }) => title).sort()).toEqual(['Bar', 'Launch']);
  });

  test('toggles and pins', async () => {
    const station = { ...prague, type: 'station', stationId: 'wmo-1' } as const;
    const query = { stationId: 'wmo-1' };
    expect(await userFavs.toggle(query, station)).toBe(true);
    const { id } = (await userFavs.findOne(query))!;
    // Without a value the pin becomes a number as large as the current time in milliseconds, hence
    // the check against 1e12. The second call sets it to null, and a value that is given, here 5,
    // is stored as it is.
    await userFavs.togglePin(id, 'pin2top');
    expect((await userFavs.findOne(query))?.pin2top).toBeGreaterThan(1e12);
    await userFavs.togglePin(id, 'pin2top');
    await userFavs.togglePin(id, 'pin2homepage', 5);
    expect(await userFavs.findOne(query)).toMatchObject({ pin2top: null, pin2homepage: 5 });
    expect(await userFavs.toggle(query, station)).toBe(false);
    expect(await userFavs.getAll()).toEqual([]);
  });

  test('what is changed after the end of a session reaches no other account', async () => {
    await userFavsIdb.loadFromCloud();
    const id = (await userFavs.add(prague))!;
    store.remove('user');
    // The user is gone though the favourite was just there, so the change is rejected instead of
    // being kept for whoever comes next.
    await expect(userFavs.update(id, { title: 'Praha' })).rejects.toMatchObject({ status: 401 });
    await expect(userFavs.togglePin(id, 'pin2top')).rejects.toMatchObject({ status: 401 });
    await registerUser();
    await userFavsIdb.loadFromCloud();
    expect(await userFavs.getAll()).toEqual([]);
  });

  test('a star that waits for the newest list goes to nobody who signs in meanwhile', async () => {
    // The user registered before the test plays the one who signs in meanwhile; the star is given
    // by a second one, registered below.
    const [next, token] = [store.get('user')!, store.get('userToken')!];
    await registerUser();
    // Not awaited: the session is exchanged while the call still waits for the list. It has to
    // notice this and reject, or the star would land in the other user's account.
    const adding = userFavs.addUnlessKept(prague);
    store.set('userToken', token);
    store.set('user', next);
    await expect(adding).rejects.toMatchObject({ status: 401 });
    await userFavsIdb.loadFromCloud();
    expect(await userFavs.getAll()).toEqual([]);
  });

  test.each<[string, lose: (id: string) => Promise<unknown>]>([
    ['removed after the session had ended', userFavs.remove],
    ['broken by another client', (id) => http.put(`/users/v1/data/favs/${id}`, { data: { type: 'route' } })],
  ])('a route that was changed and then %s keeps no other favourite from loading', async (_, lose) => {
    const former = { view: 'boat', coords: '50.0,14.0;51.0,14.0' };
    const route = `${former.view}/${former.coords}`;
    const id = (await userFavs.add({ ...prague, type: 'route', route }))!;
    await userFavs.add(prague);
    await userFavsIdb.loadFromCloud();
    // Gives just the new view. The former route comes along, so that the change can be told from
    // what it was made on.
    await userFavs.changeRoute(id, { view: 'vfr' }, former);
    const user = store.get('user');
    // The token stays, for the other client.
    store.remove('user');
    await lose(id);
    // With the user back, the change meets a route that is gone or no longer readable. It has to
    // be dropped: if it stayed, `hasUnsent` would remain true, and a failure over it could keep
    // `prague` from loading too.
    store.set('user', user);
    await userFavs.sendChanges();
    expect(await userFavs.getAll()).toMatchObject([prague]);
    expect(userFavsIdb.hasUnsent()).toBe(false);
  });

  test('a name that another device has undone unknowingly comes back', async () => {
    // Only timeouts are faked, so what is left scheduled after the sending can be run at once
    // further down, while intervals and the clock stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const id = (await userFavs.add(prague))!;
    const former = await userFavsIdb.get(id);
    await userFavs.update(id, { title: 'Hut' });
    await userFavs.sendChanges();
    // The other device writes its whole older record, with the former title and a pin of its own.
    // Both sides have to survive: the title `Hut` from here and pin 1 from there.
    await http.put(`/users/v1/data/favs/${id}`, { data: { ...former, pin2top: 1, updated: Date.now() } });
    vi.runOnlyPendingTimers();
    const readAccount = async () => (await http.get('/users/v1/data/favs', { cache: 'no-store' })).data;
    await expect.poll(readAccount).toMatchObject([{ value: { title: 'Hut', pin2top: 1 } }]);
  });

  test('a route that a version before has left to be sent can be changed before the account has it', async () => {
    const former = { view: 'vfr', coords: '50.0,14.0;51.0,14.0' };
    const route = `${former.view}/${former.coords}`;
    const id = (await userFavs.add({ ...prague, type: 'route', route: `boat/${former.coords}` }))!;
    await userFavsIdb.loadFromCloud();
    // The state is laid by hand: the account has the view `boat`, the device already has `vfr`,
    // and `__unsent` is a plain list of ids.
    await userFavsIdb.put(id, { ...prague, type: 'route', id, route }, true);
    await userFavsIdb.put('__unsent', [id] as never, true);
    // Makes the load fail, so the next change comes on top of one that the account has not heard
    // of.
    await setFaults({ fault: 503, path: '/favs' });
    await expect(userFavsIdb.loadFromCloud()).rejects.toMatchObject({ status: 503 });
    const coords = '50.0,14.0;52.0,14.0';
    // Names the coordinates alone. The view has to come from the unsent `vfr`, which gives
    // `vfr/50.0,14.0;52.0,14.0`; starting from the account's record would bring `boat` back.
    await userFavs.changeRoute(id, { coords }, former);
    const changed = [{ title: prague.title, route: `vfr/${coords}` }];
    expect(await userFavs.getAll()).toMatchObject(changed);
    await setFaults();
    await userFavs.sendChanges();
    expect(userFavsIdb.hasUnsent()).toBe(false);
    expect(await userFavs.getAll()).toMatchObject(changed);
  });

  test('a route whose removal the account has still to hear of does not come back with a change', async () => {
    const former = { view: 'boat', coords: '50.0,14.0;51.0,14.0' };
    const route = `${former.view}/${former.coords}`;
    const id = (await userFavs.add({ ...prague, type: 'route', route }))!;
    await userFavsIdb.loadFromCloud();
    const user = store.get('user')!;
    // Without a user the removal stays on the device, and the account still has the route.
    store.remove('user');
    await userFavs.remove(id);
    store.set('user', user);
    await userFavsIdb.takeOver(user.id);
    // The change comes after the removal but must not outweigh it, or sending would write the
    // route to the account again.
    await userFavs.changeRoute(id, { view: 'vfr' }, former);
    await userFavs.sendChanges();
    const { data } = await http.get('/users/v1/data/favs', { cache: 'no-store' });
    expect(data).toEqual([]);
  });

  test('learns countries and missing names of a list once the servers can tell them', async () => {
    // While names can not be looked up, the first round leaves both without a country. That
    // failure must not be remembered, or the second round would learn nothing.
    await setFaults({ fault: 500, path: '/reverse/' });
    await userFavs.addUnlessKept({ ...prague, title: '50.08, 14.42' });
    await userFavs.add({ ...prague, title: 'Capital', lat: 46.95, lon: 7.45 });
    const favourites = await userFavs.getAll();
    // Hands over copies, so `favourites` stays as it was and the second round has everything still
    // to learn. What it learns is then looked up with `findOne`, not in the copies.
    const learn = () => Promise.all(favourites.map((fav) => userFavs.enhanceWithCountryCode({ ...fav })));
    expect((await learn()).map(({ cc }) => cc)).toEqual([undefined, undefined]);
    await setFaults();
    await learn();
    // The title '50.08, 14.42' gives way to a real name, while `Capital`, which is no pair of
    // coordinates, stays and gains just the country.
    expect(await userFavs.findOne({ cc: 'cz' })).toMatchObject({ title: expect.stringContaining('Prague') });
    expect(await userFavs.findOne({ cc: 'ch' })).toMatchObject({ title: 'Capital' });
  });

  test('a repetition after a lost answer makes no second favourite, and neither does a sign-in', async () => {
    const airport = { ...prague, type: 'airport', icao: 'LKPR' } as const;
    for (const item of [prague, airport]) {
      // Spoils one answer, so `add` rejects although the account may have stored the favourite.
      // The repetition has to find that one instead of making another.
      await setFaults({ fault: 'truncated', path: '/data/favs', times: 1 });
      await expect(userFavs.add(item)).rejects.toThrow();
      expect(await userFavs.add(item)).toEqual(expect.any(String));
      // Another title does not make it another favourite.
      expect(await userFavs.addUnlessKept({ ...item, title: 'Praha' })).toEqual(expect.any(String));
    }
    // One place and one airport: being at the same point does not make them the same.
    expect(await userFavs.getAll()).toHaveLength(2);
  });

  test('a place that is starred and pinned at once becomes one favourite', async () => {
    await userFavsIdb.loadFromCloud();
    // The three calls overlap, as none waits for another. Without some order among them each could
    // find the place missing and add it, which would show as different ids.
    const ids = await Promise.all([
      userFavs.addUnlessKept(prague),
      userFavs.addUnlessKept({ ...prague, pin2homepage: 5 }),
      userFavs.addUnlessKept({ ...prague, pin2homepage: 6 }),
    ]);
    expect(new Set(ids).size).toBe(1);
    const favourites = await userFavs.getAll();
    expect(favourites).toMatchObject([{ id: ids[0] }]);
    // Whichever request was faster.
    expect([5, 6]).toContain(favourites[0]!.pin2homepage);
  });

  test('a place that is a favourite already is pinned by who signs in for it, and keeps an earlier pin', async () => {
    const id = await userFavs.add(prague);
    // The known favourite keeps its title and gains the pin that it lacked. After that, 6 does not
    // replace 5, and a call without a pin takes none away.
    expect(await userFavs.addUnlessKept({ ...prague, title: 'Praha', pin2homepage: 5 })).toBe(id);
    await userFavs.addUnlessKept({ ...prague, pin2homepage: 6 });
    await userFavs.addUnlessKept(prague);
    expect(await userFavs.getAll()).toMatchObject([{ title: 'Prague', pin2homepage: 5 }]);
  });

  test('what maps and lists can not show is no favourite', async () => {
    // Sent straight to the account, as `add` would not let them through: a latitude out of range,
    // a title that is no text, a station without its id and a route that is null. All are left out
    // on loading, but a favourite whose type is merely unknown stays.
    const broken = [{ lat: 1e9 }, { title: {} }, { type: 'station' }, { type: 'route', route: null }];
    for (const fields of broken) await http.post('/users/v1/data/favs', { data: { ...prague, ...fields } });
    await http.post('/users/v1/data/favs', { data: { ...prague, type: 'ofNextYear' } });
    await userFavsIdb.loadFromCloud();
    expect(await userFavs.getAll()).toMatchObject([{ type: 'ofNextYear' }]);
  });

  test('what another client has written as a number, or has left out, is read all the same', async () => {
    const data = { ...prague, title: 747, type: 'station', stationId: 111822, updated: 'today' };
    await http.put('/users/v1/data/favs/5', { data });
    await userFavsIdb.loadFromCloud();
    const [favourite] = await userFavs.getAll();
    // Numbers in `title` and `stationId` become texts, the id is that of the path, and an
    // `updated` that is no number counts as absent.
    expect(favourite).toEqual({ ...data, id: '5', title: '747', stationId: '111822', updated: undefined });
    // A record without a usable `updated` can still be renamed.
    expect(await userFavs.update('5', { title: 'Prague' })).toBe('5');
  });

  test('a favourite that another device has removed goes from the lists when it is renamed, which is told', async () => {
    const displayTopMessage = vi.fn();
    initAppServices({ displayTopMessage });
    const id = (await userFavs.add(prague))!;
    // Removed behind this device's back, so its own list still has the favourite when the rename
    // starts.
    await http.del(`/users/v1/data/favs/${id}`);
    const shown = vi.fn();
    const listener = broadcast.on('favChanged', async () => shown(await userFavs.getAll()));
    // The account no longer has this favourite, so the rename ends with its removal here. The user
    // is told by one error message; the second rename below finds nothing, yields null and adds no
    // message before the check of the list.
    await userFavs.update(id, { title: 'Praha' });
    await expect.poll(() => shown.mock.lastCall?.[0]).toEqual([]);
    expect(displayTopMessage.mock.calls).toMatchObject([[{ type: 'error' }]]);
    expect(await userFavs.update(id, { title: 'Praha' })).toBeNull();
    broadcast.off(listener);
  });

  test('a device with an older list brings nothing back and undoes nothing', async () => {
    // Latitude 1 is far from Prague, so the second is a favourite of its own.
    const [kept, gone] = [await userFavs.add(prague), await userFavs.add({ ...prague, lat: 1 })];
    await http.del(`/users/v1/data/favs/${gone}`);
    await http.put(`/users/v1/data/favs/${kept}`, { data: { ...prague, title: 'Praha' } });
    const readAccount = async () =>
      (await http.get<{ value: object }[]>('/users/v1/data/favs', { cache: false })).data;
    // Both pins are set from the outdated list. The one for `gone` must not create it anew, and
    // the one for `kept` may carry nothing but the pin: sending the whole record would turn
    // `Praha` back into `Prague`.
    for (const id of [kept, gone]) await userFavs.togglePin(id!, 'pin2top', 5);
    await userFavs.sendChanges();
    expect(await readAccount()).toMatchObject([{ value: { title: 'Praha', pin2top: 5 } }]);
  });

  test('a new name that the account can not be told waits for its user, whoever signs in first', async () => {
    // Kept so that the same user can return at the end of the test.
    const session = { user: store.get('user'), userToken: store.get('userToken') };
    const id = (await userFavs.add(prague))!;
    await setFaults({ fault: 503, path: '/data/favs' });
    // Yields the id in spite of the 503, because the change is kept on the device until it can be
    // sent.
    expect(await userFavs.update(id, { title: 'Praha' })).toBe(id);
    // Of what was changed to and fro, the last counts.
    for (const pin2top of [1, null, 5]) await userFavs.togglePin(id, 'pin2top', pin2top);
    expect(await userFavs.getAll()).toMatchObject([{ title: 'Praha', pin2top: 5 }]);
    // The fault still holds, so the changes stay unsent when the next user registers.
    await userFavs.sendChanges();
    await registerUser();
    await setFaults();
    await userFavsIdb.loadFromCloud();
    // The new user neither sees the former favourites nor gets the changes that wait for their
    // owner.
    expect(await userFavs.getAll()).toEqual([]);

    for (const [key, value] of Object.entries(session)) store.set(key as 'user', value as never);
    // Another device has put it on the home screen meanwhile.
    const changed = { ...prague, pin2homepage: 7, updated: Date.now() };
    // This newer record has the old title and no `pin2top`. Merging goes field by field: title and
    // pin 5 come from here, `pin2homepage` 7 from there. Taking the newer record as a whole would
    // lose the rename.
    await http.put(`/users/v1/data/favs/${id}`, { data: changed });
    await userFavsIdb.loadFromCloud();
    const { data } = await http.get<{ value: object }[]>('/users/v1/data/favs', { cache: false });
    expect(data).toMatchObject([{ value: { title: 'Praha', pin2top: 5, pin2homepage: 7 } }]);
  });

  test('a star for what another device has starred meanwhile makes no second favourite', async () => {
    const station = { ...prague, type: 'station', stationId: 'wmo-1' } as const;
    const { id } = (await http.post<{ id: string }>('/users/v1/data/favs', { data: station })).data;
    // This device does not know of the star yet, so the toggle means to add and yields true. It
    // takes over the account's favourite, with its id and the title `Prague`, instead of posting
    // `Praha` as a second one.
    expect(await userFavs.toggle({ stationId: 'wmo-1' }, { ...station, title: 'Praha' })).toBe(true);
    expect(await userFavs.getAll()).toMatchObject([{ id, title: 'Prague' }]);
  });
});

describe('userFavs of an app that runs', () => {
  beforeAll(() => {
    // Has to come before `init`, or the interval set there would be a real one that
    // `advanceTimersByTime` can not move.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    userFavs.init();
    broadcast.emit('dependenciesResolved');
  });

  afterAll(() => void vi.useRealTimers());

  // Both statuses count as passing trouble: the change stays unsent and goes out with the next
  // tick of the timer, without any further call by the user.
  test.each([503, 429])('a change of a route reaches the account a minute after a %d', async (fault) => {
    // The load for this user is over.
    await expect.poll(() => userFavsIdb.hasKey('__owner')).toBe(true);
    const coords = '50.0,14.0;51.0,14.0';
    const id = (await userFavs.add({ ...prague, type: 'route', route: `boat/${coords}` }))!;
    await setFaults({ fault, path: `/favs/${id}` });
    await userFavs.changeRoute(id, { view: 'vfr' }, { view: 'boat', coords });
    await userFavs.sendChanges();
    expect(userFavsIdb.hasUnsent()).toBe(true);
    await setFaults();
    vi.advanceTimersByTime(tsMinute);
    await expect.poll(() => userFavsIdb.hasUnsent()).toBe(false);
  });

  test('a change that the account refuses is not sent every minute, but the next one is', async () => {
    await expect.poll(() => userFavsIdb.hasKey('__owner')).toBe(true);
    const coords = '50.0,14.0;51.0,14.0';
    const id = (await userFavs.add({ ...prague, type: 'route', route: `boat/${coords}` }))!;
    // Unlike a 503, a refusal would meet the same answer again, so the timer must leave this
    // change alone.
    await setFaults({ fault: 403, path: `/favs/${id}` });
    const displayTopMessage = vi.fn();
    initAppServices({ displayTopMessage });
    await userFavs.changeRoute(id, { view: 'vfr' }, { view: 'boat', coords });
    await userFavs.sendChanges();
    await userFavsIdb.loadFromCloud();
    expect(userFavsIdb.hasUnsent()).toBe(true);
    // Sending and loading have both met the refusal by now, yet it gives one message.
    expect(displayTopMessage, 'told once').toHaveBeenCalledOnce();
    // Watches the real method without replacing it; the timer's attempt to send shows as such a
    // load.
    const load = vi.spyOn(userFavsIdb, 'loadFromCloud');
    onTestFinished(() => load.mockRestore());
    vi.advanceTimersByTime(tsMinute);
    expect(load).not.toHaveBeenCalled();
    await userFavs.changeRoute(id, { view: 'ifr' }, { view: 'vfr', coords });
    // Forgets any load that the change itself may have set off, so that what is counted next comes
    // from the timer.
    load.mockClear();
    vi.advanceTimersByTime(tsMinute);
    expect(load).toHaveBeenCalled();
    await userFavs.sendChanges();
  });

  test('the next user is shown none of the former favourites, even while the servers fail', async () => {
    await userFavs.add(prague);
    const shown = vi.fn();
    const id = broadcast.on('favChanged', async () => shown(await userFavs.getAll()));
    // The list has to have shown the favourite first, or the empty one below would prove nothing.
    await expect.poll(() => shown.mock.lastCall?.[0]).toHaveLength(1);
    // Set before the next user registers, so the empty list can not come from an answer of the
    // account: the former favourites have to go without one.
    await setFaults({ fault: 500, path: '/data/favs' });
    await registerUser();
    await expect.poll(() => shown.mock.lastCall?.[0]).toEqual([]);
    broadcast.off(id);
  });

  // The two store values go to false first, so that the true after it is a change and counts as a
  // return.
  test.each([
    ['to the page', () => [false, true].forEach((isShown) => store.set('visibility', isShown))],
    ['to the network', () => [false, true].forEach((isOnline) => store.set('connection', isOnline))],
    ['to the host app', () => broadcast.emit('onResume')],
  ])('who comes back %s sees what another device has starred meanwhile', async (_, comeBack) => {
    // The load for this user is over.
    await expect.poll(() => userFavsIdb.hasKey('__owner')).toBe(true);
    // Posted past `userFavs`, so this device learns of it only by loading the list again.
    await http.post('/users/v1/data/favs', { data: prague });
    const shown = vi.fn();
    const id = broadcast.on('favChanged', async () => shown(await userFavs.getAll()));
    comeBack();
    await expect.poll(() => shown.mock.lastCall?.[0]).toMatchObject([prague]);
    broadcast.off(id);
  });
});

test('a place without a name is named by its coordinates', async () => {
  expect(await reverseName.get({ lat: 50.08, lon: 14.42 }, 12)).toMatchObject({
    name: expect.stringContaining('Prague'),
    nameValid: true,
    cc: 'cz',
  });
  // At a point in the open ocean the coordinates serve as the name, with two decimals: -30.123
  // becomes -30.12. `nameValid` false tells such a makeshift from a real name.
  expect(await reverseName.get({ lat: 0, lon: -30.123 })).toMatchObject({
    name: '0.00, -30.12',
    nameValid: false,
  });
});
