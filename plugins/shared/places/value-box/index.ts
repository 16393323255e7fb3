export {
  airQualityQuantities,
  observationQuantities,
  pollutantQuantityKeys,
  rhColorScale,
  timeRowQuantities,
  type PollutantKey,
  type Quantity,
} from './quantities';
export { flightRuleColors, stationTypeLabels, stationViewSwitches, type StationView } from './stationTables';
export { default as ValueBox } from './ValueBox.svelte';
