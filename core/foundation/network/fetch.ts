/*
 * Turns points, models and settings into addresses of the weather services, and sends most of them
 * through `http`; functions that end in `Url` only give the address. A forecast request first
 * looks its model up in `sources`, awaits the latest run and puts its time into the query as
 * `refTime`, so that a new run also means a new address. `init` has to fill `sources` before that:
 * until then such requests are rejected, and city tiles yield null. Paths without a server are
 * left for `http` to complete.
 */
import * as http from './http';
import type { HttpAnswer, HttpOptions } from './http';
import {
  DEFAULT_POINT_PRODUCT,
  device,
  platform,
  target,
  version,
  type ProductIdent,
} from '../page/rootScope';
import { isMobile } from '../page/rootScope';
import { servers } from './servers';
import { shapeOf } from './shape';
import { store } from '../settings/store';
import type { LatLon } from '../settings/StoreValues';
import { isLoggedIn } from '../user/userState';
import { normalizeLatLon, pad, qs } from '../utils';

interface RunRecord {
  /** Reference time, an ISO date-time. */
  ref: string;
  update?: string;
}

/** What the requests need to know of a product. */
export interface ForecastSource {
  /**
   * Names the model in the path of city tiles; a product without it has none.
   */
  modelIdent?: string;
  /**
   * When this yields undefined, forecasts are asked for without `refTime`.
   */
  getRun: () => Promise<{ minifest: RunRecord; calendar: { calendarHours: number } } | undefined>;
}

export interface ForecastAnswer<Data = unknown> extends HttpAnswer<Data> {
  /** The run whose forecast was asked for; none of a model that announces no runs. */
  run?: RunRecord;
}

/** Parts of a forecast answer by name; those that are true are asked for. */
export type ForecastParts = Record<string, boolean>;

/** A point whose coordinates may be numeric texts, as those of a link are. */
export interface Point {
  lat: number | string;
  lon: number | string;
}

export interface PointForecastParams extends Point {
  /** Hours between two forecast steps. */
  step?: number;
  days?: number;
  interpolate?: boolean;
  /** The screen that asks. */
  source?: string;
  /** Asks for 7 days in place of 5, unless `days` says how many. */
  extended?: boolean;
}

export interface DetailForecastParams extends Omit<PointForecastParams, 'interpolate' | 'source'> {
  model: ProductIdent;
  display: string;
}

/**
 * Empty until `init` has run.
 */
let sources: Partial<Record<string, ForecastSource>> = {};

/**
 * Three decimals, so 50.1 and 14.25 become `50.100/14.250`, and one point has one address however
 * it was written.
 */
const pathOf = ({ lat, lon }: Point) => `${normalizeLatLon(lat)}/${normalizeLatLon(lon)}`;

/**
 * Callers pass undefined or null for what is not set, and the query leaves it out.
 */
const withQuery = (path: string, values: Record<string, unknown>) => `${path}?${qs(values)}`;

/**
 * Only the point and fragment paths use this name; the others take the ident as it is.
 */
const modelInPath = (model: string) => (model === 'mblue' ? 'default' : model);

/**
 * Keeps the order of the keys: header and summary true with debug false give `header,summary`.
 * Null stays null, and so the query has no `include`.
 */
const listParts = (parts: ForecastParts | null) =>
  parts &&
  Object.keys(parts)
    .filter((name) => parts[name])
    .join(',');

/**
 * An unknown ident is an error of the caller and rejects; a known product without a run yields
 * undefined, and the request goes out all the same.
 */
async function findRun(model: string): Promise<RunRecord | undefined> {
  const source = sources[model];
  if (!source) throw new Error(`fetch: expected the ident of a product, got "${model}"`);
  return (await source.getRun())?.minifest;
}

/** The time of the model's latest run. */
export const getReftimeIso = async (model: string): Promise<string | undefined> =>
  (await findRun(model))?.ref;

/**
 * Asynchronous, unlike most functions that give an address, because the address holds the time of
 * the run.
 */
export async function getNowPointForecastUrl(model: string, point: Point): Promise<string> {
  const refTime = await getReftimeIso(model);
  return withQuery(`/forecast/point/now/${model}/v1.0/${pathOf(point)}`, { refTime });
}

