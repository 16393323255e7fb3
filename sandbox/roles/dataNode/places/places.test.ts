/*
 * Calls the place routes directly as functions, without a server, and checks their answers at
 * well-known points of the globe.
 */
import { expect, test } from 'vitest';
import { createContext } from '../../../server/createContext';
import { places } from './places';
import type { SandboxRequest } from '../../../server/routes';

const routes = places(createContext(Date.now));

async function ask(route: keyof typeof routes, lat: number, lon: number, query: Record<string, string> = {}) {
  const params = { lat: String(lat), lon: String(lon), zoom: '12' };
  // The request has nothing but params and query, hence the cast. A route that starts to read
  // another field needs it added here.
  const answer = await routes[route]!({
    params,
    query: new URLSearchParams(query),
  } as unknown as SandboxRequest);
  return answer.body as Record<string, unknown>;
}

test('points have names, heights and clocks', async () => {
  const name = (lat: number, lon: number, lang = 'en') =>
    ask('GET /reverse/v3/:lat/:lon/:zoom', lat, lon, { lang });
  expect(await name(50.08, 14.42, 'de')).toMatchObject({
    city: 'Prag',
    country: 'Tschechien',
    country_code: 'cz',
  });
  // This point is open sea in the Atlantic, so it has no name and a height of 0.
  expect(await name(0, -30)).toEqual({});
  expect(await ask('GET /services/elevation/:lat/:lon', 0, -30)).toBe(0);
  expect(Number(await ask('GET /services/elevation/:lat/:lon', 27.99, 86.92))).toBeGreaterThan(4000);
  // A given time keeps the result independent of the day on which the test runs.
  const ts = String(Date.UTC(2026, 6, 1));
  // India's offset includes a half hour, which would show up any rounding to whole hours.
  expect(await ask('GET /services/v1/timezone/:lat/:lon', 28.6, 77.2, { ts })).toMatchObject({
    TZname: 'Asia/Kolkata',
    TZoffset: 5.5,
    TZoffsetFormatted: '+05:30',
  });
});
