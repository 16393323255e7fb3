/*
 * Puts a sandbox behind a real HTTP server and checks what it answers to fetch: point forecasts,
 * isolines, city tiles and errors. The set-up listens first, then builds the shared address from
 * the port and posts a fixed clock, so the tests can expect exact dates. The tests themselves send
 * nothing but GET requests and share the one server. Some expectations come from the world model
 * directly, others from relations inside one answer.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSandbox, serverOptions } from '../server/createSandbox';
import { weatherAt } from '../world/weatherAt';
import type { Isolines } from '../world/products/isolines';

const hourMs = 3_600_000;
/**
 * Months count from 0, so this is Tuesday 12 May 2026, 10:20 UTC, or 06:20 at the offset of -4
 * that the first test expects.
 */
const now = Date.UTC(2026, 4, 12, 10, 20);

let server: Server;
let address: string;

beforeAll(async () => {
  const { handle } = createSandbox();
  server = createServer(serverOptions, (request, response) =>
    handle(request, response, () => response.end()),
  );
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await new Promise<void>((done) => server.listen(0, done));
  address = `http://localhost:${(server.address() as AddressInfo).port}/sandbox`;
  await fetch(`${address}/control`, { method: 'POST', body: JSON.stringify({ clock: now }) });
});
afterAll(() => {
  // Connections that fetch keeps alive would hold up the closing of the server, so they are cut
  // first.
  server.closeAllConnections();
  server.close();
});

interface Forecast {
  header: {
    refTime: string;
    update: string;
    merged?: { mergedModelStartIndex: number; mergedModelName: string };
  };
  celestial: { TZoffset: number; sunrise: string; sunset: string };
  summary: { timestamp: number; index: number; segments: number; weekday: string }[];
  data: Record<string, (number | null)[]>;
  airgram?: Record<string, number[]>;
}

/**
 * The status is not looked at and the type is a bare cast: an error answer shows up as failed
 * parsing or as missing fields.
 */
const load = async <T>(path: string): Promise<T> => (await (await fetch(`${address}/${path}`)).json()) as T;

test('a point forecast has columns of one length, whole local days and the weather of the world', async () => {
  const path = 'data-node/forecast/point/ecmwf/v3.0/40.713/-74.006?days=6&step=3';
  const { data, summary, celestial } = await load<Forecast>(path);
  const columns = data.ts!.length;
  for (const column of Object.values(data)) expect(column).toHaveLength(columns);
  expect(celestial.TZoffset).toBe(-4);
  expect(celestial.sunrise).toMatch(/^05:/);
  expect(summary.map(({ weekday }) => weekday)).toEqual(['TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']);
  // The running sum is the index at which the next day must start, so the days leave no gap and no
  // overlap: days of 8, 8 and 8 segments have to start at 0, 8 and 16, and the total must equal
  // the number of columns.
  expect(summary.reduce((next, { index, segments }) => (expect(index).toBe(next), index + segments), 0)).toBe(
    columns,
  );
  // Local midnight at -4 hours is 04:00 UTC; the first day starts there although the clock already
  // shows 10:20.
  expect(summary[0]!.timestamp).toBe(Date.UTC(2026, 4, 12, 4));

  const column = data.ts!.findIndex((ts) => ts! > now);
  const weather = weatherAt({ lat: 40.713, lon: -74.006, ts: data.ts![column]! });
  // One digit in toBeCloseTo allows a difference of less than 0.05.
  expect(data.temperature![column]).toBeCloseTo(weather.temperature, 1);
  expect(data.wind![column]).toBeCloseTo(weather.windSpeed, 1);
});

test.each([1, 3])('columns of %d h turn to night when the sun sets', async (step) => {
  const path = `data-node/forecast/point/mblue/v3.0/50.100/14.400?days=1&step=${step}`;
  const { data, celestial } = await load<Forecast>(path);
  const column = data.isDay!.findIndex((value) => value! < 0);
  // Rounds the hour down to the start of its column: with a step of 3, hour 20 belongs to the
  // column from 18.
  const start = Math.floor(data.hour![column]! / step) * step;
  const [hour, minute] = celestial.sunset.split(':').map(Number);
  // A negative isDay holds the part of the column that passes before sunset. With a step of 3, a
  // start at 18 and -0.8, the sun sets at 18 + 2.4 = 20.4, which is 20:24; 0.3 hours leave 18
  // minutes of tolerance.
  expect(Math.abs(start - step * data.isDay![column]! - (hour! + minute! / 60))).toBeLessThan(0.3);
});