/** `include` null leaves the choice of parts to the server. */
export async function getPointForecastData<Data = unknown>(
  model: string,
  params: PointForecastParams,
  include: ForecastParts | null = { header: true, celestial: true, summary: true, debug: false },
  options: HttpOptions<Data> = {},
): Promise<ForecastAnswer<Data>> {
  // Looked up once and used twice, in the query and in the answer: a second lookup after the
  // request could find a newer run than the one asked for.
  const run = await findRun(model);
  const { step, interpolate, source, extended } = params;
  // Zero days count as not given. An explicit number wins over `extended`, so `days` 3 with
  // `extended` asks for 3.
  const days = params.days || (extended ? 7 : 5);
  // Air quality models, such as `camsEu`, are served from a folder of their own.
  const kind = model.startsWith('cams') ? 'airq' : 'point';
  const path = `/forecast/${kind}/${modelInPath(model)}/v3.0/${pathOf(params)}`;
  const values = { days, include: listParts(include), interpolate, refTime: run?.ref, source, step };
  return { ...(await http.get(withQuery(path, values), options)), run };
}

/** What the point forecast's screen shows. */
export function getDetailPointForecastData<Data = unknown>(
  params: DetailForecastParams,
  options?: HttpOptions<Data>,
): Promise<ForecastAnswer<Data>> {
  // `step` and `display` are taken out here because they are not passed on as they came; `rest`
  // keeps the point, `days` and `extended`.
  const { model, display, step, ...rest } = params;
  // An airgram asks for the meteogram's part as well as its own, a meteogram for just the one, and
  // any other display for neither.
  const include = {
    header: true,
    celestial: true,
    summary: true,
    meteogram: display === 'meteogram' || display === 'airgram',
    airgram: display === 'airgram',
    debug: false,
  };
  // A meteogram is asked for hour by hour, whatever step the caller has chosen.
  const wanted = { ...rest, step: display === 'meteogram' ? 1 : step, source: 'detail' };
  return getPointForecastData(model, wanted, include, options);
}

/** A few values a day, for small views. */
export async function getPointForecastFragmentData<Data = unknown>(
  params: Pick<PointForecastParams, 'lat' | 'lon' | 'days' | 'source'>,
  include: ForecastParts | null = { header: true, summary: true, debug: false },
  model: string = DEFAULT_POINT_PRODUCT,
  options: HttpOptions<Data> = {},
): Promise<HttpAnswer<Data>> {
  const refTime = await getReftimeIso(model);
  // Just these two are passed on. There is no default for `days` here, in contrast to the point
  // forecast: without it, the query names no number.
  const { days, source } = params;
  const path = `/forecast/fragment/${modelInPath(model)}/v3.0/${pathOf(params)}`;
  return http.get(withQuery(path, { days, include: listParts(include), refTime, source }), options);
}

/** The past forecast, at most 10 days of it. */
export function getForecastArchiveUrl(model: string, days: number, point: Point, source = 'station'): string {
  // 3 days make 72 hours; 14 are cut to 10 and make 240.
  const archiveHours = 24 * Math.min(days, 10);
  return withQuery(`/forecast/archive/${model}/v3.0/${pathOf(point)}`, { archiveHours, source });
}

/** Null when there is none to be had. */
export async function loadForecastArchive<Data = unknown>(
  model: string,
  days: number,
  point: Point,
  source?: string,
  abortSignal?: AbortSignal,
): Promise<Data | null> {
  const url = getForecastArchiveUrl(model, days, point, source);
  try {
    const { data } = await http.get<{ data: Data }>(url, { abortSignal });
    // The body wraps the forecast in a `data` of its own, inside the `data` of the HTTP answer.
    return data.data;
  } catch (error) {
    // An abort is the caller's own wish and not worth a message. It yields null like a failure, so
    // a caller who must tell them apart has to look at its signal.
    if (!abortSignal?.aborted) console.error(error);
    return null;
  }
}

export async function getMeteogramForecastData<Data = unknown>(
  model: string,
  { step, ...point }: Point & { step?: number },
  query: Record<string, unknown>,
  options: HttpOptions<Data> = {},
): Promise<HttpAnswer<Data>> {
  // `refTime` and `step` are written after `query` below and replace entries of the same name
  // there, `step` even when it is undefined.
  const refTime = await getReftimeIso(model);
  const path = `/forecast/meteogram/${model}/v1.2/${pathOf(point)}`;
  return http.get(withQuery(path, { ...query, refTime, step }), options);
}

/** Forecasts of the cities on a map tile; null for a product without them. */
export async function getCitytileData<Data = unknown>(
  model: string,
  tile: string,
  options?: HttpOptions<Data>,
): Promise<HttpAnswer<Data> | null> {
  const source = sources[model];
  // Unlike `findRun`, this takes an unknown ident for a product without city tiles and does not
  // throw. Without a `modelIdent` the run is not even asked for.
  const run = source?.modelIdent ? await source.getRun() : undefined;
  if (!run) return null;
  // A run was found, so `source` is there, which the compiler can't see.
  const path = `/citytile/v1.0/${source!.modelIdent}/${tile}`;
  const values = {
    hours: run.calendar.calendarHours,
    labelsVersion: 'v2.1',
    refTime: run.minifest.ref,
    step: 1,
  };
  return http.get(withQuery(path, values), options);
}

