import { readNumber } from './ForecastRow';
import type { PointForecastResponse } from './PointForecastResponse';

/** Those columns of the forecast that rise above the threshold at any time. */
export function keysWithValuesAbove<Name extends string>(
  { data }: Pick<PointForecastResponse, 'data'>,
  names: readonly Name[],
  threshold = 0,
): Name[] {
  return names.filter((name) =>
    data[name]?.some((_, i) => (readNumber(data[name], i) ?? -Infinity) > threshold),
  );
}
