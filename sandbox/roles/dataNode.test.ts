/*
 * Tests the data node over real HTTP against one sandbox that the tests in this file share.
 * `beforeAll` starts the server on a free port and sets the world's clock to a fixed moment, on
 * which the expected times rest. `get` then fetches a path below `/data-node` and returns parsed
 * JSON, text or a bare status. Many tests ask for the same thing in two ways, such as a tile and a
 * record, and compare the answers, so that they need few fixed values.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSandbox, serverOptions } from '../server/createSandbox';
import { weatherAt } from '../world/weatherAt';

let server: Server;
/**
 * Known only once the server listens, so it can be used inside tests but not while they are being
 * declared.
 */
let address: string;

beforeAll(async () => {
  const { handle } = createSandbox();
  // The last argument is a fallback that merely ends the response.
  server = createServer(serverOptions, (request, response) =>
    handle(request, response, () => response.end()),
  );
  // Port 0 lets the system choose a free one, which the next line reads back.
  await new Promise<void>((done) => server.listen(0, done));
  address = `http://localhost:${(server.address() as AddressInfo).port}/sandbox`;
  // The first test computes the age of a reading from this very time; change both together.
  await fetch(`${address}/control`, { method: 'POST', body: '{"clock": "2026-06-10T09:40:00Z"}' });
});
afterAll(() => {
  // `fetch` keeps connections open for reuse, and `close` could otherwise wait for them.
  server.closeAllConnections();
  server.close();
});

// eslint-disable-next-line @typescript-eslint/no-explicit-any
async function get(path: string): Promise<any> {
  const response = await fetch(`${address}/data-node${path}`);
  // The body goes into the error, so a failing test shows what the server said.
  if (!response.ok) throw new Error(`${response.status} for ${path}: ${await response.text()}`);
  // These two statuses have no body, so the number itself is returned; the tide test below
  // compares it with 205.
  if (response.status === 204 || response.status === 205) return response.status;
  return response.headers.get('content-type')?.includes('json') ? response.json() : response.text();
}

test('a station reports the weather of the sample world, the same on the map, in its record and its series', async () => {
  const tile = await get('/pois/v2/temp/tiles/6/33/22');
  expect(tile.id.length).toBeGreaterThan(5);
  // The tile holds columns: the first id belongs to the first temperature.
  const [id] = tile.id;
  const record = await get(`/pois/v2/stations/${id}`);
  expect(record.temp).toBe(tile.temp[0]);

  // Only the first hyphen is replaced, which splits the id into two parts of the path: 'ad-x'
  // becomes 'ad/x'.
  const { data, header } = await get(`/obs/measurement/v3/${id.replace('-', '/')}/3/1`);
  const latestTs = data.ts.at(-1);
  expect(header.type).toBe(record.type);
  // Month 5 is June, as months count from 0. `diff` is in minutes: a reading of 09:20 would have
  // 20.
  expect(Date.UTC(2026, 5, 10, 9, 40) - latestTs).toBe(record.diff * 60_000);
  const { temperature, windSpeed } = weatherAt({ lat: record.lat, lon: record.lon, ts: latestTs });
  // With 0 digits the values may differ by less than 0.5, which leaves room for rounding.
  expect(data.temp.at(-1)).toBeCloseTo(temperature, 0);
  expect(data.wind.at(-1)).toBeCloseTo(windSpeed, 0);

  // Polling with the newest time already known still returns that one reading, and only the
  // properties asked for.
  const poll = await get(
    `/obs/measurement/v3/${id.replace('-', '/')}/1/1?latestObs=${latestTs}&properties=data,segments`,
  );
  expect(Object.keys(poll)).toEqual(['data', 'segments']);
  expect(poll.data.ts).toEqual([latestTs]);
});

