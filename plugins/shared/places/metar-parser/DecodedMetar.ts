import type { TzOffset } from './zuluTimes';

/** Visual, marginal, instruments, low instruments; unknown where a report does not tell. */
export type FlightRules = 'V' | 'M' | 'I' | 'L' | 'U';

export type WindUnit = 'KT' | 'KMH' | 'MPS';

/** Without a readable wind group there is neither `speed` nor `calm`: the zeros then mean "unknown". */
export interface MetarWind {
  dir: number | 'VRB';
  speedMPS: number;
  /** As written, in the unit `measure`; so is `gust`. */
  speed?: number;
  measure?: WindUnit;
  gust?: number;
  gustMPS?: number;
  /** The sector in which the direction varies, clockwise. */
  deviation?: { from: number; to: number };
  calm?: boolean;
  variable?: boolean;
}

export interface CloudLayer {
  code: string;
  /** ft */
  base: number;
  descriptor?: string;
}

export interface DecodedMetar {
  icao: string;
  tzOffset: TzOffset;
  raw: string;
  /** The report in English; the raw text where it could not be put into words. */
  translated: string;
  weather: string;
  weatherRaw: string;
  wind: MetarWind;
  /** ms; 0 without a time group. */
  issued: number;
  issuedString: string;
  flyingConditions: FlightRules;
  rmk?: string;
  error?: string;
  /** The least one reported, m; 9999 stands for 10 km or more. */
  visibility?: number;
  /** ft */
  verticalVisibility?: number;
  /** Clouds or fog cover the sky at a height that was not measured. */
  isCeilingUnknown?: boolean;
  /** Lowest base of a broken or overcast layer, ft. */
  lowestClouds?: number;
  /** The layers of known height: empty where a few clouds are all that is told. */
  clouds?: CloudLayer[];
  /** The word that stands in place of cloud layers, such as `CAVOK`. */
  skyCondition?: string;
  /** Runway visual ranges, m. */
  rvr?: number[];
  /** hPa */
  qfe?: number;
  qnh?: number;
  /** °C */
  temperature?: number;
  dewPoint?: number;
}
