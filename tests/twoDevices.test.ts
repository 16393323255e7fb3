/*
 * Plays random actions of two users on two devices against the sample back end, with faults and
 * lost connections in between, and checks that nothing is lost or doubled. Each action runs in a
 * page and reports for which user it was done; the test enters it in that user's
 * `ExpectedAccount`. After the last step the faults end, the devices go online and exchange what
 * waits. Then each account must agree with its expectation, and each page of both devices with the
 * account.
 */
import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { Dice } from './stress/dice';
import { ExpectedAccount, type AccountState } from './support/ExpectedAccount';
import { createUser, type TestUser } from './support/signIn';
import { SyncedDevice } from './support/SyncedDevice';
import { askDataNode, readCollection } from './support/userData';

// `STRESS_ACTIONS=1000 STRESS_SEED=7 npm run test:app -- twoDevices` makes a long run.
const steps = Number(process.env.STRESS_ACTIONS ?? 40);
/**
 * A seed from the environment replaces both usual ones, so that a single sequence can be played
 * alone.
 */
const seeds = process.env.STRESS_SEED ? [process.env.STRESS_SEED] : ['1', '2'];

/** Settings that travel with the account, and values to choose from. */
const settings: Record<string, unknown[]> = {
  englishLabels: [true, false],
  hourFormat: ['12h', '24h'],
  pickerMobileTimeout: ['3', '6', '9', '12'],
  detailDefaultDisplay: ['table', 'meteogram', 'waves', 'wind'],
  homeLocation: [null, { lat: 50, lon: 14 }, { lat: -33, lon: 151 }],
  metric_temp: ['°C', '°F'],
};

const faults = ['slow', 'cut off', 'truncated', 'nonsense', 500, 503, 429] as const;

/**
 * The list replaces the earlier one of the same scope, so a call without faults ends them.
 */
const setFaults = (scope: string, ...faults: object[]) =>
  fetch(`${inject('appUrl')}/sandbox/control`, { method: 'POST', body: JSON.stringify({ scope, faults }) });

type Wish = { title: string; lat: number; lon: number } & (
  { type: 'fav' } | { type: 'route'; route: string }
);

/** Each yields the id of the user in whose name it was done, and what came of it. */
const actions = {
  async set([key, value]: [string, unknown]) {
    const userId = core.user.getUserId();
    // Two devices change nothing in the same millisecond.
    await core.utils.wait(2);
    // So that choosing the value at hand again counts as the latest choice.
    if (userId) core.store.set(key as never, value as never, { forceChange: true });
    return { userId };
  },
  async pin([layer, chance]: [string, number]) {
    const userId = core.user.getUserId();
    const pinned = core.store.get('favOverlaysMobile');
    // The index runs over three times the list's length, for three equally likely outcomes. With
    // four pinned layers, a chance of 0.2 gives 2 and removes the third layer; 0.5 gives 6 and
    // moves that same layer to the end; 0.9 gives 10, beyond both, and adds the new layer. An
    // empty list gives 0 and gets the new layer.
    const index = Math.floor(chance * 3 * pinned.length);
    const removed = pinned[index];
    const moved = pinned[index - pinned.length];
    const others = pinned.filter((other) => other !== removed && other !== moved);
    const changed = removed ? others : [...others, moved ?? layer];
    if (userId) core.store.set('favOverlaysMobile', changed);
    return { userId, removed, added: !removed && !moved };
  },
  async add(item: Wish) {
    const userId = core.user.getUserId();
    // A falsy `userId` means that nobody was signed in; a user with a null id means that the
    // attempt failed. The caller tries only the latter again.
    return { userId, id: userId && (await core.userFavs.add(item).catch(() => null)) };
  },
  async change([id, fields]: [string, object]) {
    const userId = core.user.getUserId();
    const isDone = userId && (await core.userFavs.update(id, fields).catch(() => null));
    return { userId, isDone: Boolean(isDone) };
  },
  /** Yields the place from which the point was moved. */
  async move([id, index, place]: [string, number, string]) {
    const userId = core.user.getUserId();
    const favourite = userId ? await core.userFavs.findOne({ id }) : undefined;
    // The favourite may be gone from this device, or nobody may be signed in; without `shown` the
    // caller expects no change.
    if (favourite?.type !== 'route') return { userId, shown: undefined };
    const before = core.userFavs.readRoute(favourite.route);
    const points = before.coords.split(';');
    // Only one point is replaced: with index 1 and the place `0.042,1`, `0.07,10;20,10;30,10`
    // becomes `0.07,10;0.042,1;30,10`.
    const coords = points.map((point, other) => (other === index ? place : point)).join(';');
    await core.userFavs.changeRoute(id, { coords }, before);
    await core.userFavs.sendChanges().catch(() => {});
    return { userId, shown: points[index] };
  },
  async remove([id]: [string]) {
    const userId = core.user.getUserId();
    // The inner function is async so that an error thrown at once and a rejected promise both end
    // as false.
    const remove = async () => (userId ? core.userFavs.remove(id).then(() => true) : false);
    return { userId, isDone: await remove().catch(() => false) };
  },
};

