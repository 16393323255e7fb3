import { test } from 'vitest';
import { Dice } from './stress/dice';
import type { RadarKind } from './stress/openRadar';
import { RadarJudge } from './stress/RadarJudge';
import { RadarWalk } from './stress/RadarWalk';
import { serveOnFixedDay } from './stress/serveOnFixedDay';

// `STRESS_ACTIONS=1000 STRESS_SEED=7 npm run test:app -- randomRadar` makes a long run.
const longRun = Number(process.env.STRESS_ACTIONS ?? 0);
const seed = process.env.STRESS_SEED ?? '1';
const kinds: RadarKind[] = longRun ? ['phone', 'desktop'] : ['phone'];
/** Then the servers have another trouble. */
const changesPerWalk = 8;

test.concurrent.for(kinds)(
  'whatever stands on the radar of a %s belongs to the time that it tells, or is missing',
  { timeout: 900_000 + longRun * 10_000 },
  async (kind, { expect, onTestFinished }) => {
    const day = await serveOnFixedDay('2026-07-20T13:37:30Z');
    onTestFinished(() => day.stop());
    const judge = new RadarJudge(day, kind);
    const walk = await RadarWalk.open(day, kind);
    onTestFinished(async () => void (await Promise.all([walk.close(), judge.close()])));
    const findings: string[] = [];
    let changes = 0;
    do {
      for (const { trail, ...sight } of await walk.walk(
        changesPerWalk,
        new Dice([seed, kind, changes].join()),
      )) {
        const found = (await judge.findUntruths(sight)).map((what) => `${what} (${trail})`);
        findings.push(...found);
        // A long run tells at once.
        if (longRun) process.stdout.write(found.map((line) => `${changes} ${kind}: ${line}\n`).join(''));
      }
      changes += changesPerWalk;
    } while (changes < longRun / kinds.length);
    if (longRun) process.stdout.write(`${changes} changes on ${kind}\n`);
    expect(findings).toEqual([]);
  },
);
