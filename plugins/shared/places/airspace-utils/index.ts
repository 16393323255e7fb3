export { default as AirspaceLoad } from './AirspaceLoad.svelte';
export {
  type AirspaceColors,
  type AirspaceLimit,
  airspacesVisible,
  formatAirspaceLimit,
  getAirspaceInfo,
} from './airspaces';
export { type Airspace, getAirspacesAt } from './getAirspacesAt';
