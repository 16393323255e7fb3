import { utils } from '@kovraCore';
import type { Interpolator } from './interpolation';

/** The air at one height: hPa, m above the sea, K, per cent and m/s. */
export interface DataPoint {
  level: number;
  gh: number;
  temp?: number;
  dewpoint?: number;
  rh?: number;
  wind_u?: number;
  wind_v?: number;
  /** In place of the components. */
  wind?: number;
  windDir?: number;
  clouds?: number;
  isSurface?: boolean;
  /** Where and when a balloon measured it. */
  lat?: number;
  lon?: number;
  timestamp?: number;
}

export interface CondensationLevels {
  /** Where air that the sun heats starts to form clouds. */
  ccl: [temp: number, height: number] | null;
  /** Where air that is lifted starts to form clouds. */
  lcl: [temp: number, pressure: number] | null;
  /** The temperature at the ground from which air reaches the `ccl`. */
  tcon: number | null;
}

/** What the diagram draws, be it forecast or measured. Lists run upwards. */
export interface Profile extends CondensationLevels {
  /** From the ground on. */
  data: DataPoint[];
  /** Also what lies below the ground, or lacks values. */
  allData: DataPoint[];
  /** Those that get a barb, where that is not all of `data`. */
  windData?: DataPoint[];
  minTemp: number;
  maxTemp: number;
  pressureToElevation: Interpolator;
}

export const byHeight = (a: DataPoint, b: DataPoint): number => a.gh - b.gh;

export function levelWind({
  wind_u,
  wind_v,
  wind,
  windDir,
}: DataPoint): { wind: number; dir: number } | null {
  if (wind_u !== undefined && wind_v !== undefined) return utils.wind2obj([wind_u, wind_v]);
  return wind !== undefined && windDir !== undefined ? { wind, dir: windDir } : null;
}

export function findTemperatureRange(points: DataPoint[]): Pick<Profile, 'minTemp' | 'maxTemp'> {
  const values = points
    .flatMap(({ temp, dewpoint }) => [temp, dewpoint])
    .filter((value) => value !== undefined);
  return {
    minTemp: values.reduce((a, b) => Math.min(a, b), Infinity),
    maxTemp: values.reduce((a, b) => Math.max(a, b), -Infinity),
  };
}

/** Fills the dew point in from the humidity. */
export function withDewpoint(point: DataPoint): DataPoint {
  const { temp, dewpoint, rh } = point;
  if (dewpoint !== undefined || temp === undefined || rh === undefined) return point;
  return { ...point, dewpoint: utils.computeDewPointKelvin(rh, temp) };
}