test.each(['wind', 'precip', 'metars', 'airq', 'tide', 'kitespots', 'surfspots', 'pgspots', 'radiosonde'])(
  'points of the type %s have equal columns, a record each, and neighbours in order',
  async (type) => {
    // `tileX` is taken out for its range check, so the columns left over are compared by length
    // alone.
    const { id, tileX, ...columns } = await get(`/pois/v2/${type}/tiles/5/16/11`);
    expect(id.length).toBeGreaterThan(0);
    expect(Math.max(...tileX)).toBeLessThan(256);
    for (const column of Object.values(columns)) expect(column).toHaveLength(id.length);
    const record = await get(`/pois/v2/${type}/${id[0]}`);
    expect(record).toMatchObject({ id: id[0], name: expect.any(String), lat: expect.any(Number) });
    const near = await get(`/pois/v2/${type}/${record.lat}/${record.lon}`);
    // The list begins with the nearest point, here the one whose own position was asked for.
    expect(near[0]).toMatchObject({ id: id[0], dist: 0 });
  },
);

test('filtered station tiles leave out the kinds they are told to', async () => {
  const { id } = await get('/pois/v2/stations/tiles/6/33/22?filterOut=ad,wmo');
  // Without this an empty tile would pass the check below.
  expect(id.length).toBeGreaterThan(0);
  expect(id.join()).not.toMatch(/ad-|wmo-/);
});

test('places have names, heights, time zones and tides', async () => {
  expect(await get('/reverse/v3/48.137/11.575/12?lang=de')).toMatchObject({
    city: 'München',
    country: 'Deutschland',
    country_code: 'de',
  });
  // Open sea has no address, which is an empty object and not an error.
  expect(await get('/reverse/v3/-48.000/-125.000/5')).toEqual({});
  expect(await get('/services/elevation/45.833/6.865')).toBeGreaterThan(1500);
  expect(await get('/services/elevation/45.000/-30.000')).toBe(0);
  expect(await get('/services/v1/timezone/28.613/77.209')).toMatchObject({
    TZoffset: 5.5,
    TZabbrev: 'GMT+5:30',
  });
  // A place far from the sea has no tides and gets a status without a body.
  expect(await get('/tides/v1.0/tides/47.000/10.000')).toBe(205);
  const { data } = await get('/tides/v1.0/tides/48.650/-2.000');
  // Entries without a high or low are empty and drop out.
  const kinds = data.types.filter(Boolean);
  expect(kinds.length).toBeGreaterThan(40);
  // `slice(1)` shifts the list by one, so `kinds[i]` is the one before `kind`: two of a kind may
  // not follow each other.
  kinds.slice(1).forEach((kind: string, i: number) => expect(kind).not.toBe(kinds[i]));
});

test('an airport has its control zone', async () => {
  const [zone] = await get('/airports/airspaces/points/46.9134/7.4997');
  expect(zone.properties).toMatchObject({ name: 'Bern-Belp CTR', type: 4, lowerLimit: { value: 0 } });
  const tile = await get('/airports/airspaces/tiles/9/266/180');
  // Polygons and classes are parallel columns, one class for each polygon.
  expect(tile.polygons).toHaveLength(tile.icaoClass.length);
});

test('webcams near a place tell where and how old their pictures are', async () => {
  const { cams } = await get('/webcams/v2.0/list?nearby=46.948,7.447&limit=3&imageSize=thumbnail');
  expect(cams).toHaveLength(3);
  const picture = await get(`/webcams/v1.0/webcams/image-url/${cams[0].id}?size=thumbnail`);
  // The single route and the list must give the same address for the same size.
  expect(picture).toBe(cams[0].images.current);
  expect(picture).toContain('/sandbox/webcams/picture/');
  const times = await get(`/webcams/v1.0/webcams/last-updated-on?webcamIds=${cams[0].id},${cams[1].id}`);
  // Times come back in the order in which the ids were asked for.
  expect(times.lastUpdatedOn).toEqual([cams[0].lastUpdate, cams[1].lastUpdate]);
});
