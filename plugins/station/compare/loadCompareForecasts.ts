import {
  askPatiently,
  fetch,
  http,
  products,
  store,
  utils,
  type LatLon,
  type ProductIdent,
} from '@kovraCore';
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

const archiveShape = v.object({ data: forecastShape });

/** The models that cover the place, without those that the user has hidden. */
export function listComparedModels(place: LatLon): ProductIdent[] {
  const hidden = store.get('stationCompareHiddenProducts');
  return stationModels(place).filter((product) => !hidden.includes(product));
}

/**
 * Tells what each model has forecast for the last days as soon as it is there, and nothing of one at each failure: that
 * is asked for again until it comes, or the server has none.
 */
export function loadCompareForecasts(
  models: readonly ProductIdent[],
  days: number,
  place: LatLon,
  signal: AbortSignal,
  tell: (product: ProductIdent, forecast?: ModelForecast) => void,
): void {
  async function load(product: ProductIdent): Promise<void> {
    const url = fetch.getForecastArchiveUrl(product, days, place);
    try {
      const { data } = await http.get(url, { abortSignal: signal, shape: archiveShape });
      if (signal.aborted) return;
      const past = truncateAfter(data.data, Date.now() + 6 * utils.tsHour);
      tell(product, { product, productName: getModelName(product), data: past });
    } catch (error) {
      if (!signal.aborted) {
        console.error(error);
        tell(product);
      }
      throw error;
    }
  }
  // Each failure has been told.
  for (const product of models) askPatiently(() => load(product), signal).catch(() => {});
}
