/*
 * Tests each column against the rule of each kind of precipitation and keeps the time of the first
 * match. Kinds that begin after the reliable part of the forecast are dropped.
 */
import {
  precipTypeMarkers,
  readNumber,
  type PrecipTypeName,
  type WeatherRenderingData,
} from '../../shared/forecast/create-weather-rendering-data/index';

/** When each kind of precipitation that deserves a word comes first; nothing without any. */
export function precipTypeStarts(
  rendered: WeatherRenderingData,
): Partial<Record<PrecipTypeName, number>> | undefined {
  // Hourly data is preferred where present; times and values then come from the same columns.
  const { data } = rendered.highResolution1hData ?? rendered;
  const read = (name: string, column: number) => readNumber(data[name], column);
  // The least amount itself suffices, but the share must be exceeded. A missing value never
  // matches.
  const isMostly = (name: string, least: number, share: number) => (column: number) => {
    const [part, total] = [read(name, column), read('precipAmount', column)];
    return part !== null && total !== null && part >= least && part > share * total;
  };
  const isOfType = (code: number) => (column: number) => read('precipType', column) === code;
  const kinds: Record<PrecipTypeName, (column: number) => boolean> = {
    freezingRain: isOfType(precipTypeMarkers.freezingRain.code),
    mixedIce: isOfType(precipTypeMarkers.mixedIce.code),
    convective: isMostly('precipConvectiveAmount', 0.5, 0.8),
    snow: isMostly('precipSnowAmount', 0.2, 0.6),
  };
  const starts = Object.entries(kinds).flatMap(([name, isKind]) => {
    const time = data.ts.find((_, column) => isKind(column));
    // Compared with undefined because 0 is a valid time.
    return time === undefined || time > (rendered.lastReliableDataTs ?? Infinity) ? [] : [[name, time]];
  });
  return starts.length ? Object.fromEntries(starts) : undefined;
}
