import { errors, fetch, rootScope, store, topMessage, trans, utils } from '@kovraCore';
import { tick } from 'svelte';
import * as v from 'valibot';
import {
  createWeatherRenderingData,
  keysWithValuesAbove,
  pointForecastShape,
  scaleTablePx,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';
import {
  detailColumnWidth,
  isOutOfModelBounds,
  productSupportsDisplay,
} from '../shared/forecast/detail-utils/index';
import { multiLoad, type LoadedModels } from '../shared/forecast/multi-model/index';
import type { DetailParams } from './DetailParams';
import { fitToDisplay } from './detailRequest';
import { getModelName, type DetailState } from './DetailState.svelte';
import {
  afterDetailRendered,
  centreMapOnDetail,
  markPlace,
  resolveDetailName,
  resolvePoiSpot,
  writeDetailUrl,
} from './mapActions';
import { precipTypeStarts } from './rows/precipTypeStarts';
import { loadWarnings } from './rows/warnings';
import type { DetailScroller } from './scrolling/DetailScroller';
import { compareWinds } from './windComparison';

/** Weak pollen does not earn a row. */
const pollenFrom = 1.5;

const warningsWaitMs = 150;

/** Loads and shows what is asked for. Once a newer load starts, this one ends at its next step. */
export const loadPointForecast = (detail: DetailState, table: DetailScroller): Promise<boolean> =>
  detail.load.run(async (signal) => {
    const params = detail.detailParams!;
    const former = detail.shown?.params;
    detail.loadedMultiForecastData = null;
    detail.partialLoading = false;
    if (!former) detail.detailRows = params.rows;
    if (!params.isRenewal) {
      markPlace(params);
      writeDetailUrl(params);
    }
    resolvePoiSpot(detail, params, signal);
    // A renewal ends the search for a name that has not come yet.
    if (!params.isRenewal || !params.name) resolveDetailName(detail, params, signal);
    const warnings = detail.warnings.run(() => loadWarnings(params));
    const others = params.models?.filter((model) => model !== params.model) ?? [];
    const otherWinds = params.display === 'wind' ? multiLoad(params, others, ['header']) : null;
    try {
      const response = await requestForecast(detail, params);
      signal.throwIfAborted();
      if (params.display === 'waves' && response.celestial.atSea === 1 && !params.tideStationId) {
        detail.detailDisplay = 'table';
        return detail.expectRecord();
      }
      const data = createData(response, params);
      // Where there are none, and that is known by now, the table has no row for them.
      await Promise.race([warnings, utils.wait(warningsWaitMs)]);
      signal.throwIfAborted();
      detail.detailRows = [...params.rows, ...listFilledRows(detail, params, response, data)];
      if (otherWinds) {
        const fcst = { ...response, data: data.data, summary: data.summary };
        detail.loadedMultiForecastData = [{ model: params.model, fcst }];
        detail.partialLoading = true;
      }
      await table.replaceColumns({ params, data });
      void followForecast(detail, params, signal);
      if (otherWinds) void showOtherWinds(detail, params, response, otherWinds, table, signal);
    } catch (error) {
      signal.throwIfAborted();
      if (isOutOfModelBounds(error) && chooseOtherModel(detail, params, former)) return detail.expectRecord();
      detail.detailRows = params.rows;
      table.removeColumns();
      if (!params.isRenewal) centreMapOnDetail(detail, params);
      errors.logError('detail', 'Failed to load point forecast', error);
      throw error;
    }
  });

function requestForecast(detail: DetailState, params: DetailParams): Promise<PointForecastResponse> {
  const preloaded = detail.preloadedForecastData;
  detail.preloadedForecastData = null;
  const isSamePlace =
    preloaded &&
    utils.normalizeLatLon(preloaded.lat) === utils.normalizeLatLon(params.lat) &&
    utils.normalizeLatLon(preloaded.lon) === utils.normalizeLatLon(params.lon);
  const isSameView = (['model', 'display', 'step', 'days'] as const).every(
    (key) => preloaded?.[key] === params[key],
  );
  const ask = async () =>
    (await fetch.getDetailPointForecastData(params, { shape: pointForecastShape })).data;
  if (!isSamePlace || !isSameView || params.extended) return ask();
  // What was asked for ahead is not checked yet: asking again finds it, and throws out what does not fit.
  return preloaded.promise.then(({ data }) => (v.is(pointForecastShape, data) ? data : ask()));
}

/** Where a model does not reach, the one before or the map's takes over. Yields whether there is one. */
function chooseOtherModel(
  detail: DetailState,
  { model, display }: DetailParams,
  former: DetailParams | undefined,
): boolean {
  const hasFormer = former && former.model !== model && productSupportsDisplay(former.model, display);
  const next = hasFormer ? former.model : fitToDisplay(store.get('preferredProduct'), display);
  if (next === model || next === detail.detailProduct) return false;
  if (hasFormer) {
    const names = { model: getModelName(model), prevModel: getModelName(former.model) };
    const html = utils.templateHtml(trans.t.DETAIL_MODEL_UNAVAILABLE, names);
    void topMessage.displayTopMessage({ type: 'error', timeout: 5000, html });
  }
  detail.detailProduct = next;
  return true;
}

function createData(
  response: PointForecastResponse,
  { display, step, days }: DetailParams,
): WeatherRenderingData {
  const dataType = display === 'table' || display === 'wind' ? 'forecast' : display;
  return createWeatherRenderingData(response, dataType, {
    display,
    step,
    days,
    tdWidth: display === 'airq' && step === 3 ? scaleTablePx(40) : detailColumnWidth,
    compressAfterDays: days > 7 ? 7 : undefined,
  });
}

/** The rows that only some forecasts fill. */
function listFilledRows(
  { warnings }: DetailState,
  { display }: DetailParams,
  response: PointForecastResponse,
  data: WeatherRenderingData,
): string[] {
  // Warnings that are late, or could not be loaded, have their place: the table does not grow under a finger.
  if (display === 'table' && warnings.value?.length !== 0) return ['capAlerts'];
  if (display === 'meteogram' && precipTypeStarts(data)) return ['precipTypeInfo'];
  if (display !== 'airq') return [];
  return keysWithValuesAbove(response, Object.keys(rootScope.pollenProducts), pollenFrom);
}

/** Brings the map in line with the table, as soon as that shows. */
async function followForecast(detail: DetailState, params: DetailParams, signal: AbortSignal): Promise<void> {
  await tick();
  if (!signal.aborted && !params.isRenewal) afterDetailRendered(detail, params, signal);
}

/** Adds the winds of the other models to those of the main one, which show already. */
async function showOtherWinds(
  detail: DetailState,
  params: DetailParams,
  response: PointForecastResponse,
  otherWinds: AsyncIterable<LoadedModels>,
  table: DetailScroller,
  signal: AbortSignal,
): Promise<void> {
  const main = { model: params.model, fcst: response };
  for await (const { forecasts, waitsFor } of otherWinds) {
    if (signal.aborted) return;
    try {
      const compared = compareWinds(main, forecasts, (fcst) => createData(fcst, params));
      detail.loadedMultiForecastData = compared.forecasts;
      await table.replaceColumns({ params, data: compared.main });
    } catch (error) {
      errors.logError('detail', 'wind render fail', error);
    }
    if (signal.aborted) return;
    detail.awaitedWinds = waitsFor;
    detail.partialLoading = false;
  }
}
