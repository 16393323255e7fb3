/*
 * Takes a random walk over the weather map for each kind and expects that its judge finds nothing.
 * The kinds run at the same time and share one served day, but each has a walk and a judge of its
 * own. A long run adds the desktop.
 */
import { afterAll, beforeAll, test } from 'vitest';
import { findInWalks, longRun } from './stress/findInWalks';
import { MapJudge } from './stress/MapJudge';
import { MapWalk } from './stress/MapWalk';
import type { MapKind } from './stress/openWeatherMap';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';

// `STRESS_ACTIONS=1000 STRESS_SEED=7 npm run test:app -- randomWeather` makes a long run.
const kinds: MapKind[] = longRun ? ['phone', 'desktop', 'globe'] : ['phone', 'globe'];

let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay('2026-01-20T13:10Z');
});
afterAll(() => day.stop());

test.concurrent.for(kinds)(
  'whatever stands on the map of a %s belongs to what was asked for, or is missing',
  { timeout: 900_000 + longRun * 10_000 },
  async (kind, { expect, onTestFinished }) => {
    const [walk, judge] = await Promise.all([MapWalk.open(day, kind), MapJudge.open(day, kind)]);
    // Closes both after a failed expectation too.
    onTestFinished(async () => void (await Promise.all([walk.close(), judge.close()])));
    const findings = await findInWalks({ kind, kindCount: kinds.length, walk, judge });
    expect(findings).toEqual([]);
  },
);
