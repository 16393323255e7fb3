import { expect, test } from 'vitest';
import { seenPromosIdb } from '../../foundation/collections/idbInstances';
import { tsDay, tsHour } from '../../foundation/utils';
import { hitCounter, neverSee, shouldDisplayPromo } from './promo';

test.each([
  ['never shown', 0, 0, { counter: 1 }, true],
  ['shown as often as it may be', 3, 2 * tsDay, { counter: 3 }, false],
  ['shown less often', 2, tsHour, { counter: 3 }, true],
  ['shown too lately', 2, tsHour, { counter: 200, delay: 3 * tsDay }, false],
  ['past its end', 0, 0, { counter: 1, end: Date.now() - tsDay }, false],
])('a promotion that was %s', async (_, displayed, agoMs, rules, expected) => {
  const id = `promo-${crypto.randomUUID()}`;
  if (displayed) await seenPromosIdb.put(id, { id, displayed, ts: Date.now() - agoMs });
  expect(await shouldDisplayPromo({ id, ...rules })).toBe(expected);
});

test('what the user has had enough of never shows again', async () => {
  const id = `promo-${crypto.randomUUID()}`;
  await hitCounter(id, false);
  expect(await shouldDisplayPromo({ id, counter: 5 })).toBe(true);
  neverSee(id);
  await expect.poll(() => shouldDisplayPromo({ id, counter: 200 })).toBe(false);
});
