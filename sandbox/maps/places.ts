import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';

type Names = Record<string, string>;

/** What `places.br` holds. */
export interface Places {
  /** Country code, rank by size (1 to 3), latitude and longitude of the name. */
  countries: [string, number, number, number][];
  /** The IATA code and the town are empty for an airport without them. */
  airports: [
    icao: string,
    name: string,
    countryCode: string,
    lat: number,
    lon: number,
    elevationM: number,
    isLarge: 0 | 1,
    iata: string,
    town: string,
  ][];
  /** Class, first and last zoom, latitude, longitude, names by language. */
  waters: [string, number, number, number, number, Names][];
  /** By language: names of cities that differ from the usual one. */
  translations: Record<string, Names>;
  /** Names of regions by language; the regions are named like those of the cities. */
  regions: Record<string, Names>;
  /** By the code of a country or a region: the box around its main land. */
  bounds: Record<string, [south: number, west: number, north: number, east: number]>;
}

/** The zoom from which the names of countries show, by rank. */
export const countryZooms = [0, 3, 4, 6];

let places: Places | undefined;

export const getPlaces = (): Places =>
  (places ??= JSON.parse(
    brotliDecompressSync(readFileSync(new URL('./places.br', import.meta.url))).toString(),
  ) as Places);

export const translateCity = (name: string, language: string): string =>
  getPlaces().translations[language]?.[name] ?? getPlaces().translations.en?.[name] ?? name;

const countryNames = new Map<string, Intl.DisplayNames>();

export function translateCountry(code: string, language: string): string {
  let names = countryNames.get(language);
  if (!names) {
    try {
      names = new Intl.DisplayNames([language, 'en'], { type: 'region' });
    } catch {
      names = new Intl.DisplayNames(['en'], { type: 'region' });
    }
    countryNames.set(language, names);
  }
  return names.of(code) ?? code;
}

export function translateRegion(code: string, language: string): string | undefined {
  const names = getPlaces().regions[code];
  return names?.[language] ?? names?.en;
}
