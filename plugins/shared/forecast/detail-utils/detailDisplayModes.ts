/*
 * Decides which displays a model can show, which of them may have the longer range, and what the
 * switches offer. Support rests on `detailRowSets`, with one more condition for the two drawn
 * displays; the longer range is a separate check that does not repeat this one. Labels are read
 * from `trans` at each call, so a caller gets the current language only by calling again, while
 * the column width is worked out once on loading.
 */
import { products, rootScope, trans, utils, type PointProductIdent, type StoreValues } from '@kovraCore';
import { scaleTablePx } from '../create-weather-rendering-data/index';
import { glyphs } from '../../ui/glyph/index';
import { detailRowSets } from './detailRowSets';

export type DetailDisplay = StoreValues['detailDefaultDisplay'];

export interface DetailDisplayMode {
  type: DetailDisplay;
  icon: string;
  text: string;
  textLong?: string;
  /** Shown when the current model can't show this display. */
  fallbackProduct: PointProductIdent;
}

/** The displays in the order of their switch, in the language of now. */
export function getDetailDisplayModes(): DetailDisplayMode[] {
  const { t } = trans;
  return [
    { type: 'table', icon: glyphs.forecast, text: t.ND_DISPLAY_BASIC, fallbackProduct: 'mblue' },
    {
      type: 'waves',
      icon: glyphs.surf,
      text: t.WAVESTIDES,
      textLong: t.WAVESTIDES_LONG,
      fallbackProduct: 'ecmwfWaves',
    },
    {
      type: 'meteogram',
      icon: glyphs.chart,
      text: 'Meteog.',
      textLong: 'Meteogram',
      fallbackProduct: 'mblue',
    },
    { type: 'wind', icon: glyphs.kitesurf, text: t.WIND, fallbackProduct: 'mblue' },
    {
      type: 'airq',
      icon: glyphs.flower,
      text: t.POLLEN_AIRQ,
      textLong: t.POLLEN_AIRQ_LONG,
      fallbackProduct: 'cams',
    },
    { type: 'airgram', icon: glyphs.paraglider, text: 'Airgram', fallbackProduct: 'mblue' },
  ];
}

/** Width in px of a column of the forecast table. */
export const detailColumnWidth = scaleTablePx(rootScope.isMobileOrTablet ? 34 : 30);

export const getDetailStepOptions = () => [
  { key: false, value: trans.t.DETAIL_STEP_3H },
  { key: true, value: trans.t.DETAIL_STEP_1H },
];

/**
 * The extended length must stay second, because index 1 is what gives it the key `true`.
 */
export const getDetailRangeOptions = () =>
  [rootScope.forecastDaysLength, rootScope.extendedForecastDaysLength].map((count, index) => ({
    key: index === 1,
    value: utils.template(trans.t.DETAIL_RANGE_DAYS, { count }),
  }));

export const isMeteogramDisplay = (display: DetailDisplay): boolean =>
  display === 'meteogram' || display === 'airgram';

export function productSupportsDisplay(product: PointProductIdent, display: DetailDisplay): boolean {
  // The row sets alone would not do: `arome` shares the basic set, which has meteogram rows, yet
  // must be refused here.
  if (isMeteogramDisplay(display) && !products[product].supportsMeteogram) return false;
  // A model without a row set gives undefined and so supports nothing; an empty list of rows would
  // still count as support.
  return detailRowSets[product]?.[display] !== undefined;
}

/** Whether the longer range may be shown, as far as the display goes. */
export function displaySupportsExtended(display: DetailDisplay, product: PointProductIdent): boolean {
  // Here the model matters, and `mblue` is the one refused; wind and airq end up false for every
  // model.
  if (display === 'airgram') return product !== 'mblue';
  return display === 'table' || display === 'meteogram' || display === 'waves';
}
