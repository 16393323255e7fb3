import { fetch, type PointProductIdent } from '@kovraCore';
import { partialForecastShape, type ModelForecast } from '../create-weather-rendering-data/index';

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
  const shape = partialForecastShape(parts);
  const load = async (model: PointProductIdent): Promise<ModelForecast[]> => {
    try {
      const { data } = await fetch.getPointForecastData(model, params, include, { shape });
      return [{ model, fcst: data }];
    } catch {
      return [];
    }
  };
  return (await Promise.all(models.filter((model) => model !== excludedModel).map(load))).flat();
}
