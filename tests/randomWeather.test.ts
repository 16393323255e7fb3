import { afterAll, beforeAll, test } from 'vitest';
import { Dice } from './stress/dice';
import { MapJudge } from './stress/MapJudge';
import { MapWalk } from './stress/MapWalk';
import type { MapKind } from './stress/openWeatherMap';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';

// `STRESS_ACTIONS=1000 STRESS_SEED=7 npm run test:app -- randomWeather` makes a long run.
const longRun = Number(process.env.STRESS_ACTIONS ?? 0);
const seed = process.env.STRESS_SEED ?? '1';
const kinds: MapKind[] = longRun ? ['phone', 'desktop', 'globe'] : ['phone', 'globe'];
/** Then the servers have another trouble. */
const changesPerWalk = 8;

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
