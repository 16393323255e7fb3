import {
  models,
  picker,
  rootScope,
  store,
  utils,
  type DetailLocation,
  type PointProductIdent,
} from '@kovraCore';
import {
  detailRowSets,
  displaySupportsExtended,
  getDetailDisplayModes,
  productSupportsDisplay,
  type DetailDisplay,
} from '../shared/forecast/detail-utils/index';
import type { DetailParams } from './DetailParams';
import type { DetailState } from './DetailState.svelte';
import { windComparisonModels } from './displayModels';

export function rowsForModelAndDisplay(model: PointProductIdent, display: DetailDisplay): string[] {
  const rows = productSupportsDisplay(model, display) ? detailRowSets[model]?.[display] : undefined;
  return [...(rows ?? detailRowSets.ecmwf!.table!)];
}

/** Those that show when the user's own alert fires. */
const displaysWithAlerts: readonly DetailDisplay[] = ['table', 'meteogram', 'waves'];

function publishDetailParams(detail: DetailState): void {
  const location = store.get('detailLocation') as (DetailLocation & Partial<DetailParams>) | null;
  if (!location) return;
  const { detailDisplay: display, detailAvailProducts, detail1h } = detail;
  let model = detail.detailProduct;
  const rows = rowsForModelAndDisplay(model, display);
  if (location.timestamps?.length && displaysWithAlerts.includes(display)) rows.splice(1, 0, 'myAlerts');
  if (store.get('zuluMode') && display !== 'airq') rows.splice(1, 0, 'hourZulu');
  const extended = detail.detailExtended && displaySupportsExtended(display, model);

  let compared: PointProductIdent[] | undefined;
  if (display === 'wind') {
    compared = windComparisonModels(location, model);
    rows.push(...compared.map((ident) => `modelAndWind/${ident}`));
    model = models.getDefaultPointProduct();
  } else if (display === 'airq' && detailAvailProducts.includes('camsEu')) {
    model = 'camsEu';
  }

  detail.ask({
    ...location,
    display,
    model,
    ...(compared && { models: compared }),
    rows,
    days: extended ? rootScope.extendedForecastDaysLength : rootScope.forecastDaysLength,
    step: detail1h ? 1 : 3,
    extended,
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
export function setDetailLocation(detail: DetailState, location: DetailLocation): void {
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
  detail.detailAvailProducts = available;
  detail.detailLocationName = null;
  detail.productOffMap = undefined;

  let product = detail.detailProduct;
  if (!available.includes(product)) {
    const similar = models.bestModelFromSameGroup(product, available) as PointProductIdent | undefined;
    product = similar ?? models.getDefaultPointProduct();
  }
  detail.detailProduct = fitToDisplay(product, detail.detailDisplay);
  store.set('detailLocation', { ...location, lat, lon });
  // The screen takes its height at once, not when the forecast is there.
  if (!detail.weatherTableRenderingData) {
    detail.detailRows = rowsForModelAndDisplay(detail.detailProduct, detail.detailDisplay);
  }
  if (rootScope.isMobileOrTablet) {
    const chosen = store.get('detailLocation');
    utils.onceWindowMoves(() => {
      if (store.get('detailLocation') !== chosen) return;
      // What is under the dot stays there when the phone is turned.
      if (location.keepsMap) picker.pickerDot.lockPosition();
      else picker.pickerDot.setPosition(lat, lon);
    });
  }
  rebuildDetailParams(detail);
}
