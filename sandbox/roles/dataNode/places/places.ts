/*
 * Tells what there is at a point: its name, height, sun times and clock. Each route starts with
 * readPoint, which refuses bad coordinates and wraps the longitude, so the lookups get values from
 * -180 up to, but not including, 180. Names and heights share one rule for water: with a land
 * share below 0.2 there is no name and the height is 0.
 */
import { findCitiesAround } from '../../../maps/cities';
import { translateCity, translateCountry, translateRegion } from '../../../maps/places';
import { readLanguage, RequestError, type Role, type SandboxRequest } from '../../../server/routes';
import { buildCelestial } from '../../../world/products/pointForecast';
import { elevationAt, landShareAt } from '../../../world/terrain';
import { findOffsetMinutes, findTimeZone, formatOffset } from '../../../world/timeZones';

function readPoint({ params }: SandboxRequest): { lat: number; lon: number } {
  const [lat, lon] = [Number(params.lat), Number(params.lon)];
  // The comparison is negated so that NaN, which fails every comparison, is refused as well.
  if (!(Math.abs(lat) <= 90) || !Number.isFinite(lon))
    throw new RequestError(400, 'Expected a latitude and a longitude');
  // The remainder keeps the sign of its left side, so 360 is added and it is taken again. 190
  // becomes -170, -190 becomes 170 and 180 becomes -180.
  return { lat, lon: ((((lon + 180) % 360) + 360) % 360) - 180 };
}

/** What there is at a point: its name, height and clock. */
export const places: Role = ({ now }) => ({
  'GET /reverse/v3/:lat/:lon/:zoom': (request) => {
    const { lat, lon } = readPoint(request);
    const lang = readLanguage(request.query.get('lang'));
    const around = findCitiesAround(lat, lon, 60);
    // The first entry counts as the nearest, so this relies on the order of the list.
    const nearest = around[0]?.city;
    if (!nearest || landShareAt(lat, lon) < 0.2) return { body: {} };
    // A small place close to a city is a part of it.
    const city = around.find(({ city, km }) => km < 12 && city.population >= 10 * nearest.population)?.city;
    // A village of 2,000 people 8 km from a city of 50,000 keeps its own name as locality and gets
    // the city's name as city. Region and country still come from the village.
    const names = {
      locality: translateCity(nearest.name, lang),
      city: translateCity((city ?? nearest).name, lang),
      state: translateRegion(nearest.region, lang),
      country: translateCountry(nearest.countryCode, lang),
      country_code: nearest.countryCode.toLowerCase(),
    };
    // On maps zoomed out below 8 the locality is left out. A zoom that is not a number fails the
    // comparison and loses it too.
    return { body: Number(request.params.zoom) >= 8 ? names : { ...names, locality: undefined } };
  },

  'GET /services/elevation/:lat/:lon': (request) => {
    const { lat, lon } = readPoint(request);
    return { body: landShareAt(lat, lon) < 0.2 ? 0 : Math.round(elevationAt(lat, lon)) };
  },

  'GET /services/celestial/:lat/:lon': (request) => {
    const { lat, lon } = readPoint(request);
    return { body: buildCelestial(lat, lon, findTimeZone(lat, lon), now()) };
  },

  'GET /services/v1/timezone/:lat/:lon': (request) => {
    const { lat, lon } = readPoint(request);
    const time = request.query.get('ts') ?? '';
    // Tries the text as a number of ms, then as a date, and falls back to the clock when it is
    // missing or unreadable.
    const ts = Number(time) || Date.parse(time) || now();
    // This catches numbers beyond the range of a Date, such as 1e20, on which the formatter below
    // would throw.
    if (Number.isNaN(new Date(ts).getTime())) throw new RequestError(400, `Expected a time, got "${time}"`);
    const zone = findTimeZone(lat, lon);
    const minutes = findOffsetMinutes(zone, ts);
    // The short name is formatted for the asked time, so a zone with summer time can give GMT in
    // winter and BST in summer.
    const format = new Intl.DateTimeFormat('en-GB', { timeZone: zone, timeZoneName: 'short' });
    return {
      body: {
        TZname: zone,
        TZabbrev: format.formatToParts(ts).find(({ type }) => type === 'timeZoneName')?.value ?? '',
        TZoffset: minutes / 60,
        TZoffsetMin: minutes,
        TZoffsetFormatted: formatOffset(minutes),
      },
    };
  },
});