test('a short regional run goes on with the global model and brings profiles when asked', async () => {
  const path = 'data-node/forecast/point/iconD2/v3.0/50.100/14.400?days=4&step=1&include=header,airgram';
  const { header, data, airgram, summary } = await load<Forecast>(path);
  const { mergedModelStartIndex, mergedModelName } = header.merged!;
  expect(mergedModelName).toBe('ECMWF');
  // The index is that of the first column from the global model, so the one before it must be the
  // regional run's last, 48 hours after its start.
  expect(data.ts![mergedModelStartIndex - 1]).toBe(Date.parse(header.refTime) + 48 * hourMs);
  expect(airgram!['temp-850h']).toHaveLength(data.ts!.length);
  expect(summary).toBeUndefined();
});

test('a forecast tells when the run that was asked for was published', async () => {
  const path = 'data-node/forecast/point/ecmwf/v3.0/50.100/14.400';
  const { refTime, update } = (await load<Forecast>(path)).header;
  // The strings are compared as they are, so the server has to write times like toISOString, with
  // milliseconds.
  const before = (time: string) => new Date(Date.parse(time) - 6 * hourMs).toISOString();
  const { header } = await load<Forecast>(`${path}?refTime=${before(refTime)}`);
  expect(header).toMatchObject({ refTime: before(refTime), update: before(update) });
});

test('places outside a model and requests that make no sense get clear errors', async () => {
  const ask = async (path: string) => {
    const response = await fetch(`${address}/data-node/forecast/${path}`);
    return [response.status, await response.text()] as const;
  };
  expect(await ask('point/iconD2/v3.0/0.000/0.000')).toEqual([
    400,
    expect.stringContaining('"Out of model bounds"'),
  ]);
  expect((await ask('point/ecmwf/v3.0/95.000/0.000'))[0]).toBe(400);
  // Plain objects inherit toString, so a model table read without an own-property check would find
  // something here.
  expect((await ask('point/toString/v3.0/50.000/0.000'))[0]).toBe(404);
  expect((await ask('point/ecmwf/v3.0/50.000/0.000?refTime=soon'))[0]).toBe(400);
  // The model, file name and tile pass their checks, so the 400 comes from "undefined" in place of
  // the run's ten digits.
  const tile = 'forecast/gfs/undefined/2026051200/wm_grid_257/0/0/0/wind-surface.jpg';
  expect((await fetch(`${address}/weather-images/im/v3.0/${tile}`)).status).toBe(400);
});

test('isolines run round the world without a gap and lows lie inside low lines', async () => {
  const { ref } = await load<{ ref: string }>('data-node/metadata/v1.0/forecast/ecmwf-hres/minifest.json');
  // Keeps the digits down to the hour: 2026-05-12T00:00:00Z becomes 2026051200.
  const run = ref.replace(/\D/g, '').slice(0, 10);
  const { isoline, low } = await load<Isolines>(
    `weather-images/im/v3.0/forecast/ecmwf-hres/${run}/${run}/wm_isolines/0/0/0/pressure-surface.json`,
  );
  for (const { points, value } of isoline) {
    expect(value % 400).toBe(0);
    // Points are one flat list of latitude, longitude, latitude and so on, so the last point is
    // the last two numbers.
    const [firstLat = 0, firstLon = 0] = points;
    const [lastLat = 0, lastLon = 0] = points.slice(-2);
    const turns = (firstLon - lastLon) / 360;
    // A line round the world ends 360 degrees from its start, which makes one whole turn and
    // counts as closed, as does a ring with 0 turns. Open lines pass only if both ends lie beyond
    // 84 degrees of latitude.
    const isClosed = Math.abs(firstLat - lastLat) < 0.01 && Math.abs(turns - Math.round(turns)) < 1e-4;
    expect(isClosed || Math.min(Math.abs(firstLat), Math.abs(lastLat)) > 84).toBe(true);
  }
  expect(low.value.length).toBeGreaterThan(3);
  expect(Math.max(...low.value)).toBeLessThan(101_500);
});

test('city forecasts name the places as their labels do, at each step that the map draws', async () => {
  const { forecast, hours } = await load<{ forecast: Record<string, number[]>; hours: number[] }>(
    'data-node/citytile/v1.0/ecmwf-hres/5/17/10?hours=240&step=1',
  );
  expect(hours).toEqual(expect.arrayContaining([1, 2, 3]));
  const cities = Object.entries(forecast);
  expect(cities.length).toBeGreaterThan(2);
  for (const [id, temperatures] of cities) {
    expect(id).toMatch(/^-?[\d.]+\/-?[\d.]+$/);
    expect(temperatures).toHaveLength(hours.length);
  }
});
