import { fetch, models, store, utils, type LatLon, type ProductIdent } from '@kovraCore';
import { LatestLoad } from '../../../state/latest-load/index';
import {
  findProfileAt,
  groupForecast,
  soundingShape,
  type ForecastSeries,
  type SoundingProfile,
} from './forecastProfiles';

// prettier-ignore
const soundingModels: ProductIdent[] = [
  'ecmwf', 'gfs', 'icon', 'iconD2', 'iconEu', 'bomAccess', 'canHrdps', 'czeAladin', 'rrfs-conus', 'rrfs-hi',
  'rrfs-ak', 'rrfs-pr', 'hrrrAlaska', 'hrrrConus', 'aromeAntilles', 'aromeFrance', 'aromeReunion', 'ukv', 'jmaMsm',
  'mblue',
];

export interface SoundingProduct {
  wanted: ProductIdent;
  /** The wanted one, unless that has no sounding at the place. */
  current: ProductIdent;
  available: ProductIdent[];
}

function resolveProduct(wanted: ProductIdent, place: LatLon): SoundingProduct {
  const ofPlace: ProductIdent[] = models.getAllPointProducts(place);
  const available = models.sortPointProducts(soundingModels.filter((ident) => ofPlace.includes(ident)));
  return {
    wanted,
    current: available.includes(wanted) ? wanted : models.getDefaultPointProduct(),
    available,
  };
}

async function loadSeries(product: ProductIdent, place: LatLon): Promise<ForecastSeries> {
  try {
    const { data } = await fetch.getPointForecastData(
      product,
      { ...place, step: 1, days: 15 },
      { header: true, sounding: true },
      { shape: soundingShape },
    );
    return groupForecast(data);
  } catch (error) {
    utils.logError('sounding', 'http get failed', error);
    throw error;
  }
}

/** The forecast air above a place. Its owner calls `parse` whenever the app's time changes. */
export class ForecastSounding {
  place = $state.raw<LatLon>();
  product = $state.raw<SoundingProduct>();
  /** Stays at the last one while the time lies beyond the forecast. */
  profile = $state.raw<SoundingProfile | null>(null);
  /** What there is to draw at this time. */
  shown = $state.raw<SoundingProfile | null>(null);
  readonly #series = new LatestLoad<ForecastSeries>();

  get status() {
    return this.#series.status;
  }

  async load(wanted: ProductIdent, { lat, lon }: LatLon): Promise<void> {
    const place = (this.place = { lat, lon });
    const { current } = (this.product = resolveProduct(wanted, place));
    this.profile = this.shown = null;
    if (await this.#series.run(() => loadSeries(current, place))) this.parse(store.get('timestamp'));
  }

  readonly reload = (): void => {
    if (this.product && this.place) void this.load(this.product.wanted, this.place);
  };

  readonly parse = (timestamp: number): void => {
    const series = this.#series.value;
    this.shown = series ? findProfileAt(series, timestamp) : null;
    this.profile = this.shown ?? this.profile;
  };

  clear(): void {
    this.#series.cancel();
    this.#series.value = this.place = this.product = undefined;
    this.profile = this.shown = null;
  }
}
