/*
 * Plays out devices, pages and users that meet in one account, and checks what each of them shows
 * and what the account holds in the end. A device is a new set of stores from `open`, a second
 * page is another connection with the same database name, and the user is whoever stands in the
 * settings store. Races are made by wrapping `globalThis.fetch`: a test waits until a request has
 * reached a known point, does something in between and then lets it go. Settings, faults and fetch
 * are shared by all tests, so each one begins signed out and without faults, and the wrappers come
 * off when a test has finished.
 */
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import * as authParams from '../network/authParams';
import * as http from '../network/http';
import { IDB } from './IDB';
import { allUsedCollections, IdbConnection } from './IdbConnection';
import { store } from '../settings/store';
import { wait } from '../utils';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';

/**
 * Only the session on this side ends; account and stores keep what they have. A test that lets the
 * same user come back saves both values before and sets them again.
 */
function signOut(): void {
  store.remove('user');
  store.remove('userToken');
}

type Item = Record<string, unknown>;

/**
 * Keeps the rule of `Merge`: where each field has its new value already, the very same object
 * comes back, as the exchange compares by identity to learn that nothing is left to send. For
 * newest { title: 'Work', icon: 'star' } and the value { title: 'Work' } that is `newest` itself;
 * for the value { title: 'Home' } it is a copy with that title and the star.
 */
function merge(newest: Item, { value }: { value: object }): Item {
  const isThere = Object.entries(value).every(([name, field]) => newest[name] === field);
  return isThere ? newest : { ...newest, ...value };
}

/**
 * Without an argument the random name gives an empty database, as on another device. A connection
 * with a name already in use gives another page, or a later run, of the same device. Only `favs`
 * has an endpoint and thus a collection on the account behind it.
 */
const open = (connection = new IdbConnection(`test${crypto.randomUUID()}`)) => ({
  connection,
  favs: new IDB({ storeId: 'userFavs', connection, backendApiEndpoint: 'favs', merge }),
  recents: new IDB({ storeId: 'searchRecents2', connection }),
});

/** Keeps an answer on its way; `given` resolves once the server has done as asked. */
function holdAnswer(method: string, path: string) {
  // Wraps whatever fetch is there now, which may be a wrapper already, so that holds add up. A
  // test that wants a single request held sets the former fetch again after `given`; the held one
  // goes on waiting for its own release.
  const request = globalThis.fetch;
  let release!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  const given = new Promise<void>((resolve) => {
    // The request goes out before the wait, so the server has done its part while the page knows
    // nothing of it yet. Once released, later requests of the same kind pass without waiting,
    // since the promise stays resolved.
    globalThis.fetch = async (address, options) => {
      const answer = await request(address, options);
      if (options?.method !== method || !String(address).includes(path)) return answer;
      resolve();
      await released;
      return answer;
    };
  });
  // Also runs where a test fails halfway, so that no later test gets a fetch that waits for ever.
  onTestFinished(() => void (globalThis.fetch = request));
  return { given, release };
}

/** Keeps requests from the server until it is called. */
function holdRequest(method: string, path: string): () => void {
  const request = globalThis.fetch;
  let release!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  globalThis.fetch = async (address, options) => {
    // The wait comes before the request here: until the release the account still has the former
    // value, and a list asked for in between lacks the change.
    if (options?.method === method && String(address).includes(path)) await released;
    return request(address, options);
  };
  onTestFinished(() => void (globalThis.fetch = request));
  return release;
}

/** What the account has, whatever a device shows. */
const readAccount = async () => {
  // Asks as whoever is signed in at the moment. `no-store` keeps the browser's cache out of it,
  // and an answer without items may be an empty string, which becomes an empty list.
  const { data } = await http.get<{ value: object }[] | ''>('/users/v1/data/favs', { cache: 'no-store' });
  return (data || []).map(({ value }) => value);
};

/** A load that waits for nothing has its answer by then. */
async function letLoadsAsk(): Promise<void> {
  // Three answers one after the other measure the time by the pace of the server instead of by a
  // clock. What a load should not have asked for by then would show in the result of the test.
  for (let i = 0; i < 3; i++) await readAccount();
}

beforeAll(() => {
  // Goes before both calls of `init`, so that neither finds anything there from an earlier run.
  localStorage.clear();
  authParams.init();
  http.init();
});

// Waiting changes are noted outside the database and are not cleared here. They don't mix, as they
// are filed by the name of the database, which is random for each device.
beforeEach(async () => {
  signOut();
  await setFaults();
});

