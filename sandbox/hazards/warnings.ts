/*
 * Serves the warnings of today and the next three UTC days, both as map tiles and as worded
 * entries for a place. Each day is worked out once in a worker and kept with a tile index of its
 * own. Tiles and points start from the same days and drop whatever has ended by `now`, so the map
 * and the list agree. Wording, time zone and town are added only when a place is asked about.
 */
import type { Feature } from 'geojson';
import GeoJSONVT from 'geojson-vt';
import { findCitiesAround } from '../maps/cities';
import { translateCity, translateCountry } from '../maps/places';
import { runInWorker } from '../world/runInWorker';
import { hourMs } from '../world/atmosphere/systems';
import { findOffsetMinutes, findTimeZone, formatOffset, weekdays } from '../world/timeZones';
import { keepResults } from './keepResults';
import { isInRings } from './outlines';
import type { WarnedArea } from './warnedAreas';
import { severities } from './warningKinds';
import { findWarningLanguages, writeWarning } from './warningTexts';

const dayMs = 24 * hourMs;
/** Enough for "later" to hold some in every time zone. */
const warnedDays = 4;
/** An index keeps every tile that it has cut; after so many it starts afresh. */
const tilesPerIndex = 3000;

/**
 * From 0 for A to 3 for E. It takes `unknown` because tile tags are untyped.
 */
const rankOf = (severity: unknown) => severities.indexOf(severity as 'A');

/**
 * Each area becomes two features with equal properties, its shape and its signs, so that a tile
 * can be filtered and sorted by tags alone.
 */
function indexAreas(areas: WarnedArea[]): GeoJSONVT {
  const features = areas.flatMap(({ severity, type, start, end, polygons, marks }): Feature[] => {
    const feature = { type: 'Feature', properties: { severity, type, start, end } } as const;
    return [
      { ...feature, geometry: { type: 'MultiPolygon', coordinates: polygons } },
      { ...feature, geometry: { type: 'MultiPoint', coordinates: marks } },
    ];
  });
  // With `indexMaxZoom` 0 only the top tile is cut at once; deeper ones are cut when asked for.
  return new GeoJSONVT(
    { type: 'FeatureCollection', features },
    { maxZoom: 18, indexMaxZoom: 0, tolerance: 6 },
  );
}

/**
 * Keyed by whole days since the epoch, so all moments of a UTC day share one entry.
 */
const getDay = keepResults(3 * warnedDays, async (day: number) => {
  const areas = await runInWorker('findWarnedAreas', day, day * dayMs);
  let index: GeoJSONVT | undefined;
  let cuts = 0;
  // The count starts at 0, so the first tile asked for builds the index and listing areas never
  // does. A tile without features gives an empty list.
  const cutTile = (z: number, x: number, y: number) => {
    if (cuts++ % tilesPerIndex === 0) index = indexAreas(areas);
    return index!.getTile(z, x, y)?.features ?? [];
  };
  return { areas, cutTile };
});

const getDays = (now: number) =>
  Promise.all(Array.from({ length: warnedDays }, (_, ahead) => getDay(Math.floor(now / dayMs) + ahead)));

/** The one list behind tiles and points: every warning that has not ended. */
export const listWarnedAreas = async (now: number): Promise<WarnedArea[]> =>
  (await getDays(now)).flatMap(({ areas }) => areas.filter(({ end }) => end > now));

/** The gravest come last, since they are painted over the others. */
export async function cutWarningTile({ z, x, y }: { z: number; x: number; y: number }, now: number) {
  // The kept tiles still hold warnings that ended earlier today, hence the filter on each call.
  const features = (await getDays(now))
    .flatMap(({ cutTile }) => cutTile(z, x, y))
    .filter(({ tags }) => Number(tags!.end) > now);
  return { features: features.sort((a, b) => rankOf(a.tags!.severity) - rankOf(b.tags!.severity)) };
}

/**
 * Shifts the moment by the zone's offset so that the UTC getters read local time. Rounding to
 * minutes undoes the second by which areas are shortened: an end at 17:59:59 UTC reads as 19 in a
 * zone one hour ahead.
 */
function describeTime(zone: string, ts: number) {
  const local = new Date(Math.round(ts / 60_000 + findOffsetMinutes(zone, ts)) * 60_000);
  const hour = String(local.getUTCHours()).padStart(2, '0');
  return { weekday: weekdays[local.getUTCDay()], day: local.getUTCDate(), hour };
}

const isInArea = (polygons: WarnedArea['polygons'], lat: number, lon: number) =>
  polygons.some((rings) => isInRings(rings, lon, lat));

/** The warnings of a place, the gravest first, as the service of its country words them. */
export async function findWarnings(lat: number, lon: number, now: number, language = 'en') {
  // Equal severities are ordered by their start.
  const areas = (await listWarnedAreas(now))
    .filter(({ polygons }) => isInArea(polygons, lat, lon))
    .sort((a, b) => rankOf(b.severity) - rankOf(a.severity) || a.start - b.start);
  if (!areas.length) return undefined;

  const zone = findTimeZone(lat, lon);
  const towns = findCitiesAround(lat, lon, 300);
  const data = areas.map(({ id, type, severity, start, end, polygons }) => {
    // A warning bears the name of a town that it holds for.
    const town = towns.find(({ city }) => isInArea(polygons, city.lat, city.lon))?.city;
    const languages = findWarningLanguages(town?.countryCode);
    // The wanted language counts only if the country publishes in it: French asked for a German
    // town falls back to English.
    const shown = languages.find((code) => code === language) ?? 'en';
    // Where no town lies inside the area, the time zone's name stands in.
    const nameArea = (code: string) =>
      town ? `${translateCity(town.name, code)} (${translateCountry(town.countryCode, code)})` : zone;
    const info = Object.fromEntries(
      languages.map((code) => [code, writeWarning(type, severity !== 'A', nameArea(code), code)]),
    );
    const { event, senderName } = info[shown]!;
    // `updated` goes back to the last full three hours, so 14:20 UTC gives 12:00. A warning that
    // has already begun counts as likely too.
    return {
      ...{ id, ident: id, type, severity, start, end, event, senderName, languages, info },
      startLocal: describeTime(zone, start),
      endLocal: describeTime(zone, end),
      updated: now - (now % (3 * hourMs)),
      areaDesc: nameArea(shown),
      certainty: start - now < dayMs ? 'Likely' : 'Possible',
    };
  });
  return { data, celestial: { TZname: zone, TZoffsetFormatted: formatOffset(findOffsetMinutes(zone, now)) } };
}
