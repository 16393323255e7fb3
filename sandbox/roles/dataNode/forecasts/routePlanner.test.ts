/*
 * Checks the route planner over HTTP against a server whose clock stands at 09:40 UTC on 10
 * January 2026. Route forecasts are compared with the point forecast and elevation services of the
 * same server, so the tests hold the services to one another rather than to stored values. The
 * remaining cases cover sampling, terrain and refused requests.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';
import type { buildRouteElevation, buildRouteForecast } from '../../../world/products/routeForecast';

type Forecast = ReturnType<typeof buildRouteForecast>;

const dataNode = `${await serveForTests('2026-01-10T09:40:00Z')}/data-node`;

const get = async <Body>(path: string) => (await (await fetch(dataNode + path)).json()) as Body;
const getForecast = (path: string) => get<Forecast>(`/rplanner/v1/forecast/${path}`);

test('the last column of a trip is the point forecast of its destination at the hour of arrival', async () => {
  const route = await getForecast('vfr/48.0000,2.0000;46.5000,8.0000?dst=2026/01/10/12&dst2=2026/01/10/18');
  type Columns = Record<string, number[]>;
  const point = await get<{ data: Columns; sounding: Columns }>(
    '/forecast/point/ecmwf/v3.0/46.5/8?include=sounding',
  );
  const arrival = Date.UTC(2026, 0, 10, 18);
  // The point forecast has a column for each of its times, so this index picks the hour of arrival
  // from all its series.
  const column = point.data.ts!.indexOf(arrival);
  const terrain = await get<number>('/services/elevation/46.5/8');
  const last = (name: string) => route.data[name]!.at(-1);

  expect([route.timestamps[0], route.timestamps.at(-1)]).toEqual([Date.UTC(2026, 0, 10, 12), arrival]);
  expect(['temp', 'wind', 'gust', 'windDir', 'precip', 'icon', 'vis'].map(last)).toEqual(
    ['temperature', 'wind', 'windGust', 'windDir', 'precipAmount', 'icon', 'visibility'].map(
      (name) => point.data[name]![column],
    ),
  );
  for (const name of ['temp-700h', 'wind_u-700h', 'rh-850h'])
    expect(last(name)).toBe(point.sounding[name]![column]);
  const base = point.data.cloudBase![column];
  // The route's cloud base equals the point forecast's plus the terrain height at the destination.
  // A null, for no cloud base, has to stay null and not turn into the bare terrain height.
  expect(last('cbase')).toBe(base === null ? null : base! + terrain);
  expect(route.firstClampedIndex).toBeUndefined();
});

test('a slow trip across the 180th meridian is sampled evenly, and outlasts the forecast', async () => {
  const { distances, bearings, timestamps, firstClampedIndex, data } = await getForecast(
    'boat/0,178;0,-179;3,-179?dst=2026/01/14/00&dst2=2026/02/01/00',
  );
  // Three degrees along the equator and three northwards make six degrees of about 111.2 km each,
  // so 667 km. Going the long way round from 178 to -179 would give a far larger sum.
  expect(distances.at(-1)).toBeCloseTo(667_170, -2);
  // Dividing by 41 expects 42 samples at equal distances, both ends included.
  distances.forEach((distance, i) => expect(distance).toBeCloseTo((i * distances.at(-1)!) / 41, -1));
  expect([bearings[0], bearings.at(-1)]).toEqual([90, 0]);
  expect(data.waves!.every((height) => Number(height) > 0)).toBe(true);
  // From the first clamped sample on, the times stand still at one value, as the trip goes on
  // after the forecast has ended.
  expect(new Set(timestamps.slice(firstClampedIndex)).size).toBe(1);
  expect(timestamps[firstClampedIndex! - 3]).toBeLessThan(timestamps.at(-1)!);
});

test('the terrain is flat at sea and rises over the Alps', async () => {
  const getElevation = (route: string) =>
    get<ReturnType<typeof buildRouteElevation>>(`/rplanner/v1/elevation/${route}`);
  expect(await getElevation('45,-30;46,-25')).toMatchObject({ min: 0, max: 0, gain: 0, loss: 0 });
  const { max, gain, loss, elevations } = await getElevation('47.5,7.6;45.4,9.2');
  expect(max).toBeGreaterThan(2000);
  // Climbs and descents between samples must add up to the height difference of the two ends,
  // whatever lies between them.
  expect(gain - loss).toBe(elevations.at(-1)! - elevations[0]!);
});

// Each path breaks one rule: a single place, two equal places, a latitude of 95, text that is no
// pair, an unknown view, no departure, an arrival before the departure, and a minifest without a
// number.
test.each([
  'elevation/50,14',
  'elevation/50,14;50,14',
  'elevation/50,14;95,10',
  'elevation/50,14;abc',
  'forecast/rocket/50,14;51,15?dst=2026/01/10/12',
  'forecast/vfr/50,14;51,15',
  'forecast/vfr/50,14;51,15?dst=2026/01/10/12&dst2=2026/01/10/09',
  'forecast/vfr/50,14;51,15?dst=2026/01/10/12&minifest=x',
])('%s is refused', async (path) => {
  expect((await fetch(`${dataNode}/rplanner/v1/${path}`)).status).toBe(400);
});
