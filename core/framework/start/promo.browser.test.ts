/*
 * Checks the display rules and counters of promotions against the browser's own store and, in the
 * last test, a sandbox account. Random ids keep the counters of one test out of another. That last
 * test is one sequence: each stage builds on the counts which the stage before left on the device
 * and in the account.
 */
import { expect, test } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import { seenPromosIdb } from '../../foundation/collections/idbInstances';
import * as authParams from '../../foundation/network/authParams';
import * as http from '../../foundation/network/http';
import { tsDay, tsHour } from '../../foundation/utils';
import { type DisplayCounter, followAccount, hitCounter, neverSee, shouldDisplayPromo } from './promo';

test.each([
  ['never shown', 0, 0, { counter: 1 }, true],
  ['shown as often as it may be', 3, 2 * tsDay, { counter: 3 }, false],
  ['shown less often', 2, tsHour, { counter: 3 }, true],
  ['shown too lately', 2, tsHour, { counter: 200, delay: 3 * tsDay }, false],
  ['past its end', 0, 0, { counter: 1, end: Date.now() - tsDay }, false],
])('a promotion that was %s', async (_, displayed, agoMs, rules, expected) => {
  const id = `promo-${crypto.randomUUID()}`;
  // A count of 0 stores nothing, so that row also covers a promotion without a record.
  if (displayed) await seenPromosIdb.put(id, { id, displayed, ts: Date.now() - agoMs });
  expect(await shouldDisplayPromo({ id, ...rules })).toBe(expected);
});

test('what the user has had enough of never shows again', async () => {
  const id = `promo-${crypto.randomUUID()}`;
  await hitCounter(id, false);
  expect(await shouldDisplayPromo({ id, counter: 5 })).toBe(true);
  neverSee(id);
  // `neverSee` returns before its write is done, hence the poll. It stores 1000, which is not
  // below 200.
  await expect.poll(() => shouldDisplayPromo({ id, counter: 200 })).toBe(false);
});

test('what the user has had enough of on one device does not show on their next one', async () => {
  authParams.init();
  await registerUser();
  const id = `promo-${crypto.randomUUID()}`;
  // Goes straight to the account and past this device's store, as another device would; 1000 is
  // the count that `neverSee` writes.
  const countElsewhere = (id: string, displayed = 1000) =>
    http.put(`/users/v1/data/promos/${id}`, { data: { id, displayed, ts: Date.now() } });
  const readCount = async (id: string) => {
    type Items = { id: string; value: DisplayCounter }[];
    const { data } = await http.get<Items>('/users/v1/data/promos', { cache: false });
    return data.find((item) => item.id === id)?.value.displayed;
  };
  const isShown = (id: string) => shouldDisplayPromo({ id, counter: 200 });
  await countElsewhere(id);
  // This device still has no record, so its count is 0 until `followAccount` has loaded the
  // account's.
  expect(await isShown(id)).toBe(true);
  followAccount();
  await expect.poll(() => isShown(id)).toBe(false);

  // Dismissed while the account can't be reached.
  await setFaults({ fault: 500, path: '/promos/' });
  const dismissed = `promo-${crypto.randomUUID()}`;
  neverSee(dismissed);
  await expect.poll(() => isShown(dismissed)).toBe(false);
  await setFaults();
  await countElsewhere(`promo-${crypto.randomUUID()}`);
  expect(await seenPromosIdb.loadFromCloud()).toBe(true);
  expect(await isShown(dismissed)).toBe(false);
  // The dismissal that met the 500 has now reached the account too.
  expect(await readCount(dismissed)).toBe(1000);

  // A device that has not heard of it yet shows it once more, and counts on from what it knows.
  await countElsewhere(dismissed, 1);
  // The account says 1 and this device 1000: `loadCounters` reads its own counts before the load,
  // and writes back one that is higher than what the load left.
  followAccount();
  await expect.poll(() => readCount(dismissed)).toBe(1000);
  await expect.poll(() => isShown(dismissed)).toBe(false);
});
