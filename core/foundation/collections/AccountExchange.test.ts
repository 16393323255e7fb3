import { expect, onTestFinished, test, vi } from 'vitest';
import type { Session } from '../../../sandbox/users/accounts';
import { Dice } from '../../../tests/stress/dice';
import { LateAccounts } from '../../../tests/support/LateAccounts';
import * as authParams from '../network/authParams';
import { store } from '../settings/store';
import type { Merge } from './AccountExchange';
import { IDB } from './IDB';
import { IdbConnection } from './IdbConnection';
import { listChanged, mergeFavourite, readParts, readRoute } from './records/favourite';

// `STRESS_SEED=7 STRESS_ACTIONS=1000 npx vitest run --project unit AccountExchange` makes a long run.
const steps = Number(process.env.STRESS_ACTIONS ?? 150);
const seeds = process.env.STRESS_SEED?.split(',') ?? Array.from({ length: 60 }, (_, index) => `${index + 1}`);

/** What is amended of a saved route: its view, the places of its points, and a field beside it. */
const routeParts = ['view', '0', '1', '2'] as const;
const parts = [...routeParts, 'pin2top'] as const;
/** Items that every user names alike, signed in or not. */
const marks = ['mark1', 'mark2'];

/** How often what happens: on a device that many share, and on that of one who plans routes. */
const habits = [
  {
    turn: 0.1,
    late: { lists: 0.1, changes: 0.2 },
    changes: { keep: 0.5, put: 0.2, remove: 0.1, add: 0.05, rename: 0.05, amend: 0.1 },
  },
  {
    turn: 0.01,
    late: { lists: 0.25, changes: 0.03 },
    changes: { keep: 0.05, put: 0.05, remove: 0.05, add: 0.05, rename: 0.1, amend: 0.7 },
  },
];

interface Item {
  id: string;
  title: number;
  /** Who was signed in when it was made. */
  by: number;
  type?: 'route';
  route?: string;
  pin2top?: string;
  updated?: number;
}

/** Each field that counts for itself. */
function readFields({ title, by, route, pin2top }: Item): Record<string, unknown> {
  const { view, coords } = readRoute(route ?? '');
  return { title, by, ...(route && { view, ...coords.split(';'), pin2top }) };
}

/** No two points of a route ever have the same place. */
const placeOf = (part: string, value: number) => (Number(part) >= 0 ? `${part}.${value},0` : `${value}`);

function changePart(route: string, part: (typeof routeParts)[number], value: string) {
  const { view, coords } = readRoute(route);
  if (part === 'view') return { view: value, coords };
  return { view, coords: coords.split(';').with(Number(part), value).join(';') };
}

interface ExpectedItem {
  isThere: boolean[];
  fields: Map<string, unknown[]>;
  /** What another device has changed last of each field. */
  elsewhere: Map<string, unknown>;
  /** Those of them that nobody has changed at the same time or since. */
  certain: Set<string>;
}

/** What one user's account is to hold: for each field the values that it may have, as what has failed may have arrived. */
class PlainAccount {
  private readonly items = new Map<string, ExpectedItem>();

  private create = (isThere: boolean[]): ExpectedItem => ({
    isThere,
    fields: new Map(),
    elsewhere: new Map(),
    certain: new Set(),
  });

  put(put: Item, isDone = true): void {
    const { id } = put;
    const item = this.items.get(id) ?? this.create([false]);
    this.items.set(id, { ...item, isThere: isDone ? [true] : [...item.isThere, true] });
    for (const [name, value] of Object.entries(readFields(put))) this.change(id, name, value, isDone);
  }

  /** The device has shown `shown`, and the account has `kept`. Of two changes at the same time either may be there. */
  amend(id: string, name: string, value: unknown, shown: unknown, kept: unknown): void {
    const { fields, elsewhere, certain } = this.items.get(id)!;
    if (shown === kept) elsewhere.delete(name);
    certain.delete(name);
    fields.set(name, elsewhere.has(name) ? [elsewhere.get(name), value] : [value]);
  }

  /** Yields whether another device can change it now. */
  changeElsewhere(id: string, name: string, value: unknown, kept: unknown): boolean {
    const { isThere, fields, elsewhere, certain } = this.items.get(id)!;
    if (!isThere.every(Boolean)) return false;
    const values = fields.get(name)!;
    if (values.at(-1) === kept) certain.add(name);
    else certain.delete(name);
    elsewhere.set(name, value);
    values.push(value);
    return true;
  }

  change(id: string, name: string, value: unknown, isDone = true): void {
    const { fields } = this.items.get(id)!;
    if (isDone) fields.set(name, [value]);
    else fields.get(name)?.push(value);
  }

