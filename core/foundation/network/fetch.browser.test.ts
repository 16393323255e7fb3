/*
 * Sends requests from a browser and reads back, from its resource timings, the addresses that
 * `fetch.ts` and `http.ts` made of the arguments together. The three `init` calls come first, and
 * the timings are emptied before each case.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { products } from '../../catalogue/products';
import * as authParams from './authParams';
import * as fetch from './fetch';
import * as http from './http';

const prague = { lat: 50.1, lon: 14.25 };

/** Path and query of the last request, without what tells who asks. */
function readLastRequest(): string {
  const entries = performance.getEntriesByType('resource').map(({ name }) => new URL(name));
  // Other resources may have loaded in between, so only addresses with `data-node` count, and the
  // latest of them is the one just sent.
  const { pathname, searchParams } = entries.filter((url) => url.pathname.includes('data-node')).at(-1)!;
  // These depend on the device, the session or the latest model run, so no fixed text could hold
  // them.
  for (const name of ['pr', 'sc', 'token2', 'uid', 'v', 'poc', 'refTime']) searchParams.delete(name);
  return `${pathname.replace('/sandbox/data-node', '')}?${searchParams}`;
}

beforeAll(() => {
  authParams.init();
  http.init();
  // Without the products every forecast case would be rejected, as no model would be known.
  fetch.init(products);
});

// Otherwise a case whose request never went out could pass judgement on the address of the case
// before.
beforeEach(() => performance.clearResourceTimings());

// The rows cover the rules that change an argument on its way: null parts leave `include` out,
// `extended` gives 7 days, a meteogram turns step 3 into 1, and 14 archive days are cut to 10,
// which makes 240 hours.
test.each<[string, () => Promise<unknown>, string]>([
  [
    'the point forecast',
    () => fetch.getPointForecastData('mblue', prague),
    '/forecast/point/default/v3.0/50.100/14.250?days=5&include=header%2Ccelestial%2Csummary',
  ],
  [
    'air quality',
    () => fetch.getPointForecastData('camsEu', { ...prague, extended: true }, null),
    '/forecast/airq/camsEu/v3.0/50.100/14.250?days=7',
  ],
  [
    'the meteogram',
    () => fetch.getDetailPointForecastData({ ...prague, model: 'ecmwf', display: 'meteogram', step: 3 }),
    '/forecast/point/ecmwf/v3.0/50.100/14.250?days=5&include=header%2Ccelestial%2Csummary%2Cmeteogram&source=detail&step=1',
  ],
  [
    'a fragment',
    () => fetch.getPointForecastFragmentData({ ...prague, days: 3, source: 'hp' }),
    '/forecast/fragment/default/v3.0/50.100/14.250?days=3&include=header%2Csummary&source=hp',
  ],
  [
    'the archive',
    () => fetch.loadForecastArchive('ecmwf', 14, prague),
    '/forecast/archive/ecmwf/v3.0/50.100/14.250?archiveHours=240&source=station',
  ],
  ['the height', () => fetch.getElevation(50.1, 14.25), '/services/elevation/50.100/14.250?'],
])('%s is asked for as the servers expect it', async (_, send, expected) => {
  const answer = await send();
  expect(answer).toBeTruthy();
  expect(readLastRequest()).toBe(expected);
});

test('an address for the page holds what it needs', () => {
  // The static map takes the coordinates as given, while the radar image below has them with three
  // decimals.
  expect(fetch.getStaticMapImageUrl({ ...prague, zoom: 13, size: 300 })).toMatch(
    /static-maps\/imaker\/map\?c=50\.1,14\.25&z=13&size=300$/,
  );
  const image = fetch.getRadarSatImageUrl('radar', { ...prague, w: 300, h: 200, format: 'jpg' });
  // The `pr` at the end shows that the address has also been given the parameters that tell who
  // asks.
  expect(image).toMatch(
    /\/widget\/radar\/default\/image\?format=jpg&h=200&lat=50\.100&lon=14\.250&w=300&pr=/,
  );
  return expect(fetch.getReftimeIso('nobody')).rejects.toThrow('expected the ident of a product');
});
