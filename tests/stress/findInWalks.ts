import { Dice } from './dice';

/** How many changes a long run makes; 0 for the short one of the suite. */
export const longRun = Number(process.env.STRESS_ACTIONS ?? 0);
const seed = process.env.STRESS_SEED ?? '1';
/** Then the servers have another trouble. */
const changesPerWalk = 8;

interface Run<Sight> {
  kind: string;
  /** Of so many kinds, which share the changes of a long run. */
  kindCount: number;
  walk: { walk(changes: number, dice: Dice): Promise<(Sight & { trail: string })[]> };
  judge: { findUntruths(sight: Sight): Promise<string[]> };
}

/** Walks until all changes are made; yields what the judge has found, each with the way there. */
export async function findInWalks<Sight>(run: Run<Sight>): Promise<string[]> {
  const { kind, kindCount, walk, judge } = run;
  const findings: string[] = [];
  let changes = 0;
  do {
    for (const sight of await walk.walk(changesPerWalk, new Dice([seed, kind, changes].join()))) {
      const found = (await judge.findUntruths(sight)).map((what) => `${what} (${sight.trail})`);
      findings.push(...found);
      // A long run tells at once.
      if (longRun) process.stdout.write(found.map((line) => `${changes} ${kind}: ${line}\n`).join(''));
    }
    changes += changesPerWalk;
  } while (changes < longRun / kindCount);
  if (longRun) process.stdout.write(`${changes} changes on ${kind}\n`);
  return findings;
}
