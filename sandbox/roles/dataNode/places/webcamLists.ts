/*
 * Serves the records of webcams: on map tiles, one by one, as lists around a place, and as
 * archives of frames. The handlers find sites, let the webcam module work out the times of their
 * pictures from the clock, and turn a site, a time and a size into an address. No picture is read
 * or drawn here, and nothing is stored, so an answer depends on the request, the clock and the
 * site data. Bad parameters and unknown ids end in a `RequestError` thrown by the small readers at
 * the top.
 */
import { translateCountry } from '../../../maps/places';
import { readTile } from '../../../server/readTile';
import {
  readLanguage,
  readPlace,
  RequestError,
  type Role,
  type SandboxRequest,
} from '../../../server/routes';
import { findNearestSites, findSite, findSitesInTile, type Site } from '../../../stations/sites';
import {
  archives,
  categories,
  findDaylight,
  findQuirk,
  findUpdate,
  isOfCategory,
  listFrameTimes,
  nameWebcam,
} from '../../../webcams/webcam';
import { getPageAddress } from '../../media/outsidePages';

const sizes = ['icon', 'thumbnail', 'preview', 'mobile', 'full'];

/**
 * Ends the request with 404 on an unknown id, so callers can go on with a site at hand.
 */
function requireWebcam({ params }: SandboxRequest): Site {
  const site = findSite('cams', params.id!);
  if (!site) throw new RequestError(404, `There is no webcam "${params.id}"`);
  return site;
}

function readChoice<Choice extends string>(
  { query }: SandboxRequest,
  name: string,
  choices: Choice[],
  fallback: Choice,
): Choice {
  // The fallback stands in for a missing parameter alone. An empty one, as in `order=`, is a value
  // like others and is refused if it isn't among the choices.
  const choice = (query.get(name) ?? fallback) as Choice;
  if (choices.includes(choice)) return choice;
  throw new RequestError(400, `Expected "${name}" to be one of ${choices.join(', ')}, got "${choice}"`);
}

function readAmount({ query }: SandboxRequest, name: string, fallback: number): number {
  const amount = Number(query.get(name) ?? fallback);
  // `NaN` is not >= 0, so words are refused together with negative numbers. Fractions pass.
  if (amount >= 0) return amount;
  throw new RequestError(400, `Expected "${name}" to be a number from 0, got "${query.get(name)}"`);
}

const readSize = (request: SandboxRequest, name = 'imageSize') => readChoice(request, name, sizes, 'preview');

/**
 * The address holds all that tells one picture from another: camera, time and size. The origin
 * ends in the name of this role, which is swapped for the role that serves the pictures.
 */
const getAddress = (request: SandboxRequest, site: Site, ts: number, size: string) =>
  `${request.origin.replace(/data-node$/, 'webcams')}/picture/${site.id}/${ts}/${size}.jpg`;

/**
 * The fourth power makes a few cameras far more popular than the rest: a chance of 0.5 gives
 * 56,450 views, one of 0.9 gives 590,690. The result is the same at each call, which sorting by
 * popularity relies on.
 */
const countViews = ({ chance }: Site) => Math.round(200 + chance ** 4 * 900_000);

/** What only the record of a single webcam tells. */
function describeOffers(request: SandboxRequest, site: Site) {
  // A site's quirk decides several fields at once, so that they agree: "onlyDay" leaves one
  // archive type and sets the timelapse to "day", "noTimelapse" empties the list and leaves
  // "current".
  const quirk = findQuirk(site);
  const provider = `${site.name} Tourism`;
  const pageUrl = getPageAddress(request, provider);
  return {
    viewCount: countViews(site),
    availableArchiveTypes:
      quirk === 'noTimelapse' ? [] : quirk === 'onlyDay' ? ['day'] : ['day', 'month', 'year', 'lifetime'],
    timelapseType: quirk === 'noTimelapse' ? 'current' : quirk === 'onlyDay' ? 'day' : 'all',
    pageUrl,
    stream: quirk === 'stream' ? getPageAddress(request, `Live from ${site.name}`) : undefined,
    promotion:
      quirk === 'promotion'
        ? {
            title: provider,
            description: `Trails, tables and beds in and around ${site.name}. See what is on this week, and book your stay.`,
            pageUrl,
            logoUrl: getAddress(
              request,
              site,
              listFrameTimes(site, 'month', Date.UTC(2026, 6))[0]!,
              'thumbnail',
            ),
          }
        : undefined,
  };
}

