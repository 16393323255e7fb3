import {
  models,
  picker,
  products,
  rootScope,
  store,
  utils,
  type DetailLocation,
  type PointProductIdent,
} from '@kovraCore';
import { get } from 'svelte/store';
import {
  detail1h,
  detailAvailProducts,
  detailDisplay,
  detailExtended,
  detailLocationName,
  detailParams,
  detailProduct,
  syncCounter,
  weatherTableRenderingData,
  windComparisonModels,
  type DetailParams,
} from '../shared/forecast/detail-state/index';
import {
  detailRowSets,
  displaySupportsExtended,
  getDetailDisplayModes,
  productSupportsDisplay,
  type DetailDisplay,
} from '../shared/forecast/detail-utils/index';
import { setRows } from './tableRows';

/** One for the whole run, so that an old answer is never taken for a new one. */
let recordCount = 0;

export const nextRecordNumber = (): number => ++recordCount;

/** Ends all loads: what is still on its way belongs to nobody any more. */
export const dropLoads = (): void => syncCounter.set(nextRecordNumber());

export function dropForecast(): void {
  dropLoads();
  store.set('detailLocation', null);
}

export function rowsForModelAndDisplay(model: PointProductIdent, display: DetailDisplay): string[] {
  const rows = productSupportsDisplay(model, display) ? detailRowSets[model]?.[display] : undefined;
  return [...(rows ?? detailRowSets.ecmwf!.table!)];
}

/** Those that show when the user's own alert fires. */
const displaysWithAlerts: readonly DetailDisplay[] = ['table', 'meteogram', 'waves'];

function publishDetailParams(): void {
  const location = store.get('detailLocation') as (DetailLocation & Partial<DetailParams>) | null;
  if (!location) return;
  const display = get(detailDisplay);
  let model = get(detailProduct);
  const rows = rowsForModelAndDisplay(model, display);
  if (location.timestamps?.length && displaysWithAlerts.includes(display)) rows.splice(1, 0, 'myAlerts');
  if (store.get('zuluMode') && display !== 'airq') rows.splice(1, 0, 'hourZulu');
  const extended = get(detailExtended) && displaySupportsExtended(display, model);

  let compared: PointProductIdent[] | undefined;
  if (display === 'wind') {
    compared = windComparisonModels(location, model);
    rows.push(...compared.map((ident) => `modelAndWind/${ident}`));
    model = models.getDefaultPointProduct();
  } else if (display === 'airq' && get(detailAvailProducts).includes('camsEu')) {
    model = 'camsEu';
  }

  detailParams.set({
    ...location,
    display,
    model,
    ...(compared && { models: compared }),
    rows,
    days: extended ? rootScope.extendedForecastDaysLength : rootScope.forecastDaysLength,
    step: get(detail1h) ? 1 : 3,
    extended,
    syncCounter: nextRecordNumber(),
  });
}

/** Asks for the forecast of the chosen place and view, once for a burst of changes. */
export const rebuildDetailParams = utils.debounce(publishDetailParams, 100);

interface Haptics {
  impact: (options: { style: 'MEDIUM' }) => Promise<void>;
}

/** The model itself, or the one that shows the display in its place. */
export function fitToDisplay(product: PointProductIdent, display: DetailDisplay): PointProductIdent {
  if (productSupportsDisplay(product, display)) return product;
  const mode = getDetailDisplayModes().find(({ type }) => type === display);
  return mode?.fallbackProduct ?? models.getDefaultPointProduct();
}

/** Makes a place the forecast's, with a model that reaches it and can show the display. */
export function setDetailLocation(location: DetailLocation): void {
  const lat = Number(utils.normalizeLatLon(location.lat));
  // Links and favourites may lie beyond the 180th meridian, where no regional model would reach them.
  const lon = Number(utils.normalizeLatLon(utils.wrapLongitude(Number(location.lon))));
  if (!location.externalOpen) {
    utils
      .getNativePlugin<Haptics>('Haptics')
      ?.impact({ style: 'MEDIUM' })
      .catch(() => {});
  }
  const available = models.getListOfAvailableProducts({ lat, lon });
  detailAvailProducts.set(available);
  detailLocationName.set(null);

  const product = get(detailProduct);
  if (!available.includes(product)) {
    const similar = models.bestModelFromSameGroup(product, available) as PointProductIdent | undefined;
    detailProduct.set(similar ?? models.getDefaultPointProduct());
  }
  const display = get(detailDisplay);
  detailProduct.set(fitToDisplay(get(detailProduct), display));
  store.set('detailLocation', { ...location, lat, lon });
  // The screen takes its height at once, not when the forecast is there.
  if (!get(weatherTableRenderingData)) setRows(rowsForModelAndDisplay(get(detailProduct), display));
  if (rootScope.isMobileOrTablet) {
    const chosen = store.get('detailLocation');
    utils.onceWindowMoves(() => {
      if (store.get('detailLocation') === chosen) picker.pickerDot.setPosition(lat, lon);
    });
  }
  rebuildDetailParams();
}

export const getModelName = (product: PointProductIdent): string => products[product].modelName ?? product;
