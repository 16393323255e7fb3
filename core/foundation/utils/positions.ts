import type { LatLon } from '../settings/StoreValues';

export const degToRad = 0.017453292;
export const radToDeg = 57.2957795;

const digits = 'bcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789a';

/** Whole number to its base-60 text, most significant digit first. */
export function num2char(value: number): string {
  let text = '';
  let rest = value;
  do {
    text = digits.charAt(rest % 60) + text;
    rest = Math.floor(rest / 60);
  } while (rest > 0);
  return text;
}

export function char2num(text: string): number {
  return [...text].reduce((value, digit) => value * 60 + digits.indexOf(digit), 0);
}

/** Longitude of the same meridian in -180..180. */
export function wrapLongitude(lon: number): number {
  return lon >= -180 && lon <= 180 ? lon : ((((lon + 180) % 360) + 360) % 360) - 180;
}

/** Short text of a position for URLs, exact to 0.01 degree downwards. */
export function latLon2str({ lat, lon }: LatLon): string {
  // 46.95 degrees are a hair less in binary, and would become the step below each time that an address is read.
  const writeSteps = (degrees: number) => num2char(Math.floor(degrees * 100 + 1e-6));
  const latitude = Math.min(Math.max(lat, -90), 90);
  return `${writeSteps(latitude + 90)}a${writeSteps(wrapLongitude(lon) + 180)}`;
}

export function str2latLon(text: string): LatLon {
  const [lat = '', lon = ''] = text.split('a');
  return { lat: char2num(lat) / 100 - 90, lon: char2num(lon) / 100 - 180 };
}

/** Within about a kilometre; the fields of `b` may be numeric texts. */
export function isNear(a: LatLon, b: { lat: number | string; lon: number | string }): boolean {
  return Math.abs(a.lat - Number(b.lat)) < 0.01 && Math.abs(wrapLongitude(a.lon - Number(b.lon))) < 0.01;
}

/** For what comes from elsewhere: coordinates may be numeric texts, and nothing else. */
export function isOnEarth(place: { lat?: unknown; lon?: unknown }): boolean {
  const [lat, lon] = [place.lat, place.lon].map((degrees) =>
    typeof degrees === 'number' || (typeof degrees === 'string' && degrees.trim()) ? Number(degrees) : NaN,
  );
  return Math.abs(lat!) <= 90 && Number.isFinite(lon);
}

export function isValidLatLonObj(value: unknown): value is LatLon {
  if (typeof value !== 'object' || value === null || !('lat' in value) || !('lon' in value)) return false;
  return !Number.isNaN(Number(value.lat)) && !Number.isNaN(Number(value.lon));
}

/** Three decimals, as every server path writes a coordinate. */
export function normalizeLatLon(value: number | string): string {
  return parseFloat(String(value)).toFixed(3);
}

/** Mercator units run from 0 to 1 over the world, y growing southwards. */
export function lonDegToXUnit(lon: number): number {
  return 0.5 + lon * 0.00277777777777777;
}

/** Takes 0 at the north pole to 1 at the south pole. */
export function lat01ToYUnit(value: number): number {
  return (Math.PI - Math.log(Math.tan((1 - value) * 0.5 * Math.PI))) / (2 * Math.PI);
}

export function latDegToYUnit(lat: number): number {
  return lat01ToYUnit(0.5 - 0.00555555555555555 * lat);
}

export function unitXToLonDeg(x: number): number {
  return (x - 0.5) * 360;
}

export function unitXToLonRad(x: number): number {
  return (x - 0.5) * 2 * Math.PI;
}

export function unitYToLatDeg(y: number): number {
  return (180 * Math.atan(Math.exp(Math.PI - 2 * Math.PI * y))) / (0.5 * Math.PI) - 90;
}

export function unitYToLatRad(y: number): number {
  return 2 * Math.atan(Math.exp(Math.PI - 2 * Math.PI * y)) - 0.5 * Math.PI;
}

/** Moves the tile itself into the world's first copy. */
export function wrapCoords<Tile extends { x: number; y: number; z: number }>(tile: Tile): Tile {
  const count = 2 ** tile.z;
  tile.x = ((tile.x % count) + count) % count;
  return tile;
}

/** The map facade counts zooms one higher than the engine. */
export function getTesseraZoom(zoomEngine: number): number {
  return zoomEngine + 1;
}

export function deg2rad(degrees: number): number {
  return (degrees * Math.PI) / 180;
}
