import { models, type LatLon, type PointProductIdent, products, type TextKey } from '@kovraCore';
import type {
  DetailDisplay,
  ForecastDataType,
  ModelForecast,
  RenderingOptions,
} from '../shared/forecast/create-weather-rendering-data/index';
import { glyphs } from '../shared/ui/glyph/index';

export type ComparisonViewKey = 'table' | 'cloudsRain' | 'waves';

export interface ComparisonView {
  label: TextKey;
  icon: string;
  rows: string[];
  /** Parts of the forecast to ask for. */
  parts: string[];
  dataType: ForecastDataType;
  display: DetailDisplay;
}

/** What the tables show. */
export interface ViewState {
  view: ComparisonViewKey;
  rows: string[];
  tableHeight: number;
  options: RenderingOptions;
  availModels: PointProductIdent[];
  /** None while all of them load. */
  data?: ModelForecast[];
  /** Models that are still to come. */
  waitsFor?: PointProductIdent[];
}

const parts = ['header', 'summary', 'celestial'];

/** What the models can be compared by, in the order of the switch. */
export const comparisonViews: Readonly<Record<ComparisonViewKey, ComparisonView>> = {
  table: {
    label: 'ND_DISPLAY_BASIC',
    icon: glyphs.forecast,
    rows: ['hour', 'iconSmall', 'temp', 'rain', 'windAndDirection'],
    parts,
    dataType: 'forecast',
    display: 'table',
  },
  cloudsRain: {
    label: 'MULTIMODEL_CLOUDS_RAIN',
    icon: glyphs.rain,
    rows: ['hour', 'rainClouds', 'cbase'],
    parts: [...parts, 'meteogram'],
    dataType: 'meteogram',
    display: 'meteogram',
  },
  waves: {
    label: 'WAVES',
    icon: glyphs.surf,
    rows: ['hour', 'waves', 'swell1', 'swell1Period', 'wavesPower'],
    parts,
    dataType: 'waves',
    display: 'waves',
  },
};

/** The models that reach a place and can show the view, the best known ones first. */
export function listModels(place: LatLon, view: ComparisonViewKey): PointProductIdent[] {
  const list = view === 'waves' ? models.getWavePointProducts(place) : models.getPointProducts(place);
  const sorted = models.sortPointProducts([...list]);
  return view === 'cloudsRain' ? sorted.filter((model) => products[model].supportsMeteogram) : sorted;
}

/** Pinned models first, hidden ones apart. */
export function arrangeModels(
  available: readonly PointProductIdent[],
  pinned: readonly PointProductIdent[],
  blocked: readonly PointProductIdent[],
): { active: PointProductIdent[]; blockedVisible: PointProductIdent[] } {
  const isShown = (model: PointProductIdent) => available.includes(model) && !blocked.includes(model);
  return {
    active: [
      ...pinned.filter(isShown),
      ...available.filter((model) => isShown(model) && !pinned.includes(model)),
    ],
    blockedVisible: available.filter((model) => blocked.includes(model)),
  };
}
