/*
 * Takes a random walk over the radar for each kind of screen and fails on whatever its judge finds
 * amiss. Walk and judge work on one day that is served for this test alone, and an empty list of
 * findings passes.
 */
import { test } from 'vitest';
import { findInWalks, longRun } from './stress/findInWalks';
import type { RadarKind } from './stress/openRadar';
import { RadarJudge } from './stress/RadarJudge';
import { RadarWalk } from './stress/RadarWalk';
import { serveOnFixedDay } from './stress/serveOnFixedDay';

// `STRESS_ACTIONS=1000 STRESS_SEED=7 npm run test:app -- randomRadar` makes a long run.
const kinds: RadarKind[] = longRun ? ['phone', 'desktop'] : ['phone'];

test.concurrent.for(kinds)(
  'whatever stands on the radar of a %s belongs to the time that it tells, or is missing',
  { timeout: 900_000 + longRun * 10_000 },
  async (kind, { expect, onTestFinished }) => {
    const day = await serveOnFixedDay('2026-07-20T13:37:30Z');
    onTestFinished(() => day.stop());
    const judge = new RadarJudge(day, kind);
    const walk = await RadarWalk.open(day, kind);
    // Vitest calls these hooks in reverse order, so both pages close before the day stops.
    onTestFinished(async () => void (await Promise.all([walk.close(), judge.close()])));
    const findings = await findInWalks({ kind, kindCount: kinds.length, walk, judge });
    expect(findings).toEqual([]);
  },
);
