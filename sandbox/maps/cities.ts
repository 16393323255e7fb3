import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { measureDistanceKm } from './projection';

export interface City {
  /** Its place in the list; the same for as long as the list is. */
  index: number;
  name: string;
  countryCode: string;
  /** Country and region, such as `CH.BE`. */
  region: string;
  lat: number;
  lon: number;
  population: number;
  isCapital: boolean;
  /** The zoom from which its name has room on the map; 0 if it never has. */
  labelZoom: number;
}

const rows = 180;
const columns = 360;
export const cellCount = rows * columns;

/** Cities are stored by the whole degree south-west of them, from the south pole and 180° west. */
export const findCell = (lat: number, lon: number): number =>
  Math.min(Math.floor(lat) + 90, rows - 1) * columns +
  ((((Math.floor(lon) + 180) % columns) + columns) % columns);

const capitalMark = 128;

/** Writes cities that are sorted by their cell. */
export function encodeCities(cities: Omit<City, 'index' | 'countryCode'>[]): Buffer {
  const regions = [...new Set(cities.map(({ region }) => region))];
  const regionNumbers = new Map(regions.map((region, i) => [region, i]));
  const starts = new Uint32Array(cellCount + 1);
  for (const { lat, lon } of cities) starts[findCell(lat, lon) + 1]!++;
  const parts = [
    starts,
    Int32Array.from(cities, ({ lat }) => Math.round(lat * 1000)),
    Int32Array.from(cities, ({ lon }) => Math.round(lon * 1000)),
    Uint32Array.from(cities, ({ population }) => population),
    Uint16Array.from(cities, ({ region }) => regionNumbers.get(region)!),
    Uint8Array.from(cities, ({ labelZoom, isCapital }) => labelZoom | (isCapital ? capitalMark : 0)),
    Buffer.from(`${regions.join()}\n${cities.map(({ name }) => name).join('\n')}\n`),
  ];
  const count = Buffer.alloc(4);
  count.writeUInt32LE(cities.length);
  return Buffer.concat([
    count,
    ...parts.map((part) => Buffer.from(part.buffer, part.byteOffset, part.byteLength)),
  ]);
}

interface CityList {
  count: number;
  starts: Uint32Array;
  lats: Int32Array;
  lons: Int32Array;
  populations: Uint32Array;
  regions: Uint16Array;
  marks: Uint8Array;
  regionCodes: string[];
  names: Buffer;
  nameStarts: Uint32Array;
}

let list: CityList | undefined;

function getList(): CityList {
  if (list) return list;
  const file = brotliDecompressSync(readFileSync(new URL('./cities.br', import.meta.url)));
  const count = file.readUInt32LE();
  let offset = 4;
  const take = <T>(length: number, bytes: number, make: (buffer: ArrayBuffer) => T): T => {
    const end = offset + length * bytes;
    // Copied, since typed arrays want to start at a multiple of their size.
    const copy = new Uint8Array(file.subarray(offset, end)).buffer;
    offset = end;
    return make(copy);
  };
  const starts = take(cellCount + 1, 4, (buffer) => new Uint32Array(buffer));
  for (let cell = 0; cell < cellCount; cell++) starts[cell + 1]! += starts[cell]!;
  const lats = take(count, 4, (buffer) => new Int32Array(buffer));
  const lons = take(count, 4, (buffer) => new Int32Array(buffer));
  const populations = take(count, 4, (buffer) => new Uint32Array(buffer));
  const regions = take(count, 2, (buffer) => new Uint16Array(buffer));
  const marks = take(count, 1, (buffer) => new Uint8Array(buffer));
  const regionsEnd = file.indexOf(10, offset);
  const names = file.subarray(regionsEnd + 1);
  const nameStarts = new Uint32Array(count + 1);
  for (let i = 0, at = 0; i < count; i++) nameStarts[i + 1] = at = names.indexOf(10, at) + 1;
  const regionCodes = file.toString('utf8', offset, regionsEnd).split(',');
  return (list = { count, starts, lats, lons, populations, regions, marks, regionCodes, names, nameStarts });
}

function getCity(index: number): City {
  const { lats, lons, populations, regions, marks, regionCodes, names, nameStarts } = getList();
  const region = regionCodes[regions[index]!]!;
  return {
    index,
    name: names.toString('utf8', nameStarts[index], nameStarts[index + 1]! - 1),
    countryCode: region.slice(0, 2),
    region,
    lat: lats[index]! / 1000,
    lon: lons[index]! / 1000,
    population: populations[index]!,
    isCapital: marks[index]! >= capitalMark,
    labelZoom: marks[index]! % capitalMark,
  };
}

/** The cities with at least so many people, the greatest first. */
export function listGreatCities(leastPopulation: number): City[] {
  const { count, populations } = getList();
  const found: number[] = [];
  for (let i = 0; i < count; i++) if (populations[i]! >= leastPopulation) found.push(i);
  return found.sort((first, second) => populations[second]! - populations[first]!).map(getCity);
}

interface Area {
  south: number;
  north: number;
  west: number;
  /** May lie beyond 180 for areas across the date line. */
  east: number;
}

/** The cities of an area whose names show at a zoom; all of them if no zoom is given. */
export function findCitiesIn({ south, north, west, east }: Area, zoom = Infinity): City[] {
  const { starts, lats, lons, marks } = getList();
  const found: City[] = [];
  for (let lat = Math.floor(Math.max(south, -90)); lat <= Math.min(north, 89.99); lat++) {
    for (let lon = Math.floor(west); lon <= east; lon++) {
      const cell = findCell(lat, lon);
      const turn = lon - (((((lon + 180) % 360) + 360) % 360) - 180);
      for (let i = starts[cell]!; i < starts[cell + 1]!; i++) {
        const [cityLat, cityLon] = [lats[i]! / 1000, lons[i]! / 1000 + turn];
        if (cityLat < south || cityLat > north || cityLon < west || cityLon > east) continue;
        const labelZoom = marks[i]! % capitalMark;
        if (zoom === Infinity || (labelZoom && labelZoom <= zoom)) found.push(getCity(i));
      }
    }
  }
  return found;
}

/** Cities around a place with their distance, nearest first. */
export function findCitiesAround(lat: number, lon: number, radiusKm: number): { city: City; km: number }[] {
  const up = radiusKm / 111;
  const aside = Math.min(up / Math.max(Math.cos((lat * Math.PI) / 180), 0.05), 179);
  return findCitiesIn({ south: lat - up, north: lat + up, west: lon - aside, east: lon + aside })
    .map((city) => ({ city, km: measureDistanceKm(lat, lon, city.lat, city.lon) }))
    .filter(({ km }) => km <= radiusKm)
    .sort((first, second) => first.km - second.km);
}
