/*
 * Checks soundings, trajectories, model terrain and time zones over HTTP, with the server's clock
 * at 09:00 UTC on 15 January 2026. Where a value depends on the weather, it is compared with
 * weatherAt called directly in the test, within a tolerance. The trajectory tests share a query
 * whose defaults each case overrides.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';
import { weatherAt } from '../../../world/weatherAt';

const now = '2026-01-15T09:00:00.000Z';
const node = `${await serveForTests(now)}/data-node`;
const get = async (path: string) => (await fetch(node + path)).json();
const getAscent = (id: number) => get(`/obs/measurement/v2/radiosonde/radiosonde-${id}/1/1`);
const paths = (query: object) =>
  `/rplanner/v1/trajectory/paths?${new URLSearchParams({ model: 'ecmwf-hres', levels: '300h', startTime: now, duration: '6', ...query })}`;

test("an ascent resembles the world's air without equalling it, and can be downloaded", async () => {
  const { info, data, trajectory } = await getAscent(111822);
  const index = data.pressure.findIndex((pressure: number) => pressure <= 500);
  const [lon, lat, , ts] = trajectory[index];
  expect(Math.abs(data.temp[index] - weatherAt({ lat, lon, ts, level: '500h' }).temperature)).toBeLessThan(3);
  // Element i of the slice is reading i + 5, so data.temp[i + 4] is the reading just before it.
  // Somewhere below the 500 level the temperature must therefore rise by more than 0.3 from one
  // reading to the next, which a plain copy of smooth air might not do.
  expect(data.temp.slice(5, index).some((temp: number, i: number) => temp > data.temp[i + 4] + 0.3)).toBe(
    true,
  );
  expect(data.wind_u).toContain(null);
  expect(info).toMatchObject({ format: 'fm94', sonde: {}, balloon: {} });
  expect((await (await fetch(info.download)).json()).features).toHaveLength(trajectory.length);
});

test('stations differ in code, name and height reached, and a far one is listed on request', async () => {
  const [sparse, burst] = [await getAscent(87153), await getAscent(91235)];
  expect([sparse.info.format, sparse.info.name, sparse.info.sonde]).toEqual(['fm35', undefined, undefined]);
  expect(Math.min(...burst.data.pressure)).toBeGreaterThan(200);
  // The station asked for by id lies far from 40/-100 and is expected as the last entry of the
  // list.
  const near = await get('/pois/v2/radiosonde/40/-100?includeId=radiosonde-87153');
  expect(near.at(-1).id).toBe('radiosonde-87153');
});

test('a coarse model misses a summit', async () => {
  const { header } = await get('/forecast/point/ecmwf/v3.0/45.833/6.865?include=header&days=1');
  expect(header.elevation - header.modelElevation).toBeGreaterThan(200);
});

test("a trajectory runs along its level's wind, also across 180°", async () => {
  const [{ path }] = (await get(paths({ coords: '40,179.5' }))).paths;
  expect(path.at(-1)[2] - path[0][2]).toBe(6 * 3_600_000);
  // The start lies at 179.5° east, so a negative longitude at the end shows that the path crossed
  // the meridian and was wrapped.
  expect(path.at(-1)[1]).toBeLessThan(0);
  const [[lat, lon, ts], [nextLat, nextLon]] = path.slice(-2);
  const { windEast, windNorth } = weatherAt({ lat, lon, ts, level: '300h' });
  // A degree of longitude shrinks with the cosine of the latitude, so the step eastwards is scaled
  // to match degrees of latitude.
  const east = (nextLon - lon) * Math.cos((lat * Math.PI) / 180);
  // The factor turns the degrees covered in the last step into the unit of the wind, and the
  // length of the remaining difference has to stay below 2.
  expect(Math.hypot(east * 61.8 - windEast, (nextLat - lat) * 61.8 - windNorth)).toBeLessThan(2);
});

// The first case asks for more hours than the model is expected to have left. The second starts
// more than nine days ahead, which the route still accepts. Both must give a shortened path, not a
// refusal.
test.each([
  { coords: '50,10', model: 'icon-d2', duration: '24' },
  { coords: '50,10', startTime: '2026-01-24T22:00:00Z' },
])('a trajectory ends with its model: %j', async (query) => {
  const [{ path }] = (await get(paths(query))).paths;
  expect(path.length).toBeGreaterThan(1);
  expect(path.at(-1)[2] - path[0][2]).toBeLessThan(Number(query.duration ?? 6) * 3_600_000);
});

// Each case spoils one parameter: coordinates without a longitude, an unknown level, more than 24
// hours, an unknown model.
test.each([{ coords: '50' }, { levels: '1h' }, { duration: '25' }, { model: 'x' }])(
  '%j is refused',
  async (query) => {
    expect((await fetch(node + paths({ coords: '50,10', ...query }))).status).toBe(400);
  },
);

test('a time zone is that of the date asked for', async () => {
  // The server's clock stands in January, when the offset there is 1, so 2 shows that the summer
  // date in the query decides.
  expect((await get('/services/v1/timezone/48.1/11.6?ts=2026-07-01T10:00:00.000Z')).TZoffset).toBe(2);
});
