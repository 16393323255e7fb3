/*
 * Sends walkers with different screens and users through shuffled stops of the app while its
 * servers answer with faults or planted markup. The dice shape each visit; a walk goes on until it
 * has done its actions, then checks that nothing is lost and that no finding has gathered. The
 * walks run at the same time against one served day, which starts before them and stops after the
 * last.
 */
import { afterAll, beforeAll, test } from 'vitest';
import { Dice } from './stress/dice';
import { outages, plantings, troubles, type Trouble } from './stress/FaultyServers';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';
import { pairs, stops } from './stress/stops';
import { Walk, type Visit, type Walker } from './stress/Walk';

// `STRESS_ACTIONS=10000 STRESS_SEED=7 npm run test:app -- randomUse` makes a long run, in part a hasty one.
const longRun = Number(process.env.STRESS_ACTIONS ?? 0);
const seed = process.env.STRESS_SEED ?? '1';

const walks: (Walker & { against: 'faults' | 'markup' })[] = [
  { screen: 'phone', user: 'member', against: 'faults' },
  { screen: 'desktop', user: 'member', against: 'markup' },
  { screen: 'tablet', user: 'guest', against: 'faults' },
  { screen: 'desktop', user: 'member', against: 'faults' },
  { screen: 'phone', user: 'member', against: 'markup' },
  { screen: 'phone', user: 'newcomer', against: 'faults' },
];
/**
 * A short run takes the first three walks, so their order matters: they cover all three screens,
 * two of the users and both faults and markup.
 */
const chosen = longRun ? walks : walks.slice(0, 3);
/** In visits. */
const comparedEvery = longRun ? 2 : 4;
/**
 * Rounded up, so the walks together reach the number asked for: 10000 over six walks makes 1667
 * for each.
 */
const actionsPerWalk = longRun ? Math.ceil(longRun / chosen.length) : 24;

let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay('2026-01-20T13:10Z');
});
afterAll(() => day.stop());

test.concurrent.for(chosen)(
  'nothing breaks on a $screen under a $user’s random use, with $against from the servers',
  { timeout: 900_000 + longRun * 1000 },
  async ({ against, ...walker }, { expect, onTestFinished }) => {
    const dice = new Dice([seed, walker.screen, walker.user, against].join());
    const walk = new Walk(day, walker);
    await walk.start(dice.for('files'));
    onTestFinished(walk.close);
    // Proves first that planted markup is noticed; without that, an empty list of findings would
    // mean little here.
    if (against === 'markup')
      expect((await walk.tryDetection()).join()).toContain('Planted markup: img in <p>');
    const here = stops.filter(({ only }) => only !== (walker.screen === 'desktop' ? 'touch' : 'desktop'));
    const tour = dice.shuffle(here, ({ name }) => name);
    const kinds: (Trouble | undefined)[] =
      against === 'faults' ? [...troubles, undefined] : [...plantings, 'prose'];

    for (let index = 0; walk.actionCount < actionsPerWalk; index++) {
      const stop = tour[index % tour.length]!;
      // Names the round as well as the stop, so a stop that comes again gets other dice: with 10
      // stops, index 23 is the fourth stop in round 2, counted from 0.
      const plan = dice.for(`${stop.name} ${Math.floor(index / tour.length)}`);
      const visit: Visit = {
        stop,
        actions: longRun ? plan.pick([3, 6, 20]) : 4,
        trouble: longRun ? plan.pick(kinds) : kinds[index % kinds.length],
        share: against === 'markup' ? 1 : plan.pick([0.3, 0.6, 1]),
        troubleFrom: against === 'markup' ? 0 : plan.pick([0, 0, 1, 3]),
        restarts: plan.next() < 0.08,
        isHasty: longRun > 0 && plan.next() < 0.7,
        staysSilent: longRun > 0 && plan.next() < 0.4,
      };
      await walk.visit(visit, plan);
      // The questions of a first start lie over the rest.
      const isComparable = against === 'faults' && walker.user !== 'newcomer';
      // In a short run this holds at index 3, 7 and so on, after the visit of that turn.
      if (isComparable && index % comparedEvery === comparedEvery - 1)
        await walk.compare(plan.pick(pairs), plan.pick(outages), plan.pick([0.3, 0.6, 1]), plan);
    }
    await walk.checkNothingIsLost();

    const { actionCount, screensReached, servers } = walk;
    const figures = { actionCount, screens: [...screensReached], faults: Object.fromEntries(servers.counts) };
    if (longRun) process.stdout.write(`${JSON.stringify(figures)}\n`);
    expect(Object.fromEntries(walk.findings)).toEqual({});
    // Some screens ask for nothing while theirs lasts.
    expect(servers.counts.size, 'kinds of trouble that were met').toBeGreaterThan(1);
  },
);
