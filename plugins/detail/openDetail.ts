import {
  idbInstances,
  models,
  rootScope,
  store,
  utils,
  type DetailLocation,
  type PointProductIdent,
} from '@kovraCore';
import { get } from 'svelte/store';
import {
  detail1h,
  detailDisplay,
  detailExtended,
  detailProduct,
  preloadedForecastData,
  type DetailParams,
  type PreloadedForecast,
} from '../shared/forecast/detail-state/index';
import {
  getDetailDisplayModes,
  productSupportsDisplay,
  type DetailDisplay,
} from '../shared/forecast/detail-utils/index';
import { setDetailLocation } from './detailRequest';

export interface DetailOpenParams {
  lat: number;
  lon: number;
  name?: string;
  source?: string;
  /** Of the place or label that was tapped. */
  id?: string;
  poiType?: string;
  product?: PointProductIdent;
  display?: DetailDisplay;
  timestamps?: number[];
  moveToTimestamp?: boolean;
  preloadedData?: PreloadedForecast;
}

const seaPois = ['surfspots', 'tide'];

let wasOpenedInThisRun = false;

async function countPopularLocation({ lat, lon }: DetailOpenParams): Promise<void> {
  const key = `${utils.normalizeLatLon(lat)}/${utils.normalizeLatLon(lon)}`;
  const count = (await idbInstances.popularLocationsIdb.get<number>(key)) ?? 0;
  await idbInstances.popularLocationsIdb.put(key, (count + 1) as never);
}

/** The view for the first place of a run; later ones keep what the user has left. */
function chooseFirstView(params: DetailOpenParams): void {
  const { product, display, source } = params;
  detailProduct.set(product ?? models.getDefaultPointProduct());
  if (source === 'url' && display) {
    detailDisplay.set(display);
  } else if (!store.get('detailDefaultEnabled')) {
    const isOfWaves = (rootScope.waveProducts as readonly string[]).includes(get(detailProduct));
    detailDisplay.set(isOfWaves ? 'waves' : 'table');
  }
  void countPopularLocation(params).catch(() => {});
  wasOpenedInThisRun = true;
}

function applyDefaults(): void {
  const display = store.get('detailDefaultDisplay');
  const product = store.get('detailDefaultProduct');
  detailDisplay.set(display);
  if (!product) return;
  const mode = getDetailDisplayModes().find(({ type }) => type === get(detailDisplay));
  detailProduct.set(productSupportsDisplay(product, display) || !mode ? product : mode.fallbackProduct);
}

function poiOf({ id, poiType, source }: DetailOpenParams): Partial<DetailParams> {
  if (!id) return {};
  if (poiType === 'tide') return { tideStationId: id };
  if (poiType === 'surfspots') return { surfSpotId: id };
  if (poiType === 'pgspots') return { pgSpotId: id };
  return source === 'label' ? { cityLabelId: id } : {};
}

/** Who taps a tide or a surf spot is after the water. */
const asksForWaves = ({ display, poiType = '' }: DetailOpenParams) =>
  display === 'waves' || seaPois.includes(poiType);

/** Shows a place that another screen, a link or the map asks for. */
export function openDetail(params: DetailOpenParams, isPaneOpened: boolean): void {
  const { lat, lon, name, source, timestamps, moveToTimestamp } = params;
  preloadedForecastData.set(params.preloadedData ?? null);

  const isFromAlert = source === 'alerts-page';
  const isFirst = !isPaneOpened || isFromAlert;
  const isGivenByURL = source === 'url' && Boolean(params.display);
  if (!wasOpenedInThisRun || isFromAlert) chooseFirstView(params);
  if (isFirst && !isGivenByURL) {
    if (store.get('detailDefaultEnabled')) applyDefaults();
    else if (asksForWaves(params)) detailDisplay.set('waves');
    else if (store.get('overlay') === 'aqi') detailDisplay.set('airq');
    else if (get(detailDisplay) === 'airq') detailDisplay.set('table');
  }
  if (store.get('detailRememberLast')) {
    detail1h.set(store.get('detailDefault1h'));
    detailExtended.set(store.get('detailDefaultExtended'));
  }

  const location: DetailLocation = {
    lat,
    lon,
    name,
    source,
    timestamps,
    externalOpen: true,
    ...poiOf(params),
  };
  if (timestamps?.length && moveToTimestamp) location.scrollToTimestamp = timestamps[0];
  setDetailLocation(location);
}
