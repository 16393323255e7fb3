import { errors, fetch, products, store, utils, type LatLon, type ProductIdent } from '@kovraCore';
import * as v from 'valibot';
import { forecastShape, type ForecastData } from '../record/ObservationResponse';
import { truncateAfter } from '../record/series';
import { stationModels } from '../record/viewModel';

export interface ModelForecast {
  product: ProductIdent;
  productName: string;
  data: ForecastData;
}

export const getModelName = (product: ProductIdent): string => products[product].modelName ?? product;

/**
 * What the models that are not hidden forecast for the last days. One that fails stays as it is in `shown`; rejects when
 * there is nothing of any.
 */
export async function loadCompareForecasts(
  days: number,
  place: LatLon,
  shown: ModelForecast[],
  signal: AbortSignal,
): Promise<ModelForecast[]> {
  const hidden = store.get('stationCompareHiddenProducts');
  const load = async (product: ProductIdent) => {
    const archive = await fetch.loadForecastArchive(product, days, place, 'station', signal);
    const { success, output } = v.safeParse(forecastShape, archive);
    if (!success) {
      if (archive !== null) errors.logError('station', `Unable to read the forecast archive of ${product}`);
      return shown.find((forecast) => forecast.product === product) ?? [];
    }
    const data = truncateAfter(output, Date.now() + 6 * utils.tsHour);
    return { product, productName: getModelName(product), data };
  };
  const wanted = stationModels(place).filter((product) => !hidden.includes(product));
  const forecasts = (await Promise.all(wanted.map(load))).flat();
  if (wanted.length && !forecasts.length) throw new Error('No model has sent its forecast');
  return forecasts;
}
