export { AirgramRenderer } from './AirgramRenderer';
export { drawWindBarb } from './drawWindBarb';
export { GridSampler } from './GridSampler';
export { default as ForecastLegend } from './ForecastLegend.svelte';
export { default as ForecastTable } from './ForecastTable.svelte';
export { default as LegendItem } from './LegendItem.svelte';
export { default as MeteogramPrecipIcons } from './MeteogramPrecipIcons.svelte';
export { default as OneHourCheckbox } from './OneHourCheckbox.svelte';
export type { TableParams } from './TableParams';
export {
  coveringTimestampIndex,
  nearestTimestampIndex,
  tableXToTimestamp,
  timestampToTableX,
  toTableTime,
} from './tablePositions';
