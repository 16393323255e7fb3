import { trans, utils } from '@kovraCore';
import type { Timed } from '../../state/answer-shapes/index';

export type CardSize = 's' | 'm' | 'wide';

/** The latest values of a weather station or an air quality sensor; any of them may be missing. */
export interface Observation extends Timed {
  id: string;
  name?: string | null;
  /** Kind of station. */
  type: string;
  lat: number | string;
  lon: number | string;
  /** Kilometres from the place that was asked for. */
  dist?: number | null;
  /** °C */
  temp?: number | null;
  dew_point?: number | null;
  /** m/s */
  wind?: number | null;
  dir?: number | null;
  /** hPa */
  qnh?: number | null;
  /** mm */
  precip?: number | null;
  /** Per cent. */
  rh?: number | null;
  aqi?: number | null;
  dataSource?: string;
  /** Pollutants, each with its own index. */
  [pollutant: string]: unknown;
}

/** `, 3.5km away`, or nothing without a distance. */
export function writeDistance({ dist }: Observation, round: (km: number) => number): string {
  return utils.isValidNumber(dist) ? `, ${utils.template(trans.t.KM_AWAY, { km: round(dist) })}` : '';
}