describe('IDB', () => {
  test('gives an older database the stores that it lacks', async () => {
    const name = `old${crypto.randomUUID()}`;
    await new Promise<void>((done) => {
      const request = indexedDB.open(name);
      // Without a version `indexedDB.open` makes version 1, here with a single store. Opening it
      // through the connection therefore has to raise the version to add the others.
      request.onupgradeneeded = () => request.result.createObjectStore('userFavs');
      request.onsuccess = () => {
        // A connection left open would block the upgrade to a higher version.
        request.result.close();
        done();
      };
    });
    const connection = new IdbConnection(name);
    const db = await connection.getDb();
    expect(db.version).toBe(2);
    // The browser lists the names of stores in sorted order, hence the sorted copy to compare
    // with.
    expect([...db.objectStoreNames]).toEqual([...allUsedCollections].sort());
    await connection.closeDb();
    expect((await connection.getDb()).version).toBe(2);
  });

  test('keeps values, and forgets all of them once deleted', async () => {
    const { connection, recents } = open();
    await recents.put('a', { title: 'A' });
    await recents.put('count', 3);
    expect([await recents.hasKey('count'), await recents.get('count')]).toEqual([true, 3]);
    // Reads what is there before the next one.
    await Promise.all([recents.getAll(), recents.put('b', { title: 'B' })]);
    // The list read a moment ago lacks `b`; the write makes it out of date, so it is read anew.
    // The number under `count` is not listed, since only objects count as records.
    expect(await recents.getAll()).toEqual([{ title: 'A' }, { title: 'B' }]);
    await expect(recents.add({})).rejects.toThrow('Cannot add items to IDB without backend sync');

    await connection.deleteDb();
    // A deleted database yields empty answers rather than errors, so that whoever still shows the
    // collection goes on. Only asking for the database itself is refused.
    expect([await recents.getAll(), await recents.get('a'), await recents.hasKey('a')]).toEqual([
      [],
      null,
      false,
    ]);
    await expect(connection.getDb()).rejects.toThrow('database was deleted');
  });

  test('gives out nothing any more that another page has deleted', async () => {
    const { connection, recents } = open();
    await recents.put('a', { title: 'A' });
    expect(await recents.getAll()).toHaveLength(1);
    // Deletes by name through a second connection. The first one has the list in memory by now and
    // must not go on giving it out.
    await new IdbConnection(connection.databaseName).deleteDb();
    expect(await recents.getAll()).toEqual([]);
  });

  test("is a copy of the account's collection", async () => {
    const phone = open();
    const tablet = open();
    await expect(phone.favs.add({})).rejects.toThrow('not logged in');
    await registerUser();

    // The store had no owner and the account has no items, so there is neither a loss nor an
    // arrival to tell of: false.
    expect(await phone.favs.loadFromCloud()).toBe(false);
    const id = await phone.favs.add({ title: 'Home' });
    // Having made the item does not count as having loaded it: the account gives it back as news.
    // Only a load after one that has taken it over yields false, as the tablet shows below.
    expect(await phone.favs.loadFromCloud()).toBe(true);
    expect(await tablet.favs.loadFromCloud()).toBe(true);
    expect(await tablet.favs.getAll()).toEqual([{ id, title: 'Home' }]);
    expect(await tablet.favs.loadFromCloud()).toBe(false);

    await setFaults({ fault: 500, path: '/favs' });
    // While the account fails, a change rejects and leaves the device as it was. Otherwise the
    // device would show a removal or a title that the account never got.
    await expect(phone.favs.remove(id)).rejects.toThrow('due to network error');
    await expect(phone.favs.put(id, { id, title: 'Lost' })).rejects.toMatchObject({ status: 500 });
    expect(await phone.favs.getAll()).toEqual([{ id, title: 'Home' }]);
    await setFaults();
    await tablet.favs.remove(id);
    // The tablet has removed the item already, so the phone removes something that the account no
    // longer has. That has to succeed, or the item could not be got rid of here.
    await phone.favs.remove(id);
    expect(await phone.favs.getAll()).toEqual([]);
    expect(await tablet.favs.loadFromCloud()).toBe(true);
  });

  test('tells everybody who loads it at the same time that something is new', async () => {
    const [phone, tablet] = [open(), open()];
    const loadTwice = () => Promise.all([phone.favs.loadFromCloud(), phone.favs.loadFromCloud()]);
    await registerUser();
    await tablet.favs.add({ title: 'Home' });
    expect(await loadTwice()).toEqual([true, true]);
    // What the former user had has gone, and the next one has nothing yet.
    await registerUser();
    // Each load reads `hasLostOthers` before it asks, and it is reset only when an answer has
    // come. So both tell of the loss, though the new user's account is empty, and the next two
    // find nothing to tell.
    expect(await loadTwice()).toEqual([true, true]);
    expect(await loadTwice()).toEqual([false, false]);
  });

  test('makes an item once, however often it is asked for', async () => {
    await registerUser();
    const { favs } = open();
    const item = { title: 'Home', list: [{ from: 1 }] };
    const [id, ...others] = await Promise.all([
      favs.add(item),
      favs.add({ ...item }),
      favs.add({ title: 'B' }),
    ]);
    expect(others).toEqual([id, expect.not.stringMatching(id!)]);

    // The first attempt rejects, and the caller can't know whether the account has the item. The
    // repetition with the same content must not make a second one: 'Home', 'B' and one item for
    // each of the two faults give the 4 counted below.
    for (const fault of ['truncated', 'cut off']) {
      await setFaults({ fault, path: '/data/favs', times: 1 });
      await expect(favs.add({ title: fault })).rejects.toThrow();
      const made = await favs.add({ title: fault });
      expect(await favs.get(made)).toEqual({ id: made, title: fault });
    }
    const other = open();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toHaveLength(4);
    // Without a mishap a second one is wanted.
    expect(await favs.add({ title: 'B' })).not.toBe(others[1]);
  });

  test('leaves out what is no record of the store, and keeps it in the account', async () => {
    await registerUser();
    const { connection, favs } = open();
    // Sent by plain requests, which pass by what the device checks. `__owner` is also the key
    // under which a store keeps the id of its user; an item of that name must not take its place.
    for (const [key, data] of Object.entries({ good: { n: 1 }, bad: { n: 'x' }, __owner: { n: 2 } }))
      await http.put(`/users/v1/data/favs/${key}`, { data });
    const checked = new IDB<{ n: number }>({
      storeId: 'userFavs',
      connection,
      backendApiEndpoint: 'favs',
      // Gives { n: 1 } for the good item and undefined for { n: 'x' }, which is then left out of
      // lists and single reads alike.
      readRecord: ({ n }) => (typeof n === 'number' ? { n } : undefined),
    });
    await checked.loadFromCloud();
    expect(await checked.getAll()).toEqual([{ n: 1 }]);
    expect([await checked.get('bad'), await checked.hasKey('bad')]).toEqual([null, false]);
    // These stores share one database, but `favs` does not have that check. So the broken item was
    // stored as it came and is left out only on reading: another version of the app may know what
    // to do with it.
    expect(await favs.hasKey('bad')).toBe(true);
  });

  test('what one page has taken over is news for another page, though the account has nothing new', async () => {
    await registerUser();
    const [phone, page] = [open(), open()];
    // Page and tab share what is stored, while each has its own memory. The two reads below fill
    // both with an empty list, which the tab has to drop when the page writes.
    const tab = open(new IdbConnection(page.connection.databaseName));
    const changed = vi.fn();
    tab.favs.onForeignChange(changed);
    expect([await page.favs.getAll(), await tab.favs.getAll()]).toEqual([[], []]);
    const id = await phone.favs.add({ title: 'Home' });
    await page.favs.loadFromCloud();
    await expect.poll(() => changed).toHaveBeenCalledOnce();
    // The page has stored the time of the last update for both, so the tab's own load finds
    // nothing newer. Without the listener it would never learn that its list is out of date.
    expect(await tab.favs.loadFromCloud()).toBe(false);
    expect(await tab.favs.getAll()).toEqual([{ id, title: 'Home' }]);
  });

  // `asked` is how often `indexedDB.open` is called in the whole test. A call that throws is not
  // repeated; a request that fails is made once more. After that the collection is kept without
  // the browser's database.
  test.each<[string, () => IDBOpenDBRequest, asked: number]>([
    [
      'the call',
      () => {
        throw new DOMException('denied', 'SecurityError');
      },
      1,
    ],
    [
      'the request',
      () => {
        const request = Object.assign(new EventTarget(), {
          error: new DOMException('denied', 'UnknownError'),
        });
        // The handlers are set only after the call has returned, so the failure has to come in a
        // later task. It calls `onerror` directly, as nothing dispatches an event here.
        setTimeout(() => (request as unknown as IDBOpenDBRequest).onerror!(new Event('error')));
        return request as unknown as IDBOpenDBRequest;
      },
      2,
    ],
  ])('where the browser refuses %s, the collection lasts until the page closes', async (_, refuse, asked) => {
    await registerUser();
    // Made by another device before `open` is refused, so that the account has something to load.
    const id = await open().favs.add({ title: 'Home' });
    const spy = vi.spyOn(indexedDB, 'open').mockImplementation(refuse);
    const { favs } = open();
    expect(await favs.loadFromCloud()).toBe(true);
    expect(await favs.getAll()).toEqual([{ id, title: 'Home' }]);
    await favs.remove(id);
    expect([await favs.getAll(), await favs.hasKey(id)]).toEqual([[], false]);
    expect(spy).toHaveBeenCalledTimes(asked);
    spy.mockRestore();
  });

  test.each([
    ['for a moment', 1],
    ['for longer', 3],
  ])(
    'a database that the browser has lost %s is opened again, and never looks empty',
    async (_, failures) => {
      const { connection, recents } = open();
      await recents.put('a', { title: 'A' });
      // This database was open before, which sets the case apart from a browser that refuses from
      // the start. Going on with an empty memory would hide what is stored, so a lasting failure
      // has to show as an error.
      await connection.closeDb();
      const spy = vi.spyOn(indexedDB, 'open');
      // Each pass queues one failure; after them `open` is the real one again. One failure is made
      // up for within the same read. With three the first read rejects, and the next one finds
      // everything.
      for (let i = 0; i < failures; i++)
        spy.mockImplementationOnce(() => {
          const request = { error: new DOMException('Connection lost', 'UnknownError') } as IDBOpenDBRequest;
          setTimeout(() => request.onerror!(new Event('error')));
          return request;
        });
      if (failures > 1) await expect(recents.getAll()).rejects.toBeInstanceOf(Event);
      expect(await recents.getAll()).toEqual([{ title: 'A' }]);
      spy.mockRestore();
    },
  );

  test('keeps what was made before the sign-in, with keys of any text', async () => {
    // Holds a slash, a space, a letter beyond ASCII and text that looks encoded already. In an
    // address it has to be encoded exactly once: decoded twice, `%2F` would come back as a slash
    // and the item under another key.
    const key = 'A1/24 ä%2F';
    const { favs } = open();
    await favs.put(key, { id: key });
    await registerUser();
    await favs.loadFromCloud();
    expect(await favs.hasKey(key)).toBe(true);
    const other = open();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toEqual([{ id: key }]);

    // The session ended and somebody else signs in.
    await registerUser();
    // The load fails when it asks for the items, yet the list must be empty afterwards. This holds
    // since `takeOver` clears the store before the first request.
    await setFaults({ fault: 500, path: '/favs' });
    await expect(favs.loadFromCloud()).rejects.toMatchObject({ status: 500 });
    expect(await favs.getAll()).toEqual([]);
    await setFaults();
    await favs.loadFromCloud();
    expect(await favs.getAll()).toEqual([]);
  });

  test('what one user has left here is given to no other, and to them again', async () => {
    const { connection, favs } = open();
    await favs.put('a', { id: 'a' }, true);
    await registerUser();
    // Nobody was signed in when it was kept.
    expect(await favs.getAll()).toEqual([{ id: 'a' }]);
    // Writes the user's id as owner. The item had none, so it is not cleared but belongs to this
    // user from now on.
    await favs.takeOver(store.get('user')!.id);
    const read = async () => {
      const nextRun = open(new IdbConnection(connection.databaseName)).favs;
      return [await favs.getAll(), await favs.get('a'), await nextRun.getAll(), await nextRun.hasKey('a')];
    };
    const own = [[{ id: 'a' }], { id: 'a' }, [{ id: 'a' }], true];
    expect(await read()).toEqual(own);
    const former = store.get('user');
    const changed = vi.fn();
    favs.onForeignChange(changed);
    // Begun while its user was still signed in, this read may yield their item. The reads that
    // begin after the sign-in must not, neither from memory nor from the database.
    const late = favs.getAll();
    await registerUser();
    expect([await late, await read()]).toEqual([[{ id: 'a' }], [[], null, [], false]]);
    // Nothing was written, but what may be shown has changed with the user, so the listener has to
    // hear of that too.
    expect(changed).toHaveBeenCalledOnce();
    // Nobody has loaded or taken over for the other user, so the item was only withheld and not
    // cleared. Its owner gets it again.
    store.set('user', former);
    expect(await read()).toEqual(own);
  });

  test('that the account of a former user is empty tells nothing of the next one', async () => {
    await registerUser();
    const { favs } = open();
    // The question mark picks the request for the whole list; those for single items have a slash
    // and the key there.
    const list = holdAnswer('GET', '/favs?');
    const formerLoad = favs.loadFromCloud();
    await list.given;
    await registerUser();
    // Makes the next user the owner while the former answer is still on hold. If that empty answer
    // were noted as the time of the last update, `hasCopy` would be true for somebody whose
    // collection has never been asked for.
    await favs.takeOver(store.get('user')!.id);
    list.release();
    await formerLoad;
    expect(await favs.hasCopy()).toBe(false);
    // What the former user had has gone, which is news.
    expect(await favs.loadFromCloud()).toBe(true);
    expect(await favs.hasCopy()).toBe(true);
  });

  test('what the account of a former user answers late is not shown to the next one', async () => {
    // This account has items from the start, so the late answer is not empty. The load then goes
    // past its early return and has to notice the change of user before it writes.
    await registerUser('team.example');
    const { favs } = open();
    const list = holdAnswer('GET', '/favs?');
    const formerLoad = favs.loadFromCloud();
    await list.given;
    await registerUser();
    list.release();
    await formerLoad;
    expect(await favs.getAll()).toEqual([]);
  });

  test('that what a former user had has gone is news, though the account of the next one is empty', async () => {
    await registerUser();
    const { favs } = open();
    await favs.add({ title: 'Home' });
    await favs.loadFromCloud();
    await registerUser();
    expect(await favs.loadFromCloud()).toBe(true);
    expect([await favs.getAll(), await favs.loadFromCloud()]).toEqual([[], false]);
  });

  test('what its user changes and removes after the session has ended reaches the account', async () => {
    await registerUser();
    const { favs } = open();
    for (const id of ['a', 'b', 'c']) await favs.put(id, { id });
    await favs.loadFromCloud();
    const [user, token] = [store.get('user'), store.get('userToken')];
    signOut();
    // With nobody signed in, nothing is sent: the new title of `a` and the removal of `b` are
    // noted beside the store. It still belongs to this user, so their next load sends both, while
    // `c` is left alone.
    await favs.put('a', { id: 'a', title: 'new' });
    await favs.remove('b');
    store.set('userToken', token);
    store.set('user', user);
    await favs.loadFromCloud();
    const other = open();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toEqual([{ id: 'a', title: 'new' }, { id: 'c' }]);
    expect(await favs.getAll()).toEqual(await other.favs.getAll());
  });

  test('what was made while signed out outlasts a busy account and the next sign-out', async () => {
    const { connection, favs } = open();
    await favs.put('a', { id: 'a' });
    await registerUser();
    const [user, token] = [store.get('user'), store.get('userToken')];
    await setFaults({ fault: 503, path: '/favs' });
    await expect(favs.loadFromCloud()).rejects.toMatchObject({ status: 503 });
    expect(await favs.getAll()).toEqual([{ id: 'a' }]);
    // Takes away the stored item but not the note of it, which lies outside the database under its
    // name. The failed load had already claimed the note for its user, so the next user gets
    // nothing, and the first one gets it back under the same name.
    await connection.deleteDb();
    signOut();
    await setFaults();

    await registerUser();
    const { favs: next } = open(new IdbConnection(connection.databaseName));
    await next.loadFromCloud();
    expect(await next.getAll()).toEqual([]);
    store.set('userToken', token);
    store.set('user', user);
    await next.loadFromCloud();
    expect(await next.getAll()).toEqual([{ id: 'a' }]);
    // The load before got no items and only sent one, so it stored Math.max(0) = 0 as the time of
    // the last update. The account therefore gives the item once more, as news, and nothing is
    // doubled by it.
    expect(await next.loadFromCloud()).toBe(true);
    expect(await next.getAll()).toEqual([{ id: 'a' }]);
  });

  test('what has been sent does not replace what another device sends after it', async () => {
    const { favs } = open();
    for (const id of ['a', 'b']) await favs.put(id, { id });
    await registerUser();
    // Only `b` keeps waiting; `a` is settled by this load. The second load thus has something to
    // send and yet must take `a` from the account, where another device has changed it since.
    await setFaults({ fault: 503, path: '/favs/b' });
    await favs.loadFromCloud();
    await setFaults();
    const other = open();
    await other.favs.put('a', { id: 'a', title: 'newer' });
    await favs.loadFromCloud();
    await other.favs.loadFromCloud();
    const all = [{ id: 'a', title: 'newer' }, { id: 'b' }];
    expect([await favs.getAll(), await other.favs.getAll()]).toEqual([all, all]);
  });

  test('what is changed again while older changes are being sent is what the account has in the end', async () => {
    await registerUser();
    const { favs } = open();
    await favs.put('first', { id: 'first' });
    await favs.loadFromCloud();
    const [user, token] = [store.get('user'), store.get('userToken')];
    signOut();
    await favs.put('first', { id: 'first', title: 'old' });
    // What is changed in the same millisecond has no order.
    await wait(2);
    for (const id of ['changed', 'removed', 'changing']) await favs.put(id, { id, title: 'old' });
    store.set('userToken', token);
    store.set('user', user);
    // Stops the load at the earliest of its four notes. The others are changed anew while their
    // old values are still ahead in its loop; the check right before each request has to skip
    // those, or the old titles would arrive last.
    const first = holdAnswer('PUT', '/favs/first');
    const changing = holdAnswer('PUT', '/favs/changing');
    const load = favs.loadFromCloud();
    await first.given;
    await favs.put('changed', { id: 'changed', title: 'new' });
    await favs.remove('removed');
    const change = favs.put('changing', { id: 'changing', title: 'new' });
    await changing.given;
    first.release();
    // Once the load has gone on to the next change.
    setTimeout(changing.release);
    await Promise.all([change, load]);
    const other = open();
    await other.favs.loadFromCloud();
    const all = [
      { id: 'changed', title: 'new' },
      { id: 'changing', title: 'new' },
      { id: 'first', title: 'old' },
    ];
    expect([await favs.getAll(), await other.favs.getAll()]).toEqual([all, all]);
  });

  test.each(['while', 'before'])(
    'what is under way %s somebody else signs in reaches neither their account nor their copy',
    async (when) => {
      await registerUser();
      const { favs } = open();
      await favs.loadFromCloud();
      const first = holdAnswer('PUT', '/favs/a');
      // Both change the same key, so the second waits behind the first. They may reject once the
      // session is gone, which is why they are only awaited until they have settled.
      const changes = Promise.allSettled([1, 2].map((title) => favs.put('a', { id: 'a', title })));
      await first.given;
      signOut();
      // Here both changes end while nobody is signed in. In the other case the second one still
      // waits when the next user is there, and must not be sent with their token.
      if (when === 'before') {
        first.release();
        await changes;
      }
      await registerUser();
      const load = favs.loadFromCloud();
      first.release();
      await Promise.all([changes, load]);
      expect(await favs.getAll()).toEqual([]);
      const other = open();
      await other.favs.loadFromCloud();
      expect(await other.favs.getAll()).toEqual([]);
    },
  );

  test('an amendment waits for its user, though somebody else signs in while a load is on its way', async () => {
    await registerUser();
    const session = { user: store.get('user'), userToken: store.get('userToken') };
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    // This change of another item keeps the turns busy, and a load asks for nothing while they
    // are. So the amendment is still unsent when the user changes.
    const other = holdAnswer('PUT', '/favs/other');
    const change = favs.put('other', { id: 'other' });
    await other.given;
    const load = favs.loadFromCloud();
    // They have favourites. Only now the load asks, with their token.
    await registerUser('team.example');
    other.release();
    await Promise.all([change, load]);
    for (const [key, value] of Object.entries(session)) store.set(key as 'user', value as never);
    await favs.loadFromCloud();
    expect(await readAccount()).toContainEqual({ id, title: 'Work' });
  });

  test('what waits for the account of a user goes to no other, though they sign in while it is being sent', async () => {
    await registerUser();
    const session = { user: store.get('user'), userToken: store.get('userToken') };
    const { favs } = open();
    await setFaults({ fault: 503, path: '/favs' });
    // `put` rejects when the account fails, while `keep` resolves and leaves the item waiting
    // here. Both items are thus there to be sent by the load below.
    for (const id of ['a', 'b']) await favs.keep(id, { id });
    await setFaults();
    const first = holdAnswer('PUT', '/favs/');
    const load = favs.loadFromCloud();
    // The account has `a` now, and the load stands between its two notes. After the release it has
    // to see that the user has changed, and leave `b` for their next session.
    await first.given;
    await registerUser();
    first.release();
    await load;
    expect(await readAccount()).toEqual([]);
    for (const [key, value] of Object.entries(session)) store.set(key as 'user', value as never);
    await favs.loadFromCloud();
    expect(await readAccount()).toEqual([{ id: 'a' }, { id: 'b' }]);
  });

  test('what one load is sending is not sent again by another, which would undo what came after it', async () => {
    const { favs } = open();
    await favs.put('a', { id: 'a' });
    await registerUser();
    // Saved to take the first hold off again. Otherwise the list of the second load would be held
    // as well, and that load could not overtake the first.
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const lateLoad = favs.loadFromCloud();
    await list.given;
    globalThis.fetch = request;
    const answer = holdAnswer('PUT', '/favs/a');
    const load = favs.loadFromCloud();
    await answer.given;
    globalThis.fetch = request;
    list.release();
    // The server has had the first `a`, but its answer is on hold, so the late load still finds it
    // noted. It has to wait for the turn of that key and look again: sending the old item then
    // would replace this newer one.
    await open().favs.put('a', { id: 'a', title: 'newer' });
    answer.release();
    await Promise.all([load, lateLoad]);
    expect(await readAccount()).toEqual([{ id: 'a', title: 'newer' }]);
  });

  test('what a user changes while another signs in changes nothing of theirs with the same key', async () => {
    await registerUser();
    const { favs } = open();
    await favs.put('a', { id: 'a', title: 'old' });
    const list = holdAnswer('GET', '/favs?');
    // An update asks for the items before it changes them, so the user can change between asking
    // and sending. Both users have an `a`; the result must fail rather than land on the other one.
    const update = favs.update(['a'], (fav) => ({ ...fav, title: 'new' }));
    await list.given;
    await registerUser();
    await open().favs.put('a', { id: 'a', title: 'theirs' });
    list.release();
    await expect(update).rejects.toMatchObject({ status: 401 });
    expect(await readAccount()).toEqual([{ id: 'a', title: 'theirs' }]);
  });

  test('what waits for an account stays when a former user’s change ends, and is not shown to the next one', async () => {
    const { favs } = open();
    await registerUser();
    const former = holdAnswer('PUT', '/favs/a');
    const change = favs.put('a', { id: 'a' });
    await former.given;
    await registerUser();
    await setFaults({ fault: 503, path: '/favs' });
    await favs.keep('b', { id: 'b' });
    // The former user's change ends only now. `tell` has fixed its user before waiting for the
    // answer, so it settles notes of that user alone, and `b` goes on waiting for the one signed
    // in.
    former.release();
    await change;
    expect(await favs.getAll()).toEqual([{ id: 'b' }]);
    await registerUser();
    await expect(favs.loadFromCloud()).rejects.toMatchObject({ status: 503 });
    expect(await favs.getAll()).toEqual([]);
  });

  test('what a version before has left to be sent reaches the account', async () => {
    const { favs } = open();
    await favs.put('a', { id: 'a' }, true);
    // A list of keys still to be sent, beside the record itself. `takeOver` makes a noted change
    // of each key and deletes the list, so that it is read only once. The cast is needed as the
    // store is typed for items.
    await favs.put('__unsent', ['a'] as never, true);
    await registerUser();
    await favs.loadFromCloud();
    const other = open();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toEqual([{ id: 'a' }]);
  });

  test('on a full device an item is made once, and shown until the page closes', async () => {
    const { favs } = open();
    await registerUser();
    const first = await favs.add({ title: 'one' });
    // Only writing a value throws; reading and deleting still work, as on a device without room.
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    const second = await favs.add({ title: 'two' });
    // Restored before the list is read: the second item was never stored, yet has to be shown
    // along with the first for as long as the page is open.
    full.mockRestore();
    const titles = Object.fromEntries((await favs.getAll()).map(({ id, title }) => [id, title]));
    expect(titles).toEqual({ [first]: 'one', [second]: 'two' });
  });

  test('what a full device has no room for is shown, though the list was read while it was tried', async () => {
    const { recents } = open();
    await recents.put('a', { title: 'A' });
    const reads: Promise<unknown>[] = [];
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      // Starts a read in the middle of the attempt to write, when the list is still { title: 'A' }
      // alone. `write` makes reads outdated before and after its steps, and a read keeps its
      // result only if the revision is the same at its end. Otherwise `b` would stay hidden.
      reads.push(recents.getAll());
      throw new DOMException('full', 'QuotaExceededError');
    });
    await recents.put('b', { title: 'B' });
    await Promise.all(reads);
    full.mockRestore();
    expect(await recents.getAll()).toEqual([{ title: 'A' }, { title: 'B' }]);
  });

  test('what is removed on a full device is gone at the next start, too', async () => {
    const page = open();
    await page.favs.put('a', { id: 'a' });
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    // A removal needs no room itself, but a write to a copy also puts a new state. Where that
    // fails, the state is deleted instead, so that the removal still reaches the database. The new
    // connection below reads what is really stored.
    await page.favs.remove('a');
    full.mockRestore();
    expect(await open(new IdbConnection(page.connection.databaseName)).favs.getAll()).toEqual([]);
  });

  test('what the account refuses stays here and holds nothing else up', async () => {
    const { favs } = open();
    await favs.put('good', { id: 'good' });
    await favs.put('bad', { id: 'bad' });
    await registerUser();
    // The load catches this refusal and does not reject. `send` puts an item among those to store
    // before it tries to send it, so `bad` stays visible here, and its note stays for the next
    // load.
    await setFaults({ fault: 403, path: '/favs/bad' });
    await favs.loadFromCloud();
    expect(await favs.getAll()).toEqual([{ id: 'bad' }, { id: 'good' }]);
    const other = open();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toEqual([{ id: 'good' }]);

    await setFaults();
    await favs.loadFromCloud();
    await other.favs.loadFromCloud();
    expect(await other.favs.getAll()).toEqual([{ id: 'bad' }, { id: 'good' }]);
  });

  test('a load does not undo a change made meanwhile', async () => {
    const { favs } = open();
    await registerUser();
    await favs.add({ title: 'one' });
    // Slows one list request only. If its answer lacks the second item, storing it would remove
    // that one from the device; the change has raised the revision, so the load begins anew, with
    // a quick answer.
    await setFaults({ fault: 'slow', delayMs: 150, path: '/favs?', times: 1 });
    const load = favs.loadFromCloud();
    await favs.add({ title: 'two' });
    await load;
    expect(await favs.getAll()).toHaveLength(2);
  });

  test('what is removed while an amendment of it is being sent does not come back', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    const list = holdAnswer('GET', '/favs');
    // The second argument has the new fields, the third what stood there before. An amendment is
    // only noted and goes out with a load. Having a `before`, it is merged into the account's
    // newest record instead of replacing the item.
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const load = favs.loadFromCloud();
    await list.given;
    // The held list still has the item, and the amendment would be merged into it. A removal
    // settles amendments of its item, too, and makes the load outdated, so neither is stored nor
    // sent afterwards.
    const removal = favs.remove(id);
    list.release();
    await Promise.all([load, removal]);
    expect(await favs.getAll()).toEqual([]);
  });

  test.each([false, true])(
    'what is amended while the account hears of another change of it is shown all the time (session ended: %s)',
    async (hasEnded) => {
      await registerUser();
      const { favs } = open();
      const id = await favs.add({ title: 'Home', icon: 'house' });
      const answer = holdAnswer('PUT', '/favs');
      // Works with the item as it is before the amendment and so sends { title: 'Home', icon:
      // 'star' }. When that is stored, the waiting title has to be laid over it again, or 'Home'
      // would be shown until the next load.
      const update = favs.update([id], (fav) => ({ ...fav, icon: 'star' }));
      await answer.given;
      await favs.amend(id, { title: 'Work' }, { title: 'Home' });
      if (hasEnded) signOut();
      answer.release();
      await update;
      expect(await favs.get(id)).toEqual({ id, title: 'Work', icon: 'star' });
    },
  );

  test('an amendment takes nothing back that is stored after it has read the item', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    const read = favs.get.bind(favs);
    // Slips a whole change in between the reading and the writing of the amendment. What was read
    // has no icon; writing it back with the new title would lose the star, so the title has to go
    // into what is stored by then.
    vi.spyOn(favs, 'get').mockImplementationOnce(async (key) => {
      const item = await read(key);
      await favs.put(id, { id, title: 'Home', icon: 'star' });
      return item as never;
    });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    expect(await favs.get(id)).toEqual({ id, title: 'Work', icon: 'star' });
  });

  test('an amendment takes nothing back that the account has heard of its item meanwhile', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const list = holdAnswer('GET', '/favs?');
    const load = favs.loadFromCloud();
    await list.given;
    // Sends the whole item with the former title. `tell` settles only whole changes after a put
    // and leaves amendments noted, so the title 'Work' is still to be sent and ends up beside the
    // new icon.
    await favs.put(id, { id, title: 'Home', icon: 'star' });
    list.release();
    await load;
    expect(await readAccount()).toEqual([{ id, title: 'Work', icon: 'star' }]);
  });

  test('an amendment does not undo a change that was on its way when a load asked for the items', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const answer = holdAnswer('PUT', '/favs');
    const first = favs.put(id, { id, title: 'Home', icon: 'sun' });
    await answer.given;
    const load = favs.loadFromCloud();
    // Time for the load to ask for the items, if it did not wait for the change under way.
    await letLoadsAsk();
    const second = favs.put(id, { id, title: 'Home', icon: 'star' });
    // When the first change has ended, the second is under way but has not reached the server: a
    // list asked for now would still say 'sun'. So the load has to look again after each wait
    // whether something is busy, not wait just once.
    const release = holdRequest('PUT', '/favs');
    answer.release();
    await first;
    await letLoadsAsk();
    release();
    await Promise.all([second, load]);
    expect(await readAccount()).toEqual([{ id, title: 'Work', icon: 'star' }]);
  });

  test('an older answer does not replace what another load has sent since', async () => {
    await registerUser();
    const { favs } = open();
    const ids = [await favs.add({ title: 'A' }), await favs.add({ title: 'B' })];
    for (const id of ids) {
      await favs.amend(id, { title: 'new' }, { title: 'old' });
      // What is changed in the same millisecond has no order.
      await wait(2);
    }
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const lateLoad = favs.loadFromCloud();
    await list.given;
    globalThis.fetch = request;
    // By now the other load has sent and settled the first item, and the second is on its way. The
    // late list still has 'A' and 'B', and no note is left that would put 'new' into the first. It
    // must not be stored as it is.
    const last = holdAnswer('PUT', `/favs/${ids[1]}`);
    const load = favs.loadFromCloud();
    await last.given;
    list.release();
    last.release();
    await Promise.all([lateLoad, load]);
    expect((await favs.getAll()).map(({ title }) => title)).toEqual(['new', 'new']);
  });

  test('what a repetition finds of a former user is not made in the account of the next one', async () => {
    await registerUser();
    // The next user is registered first and the former one after them, so that both sessions exist
    // and can be exchanged without another request in between.
    const [next, token] = [store.get('user')!, store.get('userToken')!];
    await registerUser();
    const { favs } = open();
    const form = {};
    await setFaults({ fault: 'truncated', path: '/data/favs', times: 1 });
    await expect(favs.add({ title: 'Hut' }, { form })).rejects.toThrow();
    // The same `form` makes this a repetition of the failed attempt, despite the other title. It
    // is not awaited, so that the session changes while it is still looking for what the first
    // attempt has left.
    const adding = favs.add({ title: 'Cabin' }, { form });
    store.set('userToken', token);
    store.set('user', next);
    await expect(adding).rejects.toMatchObject({ status: 401 });
    expect(await readAccount()).toEqual([]);
  });

  test('of two updates of an item the later one counts, though the first one waits for a late list', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    const other = await favs.add({ title: 'Pond' });
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const rename = (title: string) => favs.update([id], (fav) => ({ ...fav, title }));
    const first = rename('Hut');
    await list.given;
    globalThis.fetch = request;
    const second = rename('Cabin');
    // Gives the second update, whose own list is not held, time to overtake the first. If it did,
    // 'Cabin' would be sent early and then replaced by 'Hut'.
    await letLoadsAsk();
    // Other items don't wait for it.
    await favs.update([other], (fav) => ({ ...fav, title: 'Lake' }));
    list.release();
    await Promise.all([first, second]);
    expect(await readAccount()).toEqual([
      { id, title: 'Cabin' },
      { id: other, title: 'Lake' },
    ]);
  });

  test('a late list undoes nothing that was sent since, though another part is amended by then', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home', icon: 'house' });
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const lateLoad = favs.loadFromCloud();
    await list.given;
    globalThis.fetch = request;
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    await favs.loadFromCloud();
    // The title is sent and settled by now, and only the icon is noted. Merged into the late list,
    // that gives { title: 'Home', icon: 'star' }, which would undo the title in the account if it
    // were sent.
    await favs.amend(id, { icon: 'star' }, { icon: 'house' });
    list.release();
    await lateLoad;
    const changed = [{ id, title: 'Work', icon: 'star' }];
    expect([await readAccount(), await favs.getAll()]).toEqual([changed, changed]);
  });

  test('whoever goes on changing while lists are late is shown each change, and has one more list asked for', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 0 });
    const request = globalThis.fetch;
    onTestFinished(() => void (globalThis.fetch = request));
    const asked: string[] = [];
    globalThis.fetch = async (address, options) => {
      const answer = await request(address, options);
      asked.push(options!.method!);
      const title = asked.length;
      // Each of the first three answers gets an amendment before the load sees it: title 1 after
      // the first request, then 2 and 3. So each of these lists is outdated on arrival, and the
      // fourth is the first one left in peace.
      if (title <= 3) {
        await favs.amend(id, { title }, { title: title - 1 });
        expect(await favs.get(id)).toEqual({ id, title });
      }
      return answer;
    };
    await favs.loadFromCloud();
    // Nothing is sent on the ground of an outdated list, so the three amendments end in one
    // request with the last title.
    expect(asked).toEqual(['GET', 'GET', 'GET', 'GET', 'PUT']);
    expect([await readAccount(), await favs.getAll()]).toEqual([[{ id, title: 3 }], [{ id, title: 3 }]]);
  });

  test('an update does not undo what another load has sent since it asked, though that one begins anew', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const request = globalThis.fetch;
    // Holds the one list that `ask` brings about and lets later ones pass, so that several can be
    // held and released in any order. `done` comes inside an object, since an async function that
    // returned the bare promise would wait for it, and thus for ever.
    const holdList = async (ask: () => Promise<unknown>) => {
      const list = holdAnswer('GET', '/favs?');
      const done = ask();
      await list.given;
      globalThis.fetch = request;
      return { done, release: list.release };
    };
    const load = await holdList(() => favs.loadFromCloud());
    await favs.amend(id, { title: 'Office' }, { title: 'Work' });
    const update = await holdList(() => favs.update([id], (fav) => ({ ...fav, icon: 'star' })));
    // Here it is the release of the first list that makes a request: the load finds itself
    // outdated by 'Office' and asks again. That second list is held before the update has sent the
    // star and is let in after it, so it lacks what the account has by then.
    const repetition = await holdList(async () => load.release());
    update.release();
    await update.done;
    repetition.release();
    await load.done;
    expect(await readAccount()).toEqual([{ id, title: 'Office', icon: 'star' }]);
  });

  test('an amendment that is taken back while a change with it is on its way stays so', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const answer = holdAnswer('PUT', '/favs/other');
    const other = favs.put('other', { id: 'other' });
    await answer.given;
    const load = favs.loadFromCloud();
    await letLoadsAsk();
    const release = holdRequest('PUT', `/favs/${id}`);
    const change = favs.put(id, { id, title: 'Work', icon: 'star' });
    // The change that waits outside the server carries 'Work', while the list still says 'Home',
    // as if nothing were left to do. Were this amendment settled by that list, 'Work' would arrive
    // afterwards and stay. So it has to remain noted until nothing is under way.
    await favs.amend(id, { title: 'Home' }, { title: 'Work' });
    answer.release();
    await other;
    await letLoadsAsk();
    release();
    await Promise.all([change, load]);
    await favs.loadFromCloud();
    expect(await readAccount()).toContainEqual({ id, title: 'Home', icon: 'star' });
  });

  test('an amendment that is taken back stays so, though an older answer comes late', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const lateLoad = favs.loadFromCloud();
    await list.given;
    globalThis.fetch = request;
    const answer = holdAnswer('PUT', '/favs');
    const load = favs.loadFromCloud();
    await answer.given;
    // The account has 'Work' by now, though the late list from before says 'Home'. Taking the
    // title back needs a request of its own, whatever that older answer seems to show.
    await favs.amend(id, { title: 'Home' }, { title: 'Work' });
    list.release();
    answer.release();
    await Promise.all([lateLoad, load]);
    expect(await readAccount()).toEqual([{ id, title: 'Home' }]);
    expect(await favs.getAll()).toEqual([{ id, title: 'Home' }]);
  });

  test('an amendment that is taken back before the device has stored that stays so', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.loadFromCloud();
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const list = holdAnswer('GET', '/favs?');
    const load = favs.loadFromCloud();
    await list.given;
    const read = favs.get.bind(favs);
    // Puts the reading of the item off until the load has stored 'Work', though the user took it
    // back before that. The amendment must win over what was stored in the meantime.
    vi.spyOn(favs, 'get').mockImplementationOnce(async (key) => {
      await load;
      return read(key);
    });
    const amendment = favs.amend(id, { title: 'Home' }, { title: 'Work' });
    // Has to stand between the start of the amendment and the wait for it: the amendment waits for
    // the load, and the load for this list.
    list.release();
    await amendment;
    expect(await favs.getAll()).toEqual([{ id, title: 'Home' }]);
  });

  test('an amendment that is taken back while it is being sent stays so, though an older answer comes right then', async () => {
    await registerUser();
    const { favs } = open();
    const id = await favs.add({ title: 'Home' });
    await favs.amend(id, { title: 'Work' }, { title: 'Home' });
    const request = globalThis.fetch;
    const list = holdAnswer('GET', '/favs?');
    const lateLoad = favs.loadFromCloud();
    await list.given;
    globalThis.fetch = request;
    const answer = holdAnswer('PUT', '/favs');
    const load = favs.loadFromCloud();
    await answer.given;
    const read = favs.get.bind(favs);
    // Both answers are released within the reading, so that the two loads run to their end just
    // while the title is being taken back. One has sent 'Work', the other has a list with 'Home'.
    vi.spyOn(favs, 'get').mockImplementationOnce(async (key) => {
      list.release();
      answer.release();
      await Promise.all([lateLoad, load]);
      return read(key);
    });
    await favs.amend(id, { title: 'Home' }, { title: 'Work' });
    await favs.loadFromCloud();
    expect(await readAccount()).toEqual([{ id, title: 'Home' }]);
    expect(await favs.getAll()).toEqual([{ id, title: 'Home' }]);
  });

  test('a load does not undo what another page has changed and not yet told of', async () => {
    await registerUser();
    const page = open();
    const tab = open(new IdbConnection(page.connection.databaseName));
    await page.favs.put('a', { id: 'a', title: 'old' });
    // Stands for a message that is late. The tab's revision then does not move when the page
    // writes; only the number that each write to a copy leaves in the database tells its load that
    // something has changed.
    const message = vi.spyOn(BroadcastChannel.prototype, 'postMessage').mockImplementation(() => {});
    onTestFinished(() => message.mockRestore());
    const list = holdAnswer('GET', '/favs?');
    const load = tab.favs.loadFromCloud();
    await list.given;
    await page.favs.put('a', { id: 'a', title: 'new' });
    list.release();
    await load;
    expect(await page.favs.get('a')).toEqual({ id: 'a', title: 'new' });
  });

  test('two changes of one item both count', async () => {
    const { favs } = open();
    await registerUser();
    const id = await favs.add({ title: 'one' });
    // Delays one request of the two updates, so that they overlap. If both worked with the item as
    // it was, the later one would send it without the field of the other; each has to build on the
    // result of the one before.
    await setFaults({ fault: 'slow', delayMs: 100, times: 1 });
    await Promise.all([
      favs.update([id], (fav) => ({ ...fav, pin2top: 1 })),
      favs.update([id], (fav) => ({ ...fav, cc: 'cz' })),
    ]);
    expect(await favs.get(id)).toMatchObject({ title: 'one', pin2top: 1, cc: 'cz' });
  });

  test('a load does not bring back what another page has removed and not yet told of', async () => {
    await registerUser();
    const page = open();
    await page.favs.put('a', { id: 'a' });
    await page.favs.put('b', { id: 'b' });
    await page.favs.loadFromCloud();
    const tab = open(new IdbConnection(page.connection.databaseName));
    // Fills the tab's memory while `a` and `b` are both there. The removal of `b` may still be
    // announced to it, that of `a` is not, and neither the old memory nor the held list may bring
    // one of them back.
    await tab.favs.getAll();
    await page.favs.remove('b');
    const message = vi.spyOn(BroadcastChannel.prototype, 'postMessage').mockImplementation(() => {});
    onTestFinished(() => message.mockRestore());
    const list = holdAnswer('GET', '/favs?');
    const load = tab.favs.loadFromCloud();
    await list.given;
    await page.favs.remove('a');
    list.release();
    await load;
    expect(await open(new IdbConnection(page.connection.databaseName)).favs.getAll()).toEqual([]);
  });

  test('what is removed after a full device has refused something is gone at the next start, too', async () => {
    const page = open();
    await page.favs.put('a', { id: 'a' });
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    await page.favs.put('b', { id: 'b' });
    // After `b` found no room, the collection lives on in memory, but the removal still has to
    // reach the database. So this page shows `b` alone, while the next start finds nothing: `a` is
    // removed and `b` was never stored.
    await page.favs.remove('a');
    expect(await page.favs.getAll()).toEqual([{ id: 'b' }]);
    full.mockRestore();
    expect(await open(new IdbConnection(page.connection.databaseName)).favs.getAll()).toEqual([]);
  });
});
