export { drawTemperatureBackground } from './drawTemperatureBackground';
export { default as ForecastFragment } from './ForecastFragment.svelte';
export {
  capAlertsGradient,
  dayColumnWidth,
  isNearestToAny,
  textGrowthPx,
  type RenderedStrip,
} from './forecastStrip';
export { loadForecastFragment } from './loadForecastFragment';
