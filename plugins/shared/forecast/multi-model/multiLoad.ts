import { fetch, utils, type PointProductIdent } from '@kovraCore';
import { partialForecastShape, type ModelForecast } from '../create-weather-rendering-data/index';
import { dateForecast } from '../model-runs/index';

type RequestParams = Parameters<typeof fetch.getPointForecastData>[1];

const patienceMs = 3000;

export interface LoadedModels {
  /** In the models' order. Those that fail are left out. */
  forecasts: ModelForecast[];
  /** Models that are still to come. */
  waitsFor: PointProductIdent[];
}

/**
 * Asks several models at once for the forecast of one place. They come together, unless some keep the others waiting for
 * long: those follow.
 */
export function multiLoad(
  { lat, lon, step, days, interpolate, extended }: RequestParams,
  models: readonly PointProductIdent[],
  parts: readonly string[],
): AsyncGenerator<LoadedModels, void> {
  const params = { lat, lon, step, days, interpolate, extended, source: 'multiload' };
  const include = Object.fromEntries(parts.map((part) => [part, true]));
  const shape = partialForecastShape(parts);
  /** By the models' order, with gaps for those that are still to come. */
  const found: ModelForecast[][] = [];
  const load = async (model: PointProductIdent, index: number) => {
    try {
      const answer = await fetch.getPointForecastData(model, params, include, { shape });
      found[index] = [{ model, fcst: dateForecast(answer) }];
    } catch {
      found[index] = [];
    }
  };
  return yieldFound(models, found, Promise.all(models.map(load)));
}

async function* yieldFound(
  models: readonly PointProductIdent[],
  found: readonly ModelForecast[][],
  allLoads: Promise<unknown>,
): AsyncGenerator<LoadedModels, void> {
  let shownCount = -1;
  do {
    await Promise.race([allLoads, utils.wait(patienceMs)]);
    const waitsFor = models.filter((_, index) => !found[index]);
    const answerCount = models.length - waitsFor.length;
    if (answerCount === shownCount) continue;
    shownCount = answerCount;
    yield { forecasts: found.flat(), waitsFor };
  } while (shownCount < models.length);
}