  remove(id: string, isDone = true): void {
    const { isThere = [] } = this.items.get(id) ?? {};
    // What somebody has made while signed out may come in its place.
    this.items.set(id, this.create([...(isDone ? [] : isThere), false]));
  }

  /** Takes over what somebody has made while signed out. Only what the user lacks has a place there. */
  receive(id: string, item: Item | null): void {
    const known = this.items.get(id);
    if (known?.isThere.every(Boolean)) return;
    if (item) this.put(item, !known);
    else this.remove(id, !known);
  }

  compare(found: readonly Item[]): void {
    const foundIds = found.map(({ id }) => id);
    for (const [id, { isThere }] of this.items)
      expect([id, isThere]).toEqual([id, expect.arrayContaining([foundIds.includes(id)])]);
    this.compareFields(found);
    for (const item of found) {
      const { certain, elsewhere } = this.items.get(item.id)!;
      for (const name of certain)
        expect([item.id, name, readFields(item)[name]]).toEqual([item.id, name, elsewhere.get(name)]);
    }
  }

  compareFields(found: readonly Item[]): void {
    for (const item of found) {
      const { fields } = this.items.get(item.id) ?? {};
      expect(fields, item.id).toBeDefined();
      for (const [name, values] of fields!)
        expect([item.id, name, values]).toEqual([
          item.id,
          name,
          expect.arrayContaining([readFields(item)[name]]),
        ]);
    }
  }
}

