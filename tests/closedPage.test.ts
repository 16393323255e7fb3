/*
 * Checks that favourites survive a page that is reloaded in the middle of its work. Each test
 * makes a user, holds up a request at a chosen moment, reloads, and then polls the server's
 * collection until it shows the change. The page must also have raised no complaints by the end.
 */
import { expect, inject, test } from 'vitest';
import { chooseInStarMenu } from './support/chooseInStarMenu';
import { holdRequests } from './support/holdRequests';
import { openApp, waitUntilDrawn } from './support/openApp';
import { openCore, startCore } from './support/openCore';
import { createUser, signedInAs } from './support/signIn';
import { readCollection } from './support/userData';

test('a favourite that is being added or removed on a slow line outlasts a reload', async () => {
  const user = await createUser();
  const { page, complaints, close } = await openCore('phone', signedInAs(user));
  const readDevice = () => page.evaluate(() => core.userFavs.getAll());
  const setFaults = (...faults: object[]) =>
    fetch(`${inject('appUrl')}/sandbox/control`, {
      method: 'POST',
      body: JSON.stringify({ scope: user.token, faults }),
    });
  const reloadDuring = async (change: () => unknown) => {
    // Slows one matching request of this user, so the reload falls between sending and answering.
    await setFaults({ fault: 'slow', path: `/data/favs*token2=${user.token}`, times: 1 });
    const isSent = page.waitForRequest(
      (request) => /data\/favs/.test(request.url()) && request.method() !== 'GET',
    );
    // The function travels as source text and cannot use variables of this test. `void` drops its
    // promise, as waiting for the change to finish would defeat the purpose.
    await page.evaluate(`void (${String(change)})()`);
    await isSent;
    await page.reload();
    await startCore(page);
  };

  await reloadDuring(() => core.userFavs.add({ type: 'fav', title: 'Prague', lat: 50, lon: 14 }));
  await expect.poll(() => readCollection(user, 'favs')).toHaveLength(1);
  // Loading from the cloud again shows that the device and the server agree on one favourite and
  // that no duplicate appears.
  await page.evaluate(() => core.idbInstances.userFavsIdb.loadFromCloud());
  expect(await readDevice()).toHaveLength(1);

  await reloadDuring(async () => core.userFavs.remove((await core.userFavs.getAll())[0]!.id));
  await expect.poll(() => readCollection(user, 'favs')).toEqual([]);
  await page.evaluate(() => core.idbInstances.userFavsIdb.loadFromCloud());
  expect(await readDevice()).toEqual([]);
  expect(complaints).toEqual([]);
  await close();
});

test.each([
  ['the name of its place is', /reverse\/v3.*\/14\b/],
  ['the favourites are', /data\/favs/],
])('a star outlasts a reload while %s still being asked for', async (_, question) => {
  const user = await createUser();
  const app = await openApp('/#/50.080/14.420', 'phone', signedInAs(user));
  const { page, complaints, close } = app;
  await waitUntilDrawn(app);
  const answerNow = await holdRequests(page, question);
  // Listening begins before the tap, so that a request sent at once is not missed.
  const isAsked = page.waitForRequest(question);
  await chooseInStarMenu(page, (star) => star.tap(), 'Add to Favorites');
  await isAsked;
  await page.reload();
  // The answer is released after the reload, so the page that asked is already gone, yet the
  // favourite must still arrive with its title and country.
  answerNow();
  await expect
    .poll(() => readCollection(user, 'favs'))
    .toMatchObject([{ title: expect.stringContaining('Prague'), cc: 'cz' }]);
  expect(complaints).toEqual([]);
  await close();
});
