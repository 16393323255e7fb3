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
  renderUtils,
  store,
} from '@kovraCore';
import { NewestRun } from '../shared/state/latest-load/index';
import { getIsolinesLevel, getIsolinesUrl, readLines } from './isolinesFile';
import { IsolinesLayer } from './IsolinesLayer';

const metricOf = { pressure: metrics.pressure, temp: metrics.temp, gh: metrics.gh, deg0: metrics.altitude };
const minuteMs = 60_000;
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
let latestParams: FullRenderingParams | null = null;
/** What could not be had. */
let missedParams: FullRenderingParams | null = null;
const requests = new NewestRun();
/** Runs while lines are awaited; the former ones may stand in for them until then. */
let standInTimer: ReturnType<typeof setTimeout> | undefined;
let isOutdated = false;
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
  const data = isOutdated ? null : lastData;
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', data);
  else if (data) layer?.newData(data);
  else layer?.clear();
}

function awaitLines(): void {
  mapModule.setTileLayerLoader(loaderKey, true);
  standInTimer ??= setTimeout(() => {
    isOutdated = true;
    show();
  }, renderUtils.longestStandInMs);
}

function endWaiting(): void {
  mapModule.setTileLayerLoader(loaderKey, false);
  clearTimeout(standInTimer);
  standInTimer = undefined;
  if (!isOutdated) return;
  isOutdated = false;
  show();
}

function takeLines(data: IsolineData | null, url: string): void {
  lastData = data;
  shownUrl = url;
  isOutdated = false;
  show();
  endWaiting();
}

async function loadIsolines(params: FullRenderingParams): Promise<void> {
  const leveled = { ...params, level: getIsolinesLevel(params) };
  let signal = calls.start();
  latestParams = params;
  missedParams = null;
  awaitLines();
  try {
    const url = await askPatiently(() => getIsolinesUrl(leveled), signal);
    if (signal.aborted) return;
    if (url === lastUrl) {
      if (url === shownUrl) endWaiting();
      return;
    }
    lastUrl = url;
    // Later calls for the same file rely on this request.
    signal = requests.start();
    const { data } = await askPatiently(() => http.get<Partial<IsolineData> | null>(url), signal);
    if (signal.aborted) return;
    const isPressure = leveled.isolinesType === 'pressure';
    const colorFn = (value: number) => (isPressure ? pressureColors.RGBA(value) : plainColor);
    const formatFn = (value: number) => String(metricOf[leveled.isolinesType].convertNumber(value));
    updateOpacity();
    const lines = readLines(data);
    takeLines(lines && { ...lines, params: leveled, colorFn, formatFn }, url);
  } catch (error) {
    if (signal.aborted) return;
    // The next call asks again, also for the lines that this one takes away.
    requests.cancel();
    lastUrl = '';
    missedParams = latestParams;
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
  endWaiting();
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
