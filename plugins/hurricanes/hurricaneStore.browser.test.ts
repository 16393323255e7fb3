/*
 * Runs the real store against a replaced fetch whose answers hang on two variables, `names` and
 * `unreadable`. The test loads the list and one detail, then refreshes after changes to those
 * variables and compares the state with the one before. The steps build on each other, so their
 * order matters.
 */
import { utils } from '@kovraCore';
import { get } from 'svelte/store';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hurricaneStore, type HurricaneState } from './hurricaneStore';

test('storms that stay open are brought up to date without a step back, and stay when that fails', async () => {
  // Only Date is faked, so timers, and with them the polling below, go on running.
  vi.useFakeTimers({ toFake: ['Date'] });
  let names: Record<string, string> | null = { a: 'Alika', b: 'Bopha', c: 'Cora' };
  let unreadable: string | undefined;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    if (!names) throw new TypeError('Failed to fetch');
    const describe = (id: string) => ({ id, name: names![id], lat: 15, lon: 140, windSpeed: 30 });
    const id = /storms\/(\w)/.exec(String(address))?.[1];
    if (!id) {
      // An entry with nothing but an id fails the list's shape, so the list counts as not whole.
      return Response.json({
        storms: Object.keys(names).map((id) => (id === unreadable ? { id } : describe(id))),
        models: { gfs: { shortName: 'GFS' } },
        defaultCircles: { 12: 50 },
      });
    }
    const history = [{ ...describe(id), time: new Date(0).toISOString() }];
    const forecast = [{ modelIdentifier: 'gfs', reftime: history[0]!.time, records: [] }];
    return Response.json({ ...describe(id), history, forecast });
  });
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  const seen: HurricaneState[] = [];
  const stop = hurricaneStore.subscribe((state) => void seen.push(state));
  await expect.poll(() => get(hurricaneStore).status).toBe('Done');
  await hurricaneStore.loadHurricaneDetail('a');
  const { hurricanes: former } = get(hurricaneStore);

  vi.setSystemTime(Date.now() + 10 * utils.tsMinute);
  names = { a: 'Alika II', b: 'Bopha', d: 'Dora' };
  seen.length = 0;
  await hurricaneStore.refresh();
  // `loadHurricaneDetail` would pass through 'Loading'; a refresh must not show that to any
  // subscriber.
  expect(new Set(seen.map(({ hurricaneStatuses }) => hurricaneStatuses.a))).toEqual(new Set(['Done']));
  const updated = get(hurricaneStore);
  expect(updated.hurricanes).toMatchObject({
    a: { title: 'Alika II', availableModels: [{ title: 'GFS' }] },
    d: { title: 'Dora' },
  });
  expect(Object.keys(updated.hurricanes)).toEqual(['a', 'b', 'd']);
  // The same object, not just an equal one: the map layer compares by identity to keep an icon.
  expect(updated.hurricanes.b).toBe(former.b);
  expect(updated.isOutdated).toBe(false);

  vi.setSystemTime(Date.now() + 10 * utils.tsMinute);
  unreadable = 'd';
  await hurricaneStore.refresh();
  expect(get(hurricaneStore)).toEqual({ ...updated, isOutdated: true });
  unreadable = undefined;
  // The clock stands still here, so this passes only if an outdated state makes the list bypass
  // the cache.
  await hurricaneStore.refresh();
  expect(get(hurricaneStore)).toEqual(updated);

  vi.setSystemTime(Date.now() + 10 * utils.tsMinute);
  names = null;
  await hurricaneStore.refresh();
  expect(get(hurricaneStore)).toEqual({ ...updated, isOutdated: true });
  stop();
});
