/*
 * Serves an airport's record, reports, forecast, notices, map tiles and report subscriptions by
 * its ICAO code. Each route first turns the code into an airport, which ends the request with a
 * 404 if there is none, and then builds its answer from that airport, with the clock where time
 * matters. What outlasts a request sits in the closure of the role: the tile store and the
 * subscriptions. A subscription is written by the POST route and compared with the latest report
 * by the GET route.
 */
import { findAirport, type Airport } from '../../../airports/airport';
import { describeStrip, layOutRunways } from '../../../airports/layOutRunways';
import { listNotams } from '../../../airports/listNotams';
import { writeTime } from '../../../airports/reportGroups';
import { writeMetar } from '../../../airports/writeMetar';
import { writeTaf } from '../../../airports/writeTaf';
import { createTileStore } from '../../../maps/tileStore';
import { readTile } from '../../../server/readTile';
import { RequestError, type Role, type SandboxRequest } from '../../../server/routes';
import { findLatestReport, getPace, observe } from '../../../stations/observe';
import { findDeclination } from '../../../world/declination';
import { buildCelestial } from '../../../world/products/pointForecast';
import { runInWorker } from '../../../world/runInWorker';
import { isSunUp } from '../../../world/sun';
import { findTimeZone } from '../../../world/timeZones';
import { getPageAddress } from '../../media/outsidePages';

const reportsInTrend = 4;
const mostSubscriptions = 1000;

/**
 * Throws instead of returning undefined, so the routes can use the result without a check of their
 * own.
 */
function requireAirport({ params }: SandboxRequest): Airport {
  const airport = findAirport(params.icao!);
  if (!airport) throw new RequestError(404, `There is no airport "${params.icao}"`);
  return airport;
}

/**
 * The type is chosen in order, so a heliport stays one even if it is marked as large. Elevation is
 * in metres: 100 m gives 328 ft. An airport without an IATA code gets no article link.
 */
function describeAirport(request: SandboxRequest, airport: Airport) {
  const { icao, iata, name, lat, lon, elevation, town } = airport;
  return {
    id: icao,
    iata,
    name,
    lat,
    lon,
    type: airport.isHeliport ? 'heliport' : airport.isLarge ? 'large_airport' : 'medium_airport',
    elev_m: elevation,
    elev_ft: Math.round(elevation / 0.3048),
    declination: findDeclination(airport),
    keywords: town,
    home_link: getPageAddress(request, name),
    wikipedia_link: iata ? getPageAddress(request, `An article about ${name}`) : undefined,
  };
}

/** An airport's record, reports, notices and map, and the devices that wait for its next report. */
export const airports: Role = ({ now }) => {
  const getTile = createTileStore(8 * 1024 * 1024);
  /** The time group of the report that a device has seen, by airport and device. */
  const subscriptions = new Map<string, string>();

  return {
    'GET /airports/adinfo/:icao': (request) => {
      const airport = requireAirport(request);
      const { lat, lon } = airport;
      const celestial = buildCelestial(lat, lon, findTimeZone(lat, lon), now());
      // A day without a sunrise can be polar night or midnight sun, so the sun also has to be down
      // now.
      const night = !celestial.sunrise && !isSunUp(lat, lon, now());
      return {
        body: {
          info: describeAirport(request, airport),
          celestial: { ...celestial, night },
          observation: null,
          rwys: layOutRunways(airport).map((strip, index) => describeStrip(airport, strip, index)),
        },
      };
    },

    'GET /airports/metar/:icao': (request) => {
      const airport = requireAirport(request);
      // An airport without METARs gets an empty trend, not an error.
      const trend = Array.from({ length: airport.hasMetar ? reportsInTrend : 0 }, (_, i) => {
        // Steps back from the latest report by the airport's own interval, newest first. With
        // reports every 30 minutes, the four are 0, 30, 60 and 90 minutes older than the latest.
        // The weather is observed at the time of each report, not at the time of the request.
        const ts = findLatestReport(airport, now()) - i * getPace(airport).intervalMs;
        return { metar: writeMetar(airport.icao, observe(airport, ts), ts) };
      });
      return { body: { trend } };
    },

    'GET /airports/taf/:icao': (request) => {
      const airport = requireAirport(request);
      // An airport without forecasts is answered with an empty object, while the notices below use
      // a 204 for the like case.
      return { body: airport.hasTaf ? { taf: writeTaf(airport, now()) } : {} };
    },

    'GET /airports/notams/:icao': (request) => {
      const airport = requireAirport(request);
      return airport.hasNotams ? { body: listNotams(airport, now()) } : { status: 204 };
    },

    'GET /airports/images/:icao/:z/:x/:y': async (request) => {
      const airport = requireAirport(request);
      const tile = readTile(request);
      const { lat, lon, seed } = airport;
      // The path names both the airport and the tile, which together decide the drawing, so it can
      // serve as the key.
      const body = await getTile(request.path, () =>
        runInWorker('drawAirport', tile.x + tile.y, { lat, lon, seed, strips: layOutRunways(airport) }, tile),
      );
      return { body, type: 'image/jpeg', maxAgeSeconds: 3600 };
    },

    // A subscription is for one report: it ends when a newer one has come.
    'GET /notif/v1/metar/:icao': (request) => {
      const airport = requireAirport(request);
      // The key has to be put together just as in the POST route. It uses the code from the
      // airport's record, so the spelling in the address does not matter.
      const seen = subscriptions.get(`${airport.icao} ${request.query.get('deviceToken')}`);
      // A device that has seen 100520Z stays active until the latest report is that of 100550Z.
      // Without a subscription the value is undefined, which equals no time group.
      return { body: { isActive: seen === `${writeTime(findLatestReport(airport, now()))}Z` } };
    },
    'POST /notif/v1/metar/:icao': (request) => {
      const { icao } = requireAirport(request);
      // A body of null becomes an empty object and ends in the 400 below; destructuring null would
      // throw.
      const { deviceToken, checkLaterThan } = request.json<Record<string, unknown> | null>() ?? {};
      if (typeof deviceToken !== 'string' || typeof checkLaterThan !== 'string') {
        throw new RequestError(400, 'Expected "deviceToken" and "checkLaterThan"');
      }
      subscriptions.set(`${icao} ${deviceToken}`, checkLaterThan);
      // A Map lists its keys in the order of first insertion, so the first one is the oldest.
      // Subscribing again with the same key changes the value but keeps the old place in that
      // order. At most one key is added per request, so removing one is enough to hold the limit.
      if (subscriptions.size > mostSubscriptions) subscriptions.delete(subscriptions.keys().next().value!);
      return { status: 204 };
    },
  };
};
