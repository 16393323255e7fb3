import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';

type Names = Record<string, string>;

/** What `places.br` holds. Lists of cities run side by side, the most important city first. */
export interface Places {
  cities: {
    names: string;
    /** Country and region, such as `CH.BE`. */
    regions: string;
    /** In thousandths of a degree. */
    lats: number[];
    lons: number[];
    populations: number[];
    /** The zoom from which a city's name has room on the map; 0 if it never has. */
    zooms: string;
    capitals: number[];
  };
  /** Country code, rank by size (1 to 3), latitude and longitude of the name. */
  countries: [string, number, number, number][];
  /** ICAO code, name, country code, latitude, longitude, elevation in metres, 1 if it is a large one. */
  airports: [string, string, string, number, number, number, 0 | 1][];
  /** Class, first and last zoom, latitude, longitude, names by language. */
  waters: [string, number, number, number, number, Names][];
  /** By language: names of cities that differ from the usual one. */
  translations: Record<string, Names>;
  /** Names of regions by language. */
  regions: Record<string, Names>;
}

/** The zoom from which the names of countries show, by rank. */
export const countryZooms = [0, 3, 4, 6];

export interface City {
  name: string;
  countryCode: string;
  region: string;
  lat: number;
  lon: number;
  population: number;
  isCapital: boolean;
  labelZoom: number;
}

interface Gazetteer extends Omit<Places, 'cities'> {
  cities: City[];
  /** Cities by the whole degree south-west of them. */
  byDegree: Map<number, City[]>;
}

let gazetteer: Gazetteer | undefined;

const degreeKey = (lat: number, lon: number) =>
  (Math.floor(lat) + 90) * 360 + ((Math.floor(lon) + 540) % 360);

export function getPlaces(): Gazetteer {
  if (gazetteer) return gazetteer;
  const packed = readFileSync(new URL('./places.br', import.meta.url));
  const { cities: columns, ...rest } = JSON.parse(brotliDecompressSync(packed).toString()) as Places;
  const regions = columns.regions.split('|');
  const zooms = columns.zooms.split(',');
  const capitals = new Set(columns.capitals);
  const byDegree = new Map<number, City[]>();
  const cities = columns.names.split('|').map((name, i) => {
    const city: City = {
      name,
      countryCode: regions[i]!.slice(0, 2),
      region: regions[i]!,
      lat: columns.lats[i]! / 1000,
      lon: columns.lons[i]! / 1000,
      population: columns.populations[i]!,
      isCapital: capitals.has(i),
      labelZoom: Number(zooms[i]),
    };
    const key = degreeKey(city.lat, city.lon);
    const neighbours = byDegree.get(key);
    if (neighbours) neighbours.push(city);
    else byDegree.set(key, [city]);
    return city;
  });
  return (gazetteer = { ...rest, cities, byDegree });
}

export function measureDistanceKm(lat1: number, lon1: number, lat2: number, lon2: number): number {
  const radians = Math.PI / 180;
  const across =
    Math.sin(((lon2 - lon1) * radians) / 2) ** 2 * Math.cos(lat1 * radians) * Math.cos(lat2 * radians);
  return 12742 * Math.asin(Math.sqrt(Math.min(1, Math.sin(((lat2 - lat1) * radians) / 2) ** 2 + across)));
}

/** A place in the projection of the map tiles, as shares of the world's width. */
export function projectPlace(lat: number, lon: number): [x: number, y: number] {
  const sine = Math.sin((Math.min(Math.max(lat, -85), 85) * Math.PI) / 180);
  return [lon / 360 + 0.5, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)];
}

/** Cities around a place with their distance, nearest first. */
export function findCitiesAround(lat: number, lon: number, radiusKm: number): { city: City; km: number }[] {
  const { byDegree } = getPlaces();
  const rows = Math.ceil(radiusKm / 111);
  const columns = Math.min(Math.ceil(radiusKm / 111 / Math.max(Math.cos((lat * Math.PI) / 180), 0.05)), 180);
  const found: { city: City; km: number }[] = [];
  for (let row = -rows; row <= rows; row++) {
    for (let column = -columns; column <= columns; column++) {
      if (Math.abs(lat + row) > 90) continue;
      for (const city of byDegree.get(degreeKey(lat + row, lon + column)) ?? []) {
        const km = measureDistanceKm(lat, lon, city.lat, city.lon);
        if (km <= radiusKm) found.push({ city, km });
      }
    }
  }
  return found.sort((first, second) => first.km - second.km);
}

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

/** The cities of a map tile and of a strip around it, the most important one last; `margin` is a share of the tile. */
export function findCitiesIn({ z, x, y }: { z: number; x: number; y: number }, margin: number): City[] {
  const count = 2 ** z;
  const toLat = (row: number) => (Math.atan(Math.sinh(Math.PI * (1 - (2 * row) / count))) * 180) / Math.PI;
  const [north, south] = [toLat(y - margin), toLat(y + 1 + margin)];
  const [west, east] = [x - margin, x + 1 + margin].map((column) => (column / count) * 360 - 180) as [
    number,
    number,
  ];
  const { byDegree } = getPlaces();
  const found: City[] = [];
  for (let lat = Math.floor(south); lat <= north; lat++) {
    for (let lon = Math.floor(west); lon <= east; lon++) {
      for (const city of byDegree.get(degreeKey(lat, lon)) ?? []) {
        const isInside = city.lat >= south && city.lat <= north && city.lon >= west && city.lon <= east;
        if (isInside) found.push(city);
      }
    }
  }
  return found.sort((first, second) => first.population - second.population);
}
