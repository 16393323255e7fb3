/*
 * Checks the tile cache with tiles that are plain strings and loads that end only when a test
 * settles them, so every state between asking and arriving can be looked at. Each test builds its
 * own cache through one helper, moves a view over it, settles some loads and compares what was
 * asked for, kept, freed or chosen for drawing. Time is faked throughout, so grace times pass only
 * when a test advances the clock. Caches gather in a shared list that is emptied and disposed
 * after each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { getCoordsKey, parseCoordsKey, type KeyedTileCoords } from './tileCoords';
import { TileCache } from './TileCache';

/**
 * Both corners belong to the view: (0, 0, 1, 0) at zoom 1 asks for 0_0_1 and 1_0_1.
 */
const rectangle = (left: number, top: number, right: number, bottom: number) => ({
  min: { x: left, y: top },
  max: { x: right, y: bottom },
});

/** A cache whose loads end when the test says so. */
function createCache() {
  const loads = new Map<string, { finish(tile: string | null): void; fail(error: Error): void }>();
  const signals = new Map<string, AbortSignal>();
  const deleted: string[] = [];
  const cache = new TileCache<string>(
    ({ key }, signal) =>
      new Promise((finish, fail) => {
        // A later load of the same key replaces the earlier entry, so tests clear this map to see
        // only new requests.
        loads.set(key, { finish, fail });
        signals.set(key, signal);
      }),
    ({ key }) => deleted.push(key),
  );
  // The list is declared further down, which works because this runs only inside tests, after the
  // module has been evaluated.
  caches.push(cache);
  const finish = async (...keys: string[]) => {
    // Each tile's content is its own key; a key that was never asked for is skipped.
    for (const key of keys) loads.get(key)?.finish(key);
    // Advancing by zero lets pending promise callbacks run, so the cache has stored the tile
    // before the test goes on.
    await vi.advanceTimersByTimeAsync(0);
  };
  return { cache, loads, signals, deleted, finish };
}

const caches: TileCache<string>[] = [];
const getKeys = (tiles: KeyedTileCoords[]) => tiles.map(getCoordsKey);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Disposal comes before the real timers return, because the cache's deletion interval was
  // started on the fake ones.
  for (const cache of caches.splice(0)) cache.dispose();
  vi.useRealTimers();
});

describe('loading', () => {
  test('a view is worked out once, unless forced', async () => {
    const { cache, loads, finish } = createCache();
    const onAllLoaded = vi.fn();
    cache.on('alltilesloaded', onAllLoaded);
    cache.update(rectangle(0, 0, 1, 0), 1);
    expect([...loads.keys()]).toEqual(['0_0_1', '1_0_1']);
    await finish('0_0_1');
    expect(onAllLoaded).not.toHaveBeenCalled();
    await finish('1_0_1');
    expect(onAllLoaded).toHaveBeenCalledOnce();
    // This removes the tile but leaves the remembered view hash, so the same update returns early
    // and only the forced one notices the gap.
    cache.forceDeleteTile({ x: 0, y: 0, z: 1 });
    loads.clear();
    cache.update(rectangle(0, 0, 1, 0), 1);
    expect(loads.size).toBe(0);
    cache.update(rectangle(0, 0, 1, 0), 1, true);
    expect([...loads.keys()]).toEqual(['0_0_1']);
  });

  test('an old tile stays until there is another in its place, and whatever fails', async () => {
    const { cache, loads, deleted, finish } = createCache();
    cache.update(rectangle(0, 0, 1, 0), 1);
    await finish('0_0_1');
    loads.get('1_0_1')!.finish(null);
    await vi.advanceTimersByTimeAsync(0);
    const renew = async (tile: string | null) => {
      loads.clear();
      // The predicate picks 0_0_1 by its content; 1_0_1 is loaded again because its load had
      // failed.
      cache.renew((old) => old === '0_0_1');
      // What is on its way is not asked for again.
      cache.renew(() => true);
      const asked = [...loads.keys()];
      for (const { finish } of loads.values()) finish(tile);
      await vi.advanceTimersByTimeAsync(0);
      return asked;
    };
    const first = { x: 0, y: 0, z: 1 };
    expect(await renew(null)).toEqual(['0_0_1', '1_0_1']);
    // A renewal that gives null leaves the former tile in place, so nothing is freed.
    expect([cache.getData(first), deleted]).toEqual(['0_0_1', []]);
    expect(await renew('newer')).toEqual(['0_0_1', '1_0_1']);
    // Only 0_0_1 is freed: 1_0_1 held null before, and there was nothing to hand back.
    expect([cache.getData(first), deleted]).toEqual(['newer', ['0_0_1']]);
    expect(cache.getOrderedTilePyramid(rectangle(0, 0, 1, 0), 1, 0, 0)).toHaveLength(2);
  });

  test('a load that the view no longer wants is aborted, and what it still gives is freed', async () => {
    const { cache, signals, deleted, finish } = createCache();
    const onLoaded = vi.fn();
    cache.on('tileloaded', onLoaded);
    cache.update(rectangle(0, 0, 0, 0), 2);
    cache.update(rectangle(3, 3, 3, 3), 2);
    expect(signals.get('0_0_2')?.reason).toBe('tile aborted: tile deleted');
    // The test's loader ignores its signal, so the aborted load still yields a tile, which goes
    // straight to the deletion callback.
    await finish('0_0_2');
    expect(deleted).toEqual(['0_0_2']);
    expect(onLoaded).not.toHaveBeenCalled();
    expect(cache.cachedTilesCount).toBe(0);
  });

  test('a failed tile stays failed and is not asked for again', async () => {
    const { cache, loads } = createCache();
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    cache.update(rectangle(0, 0, 0, 0), 0);
    loads.get('0_0_0')?.fail(new Error('gone'));
    await vi.advanceTimersByTimeAsync(0);
    expect(log).toHaveBeenCalledOnce();
    log.mockRestore();
    loads.clear();
    // Forcing passes the view check, but the failed tile is held as null and counts as present.
    cache.update(rectangle(0, 0, 0, 0), 0, true);
    expect(loads.size).toBe(0);
    const tile = { x: 0, y: 0, z: 0 };
    expect([cache.hasTile(tile), cache.getData(tile)]).toEqual([true, null]);
    expect(await cache.awaitTile(tile)).toEqual({ status: 'failed' });
  });

  test('waiting for a tile ends with the tile, an abort or the cache', async () => {
    const { cache, finish } = createCache();
    const abort = new AbortController();
    // Column -1 wraps to 1 at zoom 1, so this wait and the next share one request, and aborting
    // one must not end the other.
    const loaded = cache.awaitTile({ x: -1, y: 0, z: 1 });
    const aborted = cache.awaitTile({ x: 1, y: 0, z: 1 }, abort.signal);
    // No update asks for this tile, so only disposal can answer.
    const disposed = cache.awaitTile({ x: 0, y: 0, z: 5 });
    abort.abort();
    cache.update(rectangle(1, 0, 1, 0), 1);
    await finish('1_0_1');
    cache.dispose();
    expect(await Promise.all([loaded, aborted, disposed])).toEqual([
      { status: 'success', tile: '1_0_1' },
      { status: 'aborted' },
      { status: 'disposed' },
    ]);
  });
});

