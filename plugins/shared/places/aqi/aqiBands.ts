/*
 * Sorts an air quality index into one of six bands and derives an icon and text keys from it. The
 * icon and key functions all go through aqiBandOf, so they agree for the same value; the colour
 * comes straight from the shared scale instead.
 */
import { colors, type trans } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';

type TextKey = trans.TextKey;
type Suffix = 'GOOD' | 'MODERATE' | 'UNHEALTHY_SENSITIVE' | 'UNHEALTHY' | 'VERY_UNHEALTHY' | 'HAZARDOUS';

interface AqiBand {
  from: number;
  to: number;
  icon: string;
  suffix: Suffix;
}

const band = (from: number, to: number, icon: string, suffix: Suffix): AqiBand => ({
  from,
  to,
  icon,
  suffix,
});

/**
 * Also the fallback for NaN, which fails every comparison.
 */
const good = band(-Infinity, 50, glyphs.flower, 'GOOD');
/**
 * Neighbouring bounds lie 1 apart, and the search accepts values below to + 1. So 100.7 is still
 * in 51 to 100 and no value falls between two bands.
 */
const aqiBands = [
  good,
  band(51, 100, glyphs.thumbUp, 'MODERATE'),
  band(101, 150, glyphs.exclamation, 'UNHEALTHY_SENSITIVE'),
  band(151, 200, glyphs.faceMask, 'UNHEALTHY'),
  band(201, 300, glyphs.smog, 'VERY_UNHEALTHY'),
  band(301, Infinity, glyphs.pollution, 'HAZARDOUS'),
];

/** The band of an air quality index; a fraction counts as the whole number below it. */
export const aqiBandOf = (value: number): AqiBand =>
  aqiBands.find(({ from, to }) => value >= from && value < to + 1) ?? good;

export const aqiBandIcon = (value: number): string => aqiBandOf(value).icon;

export const aqiRangeTextKey = (value: number): TextKey => `AIRQ_RANGE_${aqiBandOf(value).suffix}`;

/** What the band of a pollutant means for people. */
export function aqiRecommendationTextKey(value: number, pollutant: string): TextKey {
  // Both pm10 and pm25 become PM, as the kinds of dust share one set of recommendations.
  const name = pollutant.toUpperCase().replace(/^PM.*/, 'PM');
  return `AIRQ_REC_${name}_${aqiBandOf(value).suffix}` as TextKey;
}

const explained = /^(BC|CO2?|NO[2X]?|O3|PM10|PM25|SO2)$/;

export function pollutantInfoTextKey(pollutant: string): TextKey | undefined {
  const name = pollutant.toUpperCase();
  return explained.test(name) ? (`AIRQ_INFO_${name}` as TextKey) : undefined;
}

/** `isLight` gives the pale shade on which dark text stands. */
export const aqiColor = (value: number, isLight = false): string =>
  colors.aqi.colorDark(value, isLight ? -70 : 0);

export const isValidAqi = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0;
