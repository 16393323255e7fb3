/*
 * Answers for webcams without storing anything: update times, daylight pictures and archive frames
 * are computed from the clock and the site's own values, so equal times give equal answers.
 * `findUpdate` is the base for descriptions, tiles and archives alike, which keeps them in step
 * with each other. A picture appears here just as an address that carries the site, a timestamp
 * and a size. Routes with an id in the path look the site up through `find` and answer 404 if
 * there is none, except for the ping.
 */
import { translateCountry, translateRegion } from '../../maps/places';
import { readTile } from '../../readTile';
import { readPlace, RequestError, type Role, type SandboxRequest } from '../../routes';
import { findNearestSites, findSite, findSitesInTile, type Site } from '../../stations/sites';

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;

/** How far back the frames of an archive reach, and how many there are. */
const archives: Record<string, [reachHours: number, frames: number]> = {
  day: [24, 48],
  month: [30 * 24, 30],
  year: [365 * 24, 52],
  lifetime: [3 * 365 * 24, 36],
};

/** Cameras, their newest pictures and their archives; the pictures themselves come from the role `webcams`. */
export const webcamLists: Role = ({ now }) => {
  // Each camera has its own fixed interval. A `chance` of 0.4 gives 5 + 10 = 15 minutes, so at
  // 10:07 the newest picture is from 10:00, and it stays so until 10:15.
  const findUpdate = ({ chance }: Site) => {
    const interval = (5 + Math.round(chance * 25)) * minuteMs;
    return Math.floor(now() / interval) * interval;
  };
  // The timestamp is part of the path, so a new picture has a new address.
  const getAddress = (request: SandboxRequest, site: Site, ts: number, size: string) =>
    `${request.origin.replace(/data-node$/, 'webcams')}/picture/${site.id}/${ts}/${size}.jpg`;

  function find(id: string): Site {
    const site = findSite('cams', id);
    if (!site) throw new RequestError(404, `There is no webcam "${id}"`);
    return site;
  }

  function describe(request: SandboxRequest, site: Site) {
    const size = request.query.get('imageSize') ?? 'preview';
    const language = request.query.get('lang') ?? 'en';
    const lastUpdate = findUpdate(site);
    // Noon by the sun, at 15 degrees of longitude an hour, on the camera's own day. At longitude
    // 30 the sun is 2 hours ahead of UTC: 09:00 UTC is 11:00 there, and noon falls at 10:00 UTC.
    const noon =
      Math.floor((now() + (site.lon / 15) * hourMs) / 24 / hourMs) * 24 * hourMs +
      (12 - site.lon / 15) * hourMs;
    // Before today's noon, yesterday's is taken, so the daylight picture is never from the future.
    // In the example above that is 10:00 UTC of the day before.
    const lastDaylight = noon > now() ? noon - 24 * hourMs : noon;
    return {
      id: Number(site.id),
      title: `${site.name}: view of the town`,
      shortTitle: site.name,
      viewCount: Math.round(site.chance * 90_000),
      lastUpdate,
      lastDaylight,
      location: {
        lat: site.lat,
        lon: site.lon,
        city: site.name,
        title: translateRegion(site.countryCode, language) ?? site.name,
        country: translateCountry(site.countryCode, language),
      },
      images: {
        current: getAddress(request, site, lastUpdate, size),
        daylight: getAddress(request, site, lastDaylight, size),
      },
      availableArchiveTypes: Object.keys(archives),
      timelapseType: 'all',
    };
  }

  // Oldest first. The first frame lies the full reach before the newest update and the last one a
  // single step before it, so the current picture is not among them. For `day` the step is 24 h /
  // 48 = 30 minutes.
  function listFrames(request: SandboxRequest, site: Site, reachHours: number, frames: number, size: string) {
    const step = (reachHours * hourMs) / frames;
    return Array.from({ length: frames }, (_, i) => {
      // Rounded to whole minutes because a step need not be one: a year in 52 frames gives about
      // 168 h 27.7 min.
      const timestamp = Math.round((findUpdate(site) - (frames - i) * step) / minuteMs) * minuteMs;
      return { timestamp, url: getAddress(request, site, timestamp, size) };
    });
  }

  const getTile = (request: SandboxRequest) => {
    const { z, x, y } = readTile(request);
    // The answer is by column: the same index in all four arrays means the same camera, so they
    // must be built from the same rows in the same order.
    const rows = findSitesInTile('cams', z, x, y);
    return {
      body: {
        id: rows.map(({ site }) => Number(site.id)),
        tileX: rows.map(({ tileX }) => tileX),
        tileY: rows.map(({ tileY }) => tileY),
        lastUpdatedOn: rows.map(({ site }) => findUpdate(site)),
      },
    };
  };

  return {
    'GET /webcams/v2.0/pois/tiles/:z/:x/:y': getTile,
    'GET /webcams/v2.0/pois/meteo/tiles/:z/:x/:y': getTile,
    'GET /webcams/v2.0/detail/:id': (request) => ({ body: describe(request, find(request.params.id!)) }),
    'GET /webcams/v2.0/list': (request) => {
      const [lat, lon] = (request.query.get('nearby') ?? '').split(',');
      // `readPlace` looks for the coordinates among the path's parameters, so they are put there
      // in a copy of the request.
      const place = readPlace({ ...request, params: { lat: lat!, lon: lon! } });
      // A missing, zero or unreadable limit becomes 10, and anything above 50 becomes 50.
      const limit = Math.min(Number(request.query.get('limit')) || 10, 50);
      const near = findNearestSites('cams', place.lat, place.lon, limit);
      return { body: { total: near.length, cams: near.map(({ site }) => describe(request, site)) } };
    },
    'GET /webcams/v3.0/archive/:id': (request) => {
      // An unknown archive type is served as `day` rather than refused.
      const [reachHours, frames] = archives[request.query.get('archiveType') ?? 'day'] ?? archives.day!;
      const size = request.query.get('imageSize') ?? 'preview';
      return { body: listFrames(request, find(request.params.id!), reachHours, frames, size) };
    },
    'GET /webcams/v2.0/archive/hourly/:id': (request) => ({
      body: listFrames(request, find(request.params.id!), 240, 240, 'thumbnail'),
    }),
    'GET /webcams/ping/:id': () => ({ status: 204 }),
    'GET /webcams/v1.0/categories': () => ({ body: [] }),
    'GET /webcams/v1.0/webcams/image-url/:id': (request) => {
      const site = find(request.params.id!);
      const record = describe(request, site);
      // Any state other than `daylight` means the newest picture.
      const ts = request.query.get('state') === 'daylight' ? record.lastDaylight : record.lastUpdate;
      return { body: getAddress(request, site, ts, request.query.get('size') ?? 'preview') };
    },
    'GET /webcams/v1.0/webcams/last-updated-on': ({ query }) => {
      // Unknown ids are dropped instead of failing the request. The answer names the ids it
      // covers, so a client must match by id and not by position in its question.
      const sites = (query.get('webcamIds') ?? '').split(',').flatMap((id) => findSite('cams', id) ?? []);
      return { body: { webcamId: sites.map(({ id }) => Number(id)), lastUpdatedOn: sites.map(findUpdate) } };
    },
  };
};
