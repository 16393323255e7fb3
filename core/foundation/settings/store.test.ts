/*
 * Runs the real store against a fake local storage. Everything the app remembers lives either in
 * its modules or in `local`, so importing the modules anew while keeping `local` acts as a
 * restart. The storage is probed once, as its module loads: the stub has to be in place, and any
 * saved text or write failure that the start should meet prepared, before `start()` is called. A
 * module imported after `start()` is the same instance that the store uses, which lets tests look
 * at the storage or the event record behind it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

/** The page's local storage, which a run of the app leaves to the next one. */
class FakeLocalStorage {
  readonly texts = new Map<string, string>();
  /**
   * Counts entries, not bytes. At 0 every write throws, even one that replaces an existing entry.
   */
  capacity = Infinity;
  /**
   * Read when the probing write fails: a length above zero keeps the local storage in use instead
   * of the one in memory.
   */
  get length() {
    return this.texts.size;
  }
  getItem = (key: string) => this.texts.get(key) ?? null;
  removeItem = (key: string) => void this.texts.delete(key);
  /**
   * An arrow function keeps its `this`, so a test can take it off the object and call it from a
   * replacement.
   */
  setItem = (key: string, text: string) => {
    if (this.texts.size >= this.capacity) throw new DOMException('full', 'QuotaExceededError');
    this.texts.set(key, text);
  };
}

let local: FakeLocalStorage;

/** A fresh start of the app: modules without memory, storage as the last run left it. */
async function start() {
  vi.resetModules();
  const { store } = await import('./store');
  return store;
}

