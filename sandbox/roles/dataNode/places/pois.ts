/*
 * Serves points of interest as columns for a map tile, as short markers for a list of ids, and as
 * full records for one point or for those near a place. A type of the map is first turned into a
 * group of sites, because several types show the same stations. The functions in columns then give
 * the short form of a site and describe gives the long one. Readings are worked out from the site
 * and the clock on each request, and nothing is stored in between.
 */
import { toAirport } from '../../../airports/airport';
import { findFlightCategory } from '../../../airports/reportGroups';
import { writeMetar } from '../../../airports/writeMetar';
import { measureDistanceKm } from '../../../maps/projection';
import { readTile } from '../../../server/readTile';
import { readPlace, RequestError, type Role } from '../../../server/routes';
import { describeSensor, readSensor } from '../../../stations/airQuality';
import { findAscents } from '../../../stations/ascents';
import { findLatestReport, hourMs, minuteMs, observe, readStation } from '../../../stations/observe';
import { findNearestSites, findSite, findSitesInTile, hasSites, type Site } from '../../../stations/sites';
import { findTides } from '../../../stations/tides';
import { findOffsetMinutes, findTimeZone, formatOffset } from '../../../world/timeZones';
import { getPageAddress } from '../../media/outsidePages';

const dayMs = 24 * hourMs;

/** Types of the map that show the same stations. */
const stationViews = new Set(['stations', 'wind', 'temp', 'precip', 'metars']);

/** Spots that somebody's guide describes. */
const hasGuide = new Set(['pgspots', 'surfspots']);

/**
 * Site lookups need the group, while columns and describe need the type itself, so the routes keep
 * both apart.
 */
const findGroup = (type: string) => (stationViews.has(type) ? 'stations' : type);
/**
 * Cuts the id after its first hyphen: "ad-LSZB" gives "LSZB". An id without a hyphen stays whole,
 * since indexOf gives -1 and the cut starts at 0.
 */
const codeOf = ({ id }: Site) => id.slice(id.indexOf('-') + 1);

/**
 * Gives triples of time, code and height. The time leaves in seconds, although the window is
 * passed in ms.
 */
const tideEvents = (site: Site, from: number, to: number) =>
  findTides(site.lat, site.lon, from, to).map(({ ts, isHigh, height }) => [
    ts / 1000,
    isHigh ? 'HT' : 'LT',
    height,
  ]);

/**
 * Spreads chance over the ranks 1 to 6: 0.3 gives 29.1, whose remainder by 6 is 5.1, so the rank
 * is 6. The tile and the full record both call this, so they show the same rank.
 */
const rankSpot = ({ chance }: Site) => 1 + Math.floor((chance * 97) % 6);
/**
 * The order runs around the circle, because the suitability of a direction is found from distances
 * between these indexes.
 */
const compass = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'];

