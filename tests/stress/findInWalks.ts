import { Dice } from './dice';
import type { FaultyServers } from './FaultyServers';

/** How many changes a long run makes; 0 for the short one of the suite. */
export const longRun = Number(process.env.STRESS_ACTIONS ?? 0);
const { STRESS_SEED } = process.env;
/** Then the servers have another trouble. */
const changesPerWalk = 8;

interface Run<Sight> {
  kind: string;
  /** Of so many kinds, which share the changes of a long run. */
  kindCount: number;
  walk: {
    walk(changes: number, dice: Dice): Promise<(Sight & { trail: string })[]>;
    /** Whether a walk makes each kind of change. */
    triesAll?: (changes: number, dice: Dice) => boolean;
    servers?: FaultyServers;
  };
  judge: { findUntruths(sight: Sight): Promise<string[]> };
}

/** The short run takes the first seed with which it leaves nothing out. */
function findSeed({ kind, walk }: Run<unknown>): string {
  if (longRun || !walk.triesAll) return '1';
  for (let seed = 1; seed < 100_000; seed++)
    if (walk.triesAll(changesPerWalk, new Dice([seed, kind, 0].join()))) return `${seed}`;
  throw new Error(`A walk of ${changesPerWalk} changes is too short for all kinds on ${kind}`);
}

/** Walks until all changes are made; yields what the judge has found, each with the way there. */
export async function findInWalks<Sight>(run: Run<Sight>): Promise<string[]> {
  const { kind, kindCount, walk, judge } = run;
  const seed = STRESS_SEED ?? findSeed(run);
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
  if (walk.servers?.counts.size === 0) findings.push('No server has failed on the way');
  return findings;
}