export function getNearestPoiItemsUrl(type: string, point: Point, query?: Record<string, unknown>): string {
  const path = `/pois/v2/${type}/${pathOf(point)}`;
  // Without a query the path stays bare, with no question mark at its end.
  return query ? withQuery(path, query) : path;
}

export function getObservationPoiUrl(type: string, id: string): string {
  return `/pois/v2/${type}/${id}`;
}

export function getTideForecastUrl(point: Point): string {
  return `/tides/v1.0/tides/${pathOf(point)}`;
}

export function getTidePoiUrl(id: string): string {
  return `/tides/v1.0/tides/${id}`;
}

export function getObservationsUrl(type: string, id: string, days: number, n = 1): string {
  // Encoding keeps a slash or a question mark within `type` or `id` from shifting the parts that
  // follow, as `days` and `n` are told by their place alone.
  return `/obs/measurement/v3/${encodeURIComponent(type)}/${encodeURIComponent(id)}/${days}/${n}`;
}

/** The size in which this device shows a webcam large. */
export const largeImageSize = (): 'mobile' | 'full' => (isMobile ? 'mobile' : 'full');

export function getWebcamDetailUrl(id: number | string, imageSize: string): string {
  // The language is read at each call, so an address made before the user changes it keeps the old
  // one.
  return withQuery(`/webcams/v2.0/detail/${id}`, { imageSize, lang: store.get('usedLang') });
}

export function getWebcamsListUrl(
  { limit, ...point }: Point & { limit?: number },
  imageSize = 'preview',
): string {
  // The list wants the point as one value: `50.100/14.250` becomes `50.100,14.250`.
  const nearby = pathOf(point).replace('/', ',');
  return withQuery('/webcams/v2.0/list', { imageSize, lang: store.get('usedLang'), limit, nearby });
}

export function getWebcamArchiveUrl(id: number | string, imageSize: string, archiveType: string): string {
  return withQuery(`/webcams/v3.0/archive/${id}`, { archiveType, imageSize });
}

export function getWebcamHourlyArchiveUrl(id: number | string): string {
  return `/webcams/v2.0/archive/hourly/${id}`;
}

export function getWebcamMetricsUrl(id: number | string): string {
  return `/webcams/ping/${id}`;
}

/** Only an empty answer or an empty list means that there are none. */
const warningsShape = shapeOf<unknown[]>((answer) => !answer || Array.isArray(answer));

export function getCapAlertsSummary(
  point: Point,
  source = 'hp',
  options: HttpOptions<unknown[]> = {},
): Promise<HttpAnswer<unknown[]>> {
  // At most six warnings are asked for.
  const values = { lang: store.get('usedLang'), maxCount: 6, source };
  // A `shape` among the caller's options replaces this one, as they are spread last.
  return http.get(withQuery(`/capalerts/${pathOf(point)}`, values), { shape: warningsShape, ...options });
}

export function getHurricanesCount<Data = unknown>(): Promise<HttpAnswer<Data>> {
  return http.get('/tc/v2/storms/active/count');
}

export function getHurricanesList<Data = unknown>(options?: HttpOptions<Data>): Promise<HttpAnswer<Data>> {
  return http.get('/tc/v2/storms', options);
}

/** Changes every minute, so that no answer is taken from a cache for longer. */
function withMinute(url: string): string {
  // UTC gives clients in all time zones the same text within a minute, so a shared cache can still
  // serve them one answer. `url` must not have a query yet, since another question mark is added.
  const now = new Date();
  return withQuery(url, { noCacheFragment: pad(now.getUTCHours()) + pad(now.getUTCMinutes()) });
}

export function getSatelliteCompositeInfo<Data = unknown>(
  options?: HttpOptions<Data>,
): Promise<HttpAnswer<Data>> {
  return http.get(withMinute(`${servers.satellite}/satellite/composite.json`), options);
}

export function getSatelliteArchiveRangeInfo<Data = unknown>(
  options?: HttpOptions<Data>,
): Promise<HttpAnswer<Data>> {
  return http.get(withMinute(`${servers.satellite}/satellite/archive/range.json`), options);
}

export function getRadarInfo<Data = unknown>(options?: HttpOptions<Data>): Promise<HttpAnswer<Data>> {
  return http.get(withMinute(`${servers.radar}/radar2/composite/minifest2.json`), options);
}

export function getRadarArchiveInfo<Data = unknown>(options?: HttpOptions<Data>): Promise<HttpAnswer<Data>> {
  return http.get(withMinute(`${servers.radar}/radar2/archive/composite/minifest2.json`), options);
}

