import { metrics, utils, type Metric } from '@kovraCore';
import type { ForecastData, ObsData, Values } from '../record/ObservationResponse';
import { findReportWithin, median } from '../record/series';

export interface ModelErrors {
  tempError: number;
  windError: number;
}

/** The user's unit for a difference of temperatures or winds. Beaufort has steps, not distances: it is told in knots. */
export const errorUnit = ({ metric }: Metric): string => (metric === 'bft' ? 'kt' : metric);

/** By how much a forecast typically missed, in `errorUnit`; NaN where there is nothing to compare. */
export function modelErrors(observed: ObsData, forecast: ForecastData): ModelErrors {
  const reports = forecast.ts.map((time) => findReportWithin(observed.ts, time, utils.tsHour + 1));
  const measureError = (metric: Metric, measured: Values = [], expected: Values = []) => {
    const convert = (value: number) => metric.convertNumber(value, 1, errorUnit(metric));
    const errors = reports.flatMap((report, i) => {
      const [a, b] = [measured[report], expected[i]];
      return a == null || b == null ? [] : Math.abs(convert(a) - convert(b));
    });
    // Differences of tenths carry binary dust, which must not decide a tie.
    return Math.round(median(errors) * 100) / 100;
  };
  return {
    tempError: measureError(metrics.temp, observed.temp, forecast.temperature),
    windError: measureError(metrics.wind, observed.wind, forecast.wind),
  };
}

/** The index of the smallest error, of equal ones the first; -1 without any. */
export const findBest = (errors: number[]): number =>
  errors.indexOf(Math.min(...errors.filter(utils.isValidNumber)));