/**
 * Account and device may list the favourites in different orders, while the comparison of arrays
 * goes by position.
 */
const sortById = <Item extends { id?: unknown }>(items: Item[]) =>
  items.toSorted((a, b) => String(a.id).localeCompare(String(b.id)));

async function readDevice(page: Page): Promise<AccountState> {
  const state = await page.evaluate(
    async (keys) => ({
      settings: Object.fromEntries(keys.map((key) => [key, core.store.get(key as never)])),
      pinned: core.store.get('favOverlaysMobile'),
      favourites: (await core.userFavs.getAll()) as unknown as Record<string, unknown>[],
    }),
    Object.keys(settings),
  );
  return { ...state, favourites: sortById(state.favourites) };
}

async function readAccount(user: TestUser): Promise<AccountState> {
  // `askDataNode` turns an answer without content into an empty list, which has no `data` either.
  const { data = {} } = await askDataNode<{ data?: Record<string, unknown> }>(user, '/users/settings');
  // Settings that the account doesn't have are left out, so the final comparison doesn't ask
  // anything of the devices about them.
  const known = Object.keys(settings).filter((key) => `settings_${key}` in data);
  return {
    settings: Object.fromEntries(known.map((key) => [key, data[`settings_${key}`]])),
    pinned: (data.settings_favOverlaysMobile ?? []) as string[],
    favourites: sortById(await readCollection(user, 'favs')),
  };
}

/** The layers that a device has pinned without having heard yet that the account has them. */
const readUnanswered = ({ page }: SyncedDevice) =>
  page.evaluate(() => {
    type Change = { value: unknown; before?: string[]; isSeen?: boolean };
    const names = Object.keys(localStorage).filter((name) => name.startsWith('changes/'));
    const changes = names.map((name) => JSON.parse(localStorage.getItem(name) ?? '{}') as Change);
    // A change from `['a']` to `['a', 'layer7']` yields `layer7` until it is marked as seen.
    // Changes without a list in `before` are those of other settings.
    return changes.flatMap(({ value, before, isSeen }) =>
      before && !isSeen && Array.isArray(value)
        ? (value as string[]).filter((layer) => !before.includes(layer))
        : [],
    );
  });

/** Exchanges everything that waits, as a return to the app does. */
const exchange = (page: Page) =>
  page.evaluate(async () => {
    // The account's settings are merged in before the device's own are sent. The result tells only
    // whether the settings were sent; a failure with the favourites rejects the whole call.
    await core.cloudSync.loadAndMergeSettingFromCloud();
    const isSent = await core.cloudSync.storeSettings();
    await core.idbInstances.userFavsIdb.loadFromCloud();
    return isSent;
  });