/** Cameras, their newest pictures and their archives; the pictures themselves come from the role `webcams`. */
export const webcamLists: Role = ({ now }) => {
  function describe(request: SandboxRequest, site: Site) {
    const size = readSize(request);
    // Both times are reported and also go into the picture addresses below, so a record and its
    // pictures tell the same time. Where there is no daylight time, there is no daylight address
    // either.
    const [lastUpdate, lastDaylight] = [findUpdate(site, now()), findDaylight(site, now())];
    const country = translateCountry(site.countryCode, readLanguage(request.query.get('lang')));
    return {
      id: Number(site.id),
      ...nameWebcam(site),
      lastUpdate,
      lastDaylight,
      location: { lat: site.lat, lon: site.lon, city: site.name, title: site.name, country },
      images: {
        current: getAddress(request, site, lastUpdate, size),
        daylight: lastDaylight && getAddress(request, site, lastDaylight, size),
      },
    };
  }

  // The size is handed in, not read here, because the hourly archive has a fixed one.
  function listFrames(request: SandboxRequest, archive: keyof typeof archives, size: string) {
    const site = requireWebcam(request);
    const times = listFrameTimes(site, archive, now());
    return {
      body: times.map((timestamp) => ({ timestamp, url: getAddress(request, site, timestamp, size) })),
    };
  }

  const getTile = (request: SandboxRequest) => {
    const { z, x, y } = readTile(request);
    const rows = findSitesInTile('cams', z, x, y);
    // Four lists side by side instead of a list of records: the values at one index belong to one
    // camera, so the lists must come from the same rows in the same order.
    return {
      body: {
        id: rows.map(({ site }) => Number(site.id)),
        tileX: rows.map(({ tileX }) => tileX),
        tileY: rows.map(({ tileY }) => tileY),
        lastUpdatedOn: rows.map(({ site }) => findUpdate(site, now())),
      },
    };
  };

  return {
    'GET /webcams/v2.0/pois/tiles/:z/:x/:y': getTile,
    'GET /webcams/v2.0/pois/meteo/tiles/:z/:x/:y': getTile,
    'GET /webcams/v2.0/detail/:id': (request) => {
      const site = requireWebcam(request);
      return { body: { ...describe(request, site), ...describeOffers(request, site) } };
    },
    'GET /webcams/v2.0/list': (request) => {
      const [lat, lon] = (request.query.get('nearby') ?? '').split(',');
      // `readPlace` looks for the place in the path parameters, so the two halves of `nearby` are
      // passed off as such.
      const place = readPlace({ ...request, params: { lat: lat!, lon: lon! } });
      const radiusKm = readAmount(request, 'radius', 150);
      const category = request.query.get('category');
      // Radius and category are applied before the page is cut, so `total` counts what suits the
      // query, not what fits on the page.
      const sites = findNearestSites('cams', place.lat, place.lon, Infinity)
        .filter(({ site, km }) => km <= radiusKm && (!category || isOfCategory(site, category)))
        .map(({ site }) => site);
      // Sites keep the order in which they were found unless popularity is asked for. Sorting in
      // place is fine, as `map` has just made this array.
      if (readChoice(request, 'order', ['distance', 'popularity'], 'distance') === 'popularity') {
        sites.sort((first, second) => countViews(second) - countViews(first));
      }
      const offset = readAmount(request, 'offset', 0);
      // A page has 10 cameras unless told otherwise and at most 50. Of 60 sites, offset 45 and
      // limit 20 give the last 15; an offset past the end gives an empty page with the same
      // `total`.
      const page = sites.slice(offset, offset + Math.min(readAmount(request, 'limit', 10), 50));
      return { body: { total: sites.length, cams: page.map((site) => describe(request, site)) } };
    },
    'GET /webcams/v3.0/archive/:id': (request) => {
      // The keys of `archives` are the allowed values, so a new archive there can be asked for
      // here at once.
      const archive = readChoice(
        request,
        'archiveType',
        Object.keys(archives) as (keyof typeof archives)[],
        'day',
      );
      return listFrames(request, archive, readSize(request));
    },
    'GET /webcams/v2.0/archive/hourly/:id': (request) => listFrames(request, 'hourly', 'thumbnail'),
    'GET /webcams/ping/:id': () => ({ status: 204 }),
    'GET /webcams/v1.0/categories': ({ query }) => ({
      body: Object.entries(categories).map(([id, { names }]) => ({
        id,
        name: query.get('lang') === 'de' ? names.de : names.en,
      })),
    }),
    'GET /webcams/v1.0/webcams/image-url/:id': (request) => {
      const site = requireWebcam(request);
      // An undefined daylight, whether not wanted or not found, falls back to the newest picture
      // below.
      const daylight = request.query.get('state') === 'daylight' ? findDaylight(site, now()) : undefined;
      return {
        body: getAddress(request, site, daylight ?? findUpdate(site, now()), readSize(request, 'size')),
      };
    },
    'GET /webcams/v1.0/webcams/last-updated-on': ({ query }) => {
      // Unknown ids are left out, so the answer can be shorter than the request. That is why it
      // repeats the ids: the two lists match each other, not the query.
      const sites = (query.get('webcamIds') ?? '').split(',').flatMap((id) => findSite('cams', id) ?? []);
      const lastUpdatedOn = sites.map((site) => findUpdate(site, now()));
      return { body: { webcamId: sites.map(({ id }) => Number(id)), lastUpdatedOn } };
    },
  };
};