export function getRadarCoverage<Data = unknown>(options?: HttpOptions<Data>): Promise<HttpAnswer<Data>> {
  // Goes without the minute, so a cache may keep this answer for as long as its headers allow.
  return http.get(`${servers.radar}/radar2/composite/coverage.json`, options);
}

export interface RadarSatImageParams extends Point {
  w: number;
  h: number;
  format?: string;
  satMode?: string;
  radarMode?: string;
}

/** Address of an image, ready for the page. */
export function getRadarSatImageUrl(kind: 'radar' | 'satellite', params: RadarSatImageParams): string {
  const { lat, lon, w, h, format, satMode = 'blue', radarMode = 'default' } = params;
  // Only the mode that belongs to `kind` counts; a `satMode` given for a radar image has no
  // effect.
  const mode = kind === 'satellite' ? satMode : radarMode;
  const url = `${servers.dataNode}/widget/${kind}/${mode}/image`;
  // The page loads the image itself and not by `http.get`, so the parameters that tell who asks
  // have to be in the address already.
  return http.getURL(withQuery(url, { format, h, lat: normalizeLatLon(lat), lon: normalizeLatLon(lon), w }));
}

/**
 * Takes a number as well as a text such as `412`. Testing for a finite number lets a height of 0
 * pass, which a test for truth would refuse, and turns an empty answer down.
 */
const elevationShape = shapeOf<number>((metres) => Number.isFinite(parseFloat(String(metres))));

export function getElevation(
  lat: number | string,
  lon: number | string,
  options?: HttpOptions,
): Promise<HttpAnswer<number>> {
  // Here the shape comes last, so the caller's options can't replace it.
  return http.get(`/services/elevation/${pathOf({ lat, lon })}`, { ...options, shape: elevationShape });
}

/** `ts` is in ms since the epoch, or an ISO date. */
export function getTimezoneInfo<Data = unknown>(
  point: Point,
  ts: number | string,
  options?: HttpOptions<Data>,
): Promise<HttpAnswer<Data>> {
  return http.get(withQuery(`/services/v1/timezone/${pathOf(point)}`, { ts }), options);
}

/** The latest release of the app for this platform. */
export function getLatestJson<Data = unknown>(): Promise<HttpAnswer<Data>> {
  return http.get(`/services/releases/${platform}/last-major`);
}

export function getLiveAlerts<Data = unknown>(point: Point): Promise<HttpAnswer<Data>> {
  const values = { distance: store.get('metric_distance'), userLanguage: store.get('usedLang') };
  return http.get(withQuery(`/notif/v1/live-alerts/${pathOf(point)}`, values));
}

/**
 * Shared by the article and the promotion. The settings are read at each call, so a sign-in or a
 * new language tells from the next request on.
 */
function getArticleQuery({ lat, lon }: LatLon): Record<string, unknown> {
  const interests = store.get('userInterests');
  return {
    language: store.get('usedLang'),
    country: store.get('country'),
    target,
    device,
    version,
    platform,
    lat,
    lon,
    loginStatus: isLoggedIn() ? 'signed-in' : 'signed-out',
    userInterests: interests.length ? interests.join(',') : undefined,
  };
}

export function getArticle<Data = unknown>(position: LatLon): Promise<HttpAnswer<Data>> {
  return http.get(withQuery('/articles/startup/article', getArticleQuery(position)));
}

export function getPromo<Data = unknown>(position: LatLon, forceId?: string): Promise<HttpAnswer<Data>> {
  // Without a `forceId` the query is the same as for an article.
  return http.get(withQuery('/articles/startup/promotion', { ...getArticleQuery(position), forceId }));
}

export type StaticMapParams = { bounds: string } | (Point & { zoom: number; size: number | string });

/** Address of a picture of the map. */
export function getStaticMapImageUrl(params: StaticMapParams): string {
  const address = `${servers.staticMaps}/imaker/map`;
  // Bounds win over a point when both are given.
  if ('bounds' in params && params.bounds) return `${address}?bbox=${params.bounds}`;
  const { lat, lon, zoom, size } = params as Exclude<StaticMapParams, { bounds: string }>;
  // Nothing is added by `http` here: the address is complete, and the coordinates stay as the
  // caller wrote them.
  return `${address}?c=${lat},${lon}&z=${zoom}&size=${size}`;
}

/** The products by ident, which a lower layer can't import. */
export function init(products: Partial<Record<string, ForecastSource>>): void {
  // Keeps the object itself and no copy, so a product added to it later is found too; a second
  // call replaces the whole set.
  sources = products;
}
