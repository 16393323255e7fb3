import { utils, type PointProductIdent } from '@kovraCore';
import type { ModelForecast } from '../create-weather-rendering-data/index';
import { multiLoad } from './multiLoad';

const patienceMs = 3000;

export interface LoadedModels {
  forecasts: ModelForecast[];
  /** Models that are still to come. */
  waitsFor: PointProductIdent[];
}

/** Asks at once. The models come together, unless some keep the others waiting for long: those follow. */
export function multiLoadPatiently(
  params: Parameters<typeof multiLoad>[0],
  models: readonly PointProductIdent[],
  parts: readonly string[],
): AsyncGenerator<LoadedModels, void> {
  /** By the models' order, with gaps for those that are still to come. */
  const found: ModelForecast[][] = [];
  const loads = models.map(async (model, index) => {
    found[index] = await multiLoad(params, [model], parts);
  });
  return yieldFound(models, found, Promise.all(loads));
}

async function* yieldFound(
  models: readonly PointProductIdent[],
  found: ModelForecast[][],
  allLoads: Promise<unknown>,
) {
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
