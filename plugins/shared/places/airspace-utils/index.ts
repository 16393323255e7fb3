export {
  type AirspaceColors,
  type AirspaceLimit,
  airspacesVisible,
  formatAirspaceLimit,
  getAirspaceInfo,
} from './airspaces';
export { type Airspace, getAirspacesAt } from './getAirspacesAt';
