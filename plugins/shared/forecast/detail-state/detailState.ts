import { models, products, rootScope, store, type DetailLocation, type PointProductIdent } from '@kovraCore';
import { get, writable, type Writable } from 'svelte/store';
import type {
  ModelForecast,
  PointForecastResponse,
  WeatherRenderingData,
} from '../create-weather-rendering-data/index';
import { productSupportsDisplay, type DetailDisplay } from '../detail-utils/index';

/** What the screen of the point forecast shows; publishing one starts a load. */
export interface DetailParams extends DetailLocation {
  name?: string;
  source?: string;
  /** When the user's alert fires, in ms. */
  timestamps?: number[];
  /** Asked for from outside of the screen. */
  externalOpen?: true;
  scrollToTimestamp?: number;
  tideStationId?: string;
  surfSpotId?: string;
  pgSpotId?: string;
  cityLabelId?: string;
  display: DetailDisplay;
  model: PointProductIdent;
  /** Models to compare. */
  models?: PointProductIdent[];
  rows: string[];
  days: number;
  step: 1 | 3;
  extended: boolean;
  /** The same once more, of a newer run: map, address and title may be the user's by now, and stay. */
  isRenewal?: true;
  /** Rises with each record of the run; answers to lower ones are dropped. */
  syncCounter: number;
}

export interface PreloadedForecast {
  lat: number;
  lon: number;
  display: string;
  model: string;
  step: number;
  days: number;
  promise: Promise<{ data: PointForecastResponse }>;
}

export interface CapAlertSummary {
  severity: string;
  start: number;
  end: number;
  type: string;
  event: string;
}

export interface PoiSpot {
  partnerLink: string;
  partnerLinkText: string;
}

const defaultProduct = rootScope.DEFAULT_POINT_PRODUCT;

export const detailProduct = writable<PointProductIdent>(defaultProduct);
export const detailAvailProducts = writable<PointProductIdent[]>([defaultProduct]);
/** The longer range is wanted. */
export const detailExtended = writable(false);
/** A column stands for one hour; for three otherwise. */
export const detail1h = writable(false);

export const detailParams = writable<DetailParams | null>(null);
/** What the last finished load showed. */
export const renderedDetailParams = writable<DetailParams | null>(null);
/** Number of the newest load that has started. */
export const syncCounter = writable(0);
export const weatherTableRenderingData = writable<WeatherRenderingData | null>(null);
/** The winds that are compared, the main model's first. */
export const loadedMultiForecastData = writable<ModelForecast[] | null>(null);
export const detailRows = writable<string[]>([]);
/** In px. */
export const tableHeight = writable(128);
export const loading = writable(false);
/** The map is moved under the dot, whose place becomes the forecast's unless another one is chosen first. */
export const isMapMoved = writable(false);
/** The other models of a comparison are still on their way. */
export const partialLoading = writable(false);
export const forecastLoadingError = writable<string | null>(null);
export const preloadedForecastData = writable<PreloadedForecast | null>(null);
export const capAlertsData = writable<CapAlertSummary[] | null>(null);
/** Who gave the tide data. */
export const partnerCopyright = writable<string | null>(null);
export const poiSpotData = writable<PoiSpot | null>(null);
export const displaysExtendedDataBanner = writable(true);
export const detailLocationName = writable<string | null>(null);
/** In px. */
export const detailPaneHeight = writable(0);
/** Time of the selected column. */
export const detailTimestamp = writable(Date.now());
export const selectedColumn = writable(0);
/** Position in px to which the table is asked to scroll. */
export const scrollTo = writable<number | null>(null);
export const detailScrollerScrollPosition = writable(0);
/** The table has scrolled past the legend, which shows its narrow form. */
export const displayLegendMetrics = writable(false);
/** Rises with every change of a unit. */
export const metricChangedCounter = writable(1);

const display = writable<DetailDisplay>(rootScope.detailDefaults.pointFcstDisplay as DetailDisplay);

/** The model that goes with a display: waves and air quality have models of their own. */
function productForDisplay(wanted: DetailDisplay, current: PointProductIdent): PointProductIdent {
  const isIn = (list: readonly PointProductIdent[]) => list.includes(current);
  const isOfWaves = isIn(rootScope.waveProducts);
  if (wanted === 'waves')
    return isOfWaves ? current : (products[current].preferredWaveProduct as PointProductIdent);
  if (wanted === 'airq') return 'cams';
  if (!isOfWaves && !isIn(rootScope.airQualityProducts)) return current;
  const preferred = store.get('detailDefaultProduct');
  return preferred && get(detailAvailProducts).includes(preferred)
    ? preferred
    : models.getDefaultPointProduct();
}

function setDisplay(wanted: DetailDisplay): void {
  let shown = wanted;
  detailProduct.set(productForDisplay(wanted, get(detailProduct)));
  if (!productSupportsDisplay(get(detailProduct), wanted)) {
    console.warn(`detail: Invalid product/display combination: ${get(detailProduct)}/${wanted}`);
    weatherTableRenderingData.set(null);
    detailProduct.set(defaultProduct);
    if (!productSupportsDisplay(defaultProduct, wanted)) shown = 'table';
  }
  display.set(shown);
}

/** Setting it also picks a model that can show it. */
export const detailDisplay: Writable<DetailDisplay> = {
  subscribe: display.subscribe,
  set: setDisplay,
  update: (change) => setDisplay(change(get(display))),
};
