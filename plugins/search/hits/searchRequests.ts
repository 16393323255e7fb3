import { fetch, geolocation, http, store, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf, readableListOf } from '../../shared/state/answer-shapes/index';
import { searchFilters, type SearchFilter } from './searchFilters';
import { hasPlace, type SearchResultRecord } from './SearchResultRecord';

export const listLength = 13;

const text = lenient(v.string());
const number = lenient(v.number());

const hitShape = v.object({
  type: v.string(),
  title: text,
  lat: lenient(v.pipe(v.number(), v.minValue(-90), v.maxValue(90))),
  lon: number,
  icao: text,
  iata: text,
  country: text,
  region: text,
  cc: text,
  stationId: text,
  webcamId: lenient(v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.integer())),
  id: lenient(v.pipe(v.union([v.string(), v.number()]), v.transform(String))),
  bounds: lenient(v.pipe(v.string(), v.regex(/^-?\d+(\.\d+)?(,-?\d+(\.\d+)?){3}$/))),
});

const answerShape = v.object({ header: lenient(v.object({ type: text })), data: listOf(hitShape) });

const stormsShape = v.object({
  storms: readableListOf(
    v.object({ id: v.union([v.string(), v.number()]), name: v.string(), lat: v.number(), lon: v.number() }),
  ),
});

const observationsShape = listOf(
  v.object({ id: v.string(), flight_category: text, temp: number, aqi: number }),
);

export type Storm = v.InferOutput<typeof stormsShape>['storms'][number];
export type Observation = v.InferOutput<typeof observationsShape>[number];

export interface RemoteHits {
  hits: SearchResultRecord[];
  /** The first two are the airports at the ends of a route. */
  isRoute?: boolean;
}

/** The field by which the screen of a kind is opened; all others need a place. */
const idFields: Partial<Record<string, keyof SearchResultRecord>> = {
  airport: 'icao',
  heliport: 'icao',
  station: 'stationId',
  webcam: 'webcamId',
  radiosonde: 'id',
};

function canBeOpened(hit: SearchResultRecord): boolean {
  const field = idFields[hit.type];
  return field ? hit[field] !== undefined : hasPlace(hit) || hit.bounds !== undefined;
}

/** Fixed for the run, so that a text that is typed again is answered from the cache. */
let position: LatLon | undefined;

export async function requestHits(
  query: string,
  filter: SearchFilter,
  abortSignal: AbortSignal,
): Promise<RemoteHits> {
  const { lat, lon } = (position ??= geolocation.getMyLatestPos());
  // Two dots alone would lead up the path.
  const segment = encodeURIComponent(query.replaceAll('/', ' ').replace(/^\.+$/, '$& '));
  const { data } = await http.get(`/search/v4.1/${lat}/${lon}/${segment}`, {
    qs: { lang: store.get('usedLang'), size: listLength, types: searchFilters[filter].types },
    shape: answerShape,
    abortSignal,
  });
  return { hits: data.data.filter(canBeOpened), isRoute: data.header?.type === '2airports' };
}

export async function requestStorms(): Promise<Storm[]> {
  return (await fetch.getHurricanesList({ shape: stormsShape })).data.storms;
}

/** The id under which the observations know a station. */
export const normalizeStationId = (id: string): string =>
  id.replace(
    /^(ad|madis|wmo|ship|buoy|dbuoy|pws)-([\w-]+)$/i,
    (_, network: string, rest: string) => `${network}-${rest.toUpperCase()}`,
  );

/** The latest reports of the airports and stations among the hits. */
export async function requestObservations(
  hits: SearchResultRecord[],
  abortSignal: AbortSignal,
): Promise<Observation[]> {
  const data = hits.flatMap(({ type, icao = '', stationId }) => {
    if (type === 'airport' && /^[A-Z]{4}$/.test(icao)) return { id: icao, type: 'ad' };
    if (type !== 'station' || !stationId) return [];
    return { id: normalizeStationId(stationId), type: stationId.startsWith('airq-') ? 'airq' : 'stations' };
  });
  if (!data.length) return [];
  return (await http.post('/pois/v2/search', { data, shape: observationsShape, abortSignal })).data;
}
