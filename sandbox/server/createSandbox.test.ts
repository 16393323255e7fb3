/*
 * Drives a whole sandbox over HTTP through a real server, with the text `page` in place of what
 * lies outside `/sandbox/`. One server and its address are shared by the tests, so the clock and
 * the faults carry over from request to request until the reset after each test. Expected statuses
 * thus cover routing, body reading and error answers together.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createSandbox, serverOptions } from './createSandbox';

let server: Server;
let address: string;

const setControl = (wish: unknown) =>
  fetch(`${address}/sandbox/control`, { method: 'POST', body: JSON.stringify(wish) });

beforeAll(async () => {
  const { handle } = createSandbox();
  server = createServer(serverOptions, (request, response) =>
    handle(request, response, () => response.end('page')),
  );
  await new Promise<void>((done) => server.listen(0, done));
  address = `http://localhost:${(server.address() as AddressInfo).port}`;
});
// Drops the faults without a scope, which is how these tests set them; one with a scope would
// outlive this call.
afterEach(() => setControl({ clock: null, faults: [] }));
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test('an unknown role or path gets a clear 404, other paths are left to the page server', async () => {
  const unknown = await fetch(`${address}/sandbox/none/x`);
  expect(unknown.status).toBe(404);
  expect(await unknown.text()).toContain('none');
  expect((await fetch(`${address}/sandbox/data-node/no/such/path`)).status).toBe(404);
  expect(await (await fetch(`${address}/index.html`)).text()).toBe('page');
});

test('a bad request is answered and does not stop the server', async () => {
  // The broken escape gets 404 rather than 400 because no route fits, so its decoding is never
  // reached.
  expect((await fetch(`${address}/sandbox/data-node/%E0%A4%A`)).status).toBe(404);
  expect(
    (await fetch(`${address}/sandbox/control`, { method: 'POST', body: '{"clock": "soon"}' })).status,
  ).toBe(400);
  expect((await fetch(`${address}/sandbox/control`, { method: 'POST', body: '{' })).status).toBe(400);
  expect((await fetch(`${address}/sandbox/control`)).status).toBe(200);
});

// Each row sends the foreign origin, but only the last three expect 403. The first four expect 400
// for a value in their address, such as the year 1850 or `constructor`, a name that plain objects
// inherit.
test.each([
  ['GET', 'data-node/services/v1/timezone/50/14?ts=1e300', 400],
  ['GET', 'tiles/labels/v2.1/constructor/5/17/10', 400],
  [
    'GET',
    'weather-images/im/v3.0/forecast/ecmwf-hres/1850010100/1850010103/wm_grid_257/3/4/2/wind-surface.jpg',
    400,
  ],
  ['GET', 'data-node/rplanner/v1/forecast/vfr/50,14;51,14?dst=1850/01/01/00', 400],
  ['GET', 'data-node/ruzevor/errors', 403],
  ['GET', 'data-node/ruzevor/ga', 403],
  ['PUT', 'satellite/outage', 403],
])('%s %s of a foreign page gets %i', async (method, path, status) => {
  const headers = { origin: 'https://elsewhere.example' };
  expect((await fetch(`${address}/sandbox/${path}`, { method, headers })).status).toBe(status);
});

test('the clock can be frozen and released', async () => {
  const frozen = (await (await setControl({ clock: '2026-06-01T12:00:00Z' })).json()) as { now: string };
  expect(frozen.now).toBe('2026-06-01T12:00:00.000Z');
  const released = (await (await setControl({ clock: null })).json()) as { frozen: boolean };
  expect(released.frozen).toBe(false);
});

test('faults hit the role and path they name, as often as told', async () => {
  // The radar request has another role and leaves `times` at 1. The next one takes it to 0, which
  // removes the fault but still answers 429; the last gets the plain 404.
  await setControl({ faults: [{ fault: 429, role: 'data-node', path: '/forecast/', times: 1 }] });
  const status = async (path: string) => (await fetch(`${address}/sandbox/${path}`)).status;
  expect(await status('radar/forecast/x')).toBe(404);
  expect(await status('data-node/forecast/x')).toBe(429);
  expect(await status('data-node/forecast/x')).toBe(404);
});
