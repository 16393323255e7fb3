import { errors, fetch, products, rootScope, store, topMessage, trans, utils } from '@kovraCore';
import { tick } from 'svelte';
import { get } from 'svelte/store';
import {
  capAlertsData,
  detailDisplay,
  detailProduct,
  detailRows,
  detailTimestamp,
  forecastLoadingError,
  loading,
  partialLoading,
  partnerCopyright,
  preloadedForecastData,
  renderedDetailParams,
  selectedColumn,
  syncCounter,
  tableHeight,
  weatherTableRenderingData,
  type CapAlertSummary,
  type DetailParams,
} from '../shared/_shared-forecast-table/index';
import {
  createWeatherRenderingData,
  forecastRows,
  getRowsHeight,
  keysWithValuesAbove,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/create-weather-rendering-data/index';
import { detailColumnWidth, productSupportsDisplay } from '../shared/detail-utils/index';
import { nearestTimestampIndex } from '../shared/forecast-table/index';
import { customRows } from './customRows';
import { getModelName } from './detailRequest';
import type { DetailScroller } from './DetailScroller';
import { DetailScrollSync } from './DetailScrollSync';
import { afterDetailRendered, isCurrent, resolveDetailName, writeDetailUrl } from './mapActions';

/** The table on the screen, which keeps its time through a load. */
export interface TableView {
  element: HTMLElement;
  scroller: DetailScroller;
}

/** Weak pollen does not earn a row. */
const pollenFrom = 1.5;

let lastStep: number | undefined;

/** Rows that need a component of this screen show once it is there. */
function setRows(rows: readonly string[]): void {
  const shown = rows.filter((ident) => !forecastRows[ident]?.yieldRenderingToParent || ident in customRows);
  detailRows.set(shown);
  tableHeight.set(getRowsHeight(shown));
}

const addRows = (...rows: string[]) => setRows([...get(detailRows), ...rows]);

function requestForecast(params: DetailParams): Promise<{ data: PointForecastResponse }> {
  const preloaded = get(preloadedForecastData);
  preloadedForecastData.set(null);
  const isSamePlace =
    preloaded &&
    utils.normalizeLatLon(preloaded.lat) === utils.normalizeLatLon(params.lat) &&
    utils.normalizeLatLon(preloaded.lon) === utils.normalizeLatLon(params.lon);
  const isSameView = (['model', 'display', 'step', 'days'] as const).every(
    (key) => preloaded?.[key] === params[key],
  );
  if (isSamePlace && isSameView && !params.extended) return preloaded.promise;
  return fetch.getDetailPointForecastData<PointForecastResponse>(params);
}

function showFailure(params: DetailParams): void {
  loading.set(false);
  weatherTableRenderingData.set(null);
  const template = trans.t.DETAIL_FORECAST_LOADING_FAILED;
  forecastLoadingError.set(utils.template(template, { model: getModelName(params.model) }));
}

/** Another model takes over, which starts a load of its own; with none left the failure shows. */
function handleFailure(error: unknown, params: DetailParams, previous: DetailParams | null): void {
  const isOutOfBounds =
    error instanceof errors.HttpError &&
    error.status === 400 &&
    error.responseText?.includes('"Out of model bounds"');
  const { model } = params;
  if (isOutOfBounds) {
    const hasPrevious =
      previous && previous.model !== model && productSupportsDisplay(previous.model, params.display);
    const next = hasPrevious ? previous.model : store.get('preferredProduct');
    if (next !== model && next !== get(detailProduct)) {
      if (hasPrevious) {
        const names = { model: getModelName(model), prevModel: getModelName(previous.model) };
        const html = utils.templateHtml(trans.t.DETAIL_MODEL_UNAVAILABLE, names);
        void topMessage.displayTopMessage({ type: 'error', timeout: 5000, html });
      }
      detailProduct.set(next as DetailParams['model']);
      return;
    }
  }
  showFailure(params);
  errors.logError('detail', 'Failed to load point forecast', error);
}

function createData(
  response: PointForecastResponse,
  { display, step, days }: DetailParams,
): WeatherRenderingData {
  return createWeatherRenderingData(
    response,
    display === 'table' || display === 'wind' ? 'forecast' : display,
    {
      display,
      step,
      days,
      tdWidth: display === 'airq' && step === 3 ? 40 : detailColumnWidth,
      compressAfterDays: days > 7 ? 7 : undefined,
    },
  );
}

/** Shows new columns, with the same time at the same place as before. */
async function replaceData(data: WeatherRenderingData, params: DetailParams, view: TableView): Promise<void> {
  const { element, scroller } = view;
  const former = get(weatherTableRenderingData);
  const { ts } = data.data;
  const { tdWidth } = data.options;
  const isSynced = scroller instanceof DetailScrollSync;

  let index = nearestTimestampIndex(ts, get(detailTimestamp));
  let left: number | undefined;
  if (former && lastStep) {
    const times = former.data.ts;
    const leftColumn = Math.floor(element.scrollLeft / former.options.tdWidth + 0.5);
    const anchor = isSynced ? get(selectedColumn) : Math.max(0, Math.min(times.length - 1, leftColumn));
    index = nearestTimestampIndex(ts, isSynced ? get(detailTimestamp) : times[anchor]!);
    left = element.scrollLeft + (index - anchor) * tdWidth;
  }
  lastStep = params.step;

  setRows(params.rows);
  weatherTableRenderingData.set(data);
  if (isSynced) scroller.init(ts, tdWidth, index);
  await tick();
  if (left === undefined) return;
  if (isSynced) scroller.skipNextSyncMiddle();
  element.scrollLeft = left;
  if (isSynced) scroller.syncLegendVisibility(left);
}

/** Adds what only some displays have. Yields whether the view stays. */
async function completeDisplay(
  params: DetailParams,
  response: PointForecastResponse,
  warnings: Promise<CapAlertSummary[]>,
): Promise<boolean> {
  const { display } = params;
  if (display === 'table') {
    const list = await warnings;
    if (!isCurrent(params)) return false;
    if (list.length) {
      capAlertsData.set(list);
      addRows('capAlerts');
    }
  } else if (display === 'airq') {
    const pollen = Object.keys(rootScope.pollenProducts);
    addRows(...keysWithValuesAbove(response, pollen, pollenFrom));
  } else if (display === 'waves' && response.celestial.atSea === 1 && !params.tideStationId) {
    detailDisplay.set('table');
    return false;
  }
  return true;
}

async function requestWarnings(params: DetailParams): Promise<CapAlertSummary[]> {
  if (params.display !== 'table') return [];
  try {
    const { data } = await fetch.getCapAlertsSummary<CapAlertSummary[] | null>(params, 'detail');
    return Array.isArray(data) ? data : [];
  } catch (error) {
    errors.logError('detail', 'Failed to load the warnings of a place', error);
    return [];
  }
}

/** Loads and shows one record; what a newer one has overtaken changes nothing. */
export async function loadPointForecast(params: DetailParams, view: TableView): Promise<void> {
  const previous = get(renderedDetailParams);
  syncCounter.set(params.syncCounter);
  if (!get(weatherTableRenderingData)) setRows(params.rows);
  renderedDetailParams.set(null);
  loading.set(true);
  partialLoading.set(false);
  partnerCopyright.set(null);
  capAlertsData.set(null);
  forecastLoadingError.set(null);

  void resolveDetailName(params);
  writeDetailUrl(params);
  const warnings = requestWarnings(params);

  let response: PointForecastResponse;
  try {
    response = (await requestForecast(params)).data;
  } catch (error) {
    if (isCurrent(params)) handleFailure(error, params, previous);
    return;
  }
  if (!isCurrent(params)) return;

  try {
    await replaceData(createData(response, params), params, view);
    if (!isCurrent(params) || !(await completeDisplay(params, response, warnings))) return;
  } catch (error) {
    if (!isCurrent(params)) return;
    errors.logError('detail', `${params.display} render fail`, error);
    if (!get(weatherTableRenderingData)) return showFailure(params);
  }

  loading.set(false);
  await tick();
  renderedDetailParams.set(params);
  afterDetailRendered(params);
}

export const hasAnimatedProduct = (): boolean => {
  const product = products[store.get('product')];
  return Boolean(product?.animation && product.hasMinifest);
};
