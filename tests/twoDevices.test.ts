import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { openCore, startCore } from './support/openCore';

/** Settings that travel with the account, and values to choose from. */
const settings: Record<string, unknown[]> = {
  englishLabels: [true, false],
  numDirection: [true, false],
  hourFormat: ['12h', '24h'],
  pickerMobileTimeout: ['3', '6', '9', '12'],
  detailDefaultDisplay: ['table', 'meteogram', 'waves', 'wind'],
  favOverlaysMobile: [['wind'], ['rain', 'temp'], []],
  homeLocation: [null, { lat: 50, lon: 14 }, { lat: -33, lon: 151 }],
  metric_temp: ['°C', '°F'],
};

const credentials = { email: 'ada@example.com', password: 'Password1' };

/** The same sequence in every run with the same seed. */
function createRandom(seed: number) {
  let state = seed;
  const random = () => {
    state = (state * 1664525 + 1013904223) % 2 ** 32;
    return state / 2 ** 32;
  };
  return { random, pick: <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]! };
}

const setFaults = (scope: string, ...faults: object[]) =>
  fetch(`${inject('appUrl')}/sandbox/control`, { method: 'POST', body: JSON.stringify({ scope, faults }) });

async function signIn(page: Page, path: string, data: object): Promise<void> {
  await page.evaluate(
    async ([path, data]) => {
      const answer = await core.http.post(core.servers.account + path, { data });
      await core.user.handleLoginResponse(answer as never, 'email');
    },
    [path, data] as const,
  );
}

/** Starts the app anew and waits until it has exchanged everything with the account. */
async function restart(page: Page): Promise<void> {
  await page.reload();
  await startCore(page);
  await page.evaluate(async () => {
    const { cloudSync, idbInstances } = core;
    await cloudSync.loadAndMergeSettingFromCloud();
    await cloudSync.storeSettings();
    await idbInstances.userFavsIdb.loadFromCloud();
  });
}

const readDevice = (page: Page) =>
  page.evaluate(
    async (keys) => ({
      settings: Object.fromEntries(keys.map((key) => [key, core.store.get(key as never)])),
      favourites: (await core.userFavs.getAll()).sort((a, b) => a.id.localeCompare(b.id)),
    }),
    Object.keys(settings),
  );

const readAccount = (page: Page) =>
  page.evaluate(async (keys) => {
    const { data } = await core.http.get<{ data: Record<string, unknown> }>('/users/settings?storeTs=0&all');
    const favourites = await core.http.get<{ value: { id: string } }[]>('/users/v1/data/favs?storeTs=0');
    return {
      settings: Object.fromEntries(keys.map((key) => [key, data.data[`settings_${key}`]])),
      favourites: favourites.data.map(({ value }) => value).sort((a, b) => a.id.localeCompare(b.id)),
    };
  }, Object.keys(settings));

test.each([1, 2])(
  'two devices end equal and complete, whatever the network does (%i)',
  async (seed) => {
    const { random, pick } = createRandom(seed);
    const account = { ...credentials, email: `${seed}${credentials.email}` };
    const devices = await Promise.all([openCore(), openCore('tablet')]);
    const pages = devices.map(({ page }) => page);
    const [phone, tablet] = pages as [Page, Page];
    const form = { ...account, username: `ada${seed}`, passwordConfirm: account.password };
    await signIn(phone, '/api/register', form);
    await signIn(tablet, '/api/login', account);

    const ids = await Promise.all(pages.map((page) => page.evaluate(() => core.device.getDeviceID())));

    const latest = new Map<string, unknown>();
    /** Titles that each place may have: an answer that gets lost leaves open whether the change was made. */
    const favourites = new Map<string, string[]>();
    const steps: Promise<void>[] = [];
    const offline = new Set<Page>();

    for (let step = 0; step < 60; step++) {
      const page = pick(pages);
      const chance = random();
      if (chance < 0.5) {
        const key = pick(Object.keys(settings));
        const value = pick(settings[key]!);
        // `forceChange`, so that choosing the value at hand again counts as the latest choice.
        const isTaken = await page.evaluate(
          async ([key, value]) => {
            // Two devices change nothing in the same millisecond.
            await core.utils.wait(2);
            return core.store.set(key as never, value as never, { forceChange: true });
          },
          [key, value] as const,
        );
        expect([key, value, isTaken]).toEqual([key, value, true]);
        latest.set(key, value);
      } else if (chance < 0.7) {
        const title = `Place ${step}`;
        const change = page.evaluate(async (title) => {
          const lat = Math.random() * 90;
          return core.userFavs.add({ type: 'fav', title, lat, lon: 10 }).catch(() => null);
        }, title);
        steps.push(change.then((id) => void (id && favourites.set(id, [title]))));
      } else if (chance < 0.8 && favourites.size) {
        const id = pick([...favourites.keys()]);
        const title = `New name ${step}`;
        const change = page.evaluate(([id, title]) => core.userFavs.update(id, { title }).catch(() => null), [
          id,
          title,
        ] as const);
        favourites.set(id, (await change) ? [title] : [...favourites.get(id)!, title]);
      } else if (chance < 0.85 && favourites.size) {
        const id = pick([...favourites.keys()]);
        await page.evaluate((id) => core.userFavs.remove(id).catch(() => {}), id);
        favourites.delete(id);
      } else if (chance < 0.88) {
        await page.evaluate(() => core.cloudSync.loadAndMergeSettingFromCloud());
      } else if (chance < 0.94) {
        const fault = pick(['slow', 'cut off', 500, 'truncated', 'twice', null]);
        const path = `/users/*uid=${pick(ids)}`;
        await setFaults(account.email, ...(fault ? [{ fault, path, delayMs: 50, times: 4 }] : []));
      } else {
        if (offline.has(page)) offline.delete(page);
        else offline.add(page);
        await page.context().setOffline(offline.has(page));
      }
    }
    await Promise.all(steps);
    await setFaults(account.email);
    for (const page of pages) await page.context().setOffline(false);
    for (const page of [phone, tablet, phone]) await restart(page);

    const [onPhone, onTablet, onAccount] = [
      await readDevice(phone),
      await readDevice(tablet),
      await readAccount(phone),
    ];
    expect(onTablet).toEqual(onPhone);
    expect(onPhone.favourites).toEqual(onAccount.favourites);
    for (const [key, value] of latest) {
      expect([key, onAccount.settings[key], onPhone.settings[key]]).toEqual([key, value, value]);
    }
    for (const [id, titles] of favourites) {
      expect(titles).toContain(onPhone.favourites.find((favourite) => favourite.id === id)?.title);
    }
    await Promise.all(devices.map(({ close }) => close()));
  },
  120_000,
);
