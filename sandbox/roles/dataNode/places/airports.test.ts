/*
 * Checks over HTTP that the airport routes agree with the marker and point forecast routes. The
 * tests share one server, started for a given time, and one sample of airports.
 */
import { expect, test } from 'vitest';
import { decodeMetar } from '../../../../plugins/shared/places/metar-parser/index';
import { getPlaces } from '../../../maps/places';
import { serveForTests } from '../../../server/serveForTests';

const address = `${await serveForTests('2026-01-10T05:45:00Z')}/data-node`;

// eslint-disable-next-line @typescript-eslint/no-explicit-any
const get = async (path: string): Promise<any> => (await fetch(address + path)).json();

/**
 * Takes the airports at index 0, 12, 24 and so on, so the expectations below depend on the order
 * of the list.
 */
const sample = getPlaces()
  .airports.map(([icao]) => icao)
  .filter((_, index) => index % 12 === 0);

test("an airport's marker has the flight rules of its written report", async () => {
  const seen = new Set<string>();
  for (const icao of sample) {
    const [{ trend }, marker] = await Promise.all([
      get(`/airports/metar/${icao}`),
      get(`/pois/v2/metars/${icao}`),
    ]);
    // The category is read back from the report's text by the plugins' parser. An airport without
    // reports has an empty trend, and its marker has to say U.
    const written = trend[0] ? decodeMetar(trend[0].metar).flyingConditions : 'U';
    expect(marker.flight_category, trend[0]?.metar).toBe(written);
    seen.add(written);
  }
  // Without this the loop could pass on a sample that lacks some categories.
  expect([...seen].sort().join('')).toBe('ILMUV');
});

test('forecasts have every kind of change group', async () => {
  const forecasts = await Promise.all(sample.map((icao) => get(`/airports/taf/${icao}`)));
  const text = forecasts.map(({ taf = '' }) => taf).join(' ');
  // FM10 begins a change group on the 10th, the day the server was given.
  for (const word of [' AMD ', ' FM10', ' BECMG ', ' TEMPO ', ' PROB30 ', ' P6SM '])
    expect(text).toContain(word);
  expect(text).not.toMatch(/NaN|undefined/);
});

test("the record has the published declination and the point forecast's sun", async () => {
  const { info, celestial } = await get('/airports/adinfo/kjfk');
  expect(info).toMatchObject({ id: 'KJFK', iata: 'JFK', declination: expect.closeTo(-12.6, 0) });
  const forecast = await get(`/forecast/point/ecmwf/v3.0/${info.lat}/${info.lon}`);
  expect(Math.abs(celestial.sunriseTs - forecast.celestial.sunriseTs)).toBeLessThan(1000);
  // At this latitude the sun does not rise on 10 January.
  expect((await get('/airports/adinfo/ENSB')).celestial.night).toBe(true);
});