beforeEach(() => {
  local = new FakeLocalStorage();
  vi.stubGlobal('localStorage', local);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('store', () => {
  test('a saved setting survives a restart, others and removed ones start afresh', async () => {
    let store = await start();
    expect(store.set('hourFormat', '12h')).toBe(true);
    // True means that the value was taken, not that it was saved: after the restart this key reads
    // as its default.
    expect(store.set('capDisplay', 'later')).toBe(true);
    store.set('homeLocation', { lat: 50, lon: 14 });
    store = await start();
    expect(store.get('hourFormat')).toBe('12h');
    expect(store.get('capDisplay')).toBe('all');
    expect(store.get('homeLocation')).toEqual({ lat: 50, lon: 14 });
    const heard = vi.fn();
    store.on('hourFormat', heard);
    store.remove('hourFormat');
    // The removal commits null, but listeners get the default in its place.
    expect(heard).toHaveBeenCalledWith('24h', undefined);
    store = await start();
    expect(store.get('hourFormat')).toBe('24h');
  });

  test('choosing the default again wins over what was saved, even before the key was read', async () => {
    (await start()).set('hourFormat', '12h');
    const store = await start();
    // The comparison reads the saved 12h first. Compared with the default alone, 24h would look
    // like no change and 12h would come back at the next start.
    expect(store.set('hourFormat', '24h')).toBe(true);
    expect((await start()).get('hourFormat')).toBe('24h');
  });

  test('refuses invalid values and what is no change', async () => {
    const store = await start();
    const heard = vi.fn();
    store.listenAll(heard);
    expect(store.set('pickerMobileTimeout', '6')).toBe(false);
    expect(store.set('pickerMobileTimeout', 6 as never)).toBe(false);
    expect(store.set('availProducts', ['ecmwf'])).toBe(false);
    const particles = store.get('particles');
    // `get` hands out the stored object itself, so after this edit the store compares the object
    // with itself and sees no change; only `forceChange` gets it announced.
    particles.width = 2;
    expect(store.set('particles', particles)).toBe(false);
    expect(heard).not.toHaveBeenCalled();
    expect(store.set('particles', particles, { forceChange: true, UIident: 'slider' })).toBe(true);
    expect(heard).toHaveBeenCalledExactlyOnceWith('particles', particles, 'slider');
    expect(() => store.set('nonsense' as never, 1 as never)).toThrow(
      'Cannot find "nonsense" key in dataSpecifications',
    );
  });

  test('a commit is kept before it is announced, and the host hears of it last', async () => {
    const store = await start();
    const steps: unknown[] = [];
    store.on('_nativeSync', (key, value) => steps.push(['native', key, value]));
    store.on('_cloudSync', () => steps.push('cloud'));
    store.on('hourFormat', (value) =>
      steps.push([value, store.get('hourFormat'), local.getItem('settings_hourFormat')]),
    );
    store.set('hourFormat', '12h', { update: 123 });
    // No cloud step appears, because nobody is signed in and `_cloudSync` needs a user id.
    expect(steps).toEqual([
      ['12h', '12h', '"12h"'],
      ['native', 'hourFormat', '12h'],
    ]);
    expect(local.getItem('settings_hourFormat_ts')).toBe('123');
    expect(local.getItem('lastSyncableUpdatedItem')).toBe('123');
    // Emptied in place, since the listeners hold this same array.
    steps.length = 0;
    store.set('user', { id: 1, username: 'ann', email: 'a@b.cz' });
    store.set('numDirection', true);
    store.set('numDirection', false, { doNotSaveToCloud: true });
    expect(steps.filter((step) => step === 'cloud')).toHaveLength(1);
  });

  test('hooks transform a value or do the work of the change first', async () => {
    const store = await start();
    store.defineProperty('timestamp', 'syncSet', (value) => parseInt(String(value), 10));
    expect(store.set('timestamp', '1700000000000' as never)).toBe(true);
    // The hook stored a number, so the same number is no change. Had the text been kept, this
    // would return true.
    expect(store.set('timestamp', 1_700_000_000_000)).toBe(false);

    store.defineProperty('overlay', 'asyncSet', async (overlay) => {
      if (overlay === 'rain') throw new Error('no product');
      return overlay;
    });
    const heard: string[] = [];
    store.on('overlay', (overlay) => heard.push(overlay));
    const change = store.set('overlay', 'temp').then(() => heard.push('caller'));
    // The value is committed only once the hook's promise resolves; until then readers get the
    // former one.
    expect(store.get('overlay')).toBe('wind');
    await change;
    expect(heard).toEqual(['temp', 'caller']);
    await expect(store.set('overlay', 'rain')).rejects.toThrow('no product');
    // An invalid value is refused before the hook runs, with a rejection that carries no reason.
    await expect(store.set('overlay', 'nonsense' as never)).rejects.toBeUndefined();
    expect(store.get('overlay')).toBe('temp');
  });

  test('of several changes under way the one asked for last counts, also when it calls the others off', async () => {
    const store = await start();
    const finish: Record<string, () => void> = {};
    store.defineProperty('overlay', 'asyncSet', async (overlay) => {
      // The hook starts within `set`, so its entry in `finish` exists as soon as `set` returns.
      await new Promise<void>((done) => (finish[overlay] = done));
      return overlay;
    });
    const changes = [store.set('overlay', 'waves'), store.set('overlay', 'rain')];
    finish.rain!();
    await changes[1];
    // Waves finishes after rain was committed. Its mark is no longer the latest, so its result is
    // dropped.
    finish.waves!();
    await changes[0];
    expect(store.get('overlay')).toBe('rain');
    // Rain is already the current value here, yet asking for it must replace the mark of temp;
    // otherwise temp would be committed when it finishes.
    const both = [store.set('overlay', 'temp'), store.set('overlay', 'rain')];
    finish.rain!();
    finish.temp!();
    await Promise.all(both);
    expect(store.get('overlay')).toBe('rain');
  });

  test('session secrets stay out of the record of recent emits and of error reports', async () => {
    const store = await start();
    const { describeRecentEmits } = await import('../events/Evented');
    store.on('userToken', () => {
      // Throws on purpose, so that an error report is made while the token is being announced.
      throw new Error('listener');
    });
    store.set('userToken', 'secret-token');
    store.set('authHash', 'secret-hash');
    expect(describeRecentEmits(Date.now())).toContain('store: userToken');
    expect(describeRecentEmits(Date.now())).not.toContain('secret');
    expect(JSON.stringify(vi.mocked(console.error).mock.calls)).not.toContain('secret');
  });
});

describe('storage that fails', () => {
  test.each([
    ['no JSON', 'hourFormat', '{"half', '24h'],
    ['a value of an older version', 'hourFormat', '"13h"', '24h'],
    ['another type', 'particles', '"fast"', expect.objectContaining({ width: 1 })],
    ['a list in place of a text', 'favPois', '{}', expect.arrayContaining(['cams'])],
  ] as const)(
    '%s: the key falls back to its default and one error is logged',
    async (_, key, text, value) => {
      local.texts.set(`settings_${key}`, text);
      const store = await start();
      expect(store.get(key)).toEqual(value);
      // The first read put the default among the run's values, so this one neither reads the
      // storage nor logs again.
      store.get(key);
      expect(console.error).toHaveBeenCalledOnce();
    },
  );

  test('full: what was saved counts, changes hold for the run and one error is logged', async () => {
    (await start()).set('pickerMobileTimeout', '9');
    // Even the probing write of the next start fails now, but the entry saved above keeps the
    // local storage in use.
    local.capacity = 0;
    const store = await start();
    expect(store.get('pickerMobileTimeout')).toBe('9');
    expect(store.set('hourFormat', '12h')).toBe(true);
    store.set('numDirection', true);
    // So the account gets it.
    expect(store.get('hourFormat', { forceGet: true })).toBe('12h');
    expect(console.error).toHaveBeenCalledOnce();
  });

  test('almost full: a value without room leaves the former one with its own time', async () => {
    const key = 'settings_hourFormat';
    (await start()).set('hourFormat', '12h', { update: 100 });
    const { setItem } = local;
    // Only the value is refused; its time, under the key ending in _ts, would still find room.
    local.setItem = (name, text) => {
      if (name === key) throw new DOMException('full', 'QuotaExceededError');
      setItem(name, text);
    };
    (await start()).set('hourFormat', '24h', { update: 200 });
    // The time 200 is held for this run only. Written beside the old 12h, it would make that value
    // look like the latest at the next start.
    expect((await import('./storage')).storage.get(`${key}_ts`)).toBe(200);
    expect((await start()).get('hourFormat')).toBe('12h');
    expect((await import('./storage')).storage.get(`${key}_ts`)).toBe(100);
  });

  test('almost full: what the account has comes again at each start, not only at the first', async () => {
    const data = { settings_hourFormat: '12h', settings_hourFormat_ts: 200 };
    // Answers with data only to a request whose `storeTs` is below 300. A second run asking with
    // 300 would get a 204 and stay at the default, as the value itself never reached the storage.
    const get = async (_: string, { qs: { storeTs } }: { qs: { storeTs: number } }) =>
      storeTs < 300 ? { status: 200, data: { version: 4, data, storeTs: 300 } } : { status: 204 };
    vi.doMock('../network/http', () => ({ get }));
    const { setItem } = local;
    local.setItem = (name, text) => {
      if (name === 'settings_hourFormat') throw new DOMException('full', 'QuotaExceededError');
      setItem(name, text);
    };
    for (let run = 0; run < 2; run++) {
      const store = await start();
      store.set('user', { id: 1 } as never);
      await (await import('./cloudSync')).loadAndMergeSettingFromCloud();
      expect(store.get('hourFormat')).toBe('12h');
    }
    vi.doUnmock('../network/http');
  });

  test('forbidden: the app starts from the defaults and keeps values in memory', async () => {
    // Calling a method of undefined throws inside the probe, and with no length to find the store
    // falls back to memory.
    vi.stubGlobal('localStorage', undefined);
    const store = await start();
    const { storage } = await import('./storage');
    expect(store.get('hourFormat')).toBe('24h');
    expect(store.set('hourFormat', '12h')).toBe(true);
    expect([storage.isAvbl, storage.put('x', 1), storage.get('x'), storage.get('y')]).toEqual([
      false,
      true,
      1,
      null,
    ]);
  });
});

/** The compiler alone checks these: what is wrong on the bus and in the store must not build. */
export async function _refuseWrongTypes() {
  // Nothing has to call this function: an expected error that doesn't occur is itself a compile
  // error.
  const { store } = await import('./store');
  const { broadcast } = await import('../events/broadcast');
  // @ts-expect-error no such key
  store.get('colour');
  // @ts-expect-error no such value
  store.set('hourFormat', '13h');
  // @ts-expect-error the listener expects another type
  store.on('acRange', (hours: string) => hours);
  // @ts-expect-error no such event
  broadcast.emit('rqstOpn', 'menu');
  // @ts-expect-error the plugin is missing
  broadcast.emit('rqstOpen');
  // The annotations check the result type too: a plain boolean for an ordinary key, a promise of
  // the value for one whose change takes time.
  const isTaken: boolean = store.set('hourFormat', '12h');
  const overlay: string = await store.set('overlay', 'rain');
  return [isTaken, overlay];
}
