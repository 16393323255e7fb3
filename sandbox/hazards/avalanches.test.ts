/*
 * Checks the made-up avalanche danger in two ways. One test judges the regions directly through a
 * year, to see that the world yields enough variety. The other asks a running sandbox, to see that
 * its overview and its bulletins agree.
 */
import { expect, test } from 'vitest';
import { avalancheRisksByPeriod } from '../../plugins/shared/hazards/avalanche-utils/dangerScale';
import { serveForTests } from '../server/serveForTests';
import { judgeRegions } from './avalancheDanger';
import { drawAvalancheRegions } from './avalancheRegions';

/**
 * Months count from 0 here, so this is noon on 10 February, the date that the overview is asked
 * for below.
 */
const address = await serveForTests(new Date(2026, 1, 10, 12).toISOString());
const ask = (path: string) => fetch(`${address}/data-node/avalanches/${path}.json`);

test('every season has regions of all sorts, and a year every level and problem', () => {
  const summits = drawAvalancheRegions().map(({ summit }) => summit);
  expect(summits.length).toBeGreaterThan(300);
  const [levels, problems] = [new Set<number>(), new Set<string>()];
  for (let month = 1; month <= 12; month++) {
    const days = judgeRegions(summits, `2026-${String(month).padStart(2, '0')}-26`);
    const rated = days.filter((day) => day !== undefined);
    // `undefined` stands for a region with too little snow, and each month must have one.
    expect(days).toContain(undefined);
    expect(rated.some(({ morning }) => morning.low < morning.high)).toBe(true);
    expect(rated.some(({ afternoon }) => afternoon)).toBe(true);
    for (const day of rated) {
      levels.add(day.morning.high);
      for (const problem of day.problems) problems.add(problem);
    }
  }
  // Five danger levels and all seven members of `ProblemType` have to turn up within the year.
  expect([levels.size, problems.size]).toEqual([5, 7]);
});

test('the overview of today tells what the bulletins do', async () => {
  const overview = (await (await ask('overview/2026-02-10')).json()) as Record<
    string,
    Record<string, unknown>
  >;
  const regions = await (await ask('regions')).text();
  let withoutBulletin = 0;
  for (const [id, { geojson, ...risk }] of Object.entries(overview)) {
    // An entry brings its own outline exactly when the list of regions doesn't have its id.
    expect(regions.includes(`"${id}"`)).toBe(!geojson);
    const response = await ask(`bulletin/latest/${id}`);
    if (response.status === 204) withoutBulletin++;
    else expect(avalancheRisksByPeriod((await response.json()).bulletin).at(-1)).toEqual(risk);
  }
  expect(withoutBulletin).toBeGreaterThan(0);
  expect(Object.values(overview).some(({ geojson }) => geojson)).toBe(true);
  // This has the form of a date, but no such day exists.
  expect((await ask('overview/2026-13-40')).status).toBe(400);
  expect((await ask('bulletin/latest/nowhere')).status).toBe(404);
});
