/*
 * Serves the measurements of one station, and the tides of a tide station or of the one nearest to
 * a place. Measurements are built in a worker and then cut down to the properties that the caller
 * names. Both tide routes end in buildTides, which merges high and low waters with hourly levels
 * in order of time and splits the rows into columns.
 */
import { readPlace, RequestError, type Role } from '../../../server/routes';
import { describeStation } from '../../../stations/describeStation';
import { hourMs } from '../../../stations/observe';
import { findNearestSites, findSite } from '../../../stations/sites';
import { findTides, findWaterLevel } from '../../../stations/tides';
import { runInWorker } from '../../../world/runInWorker';

/** Known to the server, but it has sent nothing for weeks, so no map shows it. */
const silentStation = 'pws-silent';
const mostDays = 10;
const tideReachKm = 40;

/** What stations measured over the last days, and the tides. */
export const measurements: Role = ({ now }) => {
  function buildTides(lat: number, lon: number) {
    // The start of yesterday in UTC: the hours since the epoch are rounded down to whole days and
    // one day is taken off. At 15:00 on the 10th this is 00:00 on the 9th, and the window ends at
    // 00:00 on the 21st.
    const from = Math.floor(now() / hourMs / 24) * 24 * hourMs - 24 * hourMs;
    const to = from + 12 * 24 * hourMs;
    const rows: [number, number, string | null][] = findTides(lat, lon, from, to).map(
      ({ ts, isHigh, height }) => [ts, height, isHigh ? 'High' : 'Low'],
    );
    // Fills in the curve between the turning points with 288 hourly levels. Their type of null
    // tells them from high and low waters.
    for (let ts = from; ts < to; ts += hourMs) {
      rows.push([ts, Math.round(findWaterLevel(lat, lon, ts) * 100) / 100, null]);
    }
    rows.sort(([first], [second]) => first - second);
    const unique = rows.filter(([ts, , type], i) => type || ts !== rows[i + 1]?.[0]);
    return {
      header: { copyright: 'Made-up tides of the sample world' },
      data: {
        hours: unique.map(([ts]) => ts),
        heights: unique.map(([, height]) => height),
        types: unique.map(([, , type]) => type),
      },
    };
  }

  return {
    'GET /obs/measurement/v3/:type/:id/:days/:n': async ({ params, query, origin }) => {
      // Accepts the id with or without its type: for the type pws, both "7" and "pws-7" become
      // "pws-7".
      const id = `${params.type}-${params.id!.replace(`${params.type}-`, '')}`;
      // Comes before the lookup, so this station gets a 204 whatever the list of sites holds.
      if (id === silentStation) return { status: 204 };
      const site = findSite(params.type === 'airq' ? 'airq' : 'stations', id);
      if (!site) throw new RequestError(404, `There is no station "${id}"`);
      // Keeps the days between 1 and 10: "2.9" gives 2, "30" gives 10, and "0", "-3" or plain text
      // give 1.
      const days = Math.min(Math.max(Math.floor(Number(params.days)) || 1, 1), mostDays);
      // A missing latestObs is null, which becomes 0 and passes; text such as "abc" becomes NaN
      // and is refused.
      const after = Number(query.get('latestObs'));
      if (!Number.isFinite(after)) throw new RequestError(400, 'Expected "latestObs" as a time in ms');
      const all: Record<string, unknown> = {
        header: describeStation(site, origin.replace(/data-node$/, 'webcams')),
        ...(await runInWorker('buildMeasurements', Math.round(site.chance * 100), site, days, now(), after)),
      };
      // The choice comes after the worker has built everything, so naming fewer properties
      // shortens the answer but not the work.
      const wanted = query.get('properties')?.split(',') ?? Object.keys(all);
      return { body: Object.fromEntries(wanted.map((name) => [name, all[name]])) };
    },

    'GET /tides/v1.0/tides/:id': ({ params }) => {
      const site = findSite('tide', params.id!);
      if (!site) throw new RequestError(404, `There is no tide station "${params.id}"`);
      return { body: buildTides(site.lat, site.lon) };
    },
    'GET /tides/v1.0/tides/:lat/:lon': (request) => {
      const { lat, lon } = readPlace(request);
      const [nearest] = findNearestSites('tide', lat, lon, 1);
      // The answer holds the tides of the station, not of the place itself, so a station more than
      // 40 km away is not used.
      if (!nearest || nearest.km > tideReachKm) return { status: 205 };
      return { body: buildTides(nearest.site.lat, nearest.site.lon) };
    },
  };
};
