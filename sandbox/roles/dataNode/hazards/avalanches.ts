/*
 * Answers avalanche requests with region outlines, a danger overview for a date, and a bulletin
 * for one region. All routes start from one list of regions drawn by a worker. The overview has
 * the worker judge all summits at once and keeps its results by date, while a bulletin judges its
 * single region directly for today and tomorrow.
 */
import { writeBulletin } from '../../../hazards/avalancheBulletin';
import { judgeRegions } from '../../../hazards/avalancheDanger';
import type { AvalancheRegion } from '../../../hazards/avalancheRegions';
import { keepResults } from '../../../hazards/keepResults';
import { RequestError, type Role } from '../../../server/routes';
import { runInWorker } from '../../../world/runInWorker';

const dayMs = 86_400_000;

/** Ranges whose outlines only the overview carries, and regions that are rated but publish no bulletin. */
const isOnlyInOverview = ({ id }: AvalancheRegion) => id.startsWith('TAT-');
const hasBulletin = ({ id }: AvalancheRegion) => !['PYR-01', 'KAR-07', 'AND-11'].includes(id);

/**
 * There is no argument to tell results apart, so a size of 1 is enough.
 */
const getRegions = keepResults<void, AvalancheRegion[]>(1, () => runInWorker('drawAvalancheRegions', 0));

const getOverview = keepResults(16, async (date: string) => {
  const regions = await getRegions();
  const summits = regions.map(({ summit }) => summit);
  // The results are matched to the regions by index below, so summits must stay in the order of
  // regions, with none left out.
  const days = await runInWorker('judgeRegions', 0, summits, date);
  return Object.fromEntries(
    regions.flatMap((region, index) => {
      // The afternoon's danger wins, and the morning's stands in when there is none.
      const danger = days[index]?.afternoon ?? days[index]?.morning;
      // A height threshold matters only where the danger differs above and below it: low 2 and
      // high 3 keep it, 3 and 3 drop it.
      const threshold = danger && danger.low !== danger.high ? region.threshold : undefined;
      const geojson = isOnlyInOverview(region) ? region.outline : undefined;
      // A region whose outline only the overview carries is listed even without a rating, with 0
      // for low and high. Other regions without a rating give an empty list and so vanish from the
      // result.
      return danger || geojson ? [[region.id, { low: 0, high: 0, ...danger, threshold, geojson }]] : [];
    }),
  );
});

/** By this machine's clock, as the app beside it counts its days. */
const toDate = (ts: number) =>
  new Date(ts - new Date(ts).getTimezoneOffset() * 60_000).toISOString().slice(0, 10);

export const avalanches: Role = ({ now }) => ({
  'GET /avalanches/regions.json': async () => {
    const regions = (await getRegions()).filter((region) => !isOnlyInOverview(region));
    const groups = [...new Set(regions.map(({ range }) => range))].map((name) => ({
      name,
      microRegions: regions
        .filter(({ range }) => range === name)
        .map(({ id, outline, highPart }) => ({
          id,
          geojson: outline,
          highElevation: highPart && { geojson: highPart },
        })),
    }));
    return { body: groups };
  },
  'GET /avalanches/overview/:file': async ({ params }) => {
    const date = /^(2\d{3}-\d\d-\d\d)\.json$/.exec(params.file!)?.[1];
    // The pattern checks only the digits: "2026-13-01.json" passes it and is refused here, because
    // Date.parse gives NaN.
    if (!date || Number.isNaN(Date.parse(date)))
      throw new RequestError(400, `Expected a date, got "${params.file}"`);
    return { body: await getOverview(date) };
  },
  'GET /avalanches/bulletin/latest/:file': async ({ params, origin }) => {
    const region = (await getRegions()).find(({ id }) => `${id}.json` === params.file);
    if (!region) throw new RequestError(404, `There is no avalanche region "${params.file}"`);
    if (!hasBulletin(region)) return { status: 204 };
    // Each call judges one region for one day, and flatMap joins today's and tomorrow's results in
    // that order.
    const days = [now(), now() + dayMs].flatMap((ts) => judgeRegions([region.summit], toDate(ts)));
    // The slash after origin makes its last segment a folder, so ".." steps out of it: from
    // /data-node it leads to /web-site/.
    const website = new URL('../web-site/?avalancheDanger', `${origin}/`).href;
    return { body: writeBulletin(region, days, now(), website) };
  },
});
