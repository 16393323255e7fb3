export {
  type AirspaceColors,
  type AirspaceLimit,
  airspacesVisible,
  formatAirspaceLimit,
  getAirspaceInfo,
} from './airspaces';