/** Stations, airports, sensors and spots: those of a map tile, those near a place, and one in full. */
export const pois: Role = ({ now }) => {
  /** The columns of a tile beside those that all types have. */
  const columns: Record<string, (site: Site) => Record<string, unknown>> = {
    stations: (site) => {
      const { temp, wind, dir } = readStation(site, now());
      // Tiles carry the wind in whole tenths, so 5.37 becomes 54.
      return { temp, wind: Math.round(wind * 10), windDir: dir };
    },
    wind: (site) => {
      const { wind, dir } = readStation(site, now());
      return { wind: Math.round(wind * 10), windDir: dir };
    },
    temp: (site) => ({ temp: readStation(site, now()).temp }),
    precip: (site) => {
      const { precip, wx_icon } = readStation(site, now());
      return { precip, wx_icon };
    },
    metars: (site) => {
      const { hasMetar, isHeliport } = toAirport(site);
      const flightCat = findFlightCategory(observe(site, findLatestReport(site, now())));
      // An airport without METARs shows U whatever its weather, as it does in its full record.
      return { flightCat: hasMetar ? flightCat : 'U', heliport: isHeliport };
    },
    airq: (site) => ({ aqi: readSensor(site, findLatestReport(site, now())).aqi }),
    // Looks ten days ahead and drops the heights; the full record has them but looks only three
    // days ahead.
    tide: (site) => ({
      tides: tideEvents(site, now() - dayMs, now() + 10 * dayMs).map(([ts, code]) => [ts, code]),
    }),
    kitespots: (site) => ({ spotRank: rankSpot(site) }),
    surfspots: (site) => ({ spotRank: rankSpot(site) }),
    pgspots: (site) => ({ spotRank: rankSpot(site) }),
    radiosonde: (site) => {
      // The cast claims that there is at least one ascent. An empty list would make the
      // destructuring throw, so findAscents has to find one for each station.
      const [{ time, format }] = findAscents(site, now()) as [{ time: number; format: string }];
      return { time, format, type: 'fixed', trajectory: null };
    },
  };

  function describeTide(site: Site) {
    const zone = findTimeZone(site.lat, site.lon);
    const offset = findOffsetMinutes(zone, now());
    return {
      tide: true,
      reference: site.chance > 0.8,
      TZname: zone,
      TZoffset: offset / 60,
      TZoffsetFormatted: formatOffset(offset),
      tides: tideEvents(site, now() - dayMs, now() + 3 * dayMs),
    };
  }

  // Builds the full record of a site. The order of the checks matters: metars is also one of the
  // station views, so it has to be handled before them. Types that no check catches are treated as
  // spots and get a rank at the end.
  function describe(type: string, site: Site): Record<string, unknown> {
    const { name, lat, lon, elevation, chance } = site;
    const base = { id: site.id, name, lat, lon, elevation };
    if (type === 'metars') {
      if (!toAirport(site).hasMetar) return { ...base, id: codeOf(site), flight_category: 'U' };
      // The weather, the text and the age all use this one time, so the category fits the METAR
      // beside it. A report of 05:20 that is read at 05:45 has a diff of 25.
      const ts = findLatestReport(site, now());
      const weather = observe(site, ts);
      return {
        ...base,
        id: codeOf(site),
        flight_category: findFlightCategory(weather),
        diff: Math.round((now() - ts) / minuteMs),
        metar: writeMetar(codeOf(site), weather, ts),
      };
    }
    if (stationViews.has(type)) return readStation(site, now());
    if (type === 'airq') {
      const ts = findLatestReport(site, now());
      const diff = Math.round((now() - ts) / minuteMs);
      return { ...base, type, diff, dataSource: describeSensor(site).source, ...readSensor(site, ts) };
    }
    if (type === 'tide') return { ...base, ...describeTide(site) };
    if (type === 'radiosonde') return { ...base, lastAscents: findAscents(site, now()) };
    if (type === 'pgspots') {
      const best = Math.floor(chance * 8);
      // Measures the distance around the circle of eight, so that n and nw are neighbours. The
      // best direction gets 2, those beside it 1 and the others 0: with the best at index 0, index
      // 7 is min(7, 1) = 1 away and gets 1.
      const suitability = (i: number) =>
        Math.max(2 - Math.min(Math.abs(i - best), 8 - Math.abs(i - best)), 0);
      return {
        ...base,
        spotRank: rankSpot(site),
        takeoff_altitude: elevation,
        orientations: Object.fromEntries(compass.map((direction, i) => [direction, String(suitability(i))])),
        paragliding: '1',
        hanggliding: chance > 0.5 ? '1' : '0',
        thermals: '1',
        soaring: chance > 0.3 ? '1' : '0',
        winch: '0',
      };
    }
    const surf =
      type === 'surfspots'
        ? { icons: [], sizemin: 2 + Math.round(chance * 2), sizemax: 6 + Math.round(chance * 8) }
        : {};
    return { ...base, spotRank: rankSpot(site), ...surf };
  }

  // Airports share a group with other stations, so metars keeps only the kind "ad" and pays no
  // heed to the hidden kinds. Other types show each kind that is not hidden.
  const isShown = (type: string, { kind }: Site, hidden: string[]) =>
    type === 'metars' ? kind === 'ad' : !hidden.includes(kind === 'buoy' ? 'buoy' : kind);

  // Checks the group and not the type, so wind passes if there are stations. It returns the type
  // to let a route check and read it in one step.
  function requireType(type: string) {
    if (!hasSites(findGroup(type))) throw new RequestError(404, `There are no points of the type "${type}"`);
    return type;
  }

  return {
    'GET /pois/v2/:type/tiles/:z/:x/:y': (request) => {
      const type = requireType(request.params.type!);
      const { z, x, y } = readTile(request);
      const hidden = (request.query.get('filterOut') ?? '').split(',');
      const rows = findSitesInTile(findGroup(type), z, x, y).filter(({ site }) =>
        isShown(type, site, hidden),
      );
      // Each type that passes requireType needs an entry in columns; a new type without one would
      // throw here as soon as a tile has a site to show.
      const values = rows.map(({ site }) => columns[type]!(site));
      // The first row decides the names, so a function in columns has to return the same keys for
      // each site. A tile without sites gets just the empty id and position columns.
      const names = Object.keys(values[0] ?? {});
      return {
        body: {
          id: rows.map(({ site }) => (type === 'metars' ? codeOf(site) : site.id)),
          tileX: rows.map(({ tileX }) => tileX),
          tileY: rows.map(({ tileY }) => tileY),
          ...Object.fromEntries(names.map((name) => [name, values.map((row) => row[name])])),
        },
      };
    },

    /** What the markers of some airports and stations show. */
    'POST /pois/v2/search': (request) => {
      const wanted = request.json<({ id?: unknown; type?: unknown } | null)[]>();
      if (!Array.isArray(wanted) || wanted.length > 100)
        throw new RequestError(400, 'Expected a list of at most 100 ids with their types');
      // An unknown id gives an empty list, which flatMap drops. The answer can thus be shorter
      // than the request and has to be matched by id, not by position.
      const body = wanted.flatMap((item) => {
        // An entry of null does not throw here: its id becomes the text "undefined" and goes
        // through the lookup like any other.
        const [id, type] = [String(item?.id), item?.type];
        const site = findSite(type === 'airq' ? type : 'stations', type === 'ad' ? `ad-${id}` : id);
        if (!site) return [];
        // Returns the id as it was asked for, without the prefix used in the lookup, so the caller
        // can find its entry.
        if (type === 'ad') return { id, flight_category: columns.metars!(site).flightCat };
        // A type other than ad and airq is answered with the temperature of a station.
        return { id, ...columns[type === 'airq' ? type : 'temp']!(site) };
      });
      return { body };
    },

    'GET /pois/v2/:type/:id': (request) => {
      const { params } = request;
      const type = requireType(params.type!);
      // Airports and sensors are also asked for by their bare code.
      const prefix = type === 'metars' ? 'ad' : type;
      // The id is tried as given first, so a full id works as well as a bare one: "LSZB" among the
      // metars is found as "ad-LSZB".
      const site =
        findSite(findGroup(type), params.id!) ?? findSite(findGroup(type), `${prefix}-${params.id}`);
      if (!site) throw new RequestError(404, `There is no "${params.id}" among the ${type}`);
      // For types without a guide this is false, and spreading false adds no fields.
      const guide = hasGuide.has(type) && {
        partnerLink: getPageAddress(request, site.name),
        partnerLinkText: 'Sample guide',
      };
      return { body: { ...describe(type, site), ...guide } };
    },

    'GET /pois/v2/:type/:lat/:lon': (request) => {
      const type = requireType(request.params.type!);
      const { lat, lon } = readPlace(request);
      // The filter below takes other stations out of the airports' group, so 400 sites are fetched
      // to leave up to 20 airports. Where fewer remain, the list is shorter.
      const count = type === 'metars' ? 400 : 20;
      const needsReports = type === 'metars' && request.query.get('metarsOnly') === 'true';
      const near = findNearestSites(findGroup(type), lat, lon, count).filter(
        ({ site }) => isShown(type, site, []) && (!needsReports || toAirport(site).hasMetar),
      );
      const listed = near.slice(0, type === 'radiosonde' ? 6 : 20);
      const included = findSite(findGroup(type), request.query.get('includeId') ?? '');
      // The extra site goes to the end whatever its distance, and the filter above does not apply
      // to it. Sites are compared by identity, so both lookups have to return the same object or
      // it would be listed twice.
      if (included && !listed.some(({ site }) => site === included))
        listed.push({ site: included, km: measureDistanceKm(lat, lon, included.lat, included.lon) });
      return {
        body: listed.map(({ site, km }) => ({ ...describe(type, site), dist: Math.round(km * 10) / 10 })),
      };
    },
  };
};
