import { Calendar, errors, fetch, rootScope, store, topMessage, trans, utils } from '@kovraCore';
import { tick } from 'svelte';
import { get } from 'svelte/store';
import * as v from 'valibot';
import {
  capAlertsData,
  detailDisplay,
  detailProduct,
  detailTimestamp,
  forecastLoadingError,
  loadedMultiForecastData,
  loading,
  partialLoading,
  partnerCopyright,
  preloadedForecastData,
  renderedDetailParams,
  selectedColumn,
  syncCounter,
  weatherTableRenderingData,
  type CapAlertSummary,
  type DetailParams,
} from '../shared/forecast/detail-state/index';
import {
  createWeatherRenderingData,
  keysWithValuesAbove,
  pointForecastShape,
  type ModelForecast,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';
import { detailColumnWidth, productSupportsDisplay } from '../shared/forecast/detail-utils/index';
import { nearestTimestampIndex } from '../shared/forecast/forecast-table/index';
import { multiLoad } from '../shared/forecast/multi-model/index';
import { fitToDisplay, getModelName } from './detailRequest';
import type { DetailScroller } from './scrolling/DetailScroller';
import { DetailScrollSync } from './scrolling/DetailScrollSync';
import { afterDetailRendered, isCurrent, resolveDetailName, writeDetailUrl } from './mapActions';
import { precipTypeStarts } from './rows/precipTypeStarts';
import { loadWarnings } from './rows/warnings';
import { addRows, setRows } from './tableRows';
import { compareWinds } from './windComparison';

/** The table on the screen, which keeps its time through a load. */
export interface TableView {
  element: HTMLElement;
  scroller: DetailScroller;
}

/** Weak pollen does not earn a row. */
const pollenFrom = 1.5;

const warningsWaitMs = 150;

/** Width of the legend before the columns on phones. */
const legendPx = 125;

/** How much of a forecast is to be seen from the selected column on when it opens. */
const leastColumnsInView = 3;

const opensScrolled = (column: number, columnPx: number) =>
  legendPx + (column + leastColumnsInView) * columnPx > window.innerWidth;

let lastStep: number | undefined;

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
  const ask = () => fetch.getDetailPointForecastData(params, { shape: pointForecastShape });
  if (!isSamePlace || !isSameView || params.extended) return ask();
  // What was asked for ahead is not checked yet: asking again finds it, and throws out what does not fit.
  return preloaded.promise.then((answer) => (v.is(pointForecastShape, answer.data) ? answer : ask()));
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
    const next = hasPrevious ? previous.model : fitToDisplay(store.get('preferredProduct'), params.display);
    if (next !== model && next !== get(detailProduct)) {
      if (hasPrevious) {
        const names = { model: getModelName(model), prevModel: getModelName(previous.model) };
        const html = utils.templateHtml(trans.t.DETAIL_MODEL_UNAVAILABLE, names);
        void topMessage.displayTopMessage({ type: 'error', timeout: 5000, html });
      }
      detailProduct.set(next);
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
async function replaceData(
  data: WeatherRenderingData,
  rows: string[],
  { element, scroller }: TableView,
): Promise<void> {
  const former = get(weatherTableRenderingData);
  const { ts } = data.data;
  const { tdWidth } = data.options;
  const isSynced = scroller instanceof DetailScrollSync;
  if (isSynced) scroller.selectUnderway();

  let index = nearestTimestampIndex(ts, get(detailTimestamp));
  let left: number | undefined;
  if (former && lastStep) {
    const times = former.data.ts;
    const leftColumn = Math.floor(element.scrollLeft / former.options.tdWidth + 0.5);
    const anchor = isSynced ? get(selectedColumn) : Math.max(0, Math.min(times.length - 1, leftColumn));
    index = nearestTimestampIndex(ts, isSynced ? get(detailTimestamp) : times[anchor]!);
    const isInView = !isSynced || legendPx + (index + 1) * tdWidth <= window.innerWidth;
    // A table that stands at its start stays there as long as the selected column shows.
    left =
      !element.scrollLeft && isInView
        ? 0
        : element.scrollLeft + index * tdWidth - anchor * former.options.tdWidth;
  } else if (isSynced && opensScrolled(index, tdWidth)) {
    // In the middle, where scrolling selects: the first touch must not turn the time back.
    left = legendPx + (index + 0.5) * tdWidth - window.innerWidth / 2;
  }
  lastStep = data.options.step;

  setRows(rows);
  weatherTableRenderingData.set(data);
  if (isSynced) scroller.init(ts, tdWidth, index);
  await tick();
  if (left === undefined) {
    if (isSynced) scroller.syncLegendVisibility(0);
    return;
  }
  const leftBefore = element.scrollLeft;
  element.scrollLeft = left;
  if (!isSynced) return;
  if (element.scrollLeft !== leftBefore) scroller.skipNextSyncMiddle();
  scroller.syncLegendVisibility(left);
}

/** A failure has a row, too, which tells of it. */
const haveRow = (warnings: CapAlertSummary[] | null) => !warnings || warnings.length > 0;

/** The rows asked for and those that only some forecasts fill. */
function listRows(
  { display, rows }: DetailParams,
  response: PointForecastResponse,
  data: WeatherRenderingData,
  warnings: CapAlertSummary[] | null,
): string[] {
  if (display === 'table' && haveRow(warnings)) return [...rows, 'capAlerts'];
  if (display === 'meteogram' && precipTypeStarts(data)) return [...rows, 'precipTypeInfo'];
  if (display !== 'airq') return rows;
  return [...rows, ...keysWithValuesAbove(response, Object.keys(rootScope.pollenProducts), pollenFrom)];
}

/** Adds the winds of the other models to those of the main one, which show already. */
async function showWindComparison(
  params: DetailParams,
  response: PointForecastResponse,
  otherWinds: Promise<ModelForecast[]>,
  view: TableView,
): Promise<void> {
  const others = await otherWinds;
  if (!isCurrent(params)) return;
  try {
    const main = { model: params.model, fcst: response };
    const compared = compareWinds(main, others, (fcst) => createData(fcst, params));
    loadedMultiForecastData.set(compared.forecasts);
    await replaceData(compared.main, params.rows, view);
  } catch (error) {
    errors.logError('detail', 'wind render fail', error);
  }
  if (isCurrent(params)) partialLoading.set(false);
}

/** The legend has its width from the start, not only once the columns are there. */
function foreseeLegend({ step }: DetailParams, { scroller }: TableView): void {
  if (!(scroller instanceof DetailScrollSync)) return;
  const midnight = Calendar.getMidnight().getTime();
  const column = Math.floor((get(detailTimestamp) - midnight) / (step * utils.tsHour));
  scroller.syncLegendVisibility(opensScrolled(column, detailColumnWidth) ? legendPx : 0);
}

/** Loads and shows one record; what a newer one has overtaken changes nothing. */
export async function loadPointForecast(params: DetailParams, view: TableView): Promise<void> {
  const previous = get(renderedDetailParams);
  syncCounter.set(params.syncCounter);
  if (!get(weatherTableRenderingData)) {
    setRows(params.rows);
    foreseeLegend(params, view);
  }
  renderedDetailParams.set(null);
  loading.set(true);
  partialLoading.set(false);
  partnerCopyright.set(null);
  capAlertsData.set(null);
  loadedMultiForecastData.set(null);
  forecastLoadingError.set(null);

  if (!params.isRenewal) {
    void resolveDetailName(params);
    writeDetailUrl(params);
  }
  const warnings = loadWarnings(params);
  const otherWinds =
    params.display === 'wind' ? multiLoad(params, params.models ?? [], ['header'], params.model) : null;

  let response: PointForecastResponse;
  try {
    response = (await requestForecast(params)).data;
  } catch (error) {
    if (isCurrent(params)) handleFailure(error, params, previous);
    return;
  }
  if (!isCurrent(params)) return;

  if (params.display === 'waves' && response.celestial.atSea === 1 && !params.tideStationId) {
    detailDisplay.set('table');
    return;
  }
  // Warnings that are nearly there come with the table, which then does not grow a moment later.
  const early = await Promise.race([warnings, utils.wait(warningsWaitMs)]);
  if (!isCurrent(params)) return;

  try {
    const data = createData(response, params);
    if (otherWinds) {
      const fcst = { ...response, data: data.data, summary: data.summary };
      loadedMultiForecastData.set([{ model: params.model, fcst }]);
      partialLoading.set(true);
    }
    if (early?.length) capAlertsData.set(early);
    await replaceData(data, listRows(params, response, data, early === undefined ? [] : early), view);
    const late = early === undefined ? await warnings : early;
    if (!isCurrent(params)) return;
    if (early === undefined && haveRow(late)) {
      capAlertsData.set(late);
      addRows('capAlerts');
    }
  } catch (error) {
    if (!isCurrent(params)) return;
    errors.logError('detail', `${params.display} render fail`, error);
    if (!get(weatherTableRenderingData)) return showFailure(params);
  }

  loading.set(false);
  await tick();
  if (!isCurrent(params)) return;
  renderedDetailParams.set(params);
  if (!params.isRenewal) afterDetailRendered(params);
  if (otherWinds) await showWindComparison(params, response, otherWinds, view);
}
