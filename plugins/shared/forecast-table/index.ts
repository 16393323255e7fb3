export { default as ForecastTable } from './ForecastTable.svelte';
export { default as LegendItem } from './LegendItem.svelte';
export { default as OneHourCheckbox } from './OneHourCheckbox.svelte';
export type { TableParams } from './TableParams';
export { nearestTimestampIndex, timestampToTableX } from './tablePositions';