test.each(seeds)(
  'each account holds what its user has changed, however late answers come and whoever signs in (%s)',
  async (seed) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    onTestFinished(() => {
      vi.useRealTimers();
      vi.unstubAllGlobals();
      vi.restoreAllMocks();
      for (const key of ['user', 'userToken'] as const) store.remove(key);
    });
    const dice = new Dice(`collections ${seed}`);
    const { turn, late, changes } = dice.pick(habits);
    const server = new LateAccounts(dice.for('line'), late);
    authParams.init();
    const users = ['ada', 'bea'].map((name) => server.register(`${name}${seed}`));
    const accounts = new Map(users.map(({ account }) => [account.id, new PlainAccount()]));
    // Without a database the device keeps all in memory, and nothing takes an uncertain time.
    const connection = new IdbConnection(`device${seed}`);
    const merge = mergeFavourite as unknown as Merge<Item>;
    const favs = new IDB<Item>({ storeId: 'userFavs', connection, backendApiEndpoint: 'favs', merge });
    const formerUsers = new Set<number>();
    /** The last one of them, whose collection the device has. */
    let owner = 0;
    /** What was changed while nobody was signed in; null for what was removed. */
    const nobodys = new Map<string, Item | null>();
    let loadCount = 0;

    const getUserId = () => store.get('user')?.id ?? 0;
    const settle = async () => {
      for (let i = 0; i < 5; i++) await new Promise((done) => setImmediate(done));
    };

    async function signIn({ account, token }: Session) {
      const { id } = account;
      store.set('userToken', token);
      void favs.takeOver(id);
      store.set('user', { id } as never);
      const expected = accounts.get(id)!;
      for (const [key, item] of nobodys) {
        if (owner !== id) expected.receive(key, item);
        else if (item) expected.put(item);
        else expected.remove(key);
      }
      nobodys.clear();
      owner = id;
      // The account can't have told this device of a collection that was never asked for.
      if (await favs.hasCopy()) expect([...formerUsers]).toContain(id);
      formerUsers.add(id);
    }

    function signOut() {
      // No request outlasts two sessions.
      server.loseOthers(store.get('userToken')!);
      store.remove('user');
      store.remove('userToken');
    }

    /** Notes what comes of a change that writes a whole item, or removes it. */
    function follow(change: Promise<unknown>, id: string, item: Item | null) {
      const account = accounts.get(getUserId());
      const note = (isDone: boolean) => {
        if (item) account?.put(item, isDone);
        else account?.remove(id, isDone);
        if (!account && isDone) nobodys.set(id, item);
      };
      change.then(
        () => note(true),
        () => note(false),
      );
    }

    /** As many at the same time as a return to the app brings. */
    function load() {
      if (loadCount >= 4) return;
      loadCount += 1;
      const end = () => void (loadCount -= 1);
      favs.loadFromCloud().then(end, end);
    }

    async function change(step: number) {
      const userId = getUserId();
      const account = accounts.get(userId);
      const make = (id: string): Item => ({ id, title: step, by: userId });
      const id = dice.pick(marks);
      const kind = dice.pickByShare(changes);
      if (kind === 'keep') return follow(favs.keep(id, make(id)), id, make(id));
      if (kind === 'put') return follow(favs.put(id, make(id)), id, make(id));
      const route = (await favs.getAll()).find(({ route }) => route !== undefined);
      const removedId = dice.pick([id, route?.id ?? id]);
      if (kind === 'remove') return follow(favs.remove(removedId), removedId, null);
      if (!account) return;
      if (kind === 'add' || !route) {
        const [view, ...points] = routeParts.map((part) => placeOf(part, 0));
        const route = `${view}/${points.join(';')}`;
        const added = { ...make(`route${step}`), type: 'route', route, pin2top: '0' } as const;
        return follow(favs.put(added.id, added), added.id, added);
      }
      if (kind === 'rename') {
        const renaming = favs.update([route.id], (item) => ({
          ...item,
          title: step,
          updated: Date.now(),
        }));
        return void renaming.then(
          ([isThere]) => isThere && account.change(route.id, 'title', step),
          () => account.change(route.id, 'title', step, false),
        );
      }
      const part = dice.pick(parts);
      // Often it is what the account had a moment before.
      const value = placeOf(part, dice.pick([0, 1, 2]));
      const former = readRoute(route.route!);
      const [changed, before] =
        part === 'pin2top'
          ? [{ pin2top: value }, { pin2top: route.pin2top }]
          : [listChanged(changePart(route.route!, part, value), former), readParts(former)];
      if (value === readFields(route)[part]) return;
      const kept = readKept(
        users.find((user) => user.account.id === userId)!,
        route.id,
      );
      account.amend(route.id, part, value, readFields(route)[part], kept && readFields(kept)[part]);
      const amendment = favs.amend<object>(route.id, changed, before);
      void amendment.then(load);
    }

    /** Another device has no late answers. */
    async function addElsewhere(step: number) {
      const user = dice.pick(users);
      const item = { id: `other${step}`, title: step, by: user.account.id };
      await server.put(user, item);
      accounts.get(item.by)!.put(item);
    }

    const readKept = (user: Session, id: string) =>
      (server.read(user) as unknown as Item[]).find((item) => item.id === id);

    /** What another device has read, and sends a moment later with a change of its own. */
    let opened: { user: Session; item: Item; step: number } | undefined;

    /**
     * Moves a single point, or shows another view. That may undo amendments unknowingly, but not whole items, which don't
     * come again; and nothing on its way undoes it.
     */
    async function changeElsewhere(step: number) {
      if (!opened || step - opened.step > 100) {
        const user = dice.pick(users);
        const item = dice.pick((server.read(user) as unknown as Item[]).filter(({ route }) => route));
        opened = item && { user, item, step };
        return;
      }
      const { user, item: kept } = opened;
      opened = undefined;
      await exchangeAll();
      const now = readKept(user, kept.id);
      if (nobodys.has(kept.id) || now?.title !== kept.title || now.by !== kept.by) return;
      const part = dice.pick(parts);
      const value = placeOf(part, step + 10);
      const account = accounts.get(user.account.id)!;
      if (!account.changeElsewhere(kept.id, part, value, readFields(kept)[part])) return;
      const change = () => {
        if (part === 'pin2top') return { pin2top: value };
        const { view, coords } = changePart(kept.route!, part, value);
        return { route: `${view}/${coords}` };
      };
      await server.put(user, { ...kept, ...change(), updated: Date.now() } as Item);
    }

    async function takeStep(step: number) {
      const shares = { turn, change: 0.25, load: 0.1, addElsewhere: 0.05, changeElsewhere: 0.2, wait: 0.4 };
      const does = dice.pickByShare(shares);
      if (does === 'turn' || (!getUserId() && dice.next() < 0.2))
        await (getUserId() ? signOut() : signIn(dice.pick(users)));
      else if (does === 'change') await change(step);
      else if (does === 'load') load();
      else if (does === 'addElsewhere') await addElsewhere(step);
      else if (does === 'changeElsewhere') await changeElsewhere(step);
      await settle();
      await server.takeStep();
      await settle();
    }

    async function exchangeAll() {
      const load = favs.loadFromCloud();
      do await settle();
      while (await server.catchUp());
      await load;
    }

    await signIn(users[0]!);
    for (let step = 1; step <= steps; step++) {
      vi.setSystemTime(Date.now() + 10);
      await takeStep(step);
      // A mark that somebody has made while signed out is shown until the account's own comes.
      const shown = (await favs.getAll()).filter(({ id }) => !marks.includes(id));
      accounts.get(getUserId())?.compareFields(shown);
    }
    for (const user of [...users, ...users]) {
      signOut();
      await signIn(user);
      await exchangeAll();
      const account = accounts.get(user.account.id)!;
      const found = server.read(user) as unknown as Item[];
      account.compare(found);
      expect(await favs.getAll()).toEqual(found);
    }
  },
);
