export { createWeatherRenderingData } from './createWeatherRenderingData';
export { ForecastRow, readNumber } from './ForecastRow';
export { dayHeaderHeight, forecastRows, getRowOffset, getRowsHeight } from './forecastRows';
export { keysWithValuesAbove } from './keysWithValuesAbove';
export { mergeForecastData } from './mergeForecastData';
export {
  alignForecastStarts,
  mergeWindComparison,
  type ModelForecast,
  type WindComparison,
} from './modelForecasts';
export { partialForecastShape, pointForecastShape } from './pointForecastShape';
export { precipTypeMarkers, type PrecipTypeMarker, type PrecipTypeName } from './precipTypeMarkers';
export * from './pressureLevels';
export { classifyTimeAxis } from './resampleForecast';
export { scaleTablePx, tableScale } from './tableScale';
export { trimSummaryToDays, type TrimmedSummary } from './trimSummaryToDays';
export type * from './PointForecastResponse';
export type * from './WeatherRenderingData';
