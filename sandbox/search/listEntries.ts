import { toAirport } from '../airports/airport';
import { listGreatCities, type City } from '../maps/cities';
import { findNamesInOtherScripts } from '../maps/cityNames';
import { getPlaces, translateCity, translateCountry, translateRegion } from '../maps/places';
import { listSites, type Site } from '../stations/sites';

/** Something that can be found. */
export interface Entry {
  type: string;
  lat: number;
  lon: number;
  /** A town's or a site's own name; the code of a country or a region. */
  name: string;
  /** In every language that the map knows; the first two are those in common use. */
  names: string[];
  /** ICAO, IATA or a station's number. */
  codes?: string[];
  countryCode: string;
  regionCode?: string;
  /** How much it stands out among things of the same name: about the digits of a town's population. */
  weight: number;
  /** Another kind tells of the same site, so it is found only when its own type is asked for. */
  isSecondary?: boolean;
  /** What the app opens it by. */
  fields?: Record<string, unknown>;
}

export function getTitle({ type, name }: Entry, language: string): string {
  if (type === 'country') return translateCountry(name, language);
  if (type === 'state') return translateRegion(name, language) ?? name;
  return type === 'city' ? translateCity(name, language) : name;
}

/** An entry as a hit of the search's answer. */
export function describeEntry(entry: Entry, language: string) {
  const { type, lat, lon, countryCode, regionCode, fields } = entry;
  return {
    type,
    lat,
    lon,
    title: getTitle(entry, language),
    region: regionCode && translateRegion(regionCode, language),
    country: countryCode && type !== 'country' ? translateCountry(countryCode, language) : undefined,
    cc: countryCode.toLowerCase() || 'xx',
    ...fields,
  };
}

let translations: Map<string, string[]> | undefined;

/** All names of a town, by its own name or its English one. */
function findNames(name: string): string[] {
  if (!translations) {
    translations = new Map();
    for (const table of Object.values(getPlaces().translations)) {
      for (const [own, translated] of Object.entries(table)) {
        const names = translations.get(own) ?? [own];
        if (!names.includes(translated)) names.push(translated);
        translations.set(own, names).set(translateCity(own, 'en'), names);
      }
    }
  }
  return translations.get(name) ?? [name];
}

/** The two sources number some countries' regions differently, so the box must agree. */
function findRegionCode({ region, lat, lon }: City): string | undefined {
  const [south, west, north, east] = getPlaces().bounds[region] ?? [0, 0, 0, 0];
  return lat > south - 0.1 && lat < north + 0.1 && lon > west - 0.1 && lon < east + 0.1 ? region : undefined;
}

function listCities(): Entry[] {
  return listGreatCities(0).map((city) => {
    const { name, lat, lon, countryCode, population, isCapital, labelZoom } = city;
    return {
      type: 'city',
      lat,
      lon,
      name,
      names: [...new Set([...findNames(name), ...findNamesInOtherScripts(countryCode, name)])],
      countryCode,
      regionCode: findRegionCode(city),
      weight: Math.log10(population + 500) + (isCapital ? 0.7 : 0) - (labelZoom ? 0 : 0.7),
    };
  });
}

function listAreas(): Entry[] {
  const { bounds, regions, translations } = getPlaces();
  const languages = Object.keys(translations);
  // Disputed areas have codes of no country.
  const areas = Object.entries(bounds).filter(([code]) => /^[A-Z]{2}(\.|$)/.test(code));
  return areas.map(([code, [south, west, north, east]]) => {
    const countryCode = code.slice(0, 2);
    const isCountry = code === countryCode;
    const names = isCountry
      ? languages.map((language) => translateCountry(code, language))
      : Object.values(regions[code]!);
    return {
      type: isCountry ? 'country' : 'state',
      lat: Math.round((south + north) * 500) / 1000,
      lon: Math.round((west + east) * 500) / 1000,
      name: code,
      names: [...new Set(names)],
      countryCode,
      weight: (isCountry ? 6 : 3.8) + Math.log10(1 + (north - south) * (east - west)) / 2,
      fields: { bounds: [south, west, north, east].join() },
    };
  });
}

const toEntry = (site: Site, type: string, weight: number, fields?: Entry['fields']): Entry => ({
  type,
  lat: site.lat,
  lon: site.lon,
  name: site.name,
  names: findNames(site.name),
  countryCode: site.countryCode,
  // What shows early on the map belongs to a great town.
  weight: weight - site.firstZoom / 10,
  fields,
});

function listStationsAndAirports(): Entry[] {
  return listSites('stations').flatMap((site) => {
    const station = toEntry(site, 'station', 3.4, { stationId: site.id });
    if (site.kind === 'wmo') return { ...station, codes: [site.id.slice('wmo-'.length)] };
    if (site.kind !== 'ad') return station;
    const { icao, iata, town, isLarge, isHeliport } = toAirport(site);
    const found = {
      names: [site.name, ...(town ? findNames(town) : [])],
      codes: iata ? [icao, iata] : [icao],
    };
    const type = isHeliport ? 'heliport' : 'airport';
    return [
      { ...toEntry(site, type, isLarge ? 5.8 : 4.9, { icao, iata: iata || undefined }), ...found },
      { ...station, ...found, isSecondary: true },
    ];
  });
}

/** Everything that the map names or marks. */
export const listEntries = (): Entry[] => [
  ...listCities(),
  ...listAreas(),
  ...listStationsAndAirports(),
  ...listSites('cams').map((site) => toEntry(site, 'webcam', 3.2, { webcamId: Number(site.id) })),
  ...listSites('airq').map((site) => toEntry(site, 'station', 3, { stationId: site.id })),
  // The search puts the kind before a station's own id.
  ...listSites('radiosonde').map((site) => toEntry(site, 'radiosonde', 3, { id: `radiosonde-${site.id}` })),
  ...listSites('kitespots').map((site) => toEntry(site, 'kite', 2.8)),
  ...listSites('surfspots').map((site) => toEntry(site, 'surf', 2.8)),
  ...listSites('pgspots').map((site) => toEntry(site, 'pg', 2.8)),
];
