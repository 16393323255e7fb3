import {
  getOwnTime,
  models,
  products,
  rootScope,
  store,
  trans,
  utils,
  type PointProductIdent,
} from '@kovraCore';
import { getContext, setContext } from 'svelte';
import {
  classifyTimeAxis,
  getRowsHeight,
  type ModelForecast,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';
import {
  displaySupportsExtended,
  productSupportsDisplay,
  type DetailDisplay,
} from '../shared/forecast/detail-utils/index';
import { LatestLoad, NewestRun } from '../shared/state/latest-load/index';
import type { DetailParams, DetailRequest, PreloadedForecast } from './DetailParams';
import type { PoiSpot } from './partners/poiSpot';
import type { CapAlertSummary } from './rows/warnings';

const defaultProduct = rootScope.DEFAULT_POINT_PRODUCT;

/** The view that the user has left, with which the next opening starts. */
let lastView = {
  detailDisplay: rootScope.detailDefaults.pointFcstDisplay as DetailDisplay,
  detailProduct: defaultProduct as PointProductIdent,
  detailAvailProducts: [defaultProduct] as PointProductIdent[],
  detailExtended: false,
  detail1h: false,
};

export interface ShownForecast {
  /** What was asked for to get it. */
  params: DetailParams;
  data: WeatherRenderingData;
}

/** What the parts of the screen share, from its opening until it closes. */
export class DetailState {
  #display = $state(lastView.detailDisplay);
  detailProduct = $state(lastView.detailProduct);
  detailAvailProducts = $state.raw(lastView.detailAvailProducts);
  /** The longer range is wanted. */
  detailExtended = $state(lastView.detailExtended);
  /** Columns of one hour are wanted; of three otherwise. */
  detail1h = $state(lastView.detail1h);

  /** What is asked for; each new record starts a load. */
  detailParams = $state.raw<DetailParams | null>(null);
  /** The forecast in the table: the former one for as long as another loads, none after a failure. */
  shown = $state.raw<ShownForecast | null>(null);
  /** Columns of one hour were asked for, and the model has none. */
  readonly lacksHours = $derived(
    this.shown?.params.step === 1 && classifyTimeAxis(this.shown.data) === 'notHourly',
  );
  preloadedForecastData: PreloadedForecast | null = null;
  /** Decides which load is the newest; whatever belongs to one ends with its signal. */
  readonly load = new LatestLoad<void>();
  /** How often the user has asked once more for what could not be had. */
  #retries = $state(0);
  /** For what shows beside the table: with each new record it asks for what it lacks. */
  readonly nearbyParams = $derived.by(() => {
    void this.#retries;
    return this.detailParams && { ...this.detailParams };
  });
  /** A newer forecast than that in the table could not be had. */
  isOutdated = $state(false);
  /** The table shows, and the other models of its comparison are still on their way. */
  partialLoading = $state(false);
  /** Until another model or place is chosen, the map keeps the model that it has. */
  productOffMap: PointProductIdent | undefined;
  /** The map is moved under the dot, whose place becomes the forecast's unless another one is chosen first. */
  isMapMoved = false;

  /** The winds that are compared, the main model's first. */
  loadedMultiForecastData = $state.raw<ModelForecast[] | null>(null);
  /** Models whose winds keep the others waiting for long, and follow. */
  awaitedWinds = $state.raw<readonly PointProductIdent[]>([]);
  /** Brings the other models' winds; a retry those that have failed. */
  readonly winds = new LatestLoad<void>();
  /** They may come after the table. */
  readonly warnings = new LatestLoad<CapAlertSummary[]>('warnings');
  /** Who gave the tide data. */
  partnerCopyright = $state<string | null>(null);
  poiSpotData = $state.raw<PoiSpot | null>(null);
  detailLocationName = $state<string | null>(null);
  /** The name of the place comes, and changes, apart from its forecast. */
  readonly naming = new NewestRun();

  detailRows = $state.raw<string[]>([]);
  /** In px. */
  readonly tableHeight = $derived(getRowsHeight(this.detailRows));
  detailPaneHeight = $state(0);
  /** Time of the selected column. */
  detailTimestamp = $state(getOwnTime());
  /** The user has chosen it in the table; else it is that of the map. */
  hasChosenTime = false;
  selectedColumn = $state(0);
  detailScrollerScrollPosition = $state(0);
  /** The table has scrolled past the legend, which shows its narrow form. */
  displayLegendMetrics = $state(false);
  /** The table has opened scrolled: until somebody touches it, the names of the rows stay over its columns. */
  isLegendKept = $state(false);
  /** Takes the table to a position in px, where it shows the selected time in its middle. */
  scrollTo: (left: number) => void = () => {};
  /** Rises with every change of a unit. */
  metricChangedCounter = $state(1);

  get detailDisplay(): DetailDisplay {
    return this.#display;
  }

  /** Setting it also picks a model that can show it. */
  set detailDisplay(wanted: DetailDisplay) {
    this.detailProduct = this.#findProduct(wanted);
    if (!productSupportsDisplay(this.detailProduct, wanted)) {
      console.warn(`detail: Invalid product/display combination: ${this.detailProduct}/${wanted}`);
      this.shown = null;
      this.detailProduct = defaultProduct;
    }
    this.#display = productSupportsDisplay(this.detailProduct, wanted) ? wanted : 'table';
  }

  get weatherTableRenderingData(): WeatherRenderingData | null {
    return this.shown?.data ?? null;
  }

  /** What is asked for, once the table shows it. */
  get renderedDetailParams(): DetailParams | null {
    return this.shown?.params.syncCounter === this.syncCounter ? this.shown.params : null;
  }

  /** Null until they are known. */
  get capAlertsData(): CapAlertSummary[] | null {
    return this.warnings.value ?? null;
  }

  get loading(): boolean {
    return this.load.status === 'loading' && !this.partialLoading;
  }

  get forecastLoadingError(): string | null {
    if (this.load.status !== 'failed') return null;
    const { model } = this.detailParams!;
    return utils.template(trans.t.DETAIL_FORECAST_LOADING_FAILED, { model: getModelName(model) });
  }

  /** Number of the newest record. */
  get syncCounter(): number {
    return this.detailParams?.syncCounter ?? 0;
  }

  /** The longer range is there to be chosen. */
  get displaysExtendedDataBanner(): boolean {
    const { detailParams: params, weatherTableRenderingData: rendered } = this;
    const hasMoreDays = rendered !== null && rendered.header.daysAvail >= 10;
    return hasMoreDays && params !== null && displaySupportsExtended(params.display, params.model);
  }

  ask(request: DetailRequest): void {
    this.isOutdated = false;
    this.detailParams = { ...request, syncCounter: this.syncCounter + 1 };
  }

  /** At the user's wish: what is near the place may have failed as well. */
  retry(): void {
    this.#retries++;
    void this.load.retry();
  }

  /** Warnings that come after the table get their row in it, as does the word that they could not be renewed. */
  showWarningsRow(): void {
    const { value, isOutdated } = this.warnings;
    const isMissing =
      this.renderedDetailParams?.display === 'table' && !this.detailRows.includes('capAlerts');
    if (isMissing && (value?.length || isOutdated)) this.detailRows = [...this.detailRows, 'capAlerts'];
  }

  /** Another record is about to be asked for: nobody waits for what is on its way. */
  expectRecord(): void {
    this.partialLoading = false;
    this.naming.cancel();
    void this.load.run(() => new Promise(() => {}));
  }

  close(): void {
    this.load.cancel();
    this.naming.cancel();
    this.warnings.cancel();
    const { detailDisplay, detailProduct, detailAvailProducts, detailExtended, detail1h } = this;
    lastView = { detailDisplay, detailProduct, detailAvailProducts, detailExtended, detail1h };
  }

  /** The model that goes with a display: waves and air quality have models of their own. */
  #findProduct(wanted: DetailDisplay): PointProductIdent {
    const current = this.detailProduct;
    const isIn = (list: readonly PointProductIdent[]) => list.includes(current);
    const isOfWaves = isIn(rootScope.waveProducts);
    if (wanted === 'waves')
      return isOfWaves ? current : (products[current].preferredWaveProduct as PointProductIdent);
    if (wanted === 'airq') return 'cams';
    if (!isOfWaves && !isIn(rootScope.airQualityProducts)) return current;
    const preferred = store.get('detailDefaultProduct');
    return preferred && this.detailAvailProducts.includes(preferred)
      ? preferred
      : models.getDefaultPointProduct();
  }
}

export const getModelName = (product: PointProductIdent): string => products[product].modelName ?? product;

export const detailContext = Symbol('detail');

/** Makes the state of a screen that opens, for all that is inside of it. */
export const openDetailState = (): DetailState => setContext(detailContext, new DetailState());

export const getDetailState = (): DetailState => getContext(detailContext);
