import { fetch, type PointProductIdent } from '@kovraCore';
import type { ModelForecast, PointForecastResponse } from '../create-weather-rendering-data/index';

type RequestParams = Parameters<typeof fetch.getPointForecastData>[1];

/** The forecasts of several models for one place, in the models' order. Those that fail are left out. */
export async function multiLoad(
  { lat, lon, step, days, interpolate, extended }: RequestParams,
  models: readonly PointProductIdent[],
  parts: readonly string[],
  excludedModel?: PointProductIdent,
): Promise<ModelForecast[]> {
  const params = { lat, lon, step, days, interpolate, extended, source: 'multiload' };
  const include = Object.fromEntries(parts.map((part) => [part, true]));
  const load = async (model: PointProductIdent): Promise<ModelForecast[]> => {
    try {
      const { data } = await fetch.getPointForecastData<PointForecastResponse | null>(model, params, include);
      return data?.data.ts.length ? [{ model, fcst: data }] : [];
    } catch {
      return [];
    }
  };
  return (await Promise.all(models.filter((model) => model !== excludedModel).map(load))).flat();
}
