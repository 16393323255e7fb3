import { formatNum } from '../base/text';

export type LatLngForm =
  | LatLng
  | { lat: number; lng: number; alt?: number }
  | { lat: number; lon: number; alt?: number }
  | readonly [number, number]
  | readonly [number, number, number]
  | readonly number[];

const earthRadiusMetres = 6371000;
const radiansPerDegree = Math.PI / 180;

/** A place in degrees. Ranges are not checked: 400 stays 400 until `wrap`. */
export class LatLng {
  lat: number;
  lng: number;
  alt?: number;

  constructor(lat: number | string, lng: number | string, alt?: number | string | null) {
    this.lat = Number(lat);
    this.lng = Number(lng);
    if (Number.isNaN(this.lat) || Number.isNaN(this.lng)) {
      throw new Error(`Invalid LatLng object: (${lat}, ${lng})`);
    }
    if (alt != null) this.alt = Number(alt);
  }

  /** Compares latitude and longitude, not the altitude. */
  equals(other: LatLngForm | null | undefined, marginDegrees = 1e-9): boolean {
    if (!other) return false;
    const { lat, lng } = latLng(other);
    return Math.max(Math.abs(this.lat - lat), Math.abs(this.lng - lng)) <= marginDegrees;
  }

  toString(precision?: number): string {
    return `LatLng(${formatNum(this.lat, precision)}, ${formatNum(this.lng, precision)})`;
  }

  /** Metres along the great circle, on a sphere. */
  distanceTo(other: LatLngForm): number {
    const to = latLng(other);
    const lat1 = this.lat * radiansPerDegree;
    const lat2 = to.lat * radiansPerDegree;
    const sinLat = Math.sin((lat2 - lat1) / 2);
    const sinLng = Math.sin(((to.lng - this.lng) * radiansPerDegree) / 2);
    const a = sinLat * sinLat + Math.cos(lat1) * Math.cos(lat2) * sinLng * sinLng;
    return earthRadiusMetres * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  }

  /** The same place with its longitude in −180..180. */
  wrap(): LatLng {
    return new LatLng(this.lat, wrapNum(this.lng, [-180, 180]), this.alt);
  }

  clone(): LatLng {
    return new LatLng(this.lat, this.lng, this.alt);
  }
}

/** Brings a number into a range by whole turns; both ends of the range stay as they are. */
export function wrapNum(value: number, [min, max]: readonly [number, number]): number {
  if (value >= min && value <= max) return value;
  const width = max - min;
  return ((((value - min) % width) + width) % width) + min;
}

/** Accepts every form in which callers write a place. A `LatLng` comes back itself, not copied. */
export function latLng(place: LatLngForm): LatLng;
export function latLng(lat: number | string, lng: number | string, alt?: number | string): LatLng;
export function latLng(
  first: LatLngForm | number | string,
  lng?: number | string,
  alt?: number | string,
): LatLng {
  if (first instanceof LatLng) return first;
  if (first == null) throw new Error('The first parameter of toLatLng cannot be null or undefined.');
  if (Array.isArray(first)) {
    if (first.length !== 2 && first.length !== 3) {
      throw new Error(
        'The first parameter of toLatLng cannot be an array of a length different than 2 or 3.',
      );
    }
    return new LatLng(first[0], first[1], first[2]);
  }
  if (typeof first === 'object' && 'lat' in first) {
    return new LatLng(first.lat, 'lng' in first ? first.lng : first.lon, first.alt);
  }
  if (lng == null) {
    throw new Error(
      'The second parameter of toLatLng cannot be null or undefined when the first parameter is not sufficient to describe coordinates.',
    );
  }
  return new LatLng(first as number | string, lng, alt);
}
