/*
 * Sends real HTTP requests to a sandbox started for these tests and checks what the place search
 * answers. The sandbox starts once, at the top of the module, so the tests share its address and
 * its state. The first half types texts in several scripts and languages and looks at the first
 * hit or at the kind of answer. The second half takes ids out of hits and asks the routes for
 * reports and soundings about them, so that search and reports can't drift apart.
 */
import { expect, test } from 'vitest';
import { serveForTests } from '../../../server/serveForTests';

const dataNode = `${await serveForTests('2026-01-10T09:40:00Z')}/data-node`;

type Fields = Record<string, string | number>;

const get = async <Body>(path: string) => (await (await fetch(dataNode + path)).json()) as Body;
/**
 * The text has to be encoded: a plain "???" would start the query string and never reach the path.
 */
const search = (text: string, query = '', near = '46.9/7.4') =>
  get<{ header: { type: string }; data: Fields[] }>(
    `/search/v4.1/${near}/${encodeURIComponent(text)}?${query}`,
  );
/**
 * With one digit `closeTo` lets a value be off by less than 0.05, so 47.37 takes 47.33 but not
 * 47.43. With three digits, as below, it is less than 0.0005.
 */
const near = (value: number) => expect.closeTo(value, 1) as number;
const exactly = (value: number) => expect.closeTo(value, 3) as number;

test.each([
  ['ZÜRICH', '', { type: 'city', title: 'Zurich', cc: 'ch', lat: near(47.37), lon: near(8.55) }],
  ['lodz', '', { type: 'city', cc: 'pl' }],
  ['München', '', { title: 'Munich', region: 'Bavaria', country: 'Germany' }],
  ['munich', 'lang=de', { title: 'München', region: 'Bayern', country: 'Deutschland' }],
  ['Прага', '', { title: 'Prague' }],
  ['札幌', 'lang=ja', { type: 'city', cc: 'jp', lat: near(43.06) }],
  ['Barcelnoa', '', { title: 'Barcelona', cc: 'es' }],
  ['paris texas', '', { title: 'Paris', cc: 'us' }],
  ['switz', '', { type: 'country', bounds: expect.stringMatching(/^45\.8\d,5\.9\d,47\.8\d?,10\.4\d$/) }],
  ['Bavaria', '', { type: 'state', bounds: expect.any(String) }],
  ['lax', '', { type: 'airport', icao: 'KLAX', iata: 'LAX' }],
  ['EGLL', '', { type: 'airport', iata: 'LHR' }],
  ['50.08, 14.42', '', { type: 'coordinates', lat: 50.08, lon: 14.42 }],
  ['-33.9 151', '', { type: 'coordinates', lat: -33.9, lon: 151 }],
  ['S33.9 W70.65', '', { type: 'coordinates', lat: -33.9, lon: -70.65 }],
  [`N50°30', W14°15'`, '', { type: 'coordinates', lat: exactly(50.5), lon: exactly(-14.25) }],
])('"%s" finds its place first', async (text, query, first) => {
  expect((await search(text, query)).data[0]).toMatchObject(first);
});

test('of two towns of one name and a like size the nearer comes first', async () => {
  const findFirst = async (place: string) => (await search('Cambridge', '', place)).data[0]!.cc;
  // The text is the same in both requests, so the order can come from nothing but the place asked
  // from.
  expect([await findFirst('51.5/0'), await findFirst('42.3/-71')]).toEqual(['gb', 'us']);
});

test.each(['airport', 'heliport', 'station', 'radiosonde', 'webcam', 'kite,surf', 'pg'])(
  'asked for %s, it gives just that, as many as wanted',
  async (types) => {
    const { data } = await search('sa', `types=${types}&size=5`);
    expect(data).toHaveLength(5);
    // "kite,surf" is one request for two types, and a hit may have either.
    for (const { type } of data) expect(types.split(',')).toContain(type);
  },
);

test.each([
  ['LAX JFK', ['KLAX', 'KJFK']],
  ['lkpr lszs', ['LKPR', 'LSZS']],
])('"%s" is a route', async (text, ends) => {
  const { header, data } = await search(text);
  expect([header.type, data.map(({ icao }) => icao)]).toEqual(['2airports', ends]);
});

// "San Jos" has the shape of two airport codes, 95 lies beyond the largest latitude, and
// "constructor" is a name that plain objects inherit, which a careless lookup would find.
test.each(['San Jos', '95.0, 14.0', '???', 'constructor'])('"%s" is no route and no point', async (text) => {
  expect((await search(text)).header.type).toBe('places');
});

test('the hits have the reports that their markers have', async () => {
  const { data } = await search('Zurich');
  // Hits without a station yield an empty list, which `flatMap` drops.
  const ids = data.flatMap(({ stationId }) => (stationId as string | undefined) ?? []);
  const [sensor, station] = [ids.find((id) => /^airq/.test(id)), ids.find((id) => !/^airq/.test(id))];
  const wanted = [
    { id: 'LSZH', type: 'ad' },
    { id: station, type: 'stations' },
    { id: sensor, type: 'airq' },
    { id: 'XXXX', type: 'ad' },
  ];
  const post = (body: unknown) =>
    fetch(`${dataNode}/pois/v2/search`, { method: 'POST', body: JSON.stringify(body) });
  // The answer keeps the order of the request, and the unknown "XXXX" leaves no entry, not even an
  // empty one.
  expect(await (await post(wanted)).json()).toEqual([
    { id: 'LSZH', flight_category: (await get<Fields>('/pois/v2/metars/LSZH')).flight_category },
    { id: station, temp: (await get<Fields>(`/pois/v2/temp/${station}`)).temp },
    { id: sensor, aqi: (await get<Fields>(`/pois/v2/airq/${sensor}`)).aqi },
  ]);
  // A single object instead of a list is refused.
  expect((await post({ id: 'LSZH' })).status).toBe(400);
});

test("a radiosonde's hit, without the kind before its id, names an ascent", async () => {
  const [hit] = (await search('Nürnberg', 'types=radiosonde')).data;
  // The route of the soundings wants the bare id, so the prefix goes.
  const id = String(hit!.id).replace(/^radiosonde-/, '');
  expect(await get(`/obs/measurement/v2/radiosonde/${id}/1/1`)).toMatchObject({ info: { name: 'Nürnberg' } });
});
