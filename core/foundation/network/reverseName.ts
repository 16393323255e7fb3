import * as http from './http';
import { shapeOf } from './shape';
import { store } from '../settings/store';
import type { LatLon } from '../settings/StoreValues';
import { normalizeLatLon, tsDay } from '../utils';

export interface ReverseNameRecord extends LatLon {
  lang: string;
  /** The place, or its coordinates where no name is known. */
  name: string;
  /** Whether the name is a place's; absent when the servers could not be asked. */
  nameValid?: boolean;
  region?: string;
  country?: string;
  cc?: string;
}

const nameParts = [
  'locality',
  'suburb',
  'city',
  'county',
  'district',
  'state',
  'country',
  'island',
  'country_code',
] as const;

type Answer = Partial<Record<(typeof nameParts)[number], string>>;

const answerShape = shapeOf<Answer | null>((answer) =>
  nameParts.every((part) => typeof (answer?.[part] ?? '') === 'string'),
);

/** The coordinates as a name, for a place without one. */
export function getFallbackName(lat: number | string, lon: number | string): string {
  return `${Number(lat).toFixed(2)}, ${Number(lon).toFixed(2)}`;
}

/** Finds what people call a place; never fails. The zoom decides how exact the name is: the map's by default. */
export async function get(
  { lat, lon }: LatLon,
  zoom: number | undefined = store.get('mapCoords')?.zoom,
): Promise<ReverseNameRecord> {
  const lang = store.get('usedLang');
  const fallback = { lat, lon, lang, name: getFallbackName(lat, lon) };
  try {
    const path = `/reverse/v3/${normalizeLatLon(lat)}/${normalizeLatLon(lon)}/${zoom ?? 10}`;
    const { data } = await http.get(path, { qs: { lang }, ttl: tsDay, shape: answerShape });
    const { suburb, locality, city, island, country = '', country_code: cc } = data ?? {};
    const region = data?.county || data?.district || data?.state || '';
    const place = suburb || locality;
    const name =
      place && city && place !== city ? `${place}, ${city}` : place || city || island || region || country;
    return { ...fallback, region, country, cc, name: name || fallback.name, nameValid: Boolean(name) };
  } catch {
    return fallback;
  }
}
