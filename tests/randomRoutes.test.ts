/*
 * Lets a user change routes at random on a phone and on a desktop, and expects no findings. The
 * seed and the kind name the dice, and each step draws from dice for its own number, so the same
 * seed asks for the same dice.
 */
import { test } from 'vitest';
import { Dice } from './stress/dice';
import { RouteWalk } from './stress/RouteWalk';

// `STRESS_ACTIONS=500 STRESS_SEED=7 npm run test:app -- randomRoutes` makes a long run.
const steps = Number(process.env.STRESS_ACTIONS ?? 30);
const seed = process.env.STRESS_SEED ?? '14';

test.concurrent.for(['phone', 'desktop'] as const)(
  'on a %s a route changes only when its user changes it, whatever else they do',
  { timeout: 480_000 + steps * 20_000 },
  async (kind, { expect, onTestFinished }) => {
    const walk = await RouteWalk.open(kind, expect);
    onTestFinished(walk.close);
    const dice = new Dice(`routes ${seed} ${kind}`);
    for (let step = 1; step <= steps; step++) await walk.takeStep(dice.for(step));
    expect(walk.listUntried()).toEqual([]);
    await walk.findAll();
    expect(walk.findings).toEqual([]);
  },
);
