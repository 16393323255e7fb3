import {
  askPatiently,
  broadcast,
  cityLabels,
  Color,
  errors,
  EventManager,
  type FullRenderingParams,
  http,
  type IsolineData,
  map as mapModule,
  metrics,
  onReturn,
  StandIn,
  store,
  utils,
} from '@kovraCore';
import { NewestRun } from '../shared/state/latest-load/index';
import { getIsolinesLevel, getIsolinesUrl, readLines } from './isolinesFile';
import { IsolinesLayer } from './IsolinesLayer';

const metricOf = { pressure: metrics.pressure, temp: metrics.temp, gh: metrics.gh, deg0: metrics.altitude };
const minuteMs = 60_000;
/** Whoever rests at a time gets its lines, whatever is under way. */
const restMs = 1000;
const longestLoadMs = 2500;
const loaderKey = 'isolines';
const plainColor = [170, 255, 255, 255] as const;
const pressureColors = new Color({
  ident: 'pressureIsolines',
  steps: 50,
  default: [
    [99_000, 'rgb(215,250,255)'],
    [100_900, 'rgb(187,213,255)'],
    [101_500, 'rgb(202,255,197)'],
    [101_900, 'rgb(253,255,185)'],
    [102_200, 'rgb(255,235,193)'],
    [102_500, 'rgb(255,210,201)'],
    [103_000, 'rgb(255,206,236)'],
  ],
});

const events = new EventManager();
let layer: IsolinesLayer | null = null;
let lastUrl = '';
/** The address that `lastData` came from. */
let shownUrl = '';
let lastData: IsolineData | null = null;
/** The calls that still look for their address. */
const calls = new NewestRun();
/** Describes what the newest call whose address is known asks for. */
let lastKey = '';
/** Ends with the newest request, or when it takes too long. */
let underWay: Promise<unknown> = Promise.resolve();
/** What could not be had. */
let missedParams: FullRenderingParams | null = null;
const requests = new NewestRun();
const standIn = new StandIn(show);
let cancelListening = () => {};
let stopRetrying = () => {};

/** Satellite and radar show the past: lines of the forecast fade in over the pictures of the last half hour. */
function updateOpacity(): void {
  if (!layer || mapModule.isGlobeActive()) return;
  const isOfPast = ['satellite', 'radar'].includes(store.get('overlay'));
  const age = Date.now() - store.get('timestamp');
  layer.options.opacity = isOfPast ? Math.max(0, Math.min(1, (30 * minuteMs - age) / (15 * minuteMs))) : 1;
  mapModule.map.engineMap.triggerRepaint();
}

/** Hands the lines to the map that is active now. */
function show(): void {
  const data = standIn.mayShow() ? lastData : null;
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', data);
  else if (data) layer?.newData(data);
  else layer?.clear();
}

/** What the lines belong to. Several times may share a file, which is known a moment later. */
const describe = ({ isolinesType, level, directory, refTime, path }: FullRenderingParams) =>
  [isolinesType, level, directory, refTime, path].join();

/** What there is, lines or none, is what the newest call asks for. */
function takeLines(data: IsolineData | null, url: string): void {
  const isNew = url !== shownUrl || !standIn.mayShow();
  lastData = data;
  shownUrl = url;
  standIn.show(lastKey);
  mapModule.setTileLayerLoader(loaderKey, false);
  if (isNew) show();
}

async function requestLines(params: FullRenderingParams, url: string): Promise<void> {
  const signal = requests.start();
  const ask = () => http.get<Partial<IsolineData> | null>(url, { abortSignal: signal });
  const { data } = await askPatiently(ask, signal);
  if (signal.aborted) return;
  const isPressure = params.isolinesType === 'pressure';
  const colorFn = (value: number) => (isPressure ? pressureColors.RGBA(value) : plainColor);
  const formatFn = (value: number) => String(metricOf[params.isolinesType].convertNumber(value));
  updateOpacity();
  const lines = readLines(data);
  takeLines(lines && { ...lines, params, colorFn, formatFn }, url);
}

async function loadIsolines(params: FullRenderingParams): Promise<void> {
  const leveled = { ...params, level: getIsolinesLevel(params) };
  const key = describe(leveled);
  let signal = calls.start();
  missedParams = null;
  standIn.want(key, params.askedAt);
  mapModule.setTileLayerLoader(loaderKey, true);
  try {
    const url = await askPatiently(() => getIsolinesUrl(leveled), signal);
    // While time moves on, so do the lines: those under way are drawn before the newest ones follow.
    if (url !== lastUrl) await Promise.race([underWay, utils.wait(restMs)]);
    if (signal.aborted) return;
    lastKey = key;
    const isUnderWay = url === lastUrl && url !== shownUrl;
    lastUrl = url;
    if (isUnderWay) return;
    if (url === shownUrl) {
      requests.cancel();
      takeLines(lastData, url);
      return;
    }
    // Later calls for the same file rely on this request.
    const request = requestLines(leveled, url);
    signal = requests.signal;
    underWay = Promise.race([request.catch(() => undefined), utils.wait(longestLoadMs)]);
    await request;
  } catch (error) {
    if (signal.aborted) return;
    // The next call asks again, also for the lines that this one takes away.
    requests.cancel();
    lastUrl = '';
    missedParams = params;
    takeLines(null, '');
    errors.logError('isolines', 'Error loading/rendering isolines', error);
  }
}

export function onRenderStart(params: FullRenderingParams): void {
  layer ??= new IsolinesLayer({ bucketId: mapModule.layerOrder.ISOLINES, forceNativePixelRatio: true });
  layer.addTo(mapModule.map);
  document.body.classList.add('onisolines');
  events.addBroadcastListener('metricChanged', show);
  events.addStoreListener('mapLibrary', show);
  events.addStoreListener('mapLibrary', updateOpacity);
  events.addStoreListener('timestamp', updateOpacity);
  events.addStoreListener('overlay', updateOpacity);
  stopRetrying = onReturn(() => missedParams && void loadIsolines(missedParams));
  cancelListening = mapModule.whenMapInitialized(() => {
    events.addEngineListener(cityLabels.cityLabels, 'labelsArranged', () => layer?.makeRoom());
  });
  updateOpacity();
  void loadIsolines(params);
}

export function paramsChanged(params: FullRenderingParams): void {
  void loadIsolines(params);
}

export function onRenderEnd(): void {
  calls.cancel();
  requests.cancel();
  standIn.release();
  mapModule.setTileLayerLoader(loaderKey, false);
  missedParams = null;
  cancelListening();
  stopRetrying();
  events.removeListeners();
  layer?.remove();
  layer?.clear();
  lastUrl = shownUrl = '';
  lastData = null;
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', null);
  document.body.classList.remove('onisolines');
}
