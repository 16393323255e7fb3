import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { openCore, startCore } from './support/openCore';
import { createUser, signedInAs } from './support/signIn';
import { openTab } from './support/SyncedDevice';

declare global {
  var isSignInClosed: boolean | undefined;
}

const readState = (page: Page) =>
  page.evaluate(async () => ({
    user: core.user.getUsername(),
    hourFormat: core.store.get('hourFormat'),
    favourites: (await core.userFavs.getAll()).map(({ title }) => title),
  }));

test('two tabs agree on the favourites and on who is signed in', async () => {
  const user = await createUser();
  const { page, complaints, close } = await openCore('phone', signedInAs(user));
  const tab = await openTab(page);
  await expect.poll(() => readState(tab)).toMatchObject({ user: user.username, favourites: [] });

  await page.evaluate(async () => {
    await core.userFavs.add({ type: 'fav', title: 'Prague', lat: 50, lon: 14 });
    await core.idbInstances.userFavsIdb.loadFromCloud();
    core.store.set('hourFormat', '12h');
    await core.cloudSync.storeSettings();
  });
  await expect.poll(() => readState(tab)).toMatchObject({ favourites: ['Prague'] });
  const star = () =>
    core.userFavs.toggle({ lat: 50, lon: 14 }, { type: 'fav', title: 'Praha', lat: 50, lon: 14 });
  expect(await tab.evaluate(star)).toBe(false);

  const restart = tab.waitForEvent('load');
  await page.evaluate(() => core.user.logout());
  await restart;
  for (const each of [page, tab]) {
    await each.reload();
    await startCore(each);
    expect(await readState(each)).toEqual({ user: '', hourFormat: '24h', favourites: [] });
  }

  await tab.evaluate(() => {
    core.broadcast.on('rqstClose', (ident) => (globalThis.isSignInClosed ||= ident === 'login'));
  });
  await page.evaluate(async ({ email, password }) => {
    await core.userFavs.add({ type: 'fav', title: 'Brno', lat: 49, lon: 16 });
    const answer = await core.http.post(`${core.servers.account}/api/login`, { data: { email, password } });
    await core.user.handleLoginResponse(answer as never, 'email');
  }, user);
  await expect.poll(() => tab.evaluate(() => isSignInClosed)).toBe(true);
  const known = { user: user.username, hourFormat: '12h', favourites: ['Brno'] };
  /** Whoever turns to the other tab makes it ask the account for what has changed. */
  const readAtReturn = async () => {
    await tab.evaluate(() => {
      for (const isVisible of [false, true]) core.store.set('visibility', isVisible);
    });
    return readState(tab);
  };
  await expect.poll(readAtReturn).toEqual(known);
  expect(complaints).toEqual([]);
  await close();
});