// The time allowed grows with the run: 40 steps have six minutes, 1000 steps have 54.
test.each(seeds)(
  'each change of two users is in their account once, whatever the line and the servers do (%s)',
  { timeout: 240_000 + steps * 3000 },
  async (seed) => {
    const dice = new Dice(`devices ${seed}`);
    const users = [await createUser(), await createUser()];
    const accounts = new Map(users.map(({ id }) => [id, new ExpectedAccount()]));
    const devices = [await SyncedDevice.open('phone', 2), await SyncedDevice.open('tablet')];
    for (const device of devices) await device.signIn(users[0]!);
    /** Favourites that could not be added: their user tries again, on the same device. */
    let wishes: { device: SyncedDevice; userId: number; wish: Wish }[] = [];
    let pending: Promise<unknown>[] = [];

    async function add(device: SyncedDevice, page: Page, wish: Wish) {
      // The add is entered for the user that the page reports, who may differ from the one at the
      // start of the step. If the evaluation itself fails, the 0 stands for nobody, and the wish
      // is neither entered nor kept.
      const { userId, id } = await page.evaluate(actions.add, wish).catch(() => ({ userId: 0, id: null }));
      if (id) accounts.get(userId)!.add(id, wish);
      else if (userId) wishes.push({ device, userId, wish });
    }

    async function changeUser(device: SyncedDevice, next: TestUser, isBySignOut: boolean) {
      // Adds that are still under way belong to the present user and must end first. In the last
      // round this also ensures that those that failed are among the `wishes` before these are
      // gone through.
      await Promise.all(pending);
      pending = [];
      if (await device.getUserId()) await (isBySignOut ? device.signOut() : device.endSession());
      await device.signIn(next);
    }

    async function takeStep(step: number) {
      const device = dice.pick(devices);
      const page = dice.pick(device.pages);
      const userId = await page.evaluate(() => core.user.getUserId());
      const account = accounts.get(userId);
      const chance = dice.next();
      // One number chooses the action, by the width of its range: 0.4 pins a layer, 0.7 moves a
      // point of a route. A device without a known user signs one in whatever the number is;
      // offline it can't, and the step passes.
      if (!account || chance < 0.06) {
        if (!device.isOffline) await changeUser(device, dice.pick(users), dice.next() < 0.5);
      } else if (chance < 0.3) {
        const key = dice.pick(Object.keys(settings));
        const value = dice.pick(settings[key]!);
        const done = await page.evaluate(actions.set, [key, value] as [string, unknown]);
        accounts.get(done.userId)?.set(key, value);
      } else if (chance < 0.5) {
        const layer = `layer${step}`;
        // Read before the layer is taken off, since what the other device still believes at that
        // moment decides whether it may pin the layer again.
        const unanswered = await Promise.all(devices.filter((other) => other !== device).map(readUnanswered));
        const done = await page.evaluate(actions.pin, [layer, dice.next()] as [string, number]);
        // The device that has pinned it can't tell a lost request from a lost answer, and may pin it once more.
        const isRepeated = unanswered.flat().includes(done.removed ?? '');
        if (done.removed) accounts.get(done.userId)?.pin(done.removed, isRepeated && 'maybe');
        // A layer that was only moved is neither removed nor added, so nothing is entered for it.
        if (done.added) accounts.get(done.userId)?.pin(layer, true);
      } else if (chance < 0.65) {
        // Title and latitude come from the step, so that each favourite can be told from the
        // others: step 40 gives `Place 40` at 0.4.
        const place = { title: `Place ${step}`, lat: step / 100, lon: 10 };
        const route = `boat/${place.lat},10;20,10;30,10`;
        const adding = add(
          device,
          page,
          dice.next() < 0.5 ? { ...place, type: 'fav' } : { ...place, type: 'route', route },
        );
        // In about half of the cases the next steps run while the add is still on its way.
        if (dice.next() < 0.5) await adding;
        else pending.push(adding);
      } else if (chance < 0.73) {
        const id = dice.pick(account.listRoutes());
        const index = Math.floor(dice.next() * 3);
        const place = `${step / 1000},${index}`;
        // The account may have no route yet. The dice have been thrown by then, as they are in the
        // other steps that end early.
        if (!id) return;
        const done = await page.evaluate(actions.move, [id, index, place] as [string, number, string]);
        // The route was picked from the account of `userId`; if the page acted for someone else
        // meanwhile, the result says nothing about it.
        if (done.userId === userId && done.shown) account.move(id, index, place, done.shown);
      } else if (chance < 0.82) {
        const id = dice.pick(account.listFavourites());
        const [field, value] = dice.pick([
          ['title', `Name ${step}`],
          ['pin2top', step],
          ['pin2top', null],
        ] as const);
        if (!id) return;
        const done = await page.evaluate(actions.change, [id, { [field]: value }] as [string, object]);
        // A failed change is entered too, with its outcome, as is a failed removal below.
        if (done.userId === userId) account.change(id, field, value, done.isDone);
      } else if (chance < 0.85) {
        const id = dice.pick(account.listFavourites());
        if (!id) return;
        const done = await page.evaluate(actions.remove, [id] as [string]);
        if (done.userId === userId) account.remove(id, done.isDone);
      } else if (chance < 0.88) {
        // Faults and lost connections may make it fail here; only the exchanges of the last round
        // have to succeed.
        await exchange(page).catch(() => {});
      } else if (chance < 0.94) {
        const fault = dice.pick([...faults, null]);
        // The fault meets one device, which needn't be the one that this step has picked. Drawing
        // null sends an empty list and so ends the earlier faults.
        const path = `/users/*uid=${dice.pick(devices).id}`;
        await setFaults(seed, ...(fault ? [{ fault, path, delayMs: 50, times: 4 }] : []));
      } else {
        await device.setOffline(!device.isOffline);
      }
    }

    for (let step = 1; step <= steps; step++) await takeStep(step);

    // From here on nothing may fail any more, so the faults end before the devices go online and
    // begin to send.
    await setFaults(seed);
    for (const device of devices) await device.setOffline(false);
    for (const user of users) {
      // The first device has a second turn after the other one has sent its changes. At the end
      // both are signed in as this user, which the comparison below needs.
      for (const device of [...devices, devices[0]!]) {
        await changeUser(device, user, true);
        const isOwn = (wish: (typeof wishes)[number]) => wish.device === device && wish.userId === user.id;
        const own = wishes.filter(isOwn);
        // Taken out before they are tried again, since `add` puts a wish back when it fails once
        // more.
        wishes = wishes.filter((wish) => !isOwn(wish));
        for (const { wish } of own) await add(device, device.page, wish);
        expect(await exchange(device.page)).toBe(true);
      }
      const state = await readAccount(user);
      accounts.get(user.id)!.compare(state);
      for (const device of devices) {
        await exchange(device.page);
        // The account is the measure, and a device may have more settings than it. Polled, because
        // a page may show the exchanged state a little later.
        for (const page of device.pages) await expect.poll(() => readDevice(page)).toMatchObject(state);
      }
    }
    // `close` is taken off its device here, so it has to work without `this`.
    await Promise.all(devices.map(({ close }) => close()));
  },
);
