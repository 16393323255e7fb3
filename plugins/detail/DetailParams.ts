import type { DetailLocation, fetch, PointProductIdent } from '@kovraCore';
import type { PointForecastResponse } from '../shared/forecast/create-weather-rendering-data/index';
import type { DetailDisplay } from '../shared/forecast/detail-utils/index';

/** What the screen of the point forecast is to show. */
export interface DetailRequest extends DetailLocation {
  name?: string;
  source?: string;
  /** When the user's alert fires, in ms. */
  timestamps?: number[];
  /** Asked for from outside of the screen. */
  externalOpen?: true;
  /** The map stays as it is. */
  keepsMap?: boolean;
  scrollToTimestamp?: number;
  tideStationId?: string;
  surfSpotId?: string;
  pgSpotId?: string;
  cityLabelId?: string;
  display: DetailDisplay;
  model: PointProductIdent;
  /** Models to compare. */
  models?: PointProductIdent[];
  rows: string[];
  days: number;
  step: 1 | 3;
  extended: boolean;
  /** The same once more, of a newer run: map, address and title may be the user's by now, and stay. */
  isRenewal?: true;
}

export interface DetailParams extends DetailRequest {
  /** Rises with each record. */
  syncCounter: number;
}

export interface PreloadedForecast {
  lat: number;
  lon: number;
  display: string;
  model: string;
  step: number;
  days: number;
  promise: Promise<fetch.ForecastAnswer<PointForecastResponse>>;
}
