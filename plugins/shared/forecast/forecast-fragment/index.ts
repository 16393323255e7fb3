export { drawTemperatureBackground } from './drawTemperatureBackground';
export { default as ForecastFragment } from './ForecastFragment.svelte';
export { capAlertsGradient, dayColumnWidth, isNearestToAny, type RenderedStrip } from './forecastStrip';
export { loadForecastFragment } from './loadForecastFragment';
