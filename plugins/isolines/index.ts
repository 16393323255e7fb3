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
  store,
} from '@kovraCore';
import { NewestRun } from '../shared/state/latest-load/index';
import { getIsolinesLevel, getIsolinesUrl } from './isolinesFile';
import { IsolinesLayer } from './IsolinesLayer';

const metricOf = { pressure: metrics.pressure, temp: metrics.temp, gh: metrics.gh, deg0: metrics.altitude };
const minuteMs = 60_000;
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
let lastData: IsolineData | null = null;
/** The calls that still look for their address. */
const calls = new NewestRun();
let latestParams: FullRenderingParams | null = null;
/** What could not be loaded while the servers were away. */
let missedParams: FullRenderingParams | null = null;
const requests = new NewestRun();
let cancelListening = () => {};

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
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', lastData);
  else if (lastData) layer?.newData(lastData);
  else layer?.clear();
}

/** The lines of another hour would pass for those that are missing. */
function hide(): void {
  lastData = null;
  show();
}

/** Until a busy server answers there are no lines. */
function fetchLines(url: string, signal: AbortSignal): Promise<http.HttpAnswer<IsolineData | null>> {
  const ask = async () => {
    try {
      return await http.get<IsolineData | null>(url);
    } catch (error) {
      if (!signal.aborted) hide();
      throw error;
    }
  };
  return askPatiently(ask, signal);
}

async function loadIsolines(params: FullRenderingParams): Promise<void> {
  const leveled = { ...params, level: getIsolinesLevel(params) };
  let signal = calls.start();
  latestParams = params;
  missedParams = null;
  try {
    const url = await getIsolinesUrl(leveled);
    if (signal.aborted || url === lastUrl) return;
    lastUrl = url;
    // Later calls for the same file rely on this request.
    signal = requests.start();
    const { data } = await fetchLines(url, signal);
    if (signal.aborted) return;
    const isPressure = leveled.isolinesType === 'pressure';
    const colorFn = (value: number) => (isPressure ? pressureColors.RGBA(value) : plainColor);
    const formatFn = (value: number) => String(metricOf[leveled.isolinesType].convertNumber(value));
    lastData = data?.isoline ? { ...data, params: leveled, colorFn, formatFn } : null;
    updateOpacity();
    show();
  } catch (error) {
    if (signal.aborted) return;
    // The next call asks again, also for the lines that this one takes away.
    requests.cancel();
    lastUrl = '';
    missedParams = latestParams;
    hide();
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
  events.addStoreListener('connection', (isOnline) => {
    if (isOnline && missedParams) void loadIsolines(missedParams);
  });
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
  missedParams = null;
  cancelListening();
  events.removeListeners();
  layer?.remove();
  layer?.clear();
  lastUrl = '';
  lastData = null;
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', null);
  document.body.classList.remove('onisolines');
}
