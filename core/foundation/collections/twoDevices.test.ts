/*
 * Plays two devices of one account that change the same favourite and checks what the server ends
 * up with. The setup registers a user, loads one favourite into an IDB and hands out functions
 * that act as this device, as the other one and as the clock. This device changes its own copy and
 * then runs an exchange, while the other writes straight to the server. Each test runs an exchange
 * after a change made here before it reads the result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Dice } from '../../../tests/stress/dice';
import { LateAccounts } from '../../../tests/support/LateAccounts';
import * as authParams from '../network/authParams';
import { store } from '../settings/store';
import type { Merge } from './AccountExchange';
import { IDB } from './IDB';
import { IdbConnection } from './IdbConnection';
import { mergeFavourite } from './records/favourite';

interface Place {
  id: string;
  title: string;
  pin2top: number | null;
}

const home = { id: 'home', type: 'fav', title: 'Home', lat: 50, lon: 14, pin2top: null };

beforeEach(() => {
  // Only Date is faked: exchange() waits on real setImmediate turns, which would never come from a
  // stopped clock.
  vi.useFakeTimers({ toFake: ['Date'] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  for (const key of ['user', 'userToken'] as const) store.remove(key);
});

/** A favourite of the account on a device, and another device that changes it with what it knows of the rest. */
async function openHome() {
  const server = new LateAccounts(new Dice('home'), { lists: 0, changes: 0 });
  authParams.init();
  const user = server.register(crypto.randomUUID());
  store.set('userToken', user.token);
  store.set('user', { id: user.account.id } as never);
  const connection = new IdbConnection(user.token);
  const merge = mergeFavourite as unknown as Merge<Place>;
  const favs = new IDB<Place>({ storeId: 'userFavs', connection, backendApiEndpoint: 'favs', merge });
  const read = () => server.read(user)[0] as unknown as Place;
  // The load is awaited last, so that the server can catch up while it is still under way; five
  // turns of the event loop precede each catchUp().
  const exchange = async () => {
    const load = favs.loadFromCloud();
    do for (let i = 0; i < 5; i++) await new Promise((done) => setImmediate(done));
    while (await server.catchUp());
    await load;
  };
  await server.put(user, home);
  await exchange();
  return {
    read,
    exchange,
    wait: (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000),
    // The old value of the changed field goes along: pinning passes { pin2top: null } beside {
    // pin2top: 1 }.
    changeHere: async (part: Partial<Place>) => {
      const { title, pin2top } = (await favs.get(home.id))!;
      await favs.amend<Partial<Place>>(home.id, part, 'title' in part ? { title } : { pin2top });
    },
    // The whole record is written, so an outdated `known` also puts back old values of fields that
    // `part` leaves out.
    changeElsewhere: (part: Partial<Place>, known = read()) =>
      server.put(user, { ...known, ...part, updated: Date.now() } as Place),
  };
}

test('what another device has undone unknowingly comes back, what it has undone later stays so', async () => {
  const { read, exchange, wait, changeHere, changeElsewhere } = await openHome();
  const before = read();
  await changeHere({ pin2top: 1 });
  await exchange();
  // `before` still has pin2top null, so this renaming also wipes the pin.
  await changeElsewhere({ title: 'Hut' }, before);
  expect(read()).toMatchObject({ title: 'Hut', pin2top: null });
  wait(10);
  await exchange();
  expect(read()).toMatchObject({ title: 'Hut', pin2top: 1 });

  wait(10);
  // This time the other device starts from the server's current record, so the unpinning is
  // deliberate and must outlast the renaming below.
  await changeElsewhere({ pin2top: null });
  wait(10);
  await changeHere({ title: 'Cabin' });
  await exchange();
  expect(read()).toMatchObject({ title: 'Cabin', pin2top: null });
});

test('a place that is renamed all the while stays unpinned once another device has unpinned it', async () => {
  const { read, exchange, wait, changeHere, changeElsewhere } = await openHome();
  await changeHere({ pin2top: 1 });
  await exchange();
  // Five rounds of 4 seconds put the unpinning 20 seconds after the pin but at the very moment of
  // the last renaming: new titles must not make the pin look recent.
  for (let round = 0; round < 5; round++) {
    wait(4);
    await changeHere({ title: `Hut ${round}` });
    await exchange();
  }
  await changeElsewhere({ pin2top: null });
  wait(3);
  await changeHere({ title: 'Hut' });
  await exchange();
  expect(read()).toMatchObject({ title: 'Hut', pin2top: null });
});
