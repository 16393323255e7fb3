export { default as SoundingChart } from './chart/SoundingChart.svelte';
export { topPressure } from './chart/SoundingGraph';
export { ascentListShape, idShape, type AscentEntry } from './pane/ascentEntries';
export { default as NearestRadiosondes } from './pane/NearestRadiosondes.svelte';
export { default as SoundingInfo } from './pane/SoundingInfo.svelte';
export { default as SoundingMobileBar } from './pane/SoundingMobileBar.svelte';
export { centerBesidePane, createPageCss } from './pane/soundingPage';
export {
  byHeight,
  findTemperatureRange,
  withDewpoint,
  type DataPoint,
  type Profile,
} from './profile/DataPoint';
export { ForecastSounding, type SoundingProduct } from './profile/ForecastSounding.svelte';
export { createPressureToElevation, interpolateAt } from './profile/interpolation';
export { condensationLevels } from './profile/thermodynamics';
