import { errors, type PointProductIdent } from '@kovraCore';
import type {
  ModelForecast,
  PointForecastResponse,
} from '../shared/forecast/create-weather-rendering-data/index';
import { multiLoad } from '../shared/forecast/multi-model/index';
import { createTableData } from './createTableData';
import type { DetailParams } from './DetailParams';
import type { DetailState } from './DetailState.svelte';
import type { DetailScroller } from './scrolling/DetailScroller';
import { compareWinds } from './windComparison';

/**
 * Asks for the winds of the models that are compared with the main one. Yields what adds them to its forecast, once that
 * shows. Each further call asks for those that have failed, and leaves the others as they are.
 */
export function askForOtherWinds(
  detail: DetailState,
  params: DetailParams,
  signal: AbortSignal,
): (response: PointForecastResponse, table: DetailScroller) => Promise<void> {
  const found = new Map<PointProductIdent, ModelForecast>();
  const others = params.models?.filter((model) => model !== params.model) ?? [];
  const ask = () =>
    multiLoad(
      params,
      others.filter((model) => !found.has(model)),
      ['header'],
    );
  let first: ReturnType<typeof ask> | undefined = ask();

  async function show(response: PointForecastResponse, table: DetailScroller): Promise<void> {
    const main = { model: params.model, fcst: response };
    const loaded = others.flatMap((model) => found.get(model) ?? []);
    try {
      const compared = compareWinds(main, loaded, (fcst) => createTableData(fcst, params));
      detail.loadedMultiForecastData = compared.forecasts;
      await table.replaceColumns({ params, data: compared.main });
    } catch (error) {
      errors.logError('detail', 'wind render fail', error);
    }
  }

  return async (response, table) => {
    const answers = first ?? ask();
    const isFirst = first !== undefined;
    first = undefined;
    for await (const { forecasts, waitsFor } of answers) {
      if (signal.aborted) return;
      for (const forecast of forecasts) found.set(forecast.model, forecast);
      if (isFirst || forecasts.length) await show(response, table);
      if (signal.aborted) return;
      if (isFirst) detail.awaitedWinds = waitsFor;
      detail.partialLoading = false;
    }
  };
}