describe('dropping', () => {
  test('a tile that left the view stays five seconds, and on when it comes back', async () => {
    const { cache, deleted, finish } = createCache();
    cache.update(rectangle(0, 0, 1, 0), 2);
    await finish('0_0_2', '1_0_2');
    cache.update(rectangle(2, 0, 2, 0), 2);
    await vi.advanceTimersByTimeAsync(4000);
    // Wanting 1_0_2 again takes it off the deletion queue; 0_0_2 stays queued and is past its five
    // seconds at the six-second mark.
    cache.update(rectangle(1, 0, 2, 0), 2);
    expect(deleted).toEqual([]);
    await vi.advanceTimersByTimeAsync(2000);
    expect(deleted).toEqual(['0_0_2']);
  });

  test.each([
    ['none', []],
    ['preserveParents', ['4_4_3']],
    ['all', ['4_4_3', '0_0_0']],
  ] as const)('the mode "%s" drops %j around loaded wanted tiles', async (mode, expected) => {
    const { cache, deleted, finish } = createCache();
    cache.deleteWaitTimeSeconds = 0;
    cache.autoDeleteRedundantTiles = 'none';
    const [finer, root] = ['4_4_3', '0_0_0'].map(parseCoordsKey) as [KeyedTileCoords, KeyedTileCoords];
    cache.manualUpdate([finer, root], []);
    await finish('4_4_3', '0_0_0');
    cache.autoDeleteRedundantTiles = mode;
    // 4_4_3 lies below the wanted 2_2_2 and the root above all four, so both may stand in until
    // the wanted tiles arrive.
    cache.update(rectangle(1, 1, 2, 2), 2);
    expect(deleted).toEqual([]);
    await finish('1_1_2', '2_1_2', '1_2_2', '2_2_2');
    expect([...deleted].sort()).toEqual([...expected].sort());
  });
});

// The columns are the loaded tiles, the parent levels, the child levels and the tiles expected,
// coarser first.
test.each([
  ['the wanted tile alone', ['0_0_1', '0_0_2'], 6, 2, ['0_0_2']],
  ['its parent in reach', ['0_0_1'], 1, 2, ['0_0_1']],
  ['no parent out of reach', ['0_0_0'], 1, 2, []],
  [
    'all four children',
    ['0_0_1', '0_0_3', '1_0_3', '0_1_3', '1_1_3'],
    1,
    1,
    ['0_0_3', '1_0_3', '0_1_3', '1_1_3'],
  ],
  [
    'the parent below three children',
    ['0_0_1', '0_0_3', '1_0_3', '0_1_3'],
    1,
    1,
    ['0_0_1', '0_0_3', '1_0_3', '0_1_3'],
  ],
])('drawn for a missing tile: %s', async (_, loaded, parentLevels, childLevels, expected) => {
  const { cache, finish } = createCache();
  // The one wanted tile is 0_0_2, and its load stays open unless the row lists it.
  cache.update(rectangle(0, 0, 0, 0), 2);
  cache.manualUpdate(loaded.map(parseCoordsKey), []);
  await finish(...loaded);
  // With three children loaded, the gap at 1_1_3 leaves 0_0_2 uncovered at level 2; 0_0_1 is 2 - 1
  // = 1 level coarser, within reach, and is drawn too. The root would be 2 levels away, beyond a
  // limit of 1.
  expect(getKeys(cache.gatherForRendering(parentLevels, childLevels))).toEqual(expected);
});
