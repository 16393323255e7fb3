import { fetch, models, utils, type LatLon, type ProductIdent } from '@kovraCore';
import { fromStore } from 'svelte/store';
import { LatestLoad } from '../../../state/latest-load/index';
import { ownHour } from '../../../time/own-time/index';
import { findCalendar } from '../../model-runs/index';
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

/** The forecast air above a place. Its owner calls `keepFresh` while it shows. */
export class ForecastSounding {
  place = $state.raw<LatLon>();
  product = $state.raw<SoundingProduct>();
  readonly series = new LatestLoad<ForecastSeries>('modelRun');
  readonly #hour = fromStore(ownHour);
  /** The air at the hour that the user has chosen; none before and beyond the forecast. */
  readonly profile: SoundingProfile | null = $derived(
    this.series.value ? findProfileAt(this.series.value, this.#hour.current) : null,
  );

  async load(wanted: ProductIdent, { lat, lon }: LatLon): Promise<void> {
    const place = (this.place = { lat, lon });
    const { current } = (this.product = resolveProduct(wanted, place));
    await this.series.run(async () => {
      // Behind what shows there is time to learn of the newest run first.
      if (this.series.value) await findCalendar(current);
      return loadSeries(current, place);
    });
  }

  /** Follows the runs of the model. Yields what ends that. */
  readonly keepFresh = (): (() => void) => this.series.keepFresh();

  clear(): void {
    this.series.reset();
    this.place = this.product = undefined;
  }
}
