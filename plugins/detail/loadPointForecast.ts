import { errors, fetch, rootScope, store, topMessage, trans, utils } from '@kovraCore';
import { tick } from 'svelte';
import * as v from 'valibot';
import {
  keysWithValuesAbove,
  pointForecastShape,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';
import { isOutOfModelBounds, productSupportsDisplay } from '../shared/forecast/detail-utils/index';
import { dateForecast } from '../shared/forecast/model-runs/index';
import { askForOtherWinds } from './askForOtherWinds';
import { createTableData } from './createTableData';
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

/** Weak pollen does not earn a row. */
const pollenFrom = 1.5;

const warningsWaitMs = 150;

/** Loads and shows what is asked for. Once a newer load starts, this one ends at its next step. */
export const loadPointForecast = (detail: DetailState, table: DetailScroller): Promise<boolean> =>
  detail.load.run(async (signal) => {
    const params = detail.detailParams!;
    const former = detail.shown?.params;
    /** Else it is the same once more: map, address and title may be the user's by now, and stay. */
    const isNew = !params.isRenewal && detail.load.status !== 'failed';
    detail.loadedMultiForecastData = null;
    detail.partialLoading = false;
    if (!former) detail.detailRows = params.rows;
    if (isNew) {
      markPlace(params);
      writeDetailUrl(params);
      resolveDetailName(detail);
    }
    resolvePoiSpot(detail, params, signal);
    const warnings = detail.warnings.run(() => loadWarnings(params), { keep: !isNew });
    const addOtherWinds = params.display === 'wind' ? askForOtherWinds(detail, params, signal) : undefined;
    try {
      const response = await requestForecast(detail, params);
      signal.throwIfAborted();
      if (params.display === 'waves' && response.celestial.atSea === 1 && !params.tideStationId) {
        detail.detailDisplay = 'table';
        return detail.expectRecord();
      }
      const data = createTableData(response, params);
      // Where there are none, and that is known by now, the table has no row for them.
      await Promise.race([warnings, utils.wait(warningsWaitMs)]);
      signal.throwIfAborted();
      detail.detailRows = [...params.rows, ...listFilledRows(detail, params, response, data)];
      if (addOtherWinds) {
        const fcst = { ...response, data: data.data, summary: data.summary };
        detail.loadedMultiForecastData = [{ model: params.model, fcst }];
        detail.partialLoading = true;
      }
      await table.replaceColumns({ params, data });
      void followForecast(detail, params, isNew, signal);
      if (addOtherWinds) void detail.winds.run(() => addOtherWinds(response, table));
    } catch (error) {
      signal.throwIfAborted();
      if (isOutOfModelBounds(error) && chooseOtherModel(detail, params, former)) return detail.expectRecord();
      detail.detailRows = params.rows;
      table.removeColumns();
      if (isNew) centreMapOnDetail(detail, params);
      errors.logError('detail', 'Failed to load point forecast', error);
      throw error;
    }
  });

async function requestForecast(detail: DetailState, params: DetailParams): Promise<PointForecastResponse> {
  const preloaded = detail.preloadedForecastData;
  detail.preloadedForecastData = null;
  const isSamePlace =
    preloaded &&
    utils.normalizeLatLon(preloaded.lat) === utils.normalizeLatLon(params.lat) &&
    utils.normalizeLatLon(preloaded.lon) === utils.normalizeLatLon(params.lon);
  const isSameView = (['model', 'display', 'step', 'days'] as const).every(
    (key) => preloaded?.[key] === params[key],
  );
  const isFitting = isSamePlace && isSameView && !params.extended;
  const ahead = isFitting ? await preloaded.promise : undefined;
  // What was asked for ahead is not checked yet: asking again finds it, and throws out what does not fit.
  return dateForecast(
    ahead && v.is(pointForecastShape, ahead.data)
      ? ahead
      : await fetch.getDetailPointForecastData(params, { shape: pointForecastShape }),
  );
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
async function followForecast(
  detail: DetailState,
  params: DetailParams,
  isNew: boolean,
  signal: AbortSignal,
): Promise<void> {
  await tick();
  if (signal.aborted) return;
  if (isNew) centreMapOnDetail(detail, params);
  if (!params.isRenewal) afterDetailRendered(detail, params, signal);
}
