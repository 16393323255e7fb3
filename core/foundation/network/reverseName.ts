import { askPatiently } from './askPatiently';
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

/** Whether something at a place goes by its coordinates, as nobody has named it. */
export const isUnnamed = (item: { title: string; lat: number | string; lon: number | string }): boolean =>
  item.title === getFallbackName(item.lat, item.lon);

const describeUnknown = ({ lat, lon }: LatLon): ReverseNameRecord => ({
  lat,
  lon,
  lang: store.get('usedLang'),
  name: getFallbackName(lat, lon),
});

async function find(
  point: LatLon,
  zoom = store.get('mapCoords')?.zoom ?? 10,
  abortSignal?: AbortSignal,
): Promise<ReverseNameRecord> {
  const unknown = describeUnknown(point);
  const { lang } = unknown;
  const path = `/reverse/v3/${normalizeLatLon(point.lat)}/${normalizeLatLon(point.lon)}/${zoom}`;
  const { data } = await http.get(path, { qs: { lang }, ttl: tsDay, shape: answerShape, abortSignal });
  const { suburb, locality, city, island, country = '', country_code: cc } = data ?? {};
  const region = data?.county || data?.district || data?.state || '';
  const place = suburb || locality;
  const name =
    place && city && place !== city ? `${place}, ${city}` : place || city || island || region || country;
  return { ...unknown, region, country, cc, name: name || unknown.name, nameValid: Boolean(name) };
}

/** Finds what people call a place; never fails. The zoom decides how exact the name is: the map's by default. */
export const get = (point: LatLon, zoom?: number): Promise<ReverseNameRecord> =>
  find(point, zoom).catch(() => describeUnknown(point));

const patienceMs = 1000;

/**
 * For whoever shows the name: hands it over however long the servers are busy, and the coordinates in its place if it
 * takes more than a moment. Nothing comes after an abort.
 */
export async function follow(
  point: LatLon,
  show: (place: ReverseNameRecord) => void,
  signal: AbortSignal,
  zoom?: number,
): Promise<void> {
  const timer = setTimeout(() => signal.aborted || show(describeUnknown(point)), patienceMs);
  const place = await askPatiently(() => find(point, zoom, signal), signal).catch(() =>
    describeUnknown(point),
  );
  clearTimeout(timer);
  if (!signal.aborted) show(place);
}
