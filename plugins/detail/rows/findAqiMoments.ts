import { utils } from '@kovraCore';
import { aqiRangeTextKey } from '../../shared/places/aqi/index';
import { readNumber, type ForecastColumns } from '../../shared/forecast/create-weather-rendering-data/index';
import { findLocalExtremes } from '../../shared/forecast/local-extremes/index';

export interface AqiMoment {
  column: number;
  value: number;
}

const peakDistanceMs = 12 * utils.tsHour;
/** Columns between a dip and the peaks beside it that leave room for its text. */
const dipDistance = 3;

/** The day's worst air and, between two peaks, times at which it is of another kind. */
export function findAqiMoments({ ts, aqiUs }: ForecastColumns): AqiMoment[] {
  if (!aqiUs) return [];
  const read = (column: number): AqiMoment => ({ column, value: readNumber(aqiUs, column) ?? Infinity });
  const peaks = findLocalExtremes(ts, aqiUs, peakDistanceMs).map(read);
  return peaks.flatMap((peak, i) => {
    const next = peaks[i + 1];
    if (!next) return peak;
    const between = ts.slice(peak.column + 1, next.column).map((_, j) => read(peak.column + 1 + j));
    const dip = between.reduce((lowest, moment) => (moment.value < lowest.value ? moment : lowest));
    const isApart = [peak, next].every(
      ({ column, value }) =>
        Math.abs(dip.column - column) >= dipDistance && aqiRangeTextKey(dip.value) !== aqiRangeTextKey(value),
    );
    return isApart ? [peak, dip] : peak;
  });
}
